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

/** What the application is built and run with: the local services, or what the repository's own `.env` names. */
export function localSettings(): Record<string, string> {
  return { ...LOCAL_ADDRESSES, ...Object.fromEntries(loadEnvFile(resolve(root, '.env'))) };
}

/** Gives the built application its settings. */
export function writeSettings(folder = resolve(root, 'dist')): void {
  const lines = Object.entries(localSettings()).map(([name, value]) => `${name}=${value}`);
  writeFileSync(resolve(folder, '.env'), lines.join('\n'));
}
