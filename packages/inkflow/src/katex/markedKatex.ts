import type { MarkedExtension, TokenizerExtension } from 'marked';
import { tailWindowSafeExtension } from '../parser';

export interface MarkedKatexOptions {
  /** Whether `$x$` is a formula. A price such as "$5,000" stays text either way. */
  singleDollarInline?: boolean;
}

export const INLINE_KATEX_TOKEN = 'inlineKatex';
export const BLOCK_KATEX_TOKEN = 'blockKatex';

export const AMS_NAMES = ['equation', 'align', 'alignat', 'gather', 'CD'].flatMap((name) => [
  name,
  `${name}*`
]);

/** What a rule found at the very start of a source. */
interface Formula {
  raw: string;
  text: string;
}

type Rule = (src: string) => Formula | undefined;

/** A longer one isn't drawn anyway, and so a page that opens thousands and closes none is searched in no time. */
const LONGEST_FORMULA = 5000;

// The rules search for a closing delimiter as plain text. A pattern would take seconds for a page that opens
// thousands of formulas and closes none.

/**
 * A formula whose closing delimiter ends a line. A delimiter beside a backtick is code (`$$` quotes text in SQL
 * too), also while the second backtick of the pair is still to come.
 */
function blockRule(open: string, close: string): Rule {
  return (src) => {
    if (!src.startsWith(open) || src.startsWith('`', open.length)) return undefined;
    const bodyEnd = open.length + 1;
    const isLast = src.endsWith(close) && !src.endsWith(`\`${close}`) && src.length >= bodyEnd + close.length;
    const lineEnd = src.indexOf(`${close}\n`, bodyEnd);
    if (lineEnd === -1 && !isLast) return undefined;
    const end = lineEnd === -1 ? src.length - close.length : lineEnd;
    return { raw: src.slice(0, end + close.length + 1), text: src.slice(open.length, end).trim() };
  };
}

export const blockBracketRule = blockRule('\\[', '\\]');
export const blockDollarRule = blockRule('$$', '$$');

/** An environment, which the typesetter gets whole and which need not end its line. */
export const blockAmsRule: Rule = (src) => {
  const name = /^\\begin\{([A-Za-z]+\*?)\}/.exec(src)?.[1];
  if (!name || !AMS_NAMES.includes(name)) return undefined;
  const close = `\\end{${name}}`;
  const end = src.indexOf(close, `\\begin{${name}}`.length + 1);
  if (end === -1) return undefined;
  const text = src.slice(0, end + close.length);
  return { raw: src.startsWith('\n', text.length) ? `${text}\n` : text, text };
};

export const inlineParenRule: Rule = (src) => {
  const end = src.startsWith('\\(') ? src.indexOf('\\)', 3) : -1;
  return end === -1 ? undefined : { raw: src.slice(0, end + 2), text: src.slice(2, end).trim() };
};

/** An amount, and the sign of the next one: no formula ends like this. */
const PRICE_TO_COME_RE = /^\$\d.*(?:[\s(["'“~–+/<>-]|\*\*|\s[A-Z]{2})\$$/;

/** An amount with words behind it, and another one or a currency's name: "$20 a seat (or 200$ a year, in US$)". */
function isTwoPrices(body: string): boolean {
  if (!/^\d/.test(body) || body.includes('\\')) return false;
  const end = body.slice(-4);
  const isName = /[\s(/][A-Z]{1,3}$/.test(end) && /\p{Ll}{2}/u.test(body);
  return (isName || /(?:\d[kmb]?|\s)$/i.test(end)) && /(?<![\p{L}\d^_])\p{L}{2}/u.test(body);
}

/**
 * Whether a dollar sign is money and opens no formula: in a currency's name ("US$ 5"), by itself ("in $, in %") or
 * behind its amount ("10$ each").
 */
function isMoney(src: string, before = ''): boolean {
  if (!src.startsWith('$')) return false;
  const [previous, next] = [before.slice(-1), src.slice(1, 3)];
  if (/[A-Za-z]/.test(previous) || /^(?:[\s),;:!?]|\.(?!\d))/.test(next)) return true;
  return /\d/.test(previous) && /^[^\p{L}\d\\({|]/u.test(next);
}

/**
 * A pair of dollars in one line; what follows the second tells a formula from prices. At the end of a growing text
 * that is still to come, and "from $5 to $" must not turn into a formula until the amount is there.
 */
export const inlineDollarRule: Rule = (src) => {
  const match = /^\$(?!\$)((?:\\.|[^\\$\n\r\u2028\u2029])+)\$(?=[\s?!.,:)\]}？！。，：]|$)/.exec(src);
  if (!match || isTwoPrices(match[1]) || (match[0] === src && PRICE_TO_COME_RE.test(src))) return undefined;
  return { raw: match[0], text: match[1].trim() };
};

const BLOCK_RULES = [blockBracketRule, blockDollarRule, blockAmsRule];
const BLOCK_NEEDLES = ['\\[', '$$', '\\begin{'];

function findFormula(src: string, rules: readonly Rule[]): Formula | undefined {
  const near = src.slice(0, LONGEST_FORMULA);
  for (const rule of rules) {
    const formula = rule(near);
    if (formula) return formula;
  }
  return undefined;
}

/** Where the first of the needles stands, or nothing. The others are looked for only before what is found. */
function earliestIndex(src: string, needles: readonly string[]): number | undefined {
  return needles.reduce<number | undefined>((first, needle) => {
    const index = src.slice(0, first && first + needle.length).indexOf(needle);
    return index === -1 ? first : index;
  }, undefined);
}

/**
 * Where the first display formula begins in the paragraph at hand, or nothing. The lexer cuts the paragraph there
 * and, if no formula comes, joins it with a line break that nobody wrote. A delimiter that is never closed must
 * therefore not count; if the first of its kind isn't, neither is a later one.
 */
function findBlockFormula(src: string): number | undefined {
  const end = src.indexOf('\n\n');
  const paragraph = end === -1 ? src : src.slice(0, end);
  const environments = paragraph.includes('\\begin{') ? AMS_NAMES.map((name) => `\\begin{${name}}`) : [];
  const starts = [
    paragraph.search(/\\\[(?!`)/),
    paragraph.search(/\$\$(?!`)/),
    ...environments.map((opener) => paragraph.indexOf(opener))
  ].filter((index) => index >= 0 && findFormula(src.slice(index), BLOCK_RULES));
  return starts.length > 0 ? Math.min(...starts) : undefined;
}

/** Where a display formula may yet begin in a text that goes on, or nothing. */
function findOpenFormula(text: string): number | undefined {
  // The end of the text must not count as the end of a line.
  const src = `${text} `;
  let from = 0;
  for (;;) {
    const index = earliestIndex(src.slice(from), BLOCK_NEEDLES);
    if (index === undefined) return undefined;
    from += index;
    const formula = findFormula(src.slice(from), BLOCK_RULES);
    if (!formula) return from;
    from += formula.raw.length;
  }
}

/** Cuts TeX formulas out of markdown, in the delimiters that language models write. */
export function markedKatex({ singleDollarInline = false }: MarkedKatexOptions = {}): MarkedExtension {
  const inlineRules = singleDollarInline ? [inlineParenRule, inlineDollarRule] : [inlineParenRule];
  const inlineNeedles = singleDollarInline ? ['$', '\\('] : ['\\('];

  const block: TokenizerExtension = {
    name: BLOCK_KATEX_TOKEN,
    level: 'block',
    // The lexer asks with the whole rest of the text. Without a lexer, a growing text asks about a part of it.
    start(src) {
      return this.lexer ? findBlockFormula(src) : findOpenFormula(src);
    },
    tokenizer(src) {
      const formula = findFormula(src, BLOCK_RULES);
      return formula && { type: BLOCK_KATEX_TOKEN, ...formula, displayMode: true };
    }
  };
  const inline: TokenizerExtension = {
    name: INLINE_KATEX_TOKEN,
    level: 'inline',
    start(src) {
      // The lexer cuts a text before these by itself and asks again behind them.
      const cut = src.slice(0, 100).search(/[\\<![`*_]/);
      return earliestIndex(cut === -1 ? src : src.slice(0, cut + 2), inlineNeedles);
    },
    tokenizer(src, before) {
      if (isMoney(src, before.at(-1)?.raw)) return undefined;
      const formula = findFormula(src, inlineRules);
      return formula && { type: INLINE_KATEX_TOKEN, ...formula, displayMode: false };
    }
  };

  // The lexer keeps the unknown key among its options, so that parses with and without `$x$` are cached apart.
  const config = { _vellumfoldKatexConfig: JSON.stringify({ singleDollarInline }) };
  return tailWindowSafeExtension({ ...config, extensions: [block, inline] });
}
