export * from './incrementalParser';
export { lexAndClean, type LexContext } from './lexAndClean';
export * from './memoryCache';
export { plainParagraph } from './nesting';
export type { ParseOptions } from './options';
export { parseAndCacheTokens, parseAndCacheTokensAsync } from './parse';
export * from './tailWindowSafe';
export { TokenCache, tokenCache, getCacheKey, hashString, type TokenCacheEntry } from './tokenCache';
