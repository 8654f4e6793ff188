import { Marked, type MarkedExtension } from 'marked';
import { beforeEach, expect, test, vi } from 'vitest';
import type { Token } from '../tokens';
import { lexAndClean } from './lexAndClean';
import type { ParseOptions } from './options';
import { parseAndCacheTokens, parseAndCacheTokensAsync } from './parse';
import { isTailWindowSafe, TAIL_WINDOW_SAFE, tailWindowSafeExtension } from './tailWindowSafe';
import { getCacheKey, hashString, TokenCache, tokenCache } from './tokenCache';

beforeEach(() => tokenCache.clearAllTokens());

const SOURCE = '# a\n\n*b* [c]\n\n- d\n\n| e | f |\n|---|---|\n| g | h |\n';

test('a text is lexed once, and its hook sees each root once', () => {
  const walkTokens = vi.fn();
  const options = { walkTokens };
  const tokens = parseAndCacheTokens(SOURCE, options);
  expect(parseAndCacheTokens(SOURCE, options)).toBe(tokens);
  expect(walkTokens.mock.calls.map(([token]) => token)).toEqual(tokens);
  expect(parseAndCacheTokens(SOURCE, { walkTokens, breaks: true })).not.toBe(tokens);
});

test('the same text is another one as inline content', () => {
  const options = {};
  expect(parseAndCacheTokens('# a', options)[0].type).toBe('heading');
  expect(parseAndCacheTokens('# a', options, true)).toMatchObject([{ type: 'text', raw: '# a' }]);
  expect(parseAndCacheTokens('# a', options)[0].type).toBe('heading');
});

test('the asynchronous parse waits for the hook at every token, and keeps nothing when one fails', async () => {
  const seen: string[] = [];
  const walkTokens = vi.fn(async (token: Token) => {
    await Promise.resolve();
    seen.push(token.type);
  });
  const options: ParseOptions = { gfm: true, walkTokens };
  const tokens = await parseAndCacheTokensAsync(SOURCE, options);
  expect(seen).toEqual(expect.arrayContaining(['heading', 'em', 'list_item', 'text', 'table']));
  expect(await parseAndCacheTokensAsync(SOURCE, options)).toBe(tokens);

  walkTokens.mockRejectedValueOnce(new Error('offline'));
  await expect(parseAndCacheTokensAsync('other', options)).rejects.toThrow('offline');
  expect(tokenCache.hasTokens('other', options)).toBe(false);
});

test('given definitions serve a text and win over its own', () => {
  const links = { a: { href: '/given' } };
  const tokens = lexAndClean('[a]\n\n[a]: /own\n', {}, false, { links });
  expect(tokens[0].tokens).toMatchObject([{ type: 'link', href: '/given' }]);
  expect(tokens.some(({ type }) => type === 'def')).toBe(false);
  expect(links).toEqual({ a: { href: '/given' } });
});

test.each([
  ['Findings:\n-', ['paragraph']],
  ['# a\n\nFindings:\n- ', ['heading', 'space', 'paragraph']],
  ['Findings:\n- b', ['paragraph', 'list']],
  ['Findings:\n-\nb', ['heading', 'paragraph']],
  ['Findings\n---', ['heading']]
])('a list that is about to begin makes no heading of the text above it: %j', (source, types) => {
  expect(lexAndClean(source, {}, false).map(({ type }) => type)).toEqual(types);
});

test.each([
  ['a\n\n*', ['paragraph', 'space', 'paragraph']],
  ['* a\n*', ['list']],
  ['| a', ['table']],
  ['| a | b\\|c |\n|--', ['table']],
  ['|a| is small', ['paragraph']],
  ['| a |\nb', ['paragraph']],
  ['[^1]: Preliminary', ['paragraph']],
  ['[^1]: https://example.com', ['def']],
  ['[Status]: OK', ['paragraph']],
  ['[Share]: 12.5%', ['paragraph']],
  ['[a]: http', ['def']]
])('a text that breaks off reads as what it is about to be: %j', (source, types) => {
  const tokens = lexAndClean(source, { gfm: true }, false);
  expect(tokens.map(({ type }) => type)).toEqual(types);
  expect(tokens.map(({ raw }) => raw).join('')).toBe(source);
});

test.each([
  ['```sql\na\n``', 'a'],
  ['```sql\n`', ''],
  ['````md\na\n```\n````', 'a\n```'],
  ['```\na `', 'a `']
])('the closing fence is no line of the code while it comes: %j', (source, code) => {
  expect(lexAndClean(source, {}, false)[0].text).toBe(code);
});

test.each([
  '[a](https://b.c/?d&amp;e)',
  '[a]\n\n[a]: https://b.c/?d&#38;e',
  '<https://b.c/?d&amp;e>',
  'https://b.c/?d&amp;e'
])('a character may be written by its name in an address too: %j', (source) => {
  const [{ tokens }] = lexAndClean(source, { gfm: true }, false);
  expect(tokens).toMatchObject([{ type: 'link', href: 'https://b.c/?d&e' }]);
});

test.each([
  'count(*) and sum(*)',
  '5*3*2 = 30',
  'price*quantity*(1-discount)',
  'a*b > 5 and c*d < 6',
  '2**10 = 1024, x**2 + y**2',
  '10~20 days, 30~40 pieces or 5%~$7',
  'from ~$5–~$10 to (~20)~30',
  'if a<b and c>d',
  'a<b or\nb >= c'
])('what is written about data keeps its signs: %j', (source) => {
  const [{ tokens }] = lexAndClean(source, { gfm: true }, false);
  expect(tokens!.map(({ text }) => text).join('')).toBe(source);
});

test.each([
  ['the **5%**more', '5%'],
  ['**注意：**内容', '注意：'],
  ['و**«القاهرة»**', '«القاهرة»'],
  ['约**$500**。', '$500'],
  ['**完了✅🎉**です', '完了✅🎉'],
  ['a*b, **c** and d*e', 'c'],
  ['f(**a) and g(**b)', undefined],
  ['(1+r)**n * (1+g)**n', undefined]
])('a bold text may end or begin with a sign where words are joined: %j', (source, bold) => {
  const [{ tokens }] = lexAndClean(source, { gfm: true }, false);
  expect(tokens!.find(({ type }) => type === 'strong')?.text).toBe(bold);
});

test('no cell is lost where code or a formula in a row has pipes', () => {
  const rows = ['`a || b` | joins', '$P(A|B)$ | `c`', 'x | `y` | `z`'].map((row) => `| ${row} |`);
  const source = ['| a | b |', '|-|-|', ...rows].join('\n');
  const [{ raw, rows: cells }] = lexAndClean(source, { gfm: true }, false);
  expect(raw).toBe(source);
  expect(cells!.map((row) => row.map(({ text }) => text))).toEqual([
    ['`a || b`', 'joins'],
    ['$P(A|B)$', '`c`'],
    ['x', '`y`']
  ]);
});

test('a line that only looks like a definition leaves the ones below it what they are', () => {
  const source = '> [Status]: OK\n> [Owner]: Ann\n> [docs]: /docs\n\n[docs], [status]';
  const [quote, , paragraph] = lexAndClean(source, { gfm: true }, false);
  expect(quote.tokens).toMatchObject([
    { type: 'paragraph', text: '[Status]: OK\n[Owner]: Ann' },
    { type: 'def', href: '/docs' }
  ]);
  expect(paragraph.tokens).toMatchObject([{ type: 'link', href: '/docs' }, { text: ', [status]' }]);
});

test('the key of a text tells options apart by their content', () => {
  expect(hashString('')).toBe('ztntfp');
  expect(hashString('abc')).toBe('7aigaz');
  expect(getCacheKey('', {})).toBe(`ztntfp:${hashString('{}')}`);
  expect(getCacheKey('a', { breaks: true })).toBe(getCacheKey('a', { breaks: true }));
  expect(getCacheKey('a', { breaks: true })).not.toBe(getCacheKey('a', { breaks: false }));
  const shared = { x: 1 };
  const options = { a: shared, b: shared, run: function walk() {} };
  expect(getCacheKey('', options)).toBe(
    `ztntfp:${hashString('{"a":{"x":1},"b":"[Circular]","run":"walk"}')}`
  );
});

test('two texts whose hashes are the same never get the tokens of each other', () => {
  const seen = new Map<string, string>();
  let pair: [string, string] | undefined;
  for (let index = 0; !pair; index++) {
    const text = String(index * 7919);
    const other = seen.get(hashString(text));
    if (other !== undefined) pair = [other, text];
    seen.set(hashString(text), text);
  }
  const cache = new TokenCache();
  const options = {};
  cache.setTokens(pair[0], options, []);
  expect(cache.getTokens(pair[0], options)).toEqual([]);
  expect(cache.getTokens(pair[1], options)).toBeUndefined();
});

test('marking an extension marks each of its tokenizers, also in the registry of the lexer', () => {
  const tokenizer = (): undefined => undefined;
  const inline = (): undefined => undefined;
  const extension: MarkedExtension = {
    extensions: [
      { name: 'a', level: 'block', tokenizer },
      { name: 'b', level: 'inline', tokenizer: inline },
      { name: 'c', renderer: () => '' }
    ]
  };
  expect(tailWindowSafeExtension(extension)).toBe(extension);
  const { extensions } = new Marked().use(extension).defaults;
  expect([...extensions!.block!, ...extensions!.inline!].every(isTailWindowSafe)).toBe(true);
  expect(isTailWindowSafe(Object.assign(() => {}, { [TAIL_WINDOW_SAFE]: 1 }))).toBe(false);
  expect(isTailWindowSafe({ [TAIL_WINDOW_SAFE]: true })).toBe(false);
});
