import { getLocale } from '$messages';

const TEXTS = {
  subtitle: {
    en: 'Manage database connections for your organization.',
    ar: 'إدارة اتصالات قواعد البيانات لمؤسستك.'
  },
  addNew: { en: 'Add new', ar: 'إضافة جديد' },
  listFailed: {
    en: "The connections couldn't be loaded.",
    ar: 'تعذر تحميل الاتصالات.'
  }
};

/** Texts of the connection screens that the message catalogue doesn't hold. */
export const connectionText = (name: keyof typeof TEXTS): string => TEXTS[name][getLocale()];
