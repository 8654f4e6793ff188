import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';

const root = resolve(import.meta.dirname, '..');

/** Where the local services listen, under the names of the settings that lead there. */
export const LOCAL_ADDRESSES = {
  HALCYR_WEB_URL: 'http://localhost:9001',
  HALCYR_AUTH_URL: 'http://localhost:9001/auth/device',
  HALCYR_WSS_URL: 'ws://localhost:9002/ws',
  HALCYR_EXTRACTS_URL: 'http://localhost:9003',
  PUBLIC_CONVEX_URL: 'http://localhost:9004'
};

/** Sets the built application to the local services; what the repository's own `.env` says wins. */
export function writeSettings(folder = resolve(root, 'dist')): void {
  const own = resolve(root, '.env');
  const lines = Object.entries(LOCAL_ADDRESSES).map(([name, value]) => `${name}=${value}`);
  writeFileSync(
    resolve(folder, '.env'),
    [...lines, existsSync(own) ? readFileSync(own, 'utf8') : ''].join('\n')
  );
}
