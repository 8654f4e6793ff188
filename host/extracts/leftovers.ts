import { lstat, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const ROWS = /^halcyr-(extract|xlsx)-/;
/** Nothing that is still being written is as old. */
const DAY = 24 * 60 * 60_000;

/** Removes the rows that killed hosts have left, now and once a day: the latest are still too young. */
export function keepRemovingLeftRows(): void {
  void removeLeftRows();
  setInterval(removeLeftRows, DAY).unref();
}

/** Removes the rows that a host which was killed has left among the temporary files. */
export async function removeLeftRows(folder = tmpdir()): Promise<void> {
  for (const name of await readdir(folder).catch(() => [])) {
    if (!ROWS.test(name)) continue;
    const path = join(folder, name);
    const found = await lstat(path).catch(() => null);
    // Others use the folder too.
    const isOurs = found && (!process.getuid || found.uid === process.getuid());
    if (isOurs && Date.now() - found.mtimeMs > DAY)
      await rm(path, { recursive: true, force: true }).catch(() => {});
  }
}
