/** What the agent speaks; a question in any other language is answered in English. */
export type Language = 'en' | 'ar';

/** Names and texts from the data, which may be in the other language. */
const QUOTED = /'[^'\n]*'|"[^"\n]*"/g;

const countWords = (text: string, words: RegExp): number => text.match(words)?.length ?? 0;

/**
 * The language that a question is written in, and so its answer. Either may have names in the other one: "How many
 * orders did متجر الياسمين place?"
 */
export function languageOf(text: string): Language {
  const said = text.replace(QUOTED, '');
  const arabic = countWords(said, /\p{Script=Arabic}+/gu);
  return arabic > 0 && arabic >= countWords(said, /(?<![\p{L}\d_])[a-z]+(?![\p{L}\d_])/gu) ? 'ar' : 'en';
}
