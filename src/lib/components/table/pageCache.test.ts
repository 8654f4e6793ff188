import { expect, test } from 'vitest';
import { createPageCache } from './pageCache';

const cached = (cache: ReturnType<typeof createPageCache>) => [...cache.pages.keys()].sort((a, b) => a - b);

test('a page is given up after three failures in a row, until it is forgotten', () => {
  const cache = createPageCache({ pageSize: 10 });
  const fail = () => {
    expect(cache.shouldFetch(2)).toBe(true);
    cache.setLoading(2);
    expect(cache.shouldFetch(2)).toBe(false);
    cache.setFailed(2, false, 'offline');
  };
  fail();
  fail();
  cache.setLoading(2);
  cache.setLoaded(2, [{ a: 1 }]);
  expect([cache.rowAt(20), cache.rowAt(21), cache.rowAt(5)]).toEqual([{ a: 1 }, null, null]);
  cache.pages.delete(2);
  fail();
  fail();
  // Whoever drops a page that is under way does not make its failures undone.
  cache.setLoading(2);
  cache.pages.delete(2);
  expect(cache.attemptsFor(2)).toBe(2);
  fail();
  expect(cache.shouldFetch(2)).toBe(false);
  cache.evictDistantPages(900, 910);
  expect([cache.shouldFetch(2), cache.attemptsFor(2)]).toEqual([true, 0]);
});

test('the failure shown is that of the rows in view, and a lost dataset goes before all others', () => {
  const cache = createPageCache({ pageSize: 10 });
  cache.setFailed(0, false, 'offline');
  cache.setFailed(2, true, 'expired');
  expect(cache.errorFor(0, 10)).toEqual({ gone: false, message: 'offline' });
  expect(cache.errorFor(5, 25)).toEqual({ gone: true, message: 'expired' });
  expect([cache.errorFor(10, 20), cache.errorFor(0, 0)]).toEqual([null, null]);
  expect(cache.shouldFetch(2)).toBe(false);
});

test('only pages near the reader are kept, and those under way', () => {
  const cache = createPageCache({ pageSize: 10, cacheRadius: 1 });
  for (let page = 0; page < 9; page++) cache.setLoaded(page, []);
  cache.setLoading(0);
  cache.evictDistantPages(45, 55);
  expect(cached(cache)).toEqual([0, 3, 4, 5, 6]);
});
