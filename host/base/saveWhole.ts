import { randomUUID } from 'node:crypto';
import { chmod, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { removeAtExit } from './removeAtExit.ts';

/**
 * Has `write` fill a hidden file beside `target`, which only the user may read, and puts it there when it is whole.
 * Whatever fails, the target stays as it was and nothing else is left; so it is where `unwanted` was raised before.
 * Answers the size.
 */
export async function saveWhole(
  target: string,
  write: (path: string) => Promise<unknown>,
  unwanted?: AbortSignal
): Promise<number> {
  // The name of the target may be as long as names can be.
  const name = basename(target).slice(0, 64);
  const unfinished = join(dirname(target), `.${name}.tmp-${randomUUID()}`);
  const callOff = removeAtExit(unfinished);
  try {
    await write(unfinished);
    const { size } = await stat(unfinished);
    // From here on it is a file like any other that the user saves. A network share may keep the rights to itself.
    await chmod(unfinished, 0o666 & ~process.umask()).catch(() => {});
    unwanted?.throwIfAborted();
    await rename(unfinished, target);
    return size;
  } catch (error) {
    await rm(unfinished, { force: true }).catch(() => {});
    throw error;
  } finally {
    callOff();
  }
}
