import { createOptionalContext } from '$lib/utils/optionalContext';

export interface PresentationCacheLimits {
  entries: number;
  /** Of keys and values together, by their accounted size. */
  bytes: number;
  /** How many computations may run at once under a key that others can join. */
  pending?: number;
}

export interface PresentationCacheStats {
  entries: number;
  bytes: number;
  pending: number;
  /** Since the cache was made; clearing doesn't reset them. */
  hits: number;
  misses: number;
}

export type PresentationCache = ReturnType<typeof createPresentationCache>;

/** What a text counts for, whatever the engine really needs. */
export const stringBytes = (text: string): number => text.length * 2;

/** A bounded store of what is costly to make anew; the least recently used goes first. */
export function createPresentationCache({ entries, bytes, pending = 0 }: PresentationCacheLimits) {
  const kept = new Map<string, { value: unknown; weight: number }>();
  const running = new Map<string, Promise<unknown>>();
  let total = 0;
  let epoch = 0;
  let hits = 0;
  let misses = 0;

  function remove(key: string): void {
    total -= kept.get(key)?.weight ?? 0;
    kept.delete(key);
  }

  function get<Value>(key: string): Value | undefined {
    const entry = kept.get(key);
    if (!entry) {
      misses++;
      return undefined;
    }
    hits++;
    kept.delete(key);
    kept.set(key, entry);
    return entry.value as Value;
  }

  function put(key: string, value: unknown, outputBytes: number): void {
    const weight = stringBytes(key) + outputBytes;
    if (weight > bytes || entries <= 0) return;
    remove(key);
    kept.set(key, { value, weight });
    total += weight;
    while (kept.size > entries || total > bytes) remove(kept.keys().next().value!);
  }

  /** The kept value, else that of `work`, which callers with the same key share while it runs. */
  async function compute<Value>(
    key: string,
    work: () => Promise<Value>,
    outputBytes: (value: Value) => number,
    retain: (value: Value) => boolean = () => true
  ): Promise<Value> {
    const known = get<Value>(key);
    if (known !== undefined) return known;
    const shared = running.get(key);
    if (shared) return shared as Promise<Value>;

    const started = epoch;
    const result = work().then((value) => {
      if (epoch === started && retain(value)) put(key, value, outputBytes(value));
      return value;
    });
    if (running.size < pending) {
      running.set(key, result);
      const end = () => running.get(key) === result && running.delete(key);
      result.then(end, end);
    }
    return result;
  }

  return {
    get,
    put,
    compute,
    /** Work that ends later is no longer kept. */
    clear(): void {
      epoch++;
      total = 0;
      kept.clear();
      running.clear();
    },
    stats: (): PresentationCacheStats => ({
      entries: kept.size,
      bytes: total,
      pending: running.size,
      hits,
      misses
    })
  };
}

export type PresentationCaches = ReturnType<typeof createPresentationCaches>;

/** What the cards of one signed-in user and organization share. */
export function createPresentationCaches() {
  const highlights = createPresentationCache({ entries: 128, bytes: 4 * 1024 * 1024, pending: 16 });
  const parsed = createPresentationCache({ entries: 64, bytes: 8 * 1024 * 1024 });
  let parserIds = new Map<unknown, number>();

  return {
    /** Marked-up code. */
    highlights,
    /** Tool results. */
    parsed,
    /** Tells parse functions apart in keys. */
    parserId(parse: (...values: never[]) => unknown): number {
      const id = parserIds.get(parse) ?? parserIds.size + 1;
      parserIds.set(parse, id);
      return id;
    },
    clear(): void {
      highlights.clear();
      parsed.clear();
      parserIds = new Map();
    },
    stats: () => ({ highlights: highlights.stats(), parsed: parsed.stats() })
  };
}

/** Provided by a workspace; outside of one, work is done each time. */
export const [getPresentationCaches, setPresentationCaches] = createOptionalContext<PresentationCaches>();
