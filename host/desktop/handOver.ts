import { spawn, type ChildProcess } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import type { WindowSession } from './browser/browserWindow.ts';
import { replaceFile } from './system/replaceFile.ts';
import { takeBack } from './system/updater/singleFile.ts';
import type { SecretStore } from './types.ts';

/** Names a version that was put in place and didn't start, to the one that is back. */
const FAILED_UPDATE = 'HALCYR_FAILED_UPDATE';

export const failedVersion = process.env[FAILED_UPDATE];
delete process.env[FAILED_UPDATE];

/** Keeps for the next version what the user was at. It may hold anything that they typed, so it lies there encrypted. */
export async function keepSession(file: string, session: WindowSession, secrets: SecretStore): Promise<void> {
  if (await secrets.isAvailable()) replaceFile(file, await secrets.encrypt(JSON.stringify(session)));
}

/** Takes it up again, once. */
export async function takeSession(file: string, secrets: SecretStore): Promise<WindowSession | null> {
  if (!existsSync(file)) return null;
  try {
    return JSON.parse(await secrets.decrypt(readFileSync(file)));
  } catch {
    return null;
  } finally {
    rmSync(file, { force: true });
  }
}

/** Starts a program that outlives this one. */
export function startDetached([command, ...args]: string[]): void {
  spawn(command, args, { detached: true, stdio: 'ignore' }).unref();
}

/** Starts the version that has taken the place of `file`, or the earlier one again when that fails. */
export async function startNext(file: string, args: string[], version: string): Promise<void> {
  const start = (env: NodeJS.ProcessEnv) =>
    spawn(file, args, { env, detached: true, stdio: ['ignore', 'ignore', 'ignore', 'ipc'] });
  if (await hasStarted(start(process.env))) return;
  takeBack(file);
  const earlier = start({ ...process.env, [FAILED_UPDATE]: version });
  earlier.disconnect();
  earlier.unref();
}

/** Settles when the new version shows its window, or has ended: by itself, or because the user closed it at once. */
function hasStarted(next: ChildProcess): Promise<boolean> {
  return new Promise((resolve) => {
    next.once('message', () => resolve(true));
    next.once('exit', (code) => resolve(code === 0));
    next.once('error', () => resolve(false));
  });
}

/** Tells the version that started us that it can go. */
export function reportStart(): void {
  if (process.connected) process.send!('started', () => process.connected && process.disconnect());
}
