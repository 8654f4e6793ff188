/** What the agent speaks; a question in any other language is answered in English. */
export type Language = 'en' | 'ar';

/** The language that a question is written in, and so its answer. */
export const languageOf = (text: string): Language => (/\p{Script=Arabic}/u.test(text) ? 'ar' : 'en');
