import type { Language } from '@halcyr/shared/languages';

export type { Language };

/** The language that a question is written in, and so its answer. */
export const languageOf = (text: string): Language => (/\p{Script=Arabic}/u.test(text) ? 'ar' : 'en');
