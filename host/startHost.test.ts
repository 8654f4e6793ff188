import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createMemoryShell, type MemoryShell } from './desktop/memoryShell.ts';
import { startHost } from './startHost.ts';
import { isolateProcess, writeAppFolder } from './testing/hostSurroundings.ts';

let folder: string;
let shell: MemoryShell;
let webSite: Server;
let restoreProcess: () => void;

const start = () => startHost(shell, { appFolder: folder });
const mainLog = () => readFileSync(join(shell.dataDirectory, 'logs', 'main.log'), 'utf8');

beforeEach(async () => {
  webSite = createServer((_request, response) => response.end('{}'));
  await new Promise<void>((resolve) => webSite.listen(0, '127.0.0.1', resolve));
  const webUrl = `http://127.0.0.1:${(webSite.address() as AddressInfo).port}`;

  folder = mkdtempSync(join(tmpdir(), 'halcyr-host-'));
  writeAppFolder(folder, { HALCYR_WEB_URL: webUrl, HALCYR_MCP_DISABLED: '1' });
  shell = createMemoryShell();
  shell.dataDirectory = join(folder, 'data');
  restoreProcess = isolateProcess();
});

afterEach(() => {
  if (shell.windows.length > 0) shell.emit('before-quit');
  restoreProcess();
  process.exitCode = undefined;
  webSite.close();
  rmSync(folder, { recursive: true });
});

/** Signs in as the browser does: by a second launch with the callback's address. */
async function signIn(sessionId: string): Promise<void> {
  await shell.invoke('auth:sign-in', { mode: 'sign-in' });
  const page = shell.asked.findLast(([call]) => call === 'openExternal')![1] as string;
  const state = new URL(page).searchParams.get('state');
  const exp = Math.floor(Date.now() / 1000) + 60;
  const callback = `halcyr://auth/callback?sessionId=${sessionId}&token=secret-token&exp=${exp}&state=${state}`;
  shell.emit('second-instance', ['--flag', callback]);
  await vi.waitFor(() => expect(shell.windows.at(-1)!.sent).toContainEqual(['auth:signed-in']));
}

it('serves the screens, signs in by a second launch and is signed in from the next start on', async () => {
  await start();
  expect(shell.asked[0]).toEqual(['setName', 'Halcyr']);
  const [window] = shell.windows;
  const [url] = window.loaded;
  expect(url).toMatch(/^http:\/\/127\.0\.0\.1:\d+$/);
  await expect(fetch(url).then((page) => page.text())).resolves.toBe('page');
  expect(mainLog()).toContain('[mcp] disabled via HALCYR_MCP_DISABLED');

  await signIn('secret-session');
  expect(window.isFocused).toBe(true);
  expect(window.cookieJar.get(`${url} halcyr_session_id`)).toMatchObject({ value: 'secret-session' });
  await vi.waitFor(() => expect(existsSync(join(shell.dataDirectory, 'session-credential.bin'))).toBe(true));
  shell.emit('before-quit');
  await vi.waitFor(() => expect(fetch(url)).rejects.toThrow());
  expect(mainLog()).not.toMatch(/secret-/);

  const { dataDirectory } = shell;
  shell = Object.assign(createMemoryShell(), { dataDirectory });
  let cookiesAtLoad: string[] = [];
  const { createWindow } = shell;
  shell.createWindow = async (options) => {
    const next = await createWindow(options);
    next.load = async () => {
      cookiesAtLoad = [...shell.windows[0].cookieJar.values()].map((cookie) => cookie.value);
    };
    return next;
  };
  await start();
  expect(cookiesAtLoad).toEqual(['secret-session']);
});

it('hands over to the instance that already runs', async () => {
  shell.isFirstInstance = false;
  await start();
  expect(shell.asked).toContainEqual(['exit', 0]);
  expect(shell.windows).toEqual([]);
});

it('stops when its window closes, or by force where something keeps it alive', async () => {
  await start();
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  await shell.windows[0].close();
  expect(shell.asked).toContainEqual(['quit']);
  vi.advanceTimersByTime(4999);
  expect(shell.asked).not.toContainEqual(['exit', 0]);
  vi.advanceTimersByTime(1);
  expect(shell.asked).toContainEqual(['exit', 0]);
  vi.useRealTimers();
});

it.runIf(process.platform !== 'darwin')('opens its window again when another launch finds none', async () => {
  await start();
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin');
  await shell.windows[0].close();
  platform.mockRestore();
  shell.emit('second-instance', []);
  shell.emit('second-instance', []);
  await vi.waitFor(() => expect(shell.windows[1].loaded).toEqual(shell.windows[0].loaded));
  expect(shell.windows).toHaveLength(2);
});

it.each(['build/handler.cjs', '.env'])('says that it could not start, and quits: %s', async (file) => {
  rmSync(join(folder, file));
  mkdirSync(join(folder, file));
  await expect(start()).rejects.toThrow();
  expect(mainLog()).toContain('[error] Halcyr could not start: ');
  expect(process.exitCode).toBe(1);
  expect(shell.asked).toContainEqual(['tellFailure', expect.stringMatching(/^Halcyr could not start: ./)]);
  expect(shell.asked).toContainEqual(['quit']);
});

it('answers what the setup dialog of the local agent-access server asks', async () => {
  await start();
  await expect(shell.invoke('mcp:get-setup-info')).resolves.toEqual({
    port: 9008,
    disabled: true,
    token: null,
    flavor: 'prod',
    platform: process.platform
  });
});
