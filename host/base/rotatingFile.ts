import {
  closeSync,
  fstatSync,
  ftruncateSync,
  mkdirSync,
  openSync,
  renameSync,
  statSync,
  unlinkSync,
  writeFileSync
} from 'node:fs';
import { dirname } from 'node:path';

const MAX_BYTES = 5 * 1024 * 1024;
const MAX_FILES = 5;

/** True when `action` went through; logging never fails its caller. */
function attempt(action: () => void): boolean {
  try {
    action();
    return true;
  } catch {
    return false;
  }
}

/** A full disk may take a part of the text; the next line must not follow half a line. */
function appendWhole(path: string, text: string): void {
  const file = openSync(path, 'a', 0o600);
  try {
    const { size } = fstatSync(file);
    if (!attempt(() => writeFileSync(file, text))) {
      ftruncateSync(file, size);
      throw new Error('The file could not be written.');
    }
  } finally {
    closeSync(file);
  }
}

/** An append-only file that moves its content to numbered backups, ".1" the newest, when it is full. */
export class RotatingFileSink {
  #size = 0;

  constructor(
    readonly path: string,
    readonly maxBytes = MAX_BYTES,
    readonly maxFiles = MAX_FILES
  ) {
    // The data folder comes into being here: what is in it is nobody else's business.
    attempt(() => mkdirSync(dirname(path), { recursive: true, mode: 0o700 }));
    this.#size = statSync(path, { throwIfNoEntry: false })?.size ?? 0;
    // Left over from a version that kept more backups.
    for (let n = maxFiles + 1; n <= maxFiles + 10; n++) {
      if (!attempt(() => unlinkSync(this.#backup(n)))) break;
    }
  }

  write(text: string): void {
    const bytes = Buffer.byteLength(text);
    if (this.#size + bytes > this.maxBytes) this.#rotate();
    if (attempt(() => appendWhole(this.path, text))) this.#size += bytes;
  }

  #backup(n: number): string {
    return n === 0 ? this.path : `${this.path}.${n}`;
  }

  #rotate(): void {
    attempt(() => unlinkSync(this.#backup(this.maxFiles)));
    for (let n = this.maxFiles - 1; n >= 0; n--)
      attempt(() => renameSync(this.#backup(n), this.#backup(n + 1)));
    this.#size = 0;
  }
}
