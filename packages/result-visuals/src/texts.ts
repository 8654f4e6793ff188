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
};

export const RESULT_VISUAL_TEXTS: Readonly<typeof TEXTS> = TEXTS;

/** The texts of a locale such as "ar-EG"; English where there are none. */
export const textsOf = (locale: string): (typeof TEXTS)['en'] =>
  locale.split('-')[0].toLowerCase() === 'ar' ? TEXTS.ar : TEXTS.en;
