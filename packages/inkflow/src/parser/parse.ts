import { Marked, type MarkedOptions } from 'marked';
import type { Token } from '../tokens';
import { lexAndClean } from './lexAndClean';
import type { ParseOptions } from './options';
import { TokenCache, tokenCache } from './tokenCache';

// The key of an entry knows only the text and the options, and a text reads differently as inline content.
const inlineTokenCache = new TokenCache();

const cacheFor = (isInline: boolean): TokenCache => (isInline ? inlineTokenCache : tokenCache);

/** The tokens of a whole text. The list may be served to others too, so it must not be changed. */
export function parseAndCacheTokens(source: string, options: ParseOptions, isInline = false): Token[] {
  const cached = cacheFor(isInline).getTokens(source, options);
  if (cached) return cached;
  const tokens = lexAndClean(source, options, isInline);
  if (typeof options.walkTokens === 'function') for (const root of tokens) options.walkTokens(root);
  cacheFor(isInline).setTokens(source, options, tokens);
  return tokens;
}

/** As `parseAndCacheTokens`, for extensions that have work to finish: every token passes through their hook. */
export async function parseAndCacheTokensAsync(
  source: string,
  options: ParseOptions,
  isInline = false
): Promise<Token[]> {
  const cached = cacheFor(isInline).getTokens(source, options);
  if (cached) return cached;
  const tokens = lexAndClean(source, options, isInline);
  if (typeof options.walkTokens === 'function') await walkEveryToken(tokens, options, options.walkTokens);
  cacheFor(isInline).setTokens(source, options, tokens);
  return tokens;
}

async function walkEveryToken(
  tokens: Token[],
  options: ParseOptions,
  walk: (token: Token) => unknown
): Promise<void> {
  const marked = new Marked();
  marked.defaults = { ...marked.defaults, ...(options as MarkedOptions) };
  const results: unknown[] = marked.walkTokens(tokens as never, walk as never);
  await Promise.all(results);
}
