import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  chmodSync,
  copyFileSync,
  existsSync,
  linkSync,
  readdirSync,
  readlinkSync,
  renameSync,
  rmSync,
  statSync
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { UpdateError } from './updateError.ts';

/** What a single-file application unpacks itself to: one folder for each version, in the user's cache. */
const UNPACKED = /^app-[\da-f]{16}$/;
/** What a start that was killed in the middle has left of that. No unpacking takes as long. */
const UNPACKING = /^unpacking-/;
const UNPACKING_LIMIT_MS = 60 * 60 * 1000;

const beside = (file: string, ending: string) => join(dirname(file), `.${basename(file)}.${ending}`);

/** Where the next version is loaded to: beside this one, so that it can take its place at one stroke. */
export const nextFile = (file: string) => beside(file, 'new');
const previousFile = (file: string) => beside(file, 'previous');

/** Has a new version unpack itself, so that its first start is as fast as any. */
export async function unpack(file: string): Promise<void> {
  const child = spawn(file, [], {
    env: { ...process.env, HALCYR_UNPACK_ONLY: '1' },
    stdio: ['ignore', 'ignore', 'pipe']
  });
  let complaints = '';
  child.stderr.on('data', (text) => (complaints += text));
  const [code] = await once(child, 'close');
  if (code === 0) return;
  rmSync(file, { force: true });
  throw new UpdateError(complaints.trim() || 'The new version could not be unpacked.');
}

/** Puts the next version in this one's place and keeps this one beside it. Whatever happens, `file` is one of both. */
export function putInPlace(file: string): void {
  const previous = previousFile(file);
  rmSync(previous, { force: true });
  try {
    linkSync(file, previous);
  } catch {
    // Some file systems know no links.
    copyFileSync(file, previous);
  }
  chmodSync(nextFile(file), statSync(file).mode);
  renameSync(nextFile(file), file);
}

/** Takes the earlier version back, when the new one didn't start. */
export function takeBack(file: string): void {
  renameSync(previousFile(file), file);
}

/**
 * Removes what an update has left, now that this version has started. The returned function removes the folders of
 * versions that went before it; the one that started us may still run from its own.
 */
export function removeLeftovers(file: string, appFolder: string): () => void {
  rmSync(previousFile(file), { force: true });
  rmSync(nextFile(file), { force: true });
  if (!UNPACKED.test(basename(appFolder))) return () => {};
  const cache = dirname(appFolder);
  const changedAt = (name: string) => statSync(join(cache, name), { throwIfNoEntry: false })?.ctimeMs;
  const isBrokenOff = (name: string) =>
    UNPACKING.test(name) && (changedAt(name) ?? Infinity) < Date.now() - UNPACKING_LIMIT_MS;
  const earlier = readdirSync(cache)
    .filter((name) => (UNPACKED.test(name) && name !== basename(appFolder)) || isBrokenOff(name))
    .map((name) => join(cache, name));
  return () => {
    for (const folder of earlier) if (!isInUse(folder)) rmSync(folder, { recursive: true, force: true });
  };
}

/** Another instance, with data of its own, may still run from it. */
function isInUse(folder: string): boolean {
  if (!existsSync('/proc/self')) return true;
  return readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .some((id) => {
      try {
        return readlinkSync(`/proc/${id}/exe`).startsWith(`${folder}/`);
      } catch {
        // It has ended, or is another user's.
        return false;
      }
    });
}
