import { spawn, type ChildProcess } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { hasCommand, installHint } from './setup.ts';

export interface Display {
  /** What the application's environment needs in order to find the display. */
  env: Record<string, string>;
  /** Nobody sees the window there. */
  isVirtual: boolean;
  /** The command that saves a picture of the window, where the display is a virtual one. */
  picture?: string;
  stop(): void;
}

/** Debian's packages by the command that they bring. */
const PACKAGES = { Xvfb: 'xvfb', import: 'imagemagick' };

function hasDisplay(): boolean {
  return process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/** What a virtual display takes and isn't there; nothing where the user has one. */
export const missingForDisplay = (): string[] =>
  hasDisplay()
    ? []
    : Object.entries(PACKAGES).flatMap(([command, name]) => (hasCommand(command) ? [] : [name]));

/** The user's display, or a virtual one on a server or in a container. */
export async function openDisplay(): Promise<Display> {
  if (hasDisplay()) return { env: {}, isVirtual: false, stop: () => {} };
  if (!hasCommand('Xvfb'))
    throw new Error(
      `There is no display here, and nothing to make a virtual one. ${installHint(missingForDisplay())}`
    );
  // Without it every user of the computer could see the window, and type in it and in the browser that it opens.
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-display-'));
  const key = join(folder, 'key');
  writeFileSync(key, displayKey(), { mode: 0o600 });
  const server = spawn(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', '1300x840x24', '-auth', key, '-nolisten', 'tcp'],
    // Ctrl+C in the terminal must end the window first.
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe'], detached: true }
  );
  const stop = () => {
    server.kill();
    rmSync(folder, { recursive: true, force: true });
  };
  const number = await numberOf(server);
  if (!number) {
    stop();
    throw new Error('The virtual display did not start.');
  }
  const env = { DISPLAY: `:${number}`, XAUTHORITY: key };
  return {
    env,
    isVirtual: true,
    picture: hasCommand('import')
      ? `XAUTHORITY=${key} DISPLAY=:${number} import -window root halcyr.png`
      : undefined,
    stop
  };
}

/** The free one that the server has taken, told when it is ready; nothing when it has ended instead. */
const numberOf = (server: ChildProcess): Promise<string> =>
  new Promise((resolve) => {
    server.stdio[3]!.once('data', (number) => resolve(String(number).trim()));
    server.once('exit', () => resolve(''));
    server.once('error', () => resolve(''));
  });

/** One entry of an X authority file: a random cookie for whatever display it is shown to. */
function displayKey(): Buffer {
  const counted = (part: Buffer) => [Buffer.from([part.length >> 8, part.length & 255]), part];
  const parts = [Buffer.alloc(0), Buffer.alloc(0), Buffer.from('MIT-MAGIC-COOKIE-1'), randomBytes(16)];
  return Buffer.concat([Buffer.from([255, 255]), ...parts.flatMap(counted)]);
}
