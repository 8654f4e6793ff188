import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** The application's own folder: the nearest one around the host's code with a `package.json`. */
export function findAppFolder(): string {
  let folder = import.meta.dirname;
  while (!existsSync(join(folder, 'package.json')) && folder !== dirname(folder)) folder = dirname(folder);
  return folder;
}
