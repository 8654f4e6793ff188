import { expect, test } from 'vitest';
import type { StreamingTextMetadata } from './ledger';
import { segmentText, StreamingTextSegments, type TextSpan } from './segments';

/** A text of which each character came with the batch that `batches` tells at its place. */
const metadataOf = (batches: string, current = Number(batches.at(-1))): StreamingTextMetadata => ({
  epoch: 1,
  leafId: '0:0',
  renderBatchId: current,
  provenance: 'exact',
  ranges: [...batches].map((batch, start) => ({
    start,
    end: start + 1,
    originId: `0:${start}`,
    change: batch === '0' ? 'baseline' : 'append',
    batchId: Number(batch),
    revealedBeforeBatch: Number(batch) < current
  }))
});

const describe = (segments: ReturnType<StreamingTextSegments['update']>) =>
  segments.map(({ text, isNew, batchIndex }) => `${text}${isNew ? '!' : ''}${batchIndex}`);

test('a word that grows stays the same and is new once; later ones follow on in their batch', () => {
  const segments = new StreamingTextSegments();
  const first = segments.update('a Hel', metadataOf('01111'));
  expect(describe(first)).toEqual(['a0', ' !0', 'Hel!1']);
  const second = segments.update('a Hello b', metadataOf('011112222'));
  expect(describe(second)).toEqual(['a0', ' !0', 'Hello!1', ' !0', 'b!1']);
  expect(second.map(({ id }) => id).slice(0, 3)).toEqual(first.map(({ id }) => id));
  expect(second[0]).toBe(first[0]);
  // Drawn anew by another component.
  expect(describe(new StreamingTextSegments().update('a Hello b', metadataOf('011112222', 3)))).toEqual([
    'a0',
    ' 0',
    'Hello1',
    ' 0',
    'b1'
  ]);
});

test('letters are cut where readers see them end, and another way of cutting makes nothing new', () => {
  const segments = new StreamingTextSegments();
  const text = 'e\u0301👩‍👩‍👧';
  const metadata = metadataOf('1'.repeat(text.length));
  expect(segments.update(text, metadata, 'grapheme').map((segment) => segment.text)).toEqual([
    'e\u0301',
    '👩‍👩‍👧'
  ]);
  expect(segments.update(text, metadata).some(({ isNew }) => isNew)).toBe(false);
});

test('of a text without a history nothing is new', () => {
  const [word] = new StreamingTextSegments().update('word');
  expect(word).toMatchObject({ id: '0:word::plain:0', isNew: false, change: 'baseline', batchId: 0 });
  expect(new StreamingTextSegments().update('')).toEqual([]);
});

test.each<[unknown, string]>([
  ['ab', 'an array of spans'],
  [[{ text: 'a', start: 0, end: 1 }], 'must cover all text'],
  [[{ text: 'b', start: 1, end: 2 }], 'ordered UTF-16 spans'],
  [[{ text: '', start: 0, end: 0 }], 'ordered UTF-16 spans'],
  [[{ text: 'xb', start: 0, end: 2 }], 'ordered UTF-16 spans']
])('a segmenter that leaves out or changes something is refused: %j', (spans, message) => {
  expect(() => segmentText('ab', 'word', undefined, () => spans as TextSpan[])).toThrow(message);
});
