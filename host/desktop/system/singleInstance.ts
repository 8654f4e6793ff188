import { createHash } from 'node:crypto';
import { chmodSync, existsSync, lstatSync, mkdirSync, rmdirSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

const ANSWER_LIMIT = 10_000;
const GUARD_LIMIT = 5_000;
const RETRY_DELAY = 20;

export interface InstanceLock {
  release(): Promise<void>;
}

/**
 * Makes this process the one instance of the application that keeps its data in `dataDirectory`. Answers null when
 * another one is: that has then been given `args`.
 */
export async function acquireInstanceLock(
  dataDirectory: string,
  args: string[],
  onLaunch: (args: string[]) => void
): Promise<InstanceLock | null> {
  const { socket, guard } = lockPaths(dataDirectory);
  for (;;) {
    if (await handOver(socket, args)) return null;
    // Only one launch at a time may decide that nobody answers, and take the place.
    if (!enter(guard)) {
      await sleep(RETRY_DELAY);
      continue;
    }
    try {
      if (await handOver(socket, args)) return null;
      if (process.platform !== 'win32') rmSync(socket, { force: true });
      const server = await listen(socket, onLaunch);
      return { release: () => new Promise((resolve) => server.close(() => resolve())) };
    } finally {
      // Gone already when another launch took it for a stale one.
      rmSync(guard, { recursive: true, force: true });
    }
  }
}

/** Socket paths may only have about 100 characters, so the data directory enters as a hash. */
function lockPaths(dataDirectory: string): { socket: string; guard: string } {
  const name = `halcyr-${createHash('sha256').update(dataDirectory).digest('hex').slice(0, 16)}`;
  const file = join(runtimeFolder(), name);
  return { guard: `${file}.guard`, socket: process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : file };
}

/** A folder that no other user can enter. */
function runtimeFolder(): string {
  if (process.platform === 'win32') return tmpdir();
  const { XDG_RUNTIME_DIR } = process.env;
  if (XDG_RUNTIME_DIR && existsSync(XDG_RUNTIME_DIR)) return XDG_RUNTIME_DIR;
  const { uid } = userInfo();
  const folder = join(tmpdir(), `halcyr-${uid}`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const status = lstatSync(folder);
  if (!status.isDirectory() || status.uid !== uid) throw new Error(`${folder} belongs to someone else.`);
  chmodSync(folder, 0o700);
  return folder;
}

function enter(guard: string): boolean {
  try {
    mkdirSync(guard);
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    dropStaleGuard(guard);
    return false;
  }
}

/** A launch that was killed inside the guard leaves it behind. */
function dropStaleGuard(guard: string): void {
  try {
    if (Date.now() - statSync(guard).mtimeMs > GUARD_LIMIT) rmdirSync(guard);
  } catch {
    // Its owner has just left it.
  }
}

/** True when a running instance took the arguments, or holds the place but is too busy to say so. */
function handOver(path: string, args: string[]): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(path);
    socket.setTimeout(ANSWER_LIMIT, () => {
      socket.destroy();
      resolve(true);
    });
    socket.once('connect', () => socket.end(JSON.stringify(args)));
    socket.once('data', () => resolve(true));
    socket.once('error', () => resolve(false));
    socket.once('close', () => resolve(false));
  });
}

function listen(path: string, onLaunch: (args: string[]) => void): Promise<Server> {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let text = '';
    socket.setEncoding('utf8');
    socket.on('error', () => {});
    socket.on('data', (part) => (text += part));
    socket.on('end', () => {
      socket.end('ok');
      const args = parseArguments(text);
      if (args) onLaunch(args);
    });
  });
  // The lock alone keeps no process alive.
  server.unref();
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(path, () => resolve(server));
  });
}

function parseArguments(text: string): string[] | null {
  try {
    const args: unknown = JSON.parse(text);
    return Array.isArray(args) ? args.map(String) : null;
  } catch {
    return null;
  }
}
