import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CacheConfigError, MemoryCache, type CacheOptions } from './memoryCache';

beforeEach(() => void vi.useFakeTimers({ now: 1000 }));
afterEach(() => void vi.useRealTimers());

const weigh = (value: number): number => value;

test.each<[CacheOptions<number>, string]>([
  [{ maxSize: -1, ttl: -1 }, 'maxSize must be a non-negative number'],
  [{ ttl: -1, maxWeight: NaN }, 'ttl must be a non-negative number'],
  [{ maxWeight: NaN }, 'maxWeight must be a non-negative number'],
  [{ maxWeight: 10 }, 'sizeCalculation is required when maxWeight is greater than 0']
])('options that make no sense are refused: %j', (options, message) => {
  expect(() => new MemoryCache(options)).toThrow(new CacheConfigError(message));
});

test('the least recently used entry gives way; asking whether an entry exists is no use of it', () => {
  const cache = new MemoryCache<string>({ maxSize: 2 });
  cache.set('a', '1');
  cache.set('b', '2');
  cache.get('a');
  cache.has('b');
  cache.set('c', '3');
  expect(cache.keys()).toEqual(['a', 'c']);
  cache.set('a', '4');
  expect(cache.entries()).toEqual([
    ['c', '3'],
    ['a', '4']
  ]);
});

test('an entry lives from its last write on, however often it is read', () => {
  const onExpire = vi.fn();
  const onMiss = vi.fn();
  const cache = new MemoryCache<string>({ ttl: 1000, hooks: { onExpire, onMiss } });
  cache.set('a', '1');
  vi.advanceTimersByTime(1000);
  expect(cache.get('a')).toBe('1');
  vi.advanceTimersByTime(1);
  expect(cache.get('a')).toBeUndefined();
  expect(onExpire).toHaveBeenCalledWith({ key: 'a', value: '1', source: 'get' });
  expect(onMiss).toHaveBeenCalledWith({ key: 'a', reason: 'expired' });
  expect(cache.getStats()).toEqual({ hits: 1, misses: 1, evictions: 0, expirations: 1, size: 0, weight: 0 });
});

test('expired entries make room before living ones do, whatever was written again since', async () => {
  const cache = new MemoryCache<number>({ ttl: 1000, maxSize: 3 });
  for (const key of ['a', 'b', 'c']) cache.set(key, 0);
  vi.advanceTimersByTime(600);
  for (let round = 0; round < 20; round++) for (const key of ['a', 'c']) cache.set(key, round);
  vi.advanceTimersByTime(600);
  cache.set('d', 1);
  await Promise.resolve();
  expect(cache.keys()).toEqual(['a', 'c', 'd']);
  vi.advanceTimersByTime(600);
  expect(cache.prune()).toBe(2);
  expect(cache.getStats()).toMatchObject({ evictions: 0, expirations: 3 });
});

test('the weights stay below their limit', () => {
  const onSet = vi.fn();
  const cache = new MemoryCache<number>({ maxWeight: 10, sizeCalculation: weigh, hooks: { onSet } });
  for (const key of ['a', 'b', 'c']) cache.set(key, 4);
  expect(cache.keys()).toEqual(['b', 'c']);
  expect(() => cache.set('b', -1)).toThrow(RangeError);
  expect(cache.getStats().weight).toBe(8);
  cache.set('b', 11);
  expect(cache.keys()).toEqual(['c']);
  expect(onSet).toHaveBeenCalledTimes(3);
});

test('an entry may hold nothing', () => {
  const cache = new MemoryCache<string | null | undefined>();
  cache.set('none', undefined);
  cache.set('null', null);
  expect(cache.has('none')).toBe(true);
  expect(cache.values()).toEqual([undefined, null]);
});

test('callers that ask for a missing key share one fetch, and a failed one is tried again', async () => {
  const cache = new MemoryCache<string>();
  const fetcher = vi.fn(async () => 'value');
  const values: Promise<string>[] = [];
  for (let turn = 0; turn < 6; turn++) {
    values.push(cache.getOrSet('a', fetcher));
    await Promise.resolve();
  }
  expect(new Set(await Promise.all(values))).toEqual(new Set(['value']));
  expect(fetcher).toHaveBeenCalledTimes(1);

  const fail = (): never => {
    throw new Error('down');
  };
  await expect(Promise.all([cache.getOrSet('b', fail), cache.getOrSet('b', fetcher)])).rejects.toThrow(
    'down'
  );
  await expect(cache.getOrSet('b', fetcher)).resolves.toBe('value');
  await expect(cache.getOrSet('c', () => Promise.reject(new Error('late')))).rejects.toThrow('late');
  await expect(cache.getOrSet('c', fetcher)).resolves.toBe('value');
});

test('keys leave by prefix and by pattern, in which only the star is special', () => {
  const cache = new MemoryCache<number>();
  const keys = ['user:1:name', 'user:1:email', 'post:', 'post:a.b', 'post:axb'];
  for (const key of keys) cache.set(key, 1);
  expect(cache.deleteByMagicString('user:*:name')).toBe(1);
  expect(cache.deleteByMagicString('post:a.b')).toBe(1);
  expect(cache.deleteByPrefix('user:')).toBe(1);
  expect(cache.deleteByMagicString('post:*')).toBe(2);
});

test('a failing hook disturbs nothing', () => {
  const onSet = (): never => {
    throw new Error('hook');
  };
  const cache = new MemoryCache<number>({ hooks: { onSet } });
  cache.set('a', 1);
  expect(cache.get('a')).toBe(1);
});
