import { randomUUID } from 'node:crypto';
import { lstatSync, mkdirSync, mkdtempSync, readFileSync, rmdirSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { replaceFile } from './replaceFile.ts';

const ANSWER_LIMIT = 10_000;
const GUARD_LIMIT = 5_000;
const RETRY_DELAY = 20;
const SOCKET_NAME = 'launches';

export interface InstanceLock {
  /** From now on launches wait for the end of this instance, and then one of them takes its place. */
  retire(): void;
  release(): Promise<void>;
}

/**
 * Makes this process the one instance of the application that keeps its data in `folder`. Answers null when another
 * one is: that has then been given `args`. The folder alone decides who meets whom, not the environment of a launch,
 * which a browser or a terminal may have changed.
 */
export async function acquireInstanceLock(
  folder: string,
  args: string[],
  onLaunch: (args: string[]) => void
): Promise<InstanceLock | null> {
  const place = join(folder, 'instance');
  const guard = `${place}.guard`;
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  for (;;) {
    if (await handOver(place, args)) return null;
    // Only one launch at a time may decide that nobody answers, and take the place.
    if (!enter(guard)) {
      await sleep(RETRY_DELAY);
      continue;
    }
    try {
      if (await handOver(place, args)) return null;
      return await takePlace(place, onLaunch);
    } finally {
      // Gone already when another launch took it for a stale one.
      rmSync(guard, { recursive: true, force: true });
    }
  }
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

/**
 * Where the running instance listens, as it noted in `place`. Once it has ended, any user of the computer may take that
 * name; whoever listens there would get the sign-in page's answer, and no launch would ever come up.
 */
function socketOf(place: string): string | null {
  try {
    const path = readFileSync(place, 'utf8');
    const isOurs = !process.getuid || lstatSync(dirname(path)).uid === process.getuid();
    return isOurs && path ? path : null;
  } catch {
    return null;
  }
}

/** True when a running instance took the arguments, or holds the place but is too busy to say so. */
function handOver(place: string, args: string[]): Promise<boolean> {
  const path = socketOf(place);
  if (!path) return Promise.resolve(false);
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

/**
 * Listens in a new folder that no other user can enter, and notes in `place` where. A socket's path must be short, and
 * that of the data may be long.
 */
async function takePlace(place: string, onLaunch: (args: string[]) => void): Promise<InstanceLock> {
  const isWindows = process.platform === 'win32';
  if (!isWindows) removeSocket(socketOf(place));
  const path = isWindows
    ? `\\\\.\\pipe\\halcyr-${randomUUID()}`
    : join(mkdtempSync(join(tmpdir(), 'halcyr-')), 'launches');
  const unanswered = new Set<Socket>();
  let isRetired = false;

  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let given = '';
    unanswered.add(socket);
    socket.setEncoding('utf8');
    socket.on('error', () => {});
    socket.on('close', () => unanswered.delete(socket));
    socket.on('data', (part) => (given += part));
    socket.on('end', () => {
      if (isRetired) return;
      unanswered.delete(socket);
      socket.end('ok');
      const args = parseArguments(given);
      if (args) onLaunch(args);
    });
  });
  // The lock alone keeps no process alive.
  server.unref();
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(path, resolve));
  replaceFile(place, path);

  return {
    retire: () => void (isRetired = true),
    async release() {
      isRetired = true;
      const closed = new Promise((resolve) => server.close(resolve));
      // A launch whose connection closes without an answer looks for the place anew.
      for (const socket of unanswered) socket.destroy();
      await closed;
      if (!isWindows) removeSocket(path);
    }
  };
}

/** Removes what an instance listened on, with the folder that was made for it. */
function removeSocket(path: string | null): void {
  if (!path || basename(path) !== SOCKET_NAME) return;
  try {
    rmSync(path, { force: true });
    rmdirSync(dirname(path));
  } catch {
    // An orderly end has left nothing.
  }
}

function parseArguments(text: string): string[] | null {
  try {
    const args: unknown = JSON.parse(text);
    return Array.isArray(args) ? args.map(String) : null;
  } catch {
    return null;
  }
}
