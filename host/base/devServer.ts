import { spawn } from 'node:child_process';
import { connect } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { ScreenServer } from './appServer.ts';

export const DEV_PORT = 5174;
const WAIT_LIMIT_MS = 30_000;
const RETRY_MS = 500;

function accepts(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = connect(port, 'localhost');
    const settle = (accepted: boolean) => {
      probe.destroy();
      resolve(accepted);
    };
    probe.once('connect', () => settle(true)).once('error', () => settle(false));
  });
}

/** Waits until something on this machine accepts connections on `port`. */
export async function waitForPort(port: number): Promise<void> {
  const deadline = Date.now() + WAIT_LIMIT_MS;
  while (Date.now() <= deadline) {
    if (await accepts(port)) return;
    await wait(RETRY_MS);
  }
  throw new Error(`Timed out waiting for port ${port}`);
}

/** Starts the screens' development server; `env` is added to its process environment. */
export function startDevServer(appFolder: string, env: NodeJS.ProcessEnv): ScreenServer {
  const vite = join(appFolder, 'node_modules', 'vite', 'bin', 'vite.js');
  const child = spawn(process.execPath, [vite, 'dev', '--port', String(DEV_PORT)], {
    cwd: appFolder,
    env: { ...process.env, ...env },
    stdio: ['ignore', 'inherit', 'inherit']
  });
  child.once('exit', (code) => console.log('[dev-server] exited with code', code));
  return { url: `http://localhost:${DEV_PORT}`, stop: () => void child.kill() };
}
