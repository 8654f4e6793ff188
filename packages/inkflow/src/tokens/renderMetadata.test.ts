import { expect, test } from 'vitest';
import { createRenderMetadata } from './renderMetadata';
import type { Token } from './token';

const span = (type: string, sourceLength: number, fields: Partial<Token> = {}): Token => ({
  type,
  raw: '',
  sourceLength,
  ...fields
});
const heading = (title: string): Token => ({ type: 'heading', raw: `# ${title}\n`, text: title });

test('a token is keyed by where it begins, a child by its parent and the siblings before it', () => {
  const children = [span('text', 0), span('text', 0), span('text', 5), span('text', 1)];
  const cells = [
    { text: 'ab', tokens: [] },
    { text: '', tokens: [] }
  ];
  const rows = [cells, [{ text: 'c', tokens: [] }]];
  const roots = [span('paragraph', 120, { tokens: children }), span('table', 9, { header: [], rows })];
  const metadata = createRenderMetadata();
  expect(metadata.prepareTokensForRender(roots, {}, { source: 'x' })).toBe(roots);

  const keys = (nodes: readonly object[]): unknown[] =>
    nodes.map((node, i) => metadata.getStableNodeKey(node, i));
  expect(keys(roots)).toEqual(['src:0', 'src:120']);
  expect(keys(children)).toEqual(['src:0:zero:0', 'src:0:zero:1', 'src:0', 'src:5']);
  expect(rows.map((row, index) => metadata.getStableRowKey(row, index))).toEqual([
    'src:120:row:0',
    'src:120:row:1'
  ]);
  expect(keys(cells)).toEqual(['src:120', 'src:122:zero:1']);
});

test('only the segments from the first changed root on are made anew', () => {
  const metadata = createRenderMetadata();
  const roots = [3000, 2000, 10000, 50].map((length) => span('paragraph', length));
  metadata.prepareTokensForRender(roots, {}, { source: 'x' });
  const before = metadata.getRootSegments(roots)!;
  expect(before.map(({ id, tokens }) => [id, tokens.length])).toEqual([
    [0, 2],
    [1, 1],
    [3, 1]
  ]);

  const grown = [...roots.slice(0, 3), span('paragraph', 90), span('paragraph', 9000)];
  metadata.prepareTokensForRender(grown, {}, { source: 'x', startIndex: 3, startOffset: 15000 });
  const after = metadata.getRootSegments(grown)!;
  expect(after[0]).toBe(before[0]);
  expect(after[1]).toBe(before[1]);
  expect(after[2].tokens).toEqual(grown.slice(3));
  expect(metadata.getRootSegments(roots)).toBeUndefined();

  metadata.prepareTokensForRender(grown, {}, { source: 'x', startIndex: 3, startOffset: 14 });
  expect(metadata.getRootSegments(grown)!.flatMap(({ tokens }) => tokens)).toEqual(grown);
});

test('headings that read alike are numbered, and a changed tail is numbered as in a fresh walk', () => {
  const metadata = createRenderMetadata();
  const ids = (roots: Token[]): unknown[] => roots.map((root) => metadata.getPreparedHeadingId(root));
  const roots = ['a', 'a', 'a 1', 'a'].map(heading);
  metadata.prepareTokensForRender(roots, {}, { source: 'x' });
  expect(ids(roots)).toEqual(['a', 'a-1', 'a-1-1', 'a-2']);

  const startOffset = roots.slice(0, 2).reduce((sum, { raw }) => sum + raw.length, 0);
  const changed = [...roots.slice(0, 2), ...['a', 'a 1'].map(heading)];
  metadata.prepareTokensForRender(changed, {}, { source: 'x', startIndex: 2, startOffset });
  expect(ids(changed)).toEqual(['a', 'a-1', 'a-2', 'a-1-1']);

  const options = { headerPrefix: 'm1-' };
  metadata.prepareTokensForRender(changed, options, { source: 'x', startIndex: 2, startOffset });
  expect(ids(changed)).toEqual(['m1-a', 'm1-a-1', 'm1-a-2', 'm1-a-1-1']);
  metadata.prepareTokensForRender(changed, { headerIds: false }, { source: 'x' });
  expect(ids(changed)).toEqual([undefined, undefined, undefined, undefined]);
});

test('a rebuilt root of a caller takes over its predecessor key, and no two roots share one', () => {
  const metadata = createRenderMetadata();
  const keysOf = (roots: Token[]): unknown[] => {
    metadata.prepareTokensForRender(roots, {}, {});
    return roots.map((root, index) => metadata.getStableNodeKey(root, index));
  };
  const child = span('text', 1);
  const root = span('paragraph', 1, { tokens: [child] });
  const [key] = keysOf([root]);
  expect(keysOf([root])).toEqual([key]);

  const rebuilt = span('paragraph', 2, { tokens: [child, span('text', 1)] });
  expect(new Set(keysOf([rebuilt, root])).size).toBe(2);
  expect(keysOf([rebuilt])[0]).not.toBe(key);

  const next = span('paragraph', 3, { tokens: [child] });
  const otherType = span('blockquote', 3, { tokens: [child] });
  const previous = metadata.getStableNodeKey(rebuilt, 0);
  expect(keysOf([otherType, next])).toEqual([otherType, previous]);
});
