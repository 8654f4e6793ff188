import { mkdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { replaceFile } from '../system/replaceFile.ts';
import type { Cookie } from '../types.ts';

const SAVE_DELAY = 100;

/** A cookie without the address it was set for, as the application gets a new one at each start. */
export type KeptCookie = Omit<Cookie, 'url'>;

interface Kept {
  localStorage: Record<string, string>;
  cookies: KeptCookie[];
}

/**
 * What the page keeps for later starts. A browser files local storage under the origin with its port, and ours is
 * another one at each start.
 */
export class KeptStorage {
  #file: string;
  #entries: Map<string, string>;
  #cookies: KeptCookie[];
  #timer?: NodeJS.Timeout;

  constructor(file: string) {
    this.#file = file;
    const kept = read(file);
    this.#entries = new Map(Object.entries(kept.localStorage ?? {}));
    this.#cookies = kept.cookies ?? [];
  }

  get entries(): [string, string][] {
    return [...this.#entries];
  }

  get cookies(): KeptCookie[] {
    return this.#cookies;
  }

  set cookies(cookies: KeptCookie[]) {
    if (isDeepStrictEqual(cookies, this.#cookies)) return;
    this.#cookies = cookies;
    this.#saveSoon();
  }

  setEntry(key: string, value: string): void {
    this.#entries.set(key, value);
    this.#saveSoon();
  }

  removeEntry(key: string): void {
    this.#entries.delete(key);
    this.#saveSoon();
  }

  clearEntries(): void {
    this.#entries.clear();
    this.#saveSoon();
  }

  /** Writes what is still waiting to be written. */
  flush(): void {
    if (!this.#timer) return;
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const kept: Kept = { localStorage: Object.fromEntries(this.#entries), cookies: this.#cookies };
    try {
      mkdirSync(dirname(this.#file), { recursive: true });
      replaceFile(this.#file, JSON.stringify(kept));
    } catch (error) {
      console.warn('[window] choices of this device were not saved:', error);
    }
  }

  #saveSoon(): void {
    this.#timer ??= setTimeout(() => this.flush(), SAVE_DELAY);
  }
}

/** A missing or damaged file only costs the choices kept in it. */
function read(file: string): Partial<Kept> {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) ?? {};
  } catch {
    return {};
  }
}
