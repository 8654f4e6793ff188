import { Lexer, Marked, type Token } from 'marked';
import { expect, test } from 'vitest';
import { IncrementalParser, lexAndClean } from '../parser';
import { markedKatex } from './markedKatex';

/** The formulas that the lexer cuts out of a text, outermost tokens first. */
function formulas(source: string, singleDollarInline = true): string[] {
  const { defaults } = new Marked().use(markedKatex({ singleDollarInline }));
  const collect = (tokens: Token[]): string[] =>
    tokens.flatMap((token) => {
      if (token.type === 'blockKatex' || token.type === 'inlineKatex') {
        return [`${token.displayMode ? 'block' : 'inline'} ${token.text}`];
      }
      return 'tokens' in token && token.tokens ? collect(token.tokens) : [];
    });
  return collect(new Lexer(defaults).lex(source));
}

test.each([
  ['\\[x\\]', ['block x']],
  ['\\[\nx\n\\]\nafter', ['block x']],
  ['before\n$$a\n+ b$$\nafter', ['block a\n+ b']],
  ['\\[x\\] and more', []],
  ['write `$$` before\n\nand after: `$$', []],
  ['what `$$` marks:\n$$x$$', ['block x']],
  ['$$5 and $$6', []],
  ['\\begin{equation}x\\end{equation} more', ['block \\begin{equation}x\\end{equation}']],
  ['\\begin{align*}a\\end{align*}', ['block \\begin{align*}a\\end{align*}']],
  ['\\begin{align}a\\end{align*}', []],
  ['\\begin{matrix}a\\end{matrix}', []],
  ['$$\\begin{aligned}a\\end{aligned}$$', ['block \\begin{aligned}a\\end{aligned}']]
])('a display formula stands by itself: %j', (source, expected) => {
  expect(formulas(source)).toEqual(expected);
});

test.each([
  ['so $x$.', ['inline x']],
  ['so $x$ and (also $y$)', ['inline x', 'inline y']],
  ['it costs $5,000 and more', []],
  ['between $5 and $10 each', []],
  ['no $x$5, no $x$$', []],
  ['from $5 to $', []],
  ['up by $5 (+$', []],
  ['for $5, or US$', []],
  ['if $5<price<$', []],
  ['"$5" or "$', []],
  ['$20/seat (or 200$ a year), from $1k to 2k$', []],
  ['10$ per parcel and 15$ elsewhere, or 20 $ for 2 $ more', []],
  ['Sales were US$ 5 million in 2023 and US$ 10 million in 2024.', []],
  ['revenue ($), cost ($) and margin (%)', []],
  ['It was $1,200 (all figures in US$), or $5 a day in $.', []],
  ['R$ 1.000 e R$ 2.000', []],
  ['cost in $, revenue in $. Or in $; and in $.', []],
  ['其中$x$。', ['inline x']],
  ['من 10$ إلى 9.8$.', []],
  ['3 $<$ 5, and 10 $x$', ['inline <', 'inline x']],
  ['$2ab = 6$ or $2 \\text{ or } 3$', ['inline 2ab = 6', 'inline 2 \\text{ or } 3']],
  ['of $2x$ and an $e^-$', ['inline 2x', 'inline e^-']],
  ['$a\\$b$ ', ['inline a\\$b']],
  ['$a\nb$', []],
  ['full width: $x$。', ['inline x']],
  ['**bold \\(a\nb\\)**', ['inline a\nb']]
])('a formula in a line, and a price: %j', (source, expected) => {
  expect(formulas(source)).toEqual(expected);
});

test('single dollars count only where they were asked for', () => {
  expect(formulas('so $x$ and \\(y\\)', false)).toEqual(['inline y']);
});

test('the tokens give back the source, also where a delimiter stands alone', () => {
  const source = 'a\n\n\\[x\\]\nb $y$ c $$5 and \\[ d\n\n$$z$$\ne $$6 \\begin{align} f\n';
  const { defaults } = new Marked().use(markedKatex({ singleDollarInline: true }));
  const raw = new Lexer(defaults).lex(source).map((token) => token.raw);
  expect(raw.join('')).toBe(source);
});

test.each([
  'Intro\n\n$$\na\n\nb\n$$\n\nThe end.\n\nMore.',
  'Of $$5 and\n\ntwo paragraphs\n\nlater $$\n\nend',
  '\\[\n\ny\n\\]\nnext\n\n\\begin{align}a\n\nb\\end{align} c\n\nd'
])('a formula that spans blank lines is found as soon as its end has come: %j', (source) => {
  const { defaults } = new Marked().use(markedKatex({ singleDollarInline: true }));
  const parser = new IncrementalParser(defaults as object);
  for (let end = 1; end <= source.length; end++) {
    const text = source.slice(0, end);
    expect(parser.update(text).tokens).toEqual(lexAndClean(text, defaults as object, false));
  }
});

test('a delimiter that stays open costs the text below it nothing, until its end comes', () => {
  const { defaults } = new Marked().use(markedKatex());
  const parser = new IncrementalParser(defaults as object);
  const text = 'It costs $$5.\n\n1. \\[ one\n\nTwo.\n\nThree';
  parser.update(text);
  expect(parser.update(`${text} and`)).toMatchObject({ usedTailWindow: true, reusedPrefixCount: 6 });
  expect(parser.update(`${text} and $$`).tokens.at(-1)).toMatchObject({ type: 'blockKatex' });
});
