import { spawn } from 'node:child_process';
import { connect } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { ScreenServer } from './appServer.ts';
import { createLog } from './logs.ts';

const log = createLog('dev-server');

export const DEV_PORT = 5174;
export const DEV_URL = `http://127.0.0.1:${DEV_PORT}`;
const WAIT_LIMIT_MS = 30_000;
const RETRY_MS = 500;

function accepts(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = connect(port, '127.0.0.1');
    const settle = (accepted: boolean) => {
      probe.destroy();
      resolve(accepted);
    };
    probe.once('connect', () => settle(true)).once('error', () => settle(false));
  });
}

const tooLate = (port: number) => new Error(`Timed out waiting for port ${port}`);

/** Waits until something on this machine accepts connections on `port`. */
export async function waitForPort(port: number): Promise<void> {
  const deadline = Date.now() + WAIT_LIMIT_MS;
  while (Date.now() <= deadline) {
    if (await accepts(port)) return;
    await wait(RETRY_MS);
  }
  throw tooLate(port);
}

export interface DevServer extends ScreenServer {
  /** Resolves when it answers; rejects when it has ended before. */
  readonly ready: Promise<void>;
}

/** Fails when another program has the port: the window would show it in our place, with the bridge to the host. */
export async function expectFreePort(port: number): Promise<void> {
  if (await accepts(port))
    throw new Error(
      `Port ${port}, which the screens need, is taken by another program. End that program and start again.`
    );
}

/** Starts the screens' development server; `env` is added to its process environment. */
export function startDevServer(appFolder: string, env: NodeJS.ProcessEnv): DevServer {
  const vite = join(appFolder, 'node_modules', 'vite', 'bin', 'vite.js');
  const child = spawn(process.execPath, [vite, 'dev', '--port', String(DEV_PORT)], {
    cwd: appFolder,
    env: { ...process.env, ...env },
    stdio: ['ignore', 'pipe', 'inherit']
  });
  // Whoever answers on the port may be another user's program; only the server itself says that it has the port.
  const listening = new Promise<void>((resolve) =>
    child.stdout!.on('data', (text) => {
      process.stdout.write(text);
      // Where it is coloured, more than the colon stands before it.
      if (String(text).includes(String(DEV_PORT))) resolve();
    })
  );
  const ended = new Promise<never>((_, reject) =>
    child.once('exit', (code) => {
      log.info('exited with code', code);
      reject(new Error('The development server has ended.'));
    })
  );
  const limit = wait(WAIT_LIMIT_MS, undefined, { ref: false }).then(() => {
    throw tooLate(DEV_PORT);
  });
  return {
    url: DEV_URL,
    ready: Promise.race([listening, ended, limit]),
    stop: () => void child.kill()
  };
}
