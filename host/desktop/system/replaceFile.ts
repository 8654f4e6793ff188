import { renameSync, rmSync, writeFileSync } from 'node:fs';

/** Writes a file for the user's eyes only. Whatever ends this process or fails, the old or the new one is whole. */
export function replaceFile(path: string, content: string | Uint8Array): void {
  const unfinished = `${path}.new`;
  try {
    writeFileSync(unfinished, content, { mode: 0o600, flush: true });
    renameSync(unfinished, path);
  } catch (error) {
    rmSync(unfinished, { force: true });
    throw error;
  }
}
