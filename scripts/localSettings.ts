import { writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { loadEnvFile } from '../host/base/settings.ts';

const root = resolve(import.meta.dirname, '..');

/** Where the local services listen, under the names of the settings that lead there. */
export const LOCAL_ADDRESSES = {
  HALCYR_WEB_URL: 'http://localhost:9001',
  HALCYR_AUTH_URL: 'http://localhost:9001/auth/device',
  HALCYR_WSS_URL: 'ws://localhost:9002/ws',
  HALCYR_EXTRACTS_URL: 'http://localhost:9003',
  PUBLIC_CONVEX_URL: 'http://localhost:9004'
};

/** Hold for this computer alone. */
const PLACES = ['HALCYR_SIGNING_KEY', 'HALCYR_BROWSER', 'HALCYR_DATA_DIR'];

/** What the repository's own `.env` says to the application; the keys beside it are nobody's business there. */
export function ownSettings(file = resolve(root, '.env')): Record<string, string> {
  const settings = [...loadEnvFile(file)];
  return Object.fromEntries(
    settings.filter(([name]) => /^(HALCYR|PUBLIC)_/.test(name) && !PLACES.includes(name))
  );
}

/** What the application is built and run with here: the local services, or what `.env` names instead. */
export const localSettings = (): Record<string, string> => ({ ...LOCAL_ADDRESSES, ...ownSettings() });

/** Gives a built application its settings. */
export function writeSettings(folder: string, settings: Record<string, string>): void {
  const lines = Object.entries(settings).map(([name, value]) => `${name}=${value}`);
  writeFileSync(resolve(folder, '.env'), lines.join('\n'));
}
