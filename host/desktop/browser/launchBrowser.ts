import { spawn, type ChildProcess } from 'node:child_process';
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setImmediate } from 'node:timers/promises';
import { isSnap } from './findBrowser.ts';
import { ignoreClosing, PipeClient, type Session } from './pipeClient.ts';
import { lastUserOf, prepareProfile, replaceProfile } from './profile.ts';

const ANSWER_LIMIT = 15_000;
const EXIT_LIMIT = 3_000;

export interface LaunchOptions {
  /** Executables to try, the preferred one first. */
  browsers: string[];
  /** Holds one profile for each kind of browser, as they can't read one another's. */
  profiles: string;
  flags: string[];
}

export interface RunningBrowser {
  client: PipeClient;
  /** The one page of the window. */
  page: Session;
  pageId: string;
  pageSession: string;
  mainVersion: number;
  /** Settles when the process has ended. */
  ended: Promise<void>;
  /** Ends the browser and resolves when it has; it may be called again. */
  close(): Promise<void>;
}

/**
 * Starts the first browser that lets itself be driven. A company's policy may forbid that: such a browser refuses,
 * or never answers at all.
 */
export async function launchBrowser({ browsers, profiles, flags }: LaunchOptions): Promise<RunningBrowser> {
  if (browsers.length === 0)
    throw new Error(
      'Its window needs Chrome, Chromium, Edge or Brave, and none is installed. Install one and start Halcyr again.'
    );
  const failures: string[] = [];
  for (const browser of browsers) {
    try {
      const name = basename(browser, '.exe');
      // Snap lets a program write in a folder of its own alone, and keeps it from the keychain: cookies stay off the disk.
      const isConfined = isSnap(browser);
      const profile = isConfined
        ? join(homedir(), 'snap', name, 'common', basename(dirname(profiles)))
        : join(profiles, name);
      const given = [`--user-data-dir=${profile}`, ...(isConfined ? ['--incognito'] : []), ...flags];
      const start = () => launch(browser, given);
      const lastUser = lastUserOf(profile);
      prepareProfile(profile);
      const running = await start();
      const isOlder = running.mainVersion < lastUser;
      if (!isOlder) return running;
      // At each start it would complain, in a window of its own, of files that a newer one has left.
      await running.close();
      replaceProfile(profile);
      return await start();
    } catch (error) {
      failures.push(`${browser}: ${(error as Error).message}`);
    }
  }
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  let reason = 'No installed browser could show the window.';
  if (process.platform === 'linux') {
    if (!existsSync('/proc/self')) reason = 'No browser starts here, since nothing is mounted at /proc.';
    else if (!DISPLAY && !WAYLAND_DISPLAY)
      reason = 'There is no display here. Start Halcyr from a graphical session.';
  }
  throw new Error([reason, ...failures].join('\n'));
}

async function launch(browser: string, flags: string[]): Promise<RunningBrowser> {
  const child = spawn(browser, ['--remote-debugging-pipe', ...flags], {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe']
  });
  let complaints = '';
  child.stderr!.on('data', (chunk) => (complaints = `${complaints}${chunk}`.slice(-1_000)));
  const ended = new Promise<void>((resolve) => {
    child.once('exit', () => resolve());
    child.once('error', () => resolve());
  });

  const client = new PipeClient(child.stdio[3] as Writable, child.stdio[4] as Readable);
  let closing: Promise<void> | undefined;
  let timer: NodeJS.Timeout | undefined;
  try {
    const [{ sessionId, targetInfo }, { product }] = await Promise.race([
      Promise.all([attachToPage(client), client.browser.send('Browser.getVersion')]),
      ended.then(() => {
        throw new Error('it ended at once.');
      }),
      new Promise<never>((_, reject) => {
        timer = setTimeout(() => reject(new Error('it did not answer.')), ANSWER_LIMIT);
      })
    ]);
    return {
      client,
      page: client.session(sessionId),
      pageId: targetInfo.targetId,
      pageSession: sessionId,
      mainVersion: Number(/\/(\d+)/.exec(product)?.[1]),
      ended,
      close: () => (closing ??= close(client, child, ended))
    };
  } catch (error) {
    child.kill('SIGKILL');
    await ended;
    // What it said last arrives with the next turn of the event loop.
    await setImmediate();
    throw new Error(`${(error as Error).message} ${complaints.trim()}`, { cause: error });
  } finally {
    clearTimeout(timer);
  }
}

/** From here on every new page reports itself and waits, so that none loads unasked. */
async function attachToPage(client: PipeClient) {
  const attached = new Promise<{ sessionId: string; targetInfo: { targetId: string } }>((resolve) => {
    const stop = client.browser.on('Target.attachedToTarget', (event) => {
      stop();
      resolve(event);
    });
  });
  await client.browser.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
    filter: [{ type: 'page' }]
  });
  const page = await attached;
  // What the page is sent next waits in line behind this.
  client.session(page.sessionId).send('Runtime.runIfWaitingForDebugger').catch(ignoreClosing);
  return page;
}

async function close(client: PipeClient, child: ChildProcess, ended: Promise<void>): Promise<void> {
  client.browser.send('Browser.close').catch(() => {});
  const timer = setTimeout(() => child.kill('SIGKILL'), EXIT_LIMIT);
  await ended;
  clearTimeout(timer);
}
