import { randomBytes, timingSafeEqual } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { replaceFile } from '../desktop/system/replaceFile.ts';

/** The secret that outside agents show; each request is judged by the one held at that moment. */
export interface AuthToken {
  readonly current: string | null;
  /** Takes the stored token, or stores a first one. */
  load(): Promise<void>;
  rotate(): string;
  forget(): void;
  /** True when the header names exactly the present token. */
  admits(authorization: string | undefined): boolean;
}

const mint = () => randomBytes(32).toString('hex');

export function createAuthToken(file: string): AuthToken {
  let current: string | null = null;

  const read = async () => (await readFile(file, 'utf8')).trim();

  async function loadAuthToken(): Promise<string> {
    try {
      return await read();
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    }
    const token = mint();
    await mkdir(dirname(file), { recursive: true });
    try {
      await writeFile(file, token, { flag: 'wx', mode: 0o600 });
      return token;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
      return read();
    }
  }

  function rotate(): string {
    const token = mint();
    replaceFile(file, token);
    return (current = token);
  }

  return {
    get current() {
      return current;
    },
    async load() {
      // A file that a crash or a full disk has left empty would keep everybody out.
      current = (await loadAuthToken()) || rotate();
    },
    rotate,
    forget() {
      current = null;
    },
    admits(authorization) {
      if (!current || !authorization) return false;
      const wanted = Buffer.from(`Bearer ${current}`);
      const given = Buffer.from(authorization);
      return given.length === wanted.length && timingSafeEqual(given, wanted);
    }
  };
}
