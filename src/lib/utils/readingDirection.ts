/** Enough to tell the language, and little enough that a growing answer soon keeps its side. */
const FIRST_LETTERS_RE = /^(?:\P{L}*\p{L}){1,200}/u;
const BEGINNING = 4000;

/** Code, addresses, and tables, whose cells hold the data's names. */
const NOT_PROSE_RE =
  /```[^]*?(?:```|(?![^]))|`[^`]*`|\b(?:https?:|www\.)\S+|^[ \t]*\|.*$|<table\b[^]*?(?:<\/table>|(?![^]))/gim;

/**
 * From which side a markdown text is read. Its first letter, which `dir="auto"` goes by, often belongs to a name
 * in the other script: "SQL هي لغة".
 */
export function readingDirection(markdown: string): 'ltr' | 'rtl' | 'auto' {
  const prose = markdown.slice(0, BEGINNING).replace(NOT_PROSE_RE, '');
  const beginning = FIRST_LETTERS_RE.exec(prose)?.[0];
  // The browser would look for a letter again with each of thousands of cells and signs, for minutes.
  if (!beginning) return markdown.length < BEGINNING ? 'auto' : 'ltr';
  const letters = beginning.replace(/\P{L}+/gu, '');
  const fromTheRight = letters.replace(/[^\p{Script=Arabic}\p{Script=Hebrew}]+/gu, '');
  return fromTheRight.length * 2 >= letters.length || isFromTheRight(beginning) ? 'rtl' : 'ltr';
}

const FROM_THE_RIGHT_RE = /[\p{Script=Arabic}\p{Script=Hebrew}]+/gu;
const BEGINS_FROM_THE_RIGHT_RE = /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u;
const OTHER_SCRIPT_RE = /(?![\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Latin}])\p{L}/u;
const SMALL_LATIN_WORD_RE = /(?<![\p{L}\d_])\p{Ll}+(?![\p{L}\d_])/gu;
/** What stands between a name and its value: "القاهرة → Lisbon". */
const BETWEEN_VALUES_RE = /[^\p{L}\p{M}\p{N}\s.,،؛؟?!'"%*_]/u;

const countWords = (text: string, words: RegExp): number => text.match(words)?.length ?? 0;

/**
 * Whether a text with words of both scripts is an Arabic one. Names and columns are written in Latin letters there too:
 * "كم عدد orders في December؟"
 */
function isFromTheRight(text: string): boolean {
  const fromTheRight = countWords(text, FROM_THE_RIGHT_RE);
  const fromTheLeft = countWords(text, SMALL_LATIN_WORD_RE);
  if (fromTheRight < 2 || OTHER_SCRIPT_RE.test(text)) return false;
  return BEGINS_FROM_THE_RIGHT_RE.test(text) ? fromTheRight >= fromTheLeft : fromTheRight > 3 * fromTheLeft;
}

/**
 * From which side a sentence is read, where that isn't the side of the text around it or where it has words of both
 * scripts; nothing where it follows that text. Names are written in Latin letters in every language, so only words in
 * small letters speak for the left.
 */
export function sentenceDirection(
  markdown: string,
  around: 'ltr' | 'rtl' | 'auto' = 'ltr'
): 'ltr' | 'rtl' | undefined {
  const hasArabic = markdown.search(FROM_THE_RIGHT_RE) >= 0;
  if (!hasArabic && around !== 'rtl') return undefined;
  const prose = markdown.slice(0, BEGINNING).replace(NOT_PROSE_RE, '');
  if (!hasArabic) return countWords(prose, SMALL_LATIN_WORD_RE) > 1 ? 'ltr' : undefined;
  const isLatin = (text: string) => /\p{Script=Latin}/u.test(text);
  const isMixed = (text: string) => isLatin(text) && text.search(FROM_THE_RIGHT_RE) >= 0;
  if (isLatin(prose) && !prose.split(BETWEEN_VALUES_RE).some(isMixed)) return undefined;
  if (isFromTheRight(prose)) return 'rtl';
  return countWords(prose, SMALL_LATIN_WORD_RE) > countWords(prose, FROM_THE_RIGHT_RE) ? 'ltr' : undefined;
}
