import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

/** The folder with `.env` and the built screens: the nearest one around the host's code with a `package.json`. */
export function findAppFolder(codeUrl: string): string {
  let folder = dirname(fileURLToPath(codeUrl));
  while (!existsSync(join(folder, 'package.json')) && folder !== dirname(folder)) folder = dirname(folder);
  return folder;
}
