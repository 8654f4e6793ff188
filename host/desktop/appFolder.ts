import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** The application's own folder: the nearest one around the host's code with a `package.json`. */
export function findAppFolder(): string {
  let folder = import.meta.dirname;
  while (!existsSync(join(folder, 'package.json')) && folder !== dirname(folder)) folder = dirname(folder);
  return folder;
}

/**
 * The menu entry of the Debian package. It doesn't share the name of the one that a single file writes for its user:
 * that would hide it, even after the file has gone.
 */
export const SYSTEM_ENTRY = 'halcyr-system.desktop';

/** What a packaged application's `package.json` tells about it. */
export interface PackageInfo {
  version: string;
  /** Checks the signatures of updates. */
  updateKey?: string;
  /** "file": unpacked by the single file that the user starts. "debian": installed and renewed by the system. */
  installedAs?: 'file' | 'debian';
}

export const readPackageInfo = (appFolder: string): PackageInfo =>
  JSON.parse(readFileSync(join(appFolder, 'package.json'), 'utf8'));

/** Lets checking and loading be tried from the sources: with the last packages made from them, loaded beside them. */
export function developmentUpdates(appFolder: string): { publicKey?: string; file?: string } {
  const key = join(appFolder, 'dist-package', 'releases', 'public-key.pem');
  if (!existsSync(key)) return {};
  return { publicKey: readFileSync(key, 'utf8'), file: join(appFolder, '.data', 'halcyr') };
}
