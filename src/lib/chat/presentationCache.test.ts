/*
 * Checks the bounded cache by itself, then the presentations, size accounting and content keys
 * used with it. Identity and call counts show whether work was shared, kept or done again.
 */
import { expect, it, vi } from 'vitest';
import { contentKey } from './contentKey';
import { createPresentationCache, createPresentationCaches } from './presentationCache';
import { resultPresentation, retainableBytes } from './resultPresentation';

it('makes room by giving up what was used longest ago', () => {
  const cache = createPresentationCache({ entries: 2, bytes: 100 });
  cache.put('a', 1, 20);
  cache.put('b', 2, 20);
  // Reading 'a' makes it the latest used, so 'b' goes when 'c' exceeds the two entries.
  cache.get('a');
  cache.put('c', 3, 20);
  expect([cache.get('a'), cache.get('b'), cache.get('c')]).toEqual([1, undefined, 3]);
  // The key counts 2 bytes, so this weighs 101 and is refused before the old value is removed.
  cache.put('a', 'too large', 99);
  expect(cache.get('a')).toBe(1);
  // With 82 more, 'c' goes for the entry limit, then 'a' because 22 + 82 is still above 100.
  cache.put('d', 4, 80);
  expect(cache.stats()).toEqual({ entries: 1, bytes: 82, pending: 0, hits: 4, misses: 1 });
});

it('shares running work, keeps nothing that ends after a clearing, and nothing that failed', async () => {
  const { highlights, parsed } = createPresentationCaches();
  const ends: (() => void)[] = [];
  const work = vi.fn(() => new Promise<string>((resolve) => ends.push(() => resolve('markup'))));
  const compute = (cache: typeof parsed) => cache.compute('key', work, () => 10);
  const shared = [compute(highlights), compute(highlights)];
  expect(work).toHaveBeenCalledTimes(1);
  highlights.clear();
  ends[0]();
  expect(await Promise.all(shared)).toEqual(['markup', 'markup']);
  expect(highlights.stats()).toMatchObject({ entries: 0, pending: 0 });

  // `parsed` has no room for pending work, so neither call joins the other and `work` runs twice
  // more.
  const own = [compute(parsed), compute(parsed)];
  expect(work).toHaveBeenCalledTimes(3);
  ends.forEach((end) => end());
  await Promise.all(own);

  const failing = highlights.compute(
    'bad',
    () => Promise.reject(new Error('no')),
    () => 1
  );
  await expect(failing).rejects.toThrow('no');
  expect(highlights.stats()).toMatchObject({ entries: 0, pending: 0 });
});

// The rows that aren't kept differ from the first in one point each, the tool's name or the text.
it.each([
  ['run_code', '{"rows":[1]}', '{}', true],
  ['read', '{"rows":[1]}', '{}', false],
  ['run_code', '{"total_tokens":1}', '{}', false],
  ['run_code', '{"link":"HTTPS://example.com"}', '{}', false],
  ['run_code', '{"path":"/file?X-Amz-Date=1"}', '{}', false],
  ['run_code', '{"header":"Authorization : Bearer x"}', '{}', false],
  ['run_code', '42', '{}', false]
])('keeps the parsed result of %s %s: %s', (toolName, text, queryText, isKept) => {
  const caches = createPresentationCaches();
  const parse = vi.fn((result: unknown) => (typeof result === 'object' ? { result } : null));
  const source = { text, queryText, toolName, toolView: { parse }, caches };
  const [first, second] = [resultPresentation(source), resultPresentation(source)];
  expect(first === second).toBe(isKept);
  expect(Object.isFrozen(first.parsed) || first.parsed === 42).toBe(isKept || first.parsed === 42);
  // Other query texts need a parse of their own: one shared plus two makes 3, or 4 when nothing is
  // kept.
  resultPresentation({ ...source, queryText: undefined });
  resultPresentation({ ...source, queryText: '' });
  expect(parse).toHaveBeenCalledTimes(isKept ? 3 : 4);
});

it('counts a container once', () => {
  const shared = {};
  expect(retainableBytes({ parsed: null, parsedQuery: null, view: shared }, [])).toBe(162);
  // The second reference adds its 8, but the object's 32 come in once; counting it twice would
  // give 112.
  expect(retainableBytes([shared, shared], [])).toBe(32 + 8 + 32 + 8);
});

it('tells texts apart by their content key', () => {
  const texts = Array.from({ length: 200_000 }, (_, index) => `{"row":${index}}`);
  expect(new Set(texts.map(contentKey)).size).toBe(texts.length);
  expect(new Set(['', '\0', '\0\0', 'ab', 'ba', 'a', 'b'].map(contentKey)).size).toBe(7);
});
