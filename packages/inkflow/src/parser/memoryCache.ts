export interface CacheHooks<V> {
  onHit?: (context: { key: string; value: V | undefined }) => void;
  onMiss?: (context: { key: string; reason: 'not_found' | 'expired' }) => void;
  onSet?: (context: { key: string; value: V; isUpdate: boolean }) => void;
  onDelete?: (context: { key: string; value: V | undefined; source: DeleteSource }) => void;
  onEvict?: (context: { key: string; value: V | undefined }) => void;
  onExpire?: (context: { key: string; value: V | undefined; source: 'get' | 'has' | 'prune' }) => void;
}

type DeleteSource = 'delete' | 'deleteAsync' | 'clear' | 'deleteByPrefix' | 'deleteByMagicString';

export interface CacheOptions<V> {
  /** The most entries held; 0 for any number. */
  maxSize?: number;
  /** The most weight held, all entries together; 0 for any. */
  maxWeight?: number;
  /** The weight of one entry; needed with `maxWeight`. */
  sizeCalculation?: (value: V, key: string) => number;
  /** Milliseconds that an entry lives after it was written; 0 for ever. */
  ttl?: number;
  hooks?: CacheHooks<V>;
}

export interface CacheStats {
  hits: number;
  misses: number;
  evictions: number;
  expirations: number;
  size: number;
  weight: number;
}

export class CacheConfigError extends Error {
  override name = 'CacheConfigError';
}

interface Entry<V> {
  value: V | typeof CACHED_UNDEFINED | typeof CACHED_NULL;
  timestamp: number;
  weight: number;
}

type ReadResult<V> =
  { found: true; value: V | undefined } | { found: false; reason: 'not_found' | 'expired' };

// They tell an entry that holds nothing from no entry at all.
const CACHED_UNDEFINED = Symbol('undefined');
const CACHED_NULL = Symbol('null');

/**
 * An in-memory cache whose entries expire a fixed time after they were written, and give way to newer ones,
 * least recently used first. It starts no timer: what has expired leaves when it is met.
 */
export class MemoryCache<V> {
  /** Least recently used first. */
  private readonly cache = new Map<string, Entry<V>>();
  private totalWeight = 0;
  private readonly stats = { hits: 0, misses: 0, evictions: 0, expirations: 0 };
  private readonly inFlight = new Map<string, Promise<V>>();
  /** The writes in time order; one whose entry was written again or left since is stale. */
  private expirationQueue: { key: string; timestamp: number }[] = [];
  private compactionScheduled = false;

  private readonly maxSize: number;
  private readonly maxWeight: number;
  private readonly sizeCalculation: CacheOptions<V>['sizeCalculation'];
  private readonly ttl: number;
  private readonly hooks: CacheHooks<V>;

  constructor(options: CacheOptions<V> = {}) {
    const { maxSize = 100, maxWeight = 0, ttl = 300_000, sizeCalculation, hooks = {} } = options;
    if (maxSize < 0) throw new CacheConfigError('maxSize must be a non-negative number');
    if (ttl < 0) throw new CacheConfigError('ttl must be a non-negative number');
    if (!(maxWeight >= 0)) throw new CacheConfigError('maxWeight must be a non-negative number');
    if (maxWeight > 0 && !sizeCalculation) {
      throw new CacheConfigError('sizeCalculation is required when maxWeight is greater than 0');
    }
    this.maxSize = maxSize;
    this.maxWeight = maxWeight;
    this.sizeCalculation = sizeCalculation;
    this.ttl = ttl;
    this.hooks = hooks;
  }

  get(key: string): V | undefined {
    const result = this.read(key, 'get', true);
    return result.found ? result.value : undefined;
  }

  /** The value, fetched where it is missing; callers that ask meanwhile share the one fetch. */
  getOrSet(key: string, fetcher: () => V | Promise<V>): Promise<V> {
    const pending = this.inFlight.get(key);
    if (pending) return pending;
    const result = this.read(key, 'get', true);
    if (result.found) return Promise.resolve(result.value as V);

    let fetched: V | Promise<V>;
    try {
      fetched = fetcher();
    } catch (error) {
      return Promise.reject(error);
    }
    const fetch = Promise.resolve(fetched)
      .then((value) => {
        this.set(key, value);
        return value;
      })
      .finally(() => this.inFlight.delete(key));
    this.inFlight.set(key, fetch);
    return fetch;
  }

  /** Whether a live entry exists; asking neither counts nor keeps the entry longer. */
  has(key: string): boolean {
    return this.read(key, 'has', false).found;
  }

  set(key: string, value: V): void {
    const weight = this.weigh(value, key);
    if (this.maxWeight > 0 && weight > this.maxWeight) {
      this.evictEntry(key);
      return;
    }
    if (this.exceedsCapacity(key, weight)) this.prune();
    while (this.exceedsCapacity(key, weight)) {
      const leastRecent = this.leastRecentKeyBut(key);
      if (leastRecent === undefined) break;
      this.evictEntry(leastRecent);
    }
    const isUpdate = this.removeEntry(key) !== undefined;
    const timestamp = Date.now();
    this.cache.set(key, { value: wrapValue(value), timestamp, weight });
    this.totalWeight += weight;
    if (this.ttl > 0) this.recordWrite(key, timestamp);
    callHook(this.hooks.onSet, { key, value, isUpdate });
  }

  delete(key: string): boolean {
    return this.deleteEntry(key, 'delete');
  }

  async deleteAsync(key: string): Promise<boolean> {
    return this.deleteEntry(key, 'deleteAsync');
  }

  clear(): void {
    for (const key of [...this.cache.keys()]) this.deleteEntry(key, 'clear');
    this.expirationQueue = [];
    this.compactionScheduled = false;
  }

  deleteByPrefix(prefix: string): number {
    return this.deleteWhere((key) => key.startsWith(prefix), 'deleteByPrefix');
  }

  /** Deletes every key that matches the pattern, in which `*` stands for any text without a line break. */
  deleteByMagicString(pattern: string): number {
    const literals = pattern.split('*').map((part) => part.replace(/[.+?^${}()|[\]\\]/g, '\\$&'));
    const matcher = new RegExp(`^${literals.join('.*')}$`);
    return this.deleteWhere((key) => matcher.test(key), 'deleteByMagicString');
  }

  size(): number {
    this.prune();
    return this.cache.size;
  }

  keys(): string[] {
    this.prune();
    return [...this.cache.keys()];
  }

  values(): V[] {
    return this.entries().map(([, value]) => value);
  }

  entries(): [string, V][] {
    this.prune();
    return [...this.cache].map(([key, entry]) => [key, unwrapValue(entry.value) as V]);
  }

  getStats(): CacheStats {
    this.prune();
    return { ...this.stats, size: this.cache.size, weight: this.totalWeight };
  }

  resetStats(): void {
    Object.assign(this.stats, { hits: 0, misses: 0, evictions: 0, expirations: 0 });
  }

  /** Removes what has expired and tells how much that was. */
  prune(): number {
    if (!(this.ttl > 0)) return 0;
    let consumed = 0;
    let removed = 0;
    while (consumed < this.expirationQueue.length && this.isExpired(this.expirationQueue[consumed])) {
      const write = this.expirationQueue[consumed++];
      if (!this.isLive(write)) continue;
      this.expireEntry(write.key, 'prune');
      removed++;
    }
    if (consumed > 0) this.expirationQueue.splice(0, consumed);
    if (!this.compactionScheduled && this.expirationQueue.length > 2 * this.cache.size)
      this.scheduleCompaction();
    return removed;
  }

  private read(key: string, source: 'get' | 'has', trackAccess: boolean): ReadResult<V> {
    const entry = this.cache.get(key);
    if (!entry || this.isExpired(entry)) {
      const reason = entry ? 'expired' : 'not_found';
      if (entry) this.expireEntry(key, source);
      if (trackAccess) {
        this.stats.misses++;
        callHook(this.hooks.onMiss, { key, reason });
      }
      return { found: false, reason };
    }
    const value = unwrapValue(entry.value);
    if (trackAccess) {
      this.cache.delete(key);
      this.cache.set(key, entry);
      this.stats.hits++;
      callHook(this.hooks.onHit, { key, value });
    }
    return { found: true, value };
  }

  private weigh(value: V, key: string): number {
    if (!(this.maxWeight > 0)) return 0;
    const weight = this.sizeCalculation!(value, key);
    if (!Number.isFinite(weight) || weight < 0) {
      throw new RangeError('sizeCalculation must return a finite, non-negative number');
    }
    return weight;
  }

  private exceedsCapacity(key: string, weight: number): boolean {
    const existing = this.cache.get(key);
    const count = this.cache.size + (existing ? 0 : 1);
    const total = this.totalWeight - (existing?.weight ?? 0) + weight;
    return (this.maxSize > 0 && count > this.maxSize) || (this.maxWeight > 0 && total > this.maxWeight);
  }

  private leastRecentKeyBut(key: string): string | undefined {
    for (const candidate of this.cache.keys()) if (candidate !== key) return candidate;
    return undefined;
  }

  private isExpired({ timestamp }: { timestamp: number }): boolean {
    return this.ttl > 0 && Date.now() - timestamp > this.ttl;
  }

  private isLive(write: { key: string; timestamp: number }): boolean {
    return this.cache.get(write.key)?.timestamp === write.timestamp;
  }

  private recordWrite(key: string, timestamp: number): void {
    const last = this.expirationQueue.at(-1);
    if (last?.key === key) last.timestamp = timestamp;
    else this.expirationQueue.push({ key, timestamp });
  }

  private scheduleCompaction(): void {
    this.compactionScheduled = true;
    queueMicrotask(() => {
      this.compactionScheduled = false;
      this.expirationQueue = this.expirationQueue.filter((write) => this.isLive(write));
    });
  }

  private removeEntry(key: string): Entry<V> | undefined {
    const entry = this.cache.get(key);
    if (!entry) return undefined;
    this.cache.delete(key);
    // Exactly 0 for an empty cache: sums of fractions leave a rest.
    this.totalWeight = this.cache.size === 0 ? 0 : this.totalWeight - entry.weight;
    return entry;
  }

  private evictEntry(key: string): void {
    const entry = this.removeEntry(key);
    if (!entry) return;
    this.stats.evictions++;
    callHook(this.hooks.onEvict, { key, value: unwrapValue(entry.value) });
  }

  private expireEntry(key: string, source: 'get' | 'has' | 'prune'): void {
    const entry = this.removeEntry(key);
    if (!entry) return;
    this.stats.expirations++;
    callHook(this.hooks.onExpire, { key, value: unwrapValue(entry.value), source });
  }

  private deleteEntry(key: string, source: DeleteSource): boolean {
    const entry = this.removeEntry(key);
    if (!entry) return false;
    callHook(this.hooks.onDelete, { key, value: unwrapValue(entry.value), source });
    return true;
  }

  private deleteWhere(matches: (key: string) => boolean, source: DeleteSource): number {
    const keys = [...this.cache.keys()].filter(matches);
    return keys.filter((key) => this.deleteEntry(key, source)).length;
  }
}

/** A failing hook must not disturb the operation that it only reports. */
function callHook<C>(hook: ((context: C) => void) | undefined, context: C): void {
  try {
    hook?.(context);
  } catch {
    // The change has already happened.
  }
}

function wrapValue<V>(value: V): Entry<V>['value'] {
  if (value === undefined) return CACHED_UNDEFINED;
  return value === null ? CACHED_NULL : value;
}

function unwrapValue<V>(value: Entry<V>['value']): V | undefined {
  if (value === CACHED_UNDEFINED) return undefined;
  return value === CACHED_NULL ? (null as V) : (value as V);
}
