import { expect, test } from 'vitest';
import {
  isSameStableNode,
  isSemanticallyEqual,
  reuseStableNode,
  reuseStableNodeArray,
  reuseStableTokenArrayInPlace,
  reuseStableTokenTree
} from './stableNodes';
import type { Token } from './token';

const text = (raw: string): Token => ({ type: 'text', raw, text: raw });
const paragraph = (...tokens: Token[]): Token => ({
  type: 'paragraph',
  raw: tokens.map(({ raw }) => raw).join(''),
  tokens
});

const callable = (): void => {};
const date = new Date(0);

test.each([
  ['fields in another order', { type: 'a', lang: 'ts' }, { lang: 'ts', type: 'a' }, true],
  ['a field without value and a missing one', { type: 'a', lang: undefined }, { type: 'a' }, true],
  ['another language', { type: 'code', raw: 'x', lang: 'ts' }, { type: 'code', raw: 'x', lang: 'js' }, false],
  ['the same alignments', { align: ['left', null] }, { align: ['left', null] }, true],
  ['another alignment', { align: ['left', null] }, { align: ['left', 'center'] }, false],
  ['a list and a record', { align: [] }, { align: {} }, false],
  ['NaN', { start: NaN }, { start: NaN }, false],
  ['one function in a field', { run: callable }, { run: callable }, false],
  ['one function in a list', [callable], [callable], true],
  ['equal dates', { at: new Date(0) }, { at: new Date(0) }, false],
  ['one date', { at: date }, { at: date }, true]
])('tokens are equal only when every renderer would draw the same: %s', (_name, a, b, expected) => {
  expect(isSemanticallyEqual(a, b)).toBe(expected);
});

test('a paragraph whose label became a link differs although its source is the same', () => {
  const before = paragraph(text('[a]'));
  const after = paragraph({ type: 'link', raw: '[a]', href: '/a', tokens: [text('a')] });
  expect(isSameStableNode(before, after)).toBe(false);
});

test('a changed node keeps its unchanged children, and only they are copied over', () => {
  const before = paragraph(text('a'), text('b'));
  const after = paragraph(text('a'), text('bc'), text('d'));
  const kept = [...after.tokens!];
  const merged = reuseStableNode(before, after);
  expect(merged).toEqual(after);
  expect(merged).not.toBe(after);
  expect(merged.tokens![0]).toBe(before.tokens![0]);
  expect(merged.tokens![1]).toBe(kept[1]);
  expect(after.tokens).toEqual(kept);

  const unrelated = [text('x')];
  expect(reuseStableNodeArray([text('y')], unrelated)).toBe(unrelated);
});

test('an unchanged cell is kept in a table that grew', () => {
  const cell = (content: string): object => ({ text: content, tokens: [text(content)] });
  const table = (...rows: object[][]): Token =>
    ({ type: 'table', raw: `${rows.length}`, rows }) as unknown as Token;
  const before = table([cell('a'), cell('b')]);
  const [merged] = reuseStableTokenTree([before], [table([cell('a'), cell('c')], [cell('d')])]);
  expect(merged.rows![0][0]).toBe(before.rows![0][0]);
  expect(merged.rows![1]).toEqual([cell('d')]);
});

test('the previous roots are put back up to the first that changed, which is merged', () => {
  const previous = [paragraph(text('a')), paragraph(text('b')), paragraph(text('c'), text('d'))];
  const next = [previous[0], paragraph(text('b')), paragraph(text('c'), text('de')), paragraph(text('f'))];
  const last = next[3];
  const result = reuseStableTokenArrayInPlace(previous, next, 2, 1);
  expect(result).toBe(next);
  expect(result[1]).toBe(previous[1]);
  expect(result[2].tokens![0]).toBe(previous[2].tokens![0]);
  expect(result[3]).toBe(last);

  const shorter = [paragraph(text('a'))];
  expect(reuseStableTokenArrayInPlace(previous, shorter, 9, 0)).toEqual([previous[0]]);
  expect(shorter[0]).toBe(previous[0]);
});
