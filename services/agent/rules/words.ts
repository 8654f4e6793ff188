import type { Language } from '../language.ts';

/** Arabic for the English words that names of tables and columns are likely made of, the form for sentences first. */
const ARABIC: Record<string, string> = {
  order: 'الطلبات طلب طلبات',
  customer: 'العملاء عميل عملاء زبون زبائن',
  product: 'المنتجات منتج منتجات',
  employee: 'الموظفين موظف موظفين موظفون',
  revenue: 'الإيرادات إيراد إيرادات مبيعات دخل',
  country: 'البلد بلد بلدان دولة دول',
  city: 'المدينة مدينة مدن',
  category: 'الفئة فئة فئات صنف',
  status: 'الحالة حالة',
  salary: 'الراتب راتب رواتب',
  day: 'اليوم يوم يوميا',
  week: 'الأسبوع أسبوع',
  month: 'الشهر شهر شهري شهريا أشهر',
  year: 'السنة سنة سنوات عام سنوي',
  many: 'عدد كم',
  average: 'متوسط معدل',
  top: 'أفضل أكبر أعلى أكثر',
  latest: 'أحدث آخر',
  per: 'حسب لكل كل',
  show: 'اعرض أظهر',
  in: 'في',
  table: 'الجداول جدول جداول'
};
const ENGLISH = new Map(
  Object.entries(ARABIC).flatMap(([english, forms]) => forms.split(' ').map((form) => [form, english]))
);

/** The words of a question or of a name like "order_items" or "OrderItems", in English and in the singular. */
export function wordsOf(text: string): string[] {
  return text
    .replace(/(\p{Ll})(\p{Lu})/gu, '$1 $2')
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean)
    .map((word) => singular(translate(word)));
}

/** A name as a sentence of this language has it: "order_items" becomes "order items". */
export function spoken(name: string, language: Language): string {
  const arabic = language === 'ar' ? ARABIC[wordsOf(name).join(' ')]?.split(' ')[0] : undefined;
  return arabic ?? name.replaceAll('_', ' ');
}

function translate(word: string): string {
  const bare = word.replace(/^(وال|بال|ال|لل|و|ب|ل)(?=..)/u, '');
  return ENGLISH.get(word) ?? ENGLISH.get(bare) ?? word;
}

function singular(word: string): string {
  if (/(ss|us|is)$/.test(word) || word.length < 4) return word;
  return word
    .replace(/ies$/, 'y')
    .replace(/(?<=ch|sh|x|ss)es$/, '')
    .replace(/s$/, '');
}
