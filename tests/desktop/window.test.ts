import { execFileSync, spawn, type ChildProcess } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { createDesktopShell, type ShellWindow } from '../../host/desktop/index.ts';
import { openDisplay, type Display } from '../../scripts/display.ts';
import { hasCommand } from '../../scripts/setup.ts';

const NEEDED = ['Xvfb', 'openbox', 'xdotool', 'wmctrl'];

describe.runIf(NEEDED.every(hasCommand))('the window on a desktop', () => {
  const dataDirectory = mkdtempSync(join(tmpdir(), 'halcyr-desktop-'));
  const server = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html');
    response.end('<title>Halcyr</title>');
  });
  const run = (command: string, ...args: string[]) =>
    execFileSync(command, args, { encoding: 'utf8', stdio: 'pipe' }).trim();
  const active = () => run('xdotool', 'getactivewindow', 'getwindowname');
  let display: Display;
  let manager: ChildProcess;
  let window: ShellWindow;

  beforeAll(async () => {
    for (const name of ['DISPLAY', 'WAYLAND_DISPLAY', 'HALCYR_HEADLESS']) vi.stubEnv(name, undefined);
    vi.stubEnv('HALCYR_DATA_DIR', dataDirectory);
    display = await openDisplay();
    for (const [name, value] of Object.entries(display.env)) vi.stubEnv(name, value);
    manager = spawn('openbox', { stdio: 'ignore' });
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  });

  beforeEach(async () => {
    window = await createDesktopShell().createWindow({
      title: 'Halcyr',
      width: 900,
      height: 700,
      background: { light: '#ffffff', dark: '#231f24' },
      bridgeScript: '(transport) => transport'
    });
    await window.load(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
    await vi.waitFor(() => expect(active()).toBe('Halcyr'));
  });

  afterEach(() => window.close());

  afterAll(() => {
    server.close();
    manager?.kill();
    display?.stop();
    vi.unstubAllEnvs();
    rmSync(dataDirectory, { recursive: true, force: true, maxRetries: 10 });
  });

  it('opens no browser window of its own by a key', async () => {
    run('xdotool', 'key', '--delay', '200', 'ctrl+n', 'ctrl+t', 'ctrl+h', 'ctrl+j', 'ctrl+u', 'F1');
    expect(run('wmctrl', '-l').split('\n')).toHaveLength(1);
  });

  it('comes back to the front when it was minimised', async () => {
    run('xdotool', 'getactivewindow', 'windowminimize');
    await vi.waitFor(() => expect(active).toThrow());
    await window.restoreAndFocus();
    await vi.waitFor(() => expect(active()).toBe('Halcyr'));
  });

  it('tells when the user closes it', async () => {
    const closed = vi.fn();
    window.onClosed(closed);
    run('wmctrl', '-c', 'Halcyr');
    await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce());
  });
});
