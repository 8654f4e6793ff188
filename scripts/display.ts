import { spawn, type ChildProcess } from 'node:child_process';
import { existsSync } from 'node:fs';
import { hasCommand, installDebian, installHint } from './setup.ts';

export interface Display {
  /** What the application's environment needs in order to find the display. */
  env: Record<string, string>;
  /** The command that saves a picture of the window, where the display is a virtual one. */
  picture?: string;
  stop(): void;
}

/** Debian's packages by the command that they bring. */
const PACKAGES = { Xvfb: 'xvfb', import: 'imagemagick' };

function hasDisplay(): boolean {
  return process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/** The user's display, or a virtual one on a server or in a container. */
export async function openDisplay(): Promise<Display> {
  if (hasDisplay()) return { env: {}, stop: () => {} };
  const missing = Object.entries(PACKAGES).flatMap(([command, name]) => (hasCommand(command) ? [] : [name]));
  if (missing.length > 0 && !installDebian(missing) && !hasCommand('Xvfb'))
    throw new Error(`There is no display here, and nothing to make a virtual one. ${installHint(missing)}`);
  const number = [...Array(100).keys()].map((n) => n + 90).find((n) => !existsSync(`/tmp/.X11-unix/X${n}`));
  const server = spawn('Xvfb', [`:${number}`, '-screen', '0', '1300x840x24', '-nolisten', 'tcp'], {
    stdio: 'ignore',
    // Ctrl+C in the terminal must end the window first.
    detached: true
  });
  await socketOf(server, `/tmp/.X11-unix/X${number}`);
  return {
    env: { DISPLAY: `:${number}` },
    picture: hasCommand('import') ? `DISPLAY=:${number} import -window root halcyr.png` : undefined,
    stop: () => server.kill()
  };
}

async function socketOf(server: ChildProcess, path: string): Promise<void> {
  for (let waited = 0; waited < 10_000; waited += 50) {
    if (existsSync(path)) return;
    if (server.exitCode !== null) break;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  throw new Error('The virtual display did not start.');
}
