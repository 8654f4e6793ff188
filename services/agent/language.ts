/** What the agent speaks; a question in any other language is answered in English. */
export type Language = 'en' | 'ar';

/** Names and texts from the data, which may be in the other language. */
const QUOTED = /'[^'\n]*'|"[^"\n]*"/g;

/** What makes a question English: an Arabic one may list tables and columns, but joins them with words of its own. */
const ENGLISH =
  /\b(how|what|which|who|when|where|show|list|many|much|did|does|is|are|was|were|of|the|for|from|by|per|and)\b/i;

const countWords = (text: string, words: RegExp): number => text.match(words)?.length ?? 0;

/**
 * The language that a question is written in, and so its answer. Either may have names in the other one: "How many
 * orders did متجر الياسمين place?"
 */
export function languageOf(text: string): Language {
  const said = text.replace(QUOTED, '');
  const arabic = countWords(said, /\p{Script=Arabic}+/gu);
  if (arabic === 0) return 'en';
  const isMostlyEnglish =
    /^\P{L}*\p{Script=Latin}/u.test(said) ||
    countWords(said, /(?<![\p{L}\d_])[a-z]+(?![\p{L}\d_])/gu) > arabic;
  return ENGLISH.test(said) && isMostlyEnglish ? 'en' : 'ar';
}
