import type { Language } from '@halcyr/shared/languages';

const TEXTS = {
  en: {
    noData: 'No data',
    noGroup: '(no group)',
    visualErrors: 'Some Python visual results could not be shown. ({count})',
    reports: 'Python reports',
    reportAvailable: 'Download is available in the desktop app.',
    reportUnavailable: 'This report is unavailable for download.'
  },
  ar: {
    noData: 'لا توجد بيانات',
    noGroup: '(بلا مجموعة)',
    visualErrors: 'تعذّر عرض بعض نتائج Python المرئية. ({count})',
    reports: 'تقارير Python',
    reportAvailable: 'التنزيل متاح في تطبيق سطح المكتب.',
    reportUnavailable: 'هذا التقرير غير متاح للتنزيل.'
  }
} satisfies Record<Language, object>;

export const RESULT_VISUAL_TEXTS: Readonly<typeof TEXTS> = TEXTS;

/** The texts of a locale such as "ar-EG"; English where there are none. */
export function textsOf(locale: string): (typeof TEXTS)['en'] {
  const language = locale.split('-')[0].toLowerCase();
  return Object.hasOwn(TEXTS, language) ? TEXTS[language as Language] : TEXTS.en;
}
