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
