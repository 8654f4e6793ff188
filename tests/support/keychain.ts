import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { hasCommand } from '../../scripts/setup.ts';

export const canHaveKeychain = ['dbus-daemon', 'gnome-keyring-daemon'].every(hasCommand);

export interface Keychain {
  /** How programs find it: the value of DBUS_SESSION_BUS_ADDRESS. */
  address: string;
  stop(): void;
}

/** An unlocked keychain of its own, as a desktop session has one. */
export async function startKeychain(): Promise<Keychain> {
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-keychain-'));
  const bus = spawn('dbus-daemon', ['--session', '--nofork', '--print-address'], {
    stdio: ['ignore', 'pipe', 'ignore']
  });
  const [text] = await once(bus.stdout, 'data');
  const address = String(text).trim();
  // It stays in the background until the bus ends.
  spawnSync('gnome-keyring-daemon', ['--unlock', '--components=secrets'], {
    input: 'password',
    stdio: ['pipe', 'ignore', 'ignore'],
    env: {
      ...process.env,
      DBUS_SESSION_BUS_ADDRESS: address,
      HOME: folder,
      XDG_DATA_HOME: folder,
      XDG_RUNTIME_DIR: folder
    }
  });
  return {
    address,
    stop() {
      bus.kill();
      rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
    }
  };
}
