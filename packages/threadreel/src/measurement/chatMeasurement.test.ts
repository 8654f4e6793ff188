import { expect, test } from 'vitest';
import {
  calculateOffsetForIndex,
  calculateTotalHeight,
  calculateVisibleRange,
  ChatHeightCache
} from './chatMeasurement';

const ESTIMATE = 70;
const same = (id: string) => id;
const totalOf = (ids: string[], cache: ChatHeightCache) => calculateTotalHeight(ids, same, cache, ESTIMATE);

/** A fixed sequence of numbers below `limit`. */
function numbers(seed: number) {
  return (limit: number) => (seed = (seed * 48_271) % 2_147_483_647) % limit;
}

test('offsets and the visible range equal a plain sum, whatever happens to the list', () => {
  const next = numbers(7);
  const cache = new ChatHeightCache();
  let ids: string[] = [];
  let created = 0;
  const fresh = (count: number) => Array.from({ length: count }, () => `m${created++}`);

  for (let step = 0; step < 2_000; step++) {
    const at = next(ids.length + 1);
    const changes = [
      () => [...ids, ...fresh(next(4))],
      () => [...fresh(next(4)), ...ids],
      () => [...ids.slice(0, at), ...ids.slice(at + 1)],
      () => [...ids.slice(at), ...ids.slice(0, at)],
      () => (ids.length > 60 ? [] : ids)
    ];
    ids = changes[next(changes.length)]();
    if (ids.length > 0) cache.set(ids[next(ids.length)], 10 + next(300));

    const tops = [0];
    for (const id of ids) tops.push(tops[tops.length - 1] + (cache.get(id) ?? ESTIMATE));
    const index = next(ids.length + 3);
    expect(calculateOffsetForIndex(ids, index, same, cache, ESTIMATE)).toBe(
      tops[Math.min(index, ids.length)]
    );
    expect(totalOf(ids, cache)).toBe(tops[ids.length]);

    const scrollTop = next(tops[ids.length] + 100);
    const inView = [...ids.keys()].filter((i) => tops[i + 1] > scrollTop && tops[i] < scrollTop + 200);
    const range = calculateVisibleRange({
      messages: ids,
      getMessageId: same,
      heightCache: cache,
      estimatedHeight: ESTIMATE,
      totalHeight: 1e6,
      scrollTop,
      viewportHeight: 200,
      headerHeight: 0,
      footerHeight: 0,
      overscan: 0
    });
    const last = Math.max(0, ids.length - 1);
    expect([range.visibleStart, range.visibleEnd]).toEqual([inView[0] ?? last, inView.at(-1) ?? last]);
  }
});

test('a message that takes another’s place keeps its height, one that only moves keeps its own', () => {
  const cache = new ChatHeightCache();
  cache.set('live', 500);
  expect(totalOf(['a', 'live'], cache)).toBe(570);
  expect(totalOf(['a', 'stored'], cache)).toBe(570);
  expect([cache.get('live'), cache.get('stored')]).toEqual([undefined, 500]);

  expect(totalOf(['stored', 'a'], cache)).toBe(570);
  expect([cache.get('stored'), cache.get('a')]).toEqual([500, undefined]);
});

test('many heights of one turn make one change of version', async () => {
  const cache = new ChatHeightCache();
  for (const id of ['a', 'b', 'c']) cache.set(id, 10);
  expect(cache.set('a', 10)).toBe(false);
  expect([totalOf(['a', 'b', 'c'], cache), cache.version]).toEqual([30, 0]);
  await Promise.resolve();
  expect(cache.version).toBe(1);

  cache.set('a', 20);
  cache.flushPendingBump();
  await Promise.resolve();
  expect(cache.version).toBe(2);
  cache.delete('a');
  expect([totalOf(['a', 'b', 'c'], cache), cache.version]).toEqual([90, 3]);
});

test('the range of a short list takes the free space above it into account, and a list without room draws one message', () => {
  const inputs = {
    messages: ['a', 'b', 'c', 'd'],
    getMessageId: same,
    heightCache: new ChatHeightCache(),
    estimatedHeight: 100,
    totalHeight: 400,
    scrollTop: 0,
    viewportHeight: 600,
    headerHeight: 50,
    footerHeight: 0,
    overscan: 1
  };
  expect(calculateVisibleRange(inputs)).toEqual({ start: 0, end: 3, visibleStart: 0, visibleEnd: 3 });
  expect(calculateVisibleRange({ ...inputs, viewportHeight: 0 }).end).toBe(0);
  const scrolled = { ...inputs, viewportHeight: 100, scrollTop: 250 };
  expect(calculateVisibleRange(scrolled)).toEqual({ start: 1, end: 3, visibleStart: 2, visibleEnd: 2 });
});
