/** Enough to tell the language, and little enough that a growing answer soon keeps its side. */
const LETTERS_READ = 200;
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
  const letters = prose.replace(/\P{L}+/gu, '').slice(0, LETTERS_READ);
  // The browser would look for a letter again with each of thousands of cells and signs, for minutes.
  if (letters === '') return markdown.length < BEGINNING ? 'auto' : 'ltr';
  const fromTheRight = letters.replace(/[^\p{Script=Arabic}\p{Script=Hebrew}]+/gu, '');
  return fromTheRight.length * 2 >= letters.length ? 'rtl' : 'ltr';
}

const FROM_THE_RIGHT_RE = /[\p{Script=Arabic}\p{Script=Hebrew}]+/gu;
const SMALL_LATIN_WORD_RE = /(?<![\p{L}\d_])\p{Ll}+(?![\p{L}\d_])/gu;
/** What stands between a name and its value: "القاهرة → Lisbon". */
const BETWEEN_VALUES_RE = /[^\p{L}\p{M}\p{N}\s.,،؛؟?!'"%*_]/u;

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
  if (!hasArabic) return prose.match(SMALL_LATIN_WORD_RE)?.[1] ? 'ltr' : undefined;
  const isLatin = (text: string) => /\p{Script=Latin}/u.test(text);
  const isMixed = (text: string) => isLatin(text) && text.search(FROM_THE_RIGHT_RE) >= 0;
  if (isLatin(prose) && !prose.split(BETWEEN_VALUES_RE).some(isMixed)) return undefined;
  const fromTheRight = prose.match(FROM_THE_RIGHT_RE)?.length ?? 0;
  const fromTheLeft = prose.match(SMALL_LATIN_WORD_RE)?.length ?? 0;
  if (fromTheRight > 1 && fromTheRight > 3 * fromTheLeft) return 'rtl';
  return fromTheLeft > fromTheRight ? 'ltr' : undefined;
}
