import { rmSync } from 'node:fs';

/** Removes files that are still being written when the process exits; the returned function calls that off. */
export function removeAtExit(...paths: string[]): () => void {
  const remove = () => paths.forEach((path) => rmSync(path, { force: true }));
  process.once('exit', remove);
  return () => void process.off('exit', remove);
}
