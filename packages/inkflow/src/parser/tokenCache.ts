import type { Token } from '../tokens';
import { MemoryCache, type CacheOptions } from './memoryCache';

export interface TokenCacheEntry {
  /** The text itself, since two texts may share one hash. */
  source: string;
  tokens: Token[];
}

const FNV_OFFSET_BASIS = 2166136261;
const FNV_PRIME = 16777619;

/** FNV-1a over the code units of a text, in base 36. */
export function hashString(text: string): string {
  let hash = FNV_OFFSET_BASIS;
  for (let index = 0; index < text.length; index++) {
    hash = Math.imul(hash ^ text.charCodeAt(index), FNV_PRIME);
  }
  return (hash >>> 0).toString(36);
}

const optionsHashCache = new WeakMap<object, string>();

export function getCacheKey(source: string, options: object): string {
  let optionsHash = optionsHashCache.get(options);
  if (optionsHash === undefined) {
    optionsHash = hashString(serializeOptions(options));
    optionsHashCache.set(options, optionsHash);
  }
  return `${hashString(source)}:${optionsHash}`;
}

function serializeOptions(options: object): string {
  const seen = new Set<unknown>();
  return JSON.stringify(options, (_key, value: unknown) => {
    if (typeof value === 'function') return value.name || String(value);
    if (typeof value !== 'object' || value === null) return value;
    if (seen.has(value)) return '[Circular]';
    seen.add(value);
    return value;
  });
}

/** The tokens of recent documents. A list that it serves is shared, so nobody changes it. */
export class TokenCache extends MemoryCache<TokenCacheEntry> {
  constructor(options: CacheOptions<TokenCacheEntry> = {}) {
    super({ maxSize: 50, ttl: 300_000, ...options });
  }

  getTokens(source: string, options: object): Token[] | undefined {
    const entry = this.get(getCacheKey(source, options));
    return entry?.source === source ? entry.tokens : undefined;
  }

  setTokens(source: string, options: object, tokens: Token[]): void {
    this.set(getCacheKey(source, options), { source, tokens });
  }

  hasTokens(source: string, options: object): boolean {
    return this.getTokens(source, options) !== undefined;
  }

  deleteTokens(source: string, options: object): boolean {
    return this.delete(getCacheKey(source, options));
  }

  clearAllTokens(): void {
    this.clear();
  }
}

/** The documents of this process. */
export const tokenCache = new TokenCache();
