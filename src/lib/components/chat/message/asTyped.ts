/** Each comment is taken whole or not at all: a line of 60 dashes can be parted in more ways than there is time. */
const STATEMENT =
  /^\s*(?:(?=(--.*|\/\*[^]*?\*\/))\1\s*)*(?:\(\s*)?(?:select|with|explain|insert|update|delete|merge|create|alter|drop|truncate|show|describe|call|values)\s/i;
const MARKDOWN = [
  /```|`[^`\n]+`|\$\$/,
  /^ {0,3}(?:#{1,6}|[-*+]|\d+[.)]|>) /m,
  /^ {0,3}\|.*\|\s*$/m,
  /\*\*\S|\]\(|https?:\/\/|www\./,
  /(?:^|\s)([*_])[^\s*_][^*_\n]*\1(?=[\s.,;:!?)]|$)/m
];
const CODE = /```[^]*?(?:```|$)|`[^`\n]*`/g;
/** Html, "&nbsp;", "\." and "[1]: /x", which nobody writes into a question but to have them seen. */
const SEEN =
  /<(?:\/?[a-z][\w-]*(?:\s[^<>]*)?\/?>|!--)|&(?:#\w+|[a-z][a-z\d]+);|\\[!-/:-@[-`{-~]|^ {0,3}\[.+\]:/im;
/** Code that begins or ends beside words: to markdown, those behind it would be the name of a language. */
const CODE_IN_LINE = /[^\s`].*```/;

/** A statement of a query language, in which the signs of markdown mean something else. */
export const isStatement = (question: string): boolean => STATEMENT.test(question);

/**
 * Whether a question has to be shown letter by letter. Markdown would take the asterisks and tags out of other texts,
 * and the spaces before their lines.
 */
export const readsAsTyped = (question: string): boolean =>
  isStatement(question) ||
  !MARKDOWN.some((sign) => sign.test(question)) ||
  SEEN.test(question.replace(CODE, '')) ||
  CODE_IN_LINE.test(question.replace(/```[^`\n]+```/g, ''));
