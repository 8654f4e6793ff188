import type { Language } from '../language.ts';

/**
 * What words of questions and names mean, in both languages: each line gives a meaning and the ways to say it,
 * without endings and accents. Where a meaning is a noun, the first Arabic form stands in our own sentences.
 */

/** How a question is put together. */
const STRUCTURE = `
count: how many, number of, count, count of, كم عدد, عدد
amount: how much
howMany: كم
money: revenue, sales, sale, turnover, income, earning, taking, order value, value, spend, spent, spending, worth, bring in, brought in, make, made, we earned, we earn, we have earned, ايرادات, ايراد, مبيعات, دخل, قيمه
sell: sell, sold, selling, did we sell, have we sold, bought, buy, بعنا, نبيع, باع, مبيع, تباع, شرا, اشترى
average: average, avg, mean, typical, متوسط, معدل
total: total, sum, overall, altogether, مجموع, اجمالي
share: percentage, percentage of, percent, percent of, share, share of, proportion of, نسبه
most: top, best, most, biggest, highest, largest, greatest, strongest, maximum, most popular, popular, best selling, افضل, اكبر, اعلى, اكثر, اقوى
least: worst, bottom, least, lowest, smallest, fewest, weakest, minimum, least popular, اقل, اسوا, اصغر, ادنى, اضعف
newest: latest, newest, most recent, recent, new, احدث, جديد, جدد
oldest: oldest, earliest, اقدم
expensive: expensive, most expensive, priciest, اغلى
cheap: cheap, cheapest, least expensive, ارخص
wellPaid: highest paid, best paid, top earner, earn the most, earn most
by: by, per, each, every, for each, for every, in terms of, broken down by, grouped by, حسب, بحسب, لكل, كل, من حيث, وفق
bound: at least, at most, على الاقل, على الاكثر
over: over, above, more than, greater than, larger than, bigger than, exceeding, cost more than, cost over, more expensive than, اكثر من, تزيد عن, تزيد على, يزيد عن, اكبر من, اعلى من, تتجاوز, اغلى من, فوق
under: under, below, less than, smaller than, cheaper than, cost less than, cost under, less expensive than, اقل من, تقل عن, يقل عن, اصغر من, ارخص من, تحت
compare: compare, compared to, compared with, comparison, vs, versus, against, قارن, مقارنه, مقابل
grow: grow, grew, growth, growing, increase, increased, go up, gone up, is business going, is it going, are we doing, زادت, زاد, نمت, نمو, ارتفعت, زياده, كيف حال
current: available, active, currently, still, متوفر, متوفره, متاح, متاحه, حاليا
not: not, no, without, except, excluding, never, didn't, haven't, hasn't, don't, doesn't, isn't, aren't, بدون, غير, ليس, ليست, لم, لا, عدا, باستثنا
tables: table, schema, data, database, جداول, جدول, بيانات, قاعده البيانات
chart: chart, graph, plot, diagram, chart of, graph of, رسم بياني, مخطط
last: last, past, previous, ماضي, ماضيه, سابق, سابقه, اخر, اخير, اخيره
this: this, هذا, هذه, حالي, حاليه
first: first, 1st, اول
second: second, 2nd, ثاني
third: third, 3rd, ثالث
fourth: fourth, 4th, رابع
since: since, after, منذ, بعد
before: before, until, قبل, حتى
today: today, اليوم
where: where, اين, من اين
yesterday: yesterday, امس, يوم امس
day: day, daily, يوم, يومي, يوميه, ايام
week: week, weekly, اسبوع, اسبوعي, اسبوعيه, اسابيع
month: month, monthly, شهر, شهري, شهريه, اشهر, شهور
quarter: quarter, quarterly, ربع, فصل, ربع سنوي, ارباع
year: year, yearly, annual, annually, سنه, عام, سنوي, سنويه, سنوات, اعوام
january: january, jan, يناير, كانون الثاني
february: february, feb, فبراير, شباط
march: march, mar, مارس, اذار
april: april, apr, ابريل, نيسان
month of may: in may, of may, since may, last may, مايو, ايار
june: june, jun, يونيو, حزيران
july: july, jul, يوليو, تموز
august: august, aug, اغسطس, اب
september: september, sep, sept, سبتمبر, ايلول
october: october, oct, اكتوبر, تشرين الاول
november: november, nov, نوفمبر, تشرين الثاني
december: december, dec, ديسمبر, كانون الاول
2: two, اثنين, اثنان
3: three, ثلاثه, ثلاث
4: four, اربعه, اربع
5: five, خمسه, خمس
6: six, سته, ست
7: seven, سبعه, سبع
8: eight, ثمانيه, ثماني
9: nine, تسعه, تسع
10: ten, عشره, عشر
12: twelve, اثنا عشر`;

/** Words that ask politely and change nothing. */
const FILLERS = `
how, what, which, who, whom, whose, when, most of, is, are, was, were, be, been, am, a, an, the, of, in, on, at, to, for, from,
with, and, or, there, here, have, has, had, do, does, did, we, our, us, i, me, my, you, your, they, their, it, its, that,
so, far, please, pls, plz, may i, may we, can, could, would, will, should, give, tell, show, list, find, get, gets, got, see, display, want, need,
know, look, let, s, all, any, some, ever, ours, currently, live, come, came, through, via, place, placed, went,
into, find out, than, as, only, just, kind, type, sort, same, but, different, various, much, hi, hello, hey, thanks, thank, good morning, then, please,
bring, brings, handle, handled, what's, who's, how's, where's, i'd, select, figure, company, now, together, between, come in, came in, number, about,
ما, ماذا, من, هو, هي, هم, هل, اي, ايه, في, على, الى, عن, مع, و, او, التي, الذي, الذين, لدينا, عندنا, لدي, عندي, لنا, الينا,
نا, اعرض, اعرض لي, اظهر, اعطني, اريد, ارني, هات, كانت, كان, يكون, تم, بلغ, بلغت, وصل, وصلنا, وصلت, جا, جات, عبر, فيها, فيه,
انضم, يحقق, تحقق, حقق, ذلك, هناك, يوجد, توجد, انواع, نوع, كل ما, جميع, لو سمحت, من فضلك, مختلف, نحن, شركه, كم هو, بين, الان,
خلال, ان, قد, رويه, معظم, غالبيه, مرحبا, اهلا, السلام عليكم, صباح الخير, شكرا, به, بها, لها, له, يتم`;

/** Things that databases keep, and what their columns say of them. */
const NOUNS = `
order: order, ordered, purchase, الطلبات, طلب, طلبات, طلبيه, طلبيات, طلبوا, يطلبوا, يطلب
customer: customer, costumer, client, buyer, العملاء, عميل, عملا, زبون, زباين
product: product, item, article, good, المنتجات, منتج, منتجات, سلعه, سلع
employee: employee, staff, worker, colleague, people work, people working, work, sales rep, salesperson, seller, الموظفين, موظف, موظفين, موظفون, بايع, بايعين
supplier: supplier, vendor, الموردين, مورد, موردين
invoice: invoice, bill, الفواتير, فاتوره, فواتير
payment: payment, المدفوعات, دفعه, مدفوعات
user: user, member, المستخدمين, مستخدم, مستخدمين
country: country, nation, البلد, بلد, بلدان, دوله, دول
city: city, town, المدينة, مدينه, مدن
region: region, area, المنطقة, منطقه, مناطق
category: category, الفئة, فيه, فيات, صنف, اصناف
segment: segment, الشريحة, شريحه, شرايح
status: status, state, الحالة, حاله, حالات
channel: channel, القناة, قناه, قنوات
team: team, department, الفريق, فريق, فرق, قسم, اقسام
salary: salary, wage, الراتب, راتب, رواتب, اجر, اجور
price: price, السعر, سعر, اسعار
cost: cost, التكلفة, تكلفه, تكاليف
quantity: quantity, qty, unit, piece, الكمية, كميه, كميات
weight: weight, الوزن, وزن
name: name, الاسم, اسم, اسما
title: title, position, المسمى, مسمى, وظيفه`;

/** What such columns hold, where it is said in more ways than one. */
const VALUES = `
pending: pending, open, waiting, قيد الانتظار, معلق, معلقه
cancelled: cancelled, canceled, ملغي, ملغاه, الغيت, الغاوها
returned: returned, sent back, مرتجع, مرتجعه, ارجاعه, ارجاعها
delivered: delivered, مسلم, مسلمه, تسليمه, تسليمها
shipped: shipped, ship, مشحون, مشحونه, شحنه, شحنها
discontinued: discontinued, متوقف, متوقفه
web: web, website, online, internet, موقع, انترنت
phone: phone, telephone, هاتف
partner: partner, شريك, شركا
hotel: hotel, فندق, فنادق
cafe: cafe, coffee shop, coffee house, مقهى, مقاهي, كافيه
office: office, مكتب, مكاتب
retail: retail, shop, store, متجر, متاجر, محل, محلات
coffee: coffee, قهوه, بن
tea: tea, شاي
tableware: tableware, ادوات المايده
equipment: equipment, معدات
germany: germany, المانيا
united kingdom: united kingdom, uk, britain, great britain, england, بريطانيا, المملكه المتحده
united arab emirates: united arab emirates, uae, emirates, الامارات
united states: united states, usa, us of america, america, امريكا
amman: amman, عمان
dubai: dubai, دبي
cairo: cairo, قاهره
alexandria: alexandria, اسكندريه
sharjah: sharjah, شارقه
paris: paris, باريس
london: london, لندن
berlin: berlin, برلين
hamburg: hamburg, هامبورغ
munich: munich, ميونخ, ميونيخ
toronto: toronto, تورونتو
kyoto: kyoto, كيوتو
osaka: osaka, اوساكا`;

export const normalize = (text: string): string =>
  text
    .normalize('NFKD')
    .replace(/[\p{M}ء\u0640]/gu, '')
    .toLowerCase()
    .replace(/ى/g, 'ي')
    .replace(/ة/g, 'ه')
    .replace(/[\u0660-\u0669]/g, (digit) => String(digit.charCodeAt(0) - 0x660))
    .replace(/[’‘]/g, "'");

interface Phrase {
  words: string[];
  meaning: string;
}

const parseLines = (lines: string): [meaning: string, forms: string[]][] =>
  lines
    .trim()
    .split('\n')
    .map((line) => {
      const [meaning, forms] = line.split(': ');
      return [meaning, forms.split(', ')];
    });

const MEANINGS = [STRUCTURE, NOUNS, VALUES].flatMap(parseLines);
const structure = new Set(parseLines(STRUCTURE).map(([meaning]) => meaning));
export const isStructure = (meaning: string): boolean => structure.has(meaning);
const FILLER = '';

/** By their first word, the longest first. */
const phrases = new Map<string, Phrase[]>();
function addPhrase(form: string, meaning: string): void {
  const words = normalize(form).split(' ');
  const others = phrases.get(words[0]) ?? [];
  phrases.set(
    words[0],
    [...others, { words, meaning }].sort((a, b) => b.words.length - a.words.length)
  );
}
for (const [meaning, forms] of MEANINGS) for (const form of forms) addPhrase(form, meaning);
for (const form of FILLERS.trim().split(/,\s+/)) addPhrase(form, FILLER);

export interface Word {
  /** As it was typed. */
  raw: string;
  /** What it is looked up as: itself, and without what it may be bent with. */
  forms: string[];
}

export interface Term {
  /** One of the meanings above, a number, or the word itself where nothing is known of it. */
  meaning: string;
  raw: string;
  /** The words before it that say nothing by themselves. */
  lead: string;
}

const WORD =
  /\p{N}{4}-\p{N}{1,2}(?:-\p{N}{1,2})?(?!\p{N})|\p{N}+(?:[./٫]\p{N}+)+|[\p{L}\p{M}\p{N}]+(?:['’][\p{L}]+)?/gu;

export function splitWords(text: string): Word[] {
  return (
    (
      text
        .replace(/(\p{Ll})(\p{Lu})/gu, '$1 $2')
        // "و2025" are two words, and "2,000" is one number.
        .replace(/(\p{Script=Arabic})(\d)/gu, '$1 $2')
        .replace(/(\p{N})[,٬](?=\p{N}{3}(?!\p{N}))/gu, '$1')
        // A day and a price are one word each.
        .match(WORD) ?? []
    ).map((raw) => ({ raw, forms: formsOf(normalize(raw)) }))
  );
}

function formsOf(word: string): string[] {
  if (!/\p{Script=Arabic}/u.test(word)) return [...new Set([word, singular(word.replace(/'s$/, ''))])];
  const heads = [
    word,
    ...['ال', 'لل', 'و', 'ب', 'ل', 'ك', 'وال', 'بال', 'فال', 'كال', 'ول', 'وب', 'ولل'].flatMap((prefix) =>
      word.startsWith(prefix) && word.length >= prefix.length + 2 ? word.slice(prefix.length) : []
    )
  ];
  return [...new Set(heads.flatMap((head) => [head, ...bare(head)]))];
}

/** Without "our" and without the ending of an object. */
const bare = (word: string): string[] =>
  ['نا', 'ونا', 'ينا', 'ا', 'ها', 'ه'].flatMap((suffix) =>
    word.endsWith(suffix) && word.length >= suffix.length + 3 ? word.slice(0, -suffix.length) : []
  );

function singular(word: string): string {
  if (/(ss|us|is)$/.test(word) || word.length < 4) return word;
  return word
    .replace(/ies$/, 'y')
    .replace(/(?<=ch|sh|x|ss)es$/, '')
    .replace(/s$/, '');
}

/** Reads words as terms, the longest phrases first. */
export function readTerms(words: Word[]): Term[] {
  const terms: Term[] = [];
  let lead = '';
  for (let start = 0; start < words.length;) {
    const phrase = findPhrase(words, start);
    const length = phrase?.words.length ?? 1;
    const raw = words
      .slice(start, start + length)
      .map((word) => word.raw)
      .join(' ');
    const { forms } = words[start];
    // An English word without its ending, an Arabic one as it stands.
    const word = /\p{Script=Arabic}/u.test(raw) ? forms[0] : forms.at(-1)!;
    const meaning = phrase?.meaning ?? countryOf(forms) ?? word;
    if (meaning === FILLER) lead = normalize(raw);
    else terms.push({ meaning, raw, lead });
    if (meaning !== FILLER) lead = '';
    start += length;
  }
  return terms;
}

function findPhrase(words: Word[], start: number): Phrase | undefined {
  const candidates = words[start].forms.flatMap((form) => phrases.get(form) ?? []);
  return candidates
    .filter((phrase) => phrase.words.every((word, index) => words[start + index]?.forms.includes(word)))
    .sort((a, b) => b.words.length - a.words.length)[0];
}

let countries: Map<string, string> | undefined;

/** Countries in Arabic go by their English names, as most databases have them. */
function countryOf(forms: string[]): string | undefined {
  countries ??= listCountries();
  return forms.map((form) => countries!.get(form)).find(Boolean);
}

function listCountries(): Map<string, string> {
  const [english, arabic] = ['en', 'ar'].map((locale) => new Intl.DisplayNames(locale, { type: 'region' }));
  const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
  const codes = letters.flatMap((first) => letters.map((second) => first + second));
  return new Map(
    codes
      .filter((code) => english.of(code) !== code)
      .map((code) => [normalize(arabic.of(code)!).replace(/^ال/, ''), normalize(english.of(code)!)])
  );
}

/** What a name or a stored value says, to be compared with what was asked. */
export function meaningOf(text: string): string {
  const terms = readTerms(splitWords(text));
  return terms.map(({ meaning }) => meaning).join(' ') || normalize(text);
}

/** Spelled right, though they look like a slip: "older customers" are no "order customers". */
const RIGHT =
  'older,newer,pairs,border,borders,contract,detail,details,score,scores,stage,speed,prime,shape,treat,treats,stable,seconds,theme,themes,world,these,those'.split(
    ','
  );

/** The known word that is spelled almost like this one. */
export function findSimilar(word: string, names: string[]): string | undefined {
  const wanted = normalize(word);
  if (wanted.length < 5 || /\p{Script=Arabic}/u.test(wanted)) return undefined;
  if (phrases.has(wanted) || RIGHT.includes(wanted)) return undefined;
  return [...phrases.keys(), ...names].find(
    (known) => known.length > 4 && known[0].toLowerCase() === wanted[0] && isOneOff(wanted, known)
  );
}

/** One letter more, less or other, or two that changed places. */
function isOneOff(a: string, b: string): boolean {
  if (Math.abs(a.length - b.length) > 1) return false;
  let start = 0;
  while (start < a.length && a[start] === b[start]) start++;
  const [restA, restB] = [a.slice(start), b.slice(start)];
  return (
    restA.slice(1) === restB.slice(1) ||
    restA.slice(1) === restB ||
    restA === restB.slice(1) ||
    (restA[0] === restB[1] && restA[1] === restB[0] && restA.slice(2) === restB.slice(2))
  );
}

/** As our own sentences have them. */
const SPOKEN = `
money: الإيرادات
day: اليوم
week: الأسبوع
month: الشهر
quarter: الربع
year: السنة
total: المبلغ
discontinued: متوقفة
order product: بنود الطلبات`;

const inSentences = new Map(
  parseLines(NOUNS + SPOKEN).flatMap(([meaning, forms]) => {
    const arabic = forms.find((form) => /\p{Script=Arabic}/u.test(form));
    return arabic ? [[meaning, arabic]] : [];
  })
);

/** A name as a sentence of this language has it: "order_items" becomes "order items". */
export function spoken(name: string, language: Language): string {
  const arabic = language === 'ar' ? inSentences.get(meaningOf(name)) : undefined;
  if (!arabic) return name.replaceAll('_', ' ');
  return /_(at|on|date)$/i.test(name) ? `تاريخ ${arabic}` : arabic;
}
