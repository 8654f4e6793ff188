import { expect, test } from 'vitest';
import type { Token } from '../tokens';
import { shrinkHtmlTokens } from './htmlCleanup';
import { hasHtmlSpanMismatch, isFromUnterminatedHtmlBlock } from './htmlSpans';
import { extractAttributes, isUnterminatedHtmlBlock } from './htmlTags';
import { lexAndClean } from './lexAndClean';

const lex = (source: string): Token[] => lexAndClean(source, { gfm: true }, false);
const lexInline = (source: string): Token[] => lexAndClean(source, { gfm: true }, true);

/** The tree as one line: elements with their attributes and children, every other token by its text. */
function outline(tokens: readonly Token[]): string {
  return tokens
    .map((token) => {
      if (token.type !== 'html') return token.tokens ? `${token.type}(${outline(token.tokens)})` : token.raw;
      if (!token.tag) return `?${token.raw}`;
      const attributes = Object.entries(token.attributes!).map(([name, value]) => ` ${name}=${value}`);
      return `<${token.tag}${attributes.join('')}>${token.tokens ? `{${outline(token.tokens)}}` : ''}`;
    })
    .join('|');
}

test.each([
  ['<b>bold</b>', '<b>{bold}'],
  ['<b><i>x</i></b>', '<b>{<i>{x}}'],
  ['<a>x</b>', '?<a>|x|?</b>'],
  ['a<br>b<br/>c', 'a|<br>{}|b|<br>{}|c'],
  ['<a href=/docs/>x</a>', '<a>{x}'],
  ['<B>x</b>', '<b>{x}']
])('inline tags are paired: %s', (source, expected) => {
  expect(outline(lexInline(source))).toBe(expected);
});

test.each([
  ['<div class="a">\n<p>hi</p>\n</div>', '<div class=a>{<p>{hi}}'],
  ['<div>one<div/>two</div>', '<div>{one|<div>{}|two}'],
  ['<div><b>Hello</b> <i>world</i></div>', '<div>{<b>{Hello}| |<i>{world}}'],
  ['<div><b>a </b><i> </i>b</div>', '<div>{<b>{a }|<i>{ }|b}'],
  ['<div>a<!-- <b> -->b &amp; c</div>', '<div>{ab & c}'],
  ['<ul><li>a<li>b</ul>', '<ul>{<li>|a|<li>|b}'],
  ['<!-- a --> <!-- b -->', ''],
  [
    '<details><summary>s</summary>\n\n*x*\n\n</details>',
    '<details>{<summary>{s}|\n\n|paragraph(em(x))|\n\n}'
  ],
  ['<div>\n\nx\n\n  </div>', '<div>{\n\n|paragraph(x)|\n\n}'],
  [
    '<table><tr><td>\n\na\n\n</td><td>b</td>\n</tr></table>',
    '<table>{<tr>{<td>{\n\n|paragraph(a)|\n\n}|<td>{b}}}'
  ],
  ['<div><p>\n\nx\n\n</p><!-- </i> --></div>', '<div>{<p>{\n\n|paragraph(x)|\n\n}}']
])('a block of html becomes elements: %j', (source, expected) => {
  expect(outline(lex(source))).toBe(expected);
});

test('an attribute reads the same in a line and in a block', () => {
  const tag = '<a href="/x?a=1&amp;b=2&copy=3" title=\'"q" &lt;\' hidden>';
  const expected = { href: '/x?a=1&b=2&copy=3', title: '"q" <', hidden: '' };
  expect(lexInline(`${tag}x</a>`)[0].attributes).toEqual(expected);
  expect(lex(`<p>${tag}x</a></p>`)[0].tokens![0].attributes).toEqual(expected);
  const [across] = lex('<section title="&amp;lt;"><p>a</p>\n\nb\n\n</section>');
  expect(across).toMatchObject({ attributes: { title: '&lt;' }, tokens: [{}, {}, {}, {}] });
});

test.each([
  ['<input type="text" required disabled>', { type: 'text', required: '', disabled: '' }],
  ['<i title="foo bar baz">', { title: 'foo bar baz' }],
  ['<i title="a" title="b" title>', { title: 'b' }],
  ['<i a=b constructor c="', { constructor: '', c: '' }]
])('attributes with quotes and without a value are taken: %s', (raw, expected) => {
  expect(extractAttributes(raw)).toEqual(expected);
});

test.each([
  '<div>\n<p>hi</p>\n</div>\n',
  '<b>a</b> <i>b</i>\n\ntext',
  '<details><summary>s</summary>\n\nx\n\n</details>\n\ny',
  'a <br> <img src="x" > b\n',
  '<p>&amp;<br></p>tail\n',
  'a\n\n</td>\n</tr>\n\nb'
])('the roots account for the whole source: %j', (source) => {
  const lengths = lex(source).map((root) => root.sourceLength ?? root.raw.length);
  expect(lengths.reduce((sum, length) => sum + length, 0)).toBe(source.length);
});

test.each([
  ['<!-- a', true],
  ['<!-- a\n\nb -->', false],
  ['<!-->', false],
  ['   <?php', true],
  ['<!DOCTYPE html', true],
  ['<![CDATA[ ]]>', false],
  ['<pre>\nx', true],
  ['<PRE>\nx</pre>', false],
  ['<div>', false],
  ['    <!-- a', false]
])('a block that no blank line ends is open until its terminator: %j', (raw, expected) => {
  expect(isUnterminatedHtmlBlock(raw)).toBe(expected);
  if (expected) expect(lex(raw).every(isFromUnterminatedHtmlBlock)).toBe(true);
});

test.each([
  ['<div>', true],
  ['<div class="a', true],
  ['<div>x</div>', false],
  ['</div>', false],
  ['<hr>', false],
  ['text', false]
])('a root that is still open is known as such: %s', (source, expected) => {
  expect(lex(source).some(hasHtmlSpanMismatch)).toBe(expected);
});

test('list items are numbered, and what has no html keeps its object', () => {
  const [list] = lex('- a\n- b <b>c</b>\n');
  expect(list.items!.map((item) => item.listItemIndex)).toEqual([0, 1]);
  const items = list.items!;
  expect(shrinkHtmlTokens([list])[0].items).toEqual(items);
  expect(list.items![1]).toBe(items[1]);
});
