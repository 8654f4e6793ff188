import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { ShellWindow } from '../types.ts';
import { openBrowserWindow, type WindowSession } from './browserWindow.ts';

const eventually = (check: () => void) => vi.waitFor(check, { timeout: 20_000 });

interface Bridge {
  invoke(channel: string, ...args: unknown[]): Promise<any>;
  subscribe(channel: string, listener: (...payload: any[]) => void): () => void;
}
declare const hostBridge: Bridge;

const OUTSIDE_PAGE = `<a href="/top" target="_top">top</a> <a href="/blank" target="_blank">blank</a>
  <script>window.open('/unasked'); try { top.location = '/unasked' } catch {}</script>`;

const appPage = (outside: string) => `<title>App</title>
  <script>window.atStart = [typeof hostBridge, localStorage.getItem('mode'), document.cookie]</script>
  <a id="plain" href="${outside}/plain">plain</a>
  <a id="blank" href="${outside}/blank" target="_blank">blank</a>
  <a id="mail" href="mailto:someone@example.com">mail</a>
  <a id="local" href="/second" target="_blank">second page</a>
  <button onclick="location.href = '${outside}/scripted'">script</button>
  <iframe name="outside" src="${outside}/frame"></iframe>
  <iframe name="inline" srcdoc="<p>inline</p>"></iframe>`;

const servers: Server[] = [];
const requests: string[] = [];
const dataDirectory = mkdtempSync(join(tmpdir(), 'halcyr-window-'));
const openExternal = vi.fn(async () => {});
const handlers = new Map<string, (...args: any[]) => unknown>();
let outside: string;
/** The application's page, at the address of the last start. */
let home: string;
let window: ShellWindow;
let page: Page;

const kept = () => {
  const file = join(dataDirectory, 'window-storage.json');
  return existsSync(file) ? readFileSync(file, 'utf8') : '';
};

/** Serves one page at a port of its own. */
async function serve(host: string, html: string): Promise<string> {
  const server = createServer((request, response) => {
    requests.push(`${request.headers.host}${request.url}`);
    if (request.url === '/never') return;
    if (request.url?.startsWith('/on-to/'))
      return void response.writeHead(302, { location: request.url.slice('/on-to/'.length) }).end();
    if (request.url === '/organization')
      response.setHeader('set-cookie', 'organization=second; Path=/; Max-Age=3600; HttpOnly; Secure');
    response.setHeader('content-type', 'text/html');
    if (request.url === '/cookies') return void response.end(request.headers.cookie);
    response.end(request.url === '/picture' ? '<img src="/never">' : html);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  servers.push(server);
  return `http://${host}:${(server.address() as AddressInfo).port}`;
}

async function freePort(): Promise<number> {
  const server = createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  await new Promise((resolve) => server.close(resolve));
  return port;
}

/** Starts the window on a new port, as every start of the application does. */
async function start(session?: WindowSession): Promise<void> {
  const debuggingPort = await freePort();
  window = await openBrowserWindow(
    {
      title: 'Halcyr',
      width: 900,
      height: 700,
      background: { light: '#ffffff', dark: '#231f24' },
      bridgeScript: '(transport) => transport',
      services: [outside],
      debuggingPort
    },
    {
      dataDirectory,
      session,
      hasKeychain: false,
      handlers,
      openExternal,
      showSaveDialog: vi.fn()
    }
  );
  home = await serve('127.0.0.1', appPage(outside));
  await window.load(home);
  const tester = await chromium.connectOverCDP(`http://127.0.0.1:${debuggingPort}`);
  page = tester.contexts()[0].pages()[0];
}

beforeAll(async () => {
  process.env.HALCYR_HEADLESS = '1';
  outside = await serve('localhost', OUTSIDE_PAGE);
  await start();
});

afterAll(async () => {
  await window.close();
  for (const server of servers) {
    server.close();
    server.closeAllConnections();
  }
  rmSync(dataDirectory, { recursive: true, force: true, maxRetries: 10 });
});

beforeEach(async () => {
  openExternal.mockClear();
  await page.goto(home);
});

const onTestPage = () => expect(page.url()).toContain('//127.0.0.1:');

it('carries calls and their answers as copies of plain data', async () => {
  const echo = vi.fn((...args: unknown[]) => ({ count: args.length, args, bytes: Buffer.from('host') }));
  handlers.set('echo', echo);
  handlers.set('fail', () => Promise.reject(new Error('bad key')));

  const answer = await page.evaluate(async () => {
    const whole = new Uint8Array([9, 1, 2, 9]);
    const row = JSON.parse('{"__proto__":"a column"}');
    const { count, args, bytes } = await hostBridge.invoke('echo', undefined, row, whole.subarray(1, 3));
    return {
      count,
      absent: args[0] === undefined,
      row: JSON.stringify(args[1]),
      sent: [...args[2]],
      bytes: new TextDecoder().decode(bytes)
    };
  });
  const row = '{"__proto__":"a column"}';
  expect(answer).toEqual({ count: 3, absent: true, row, sent: [1, 2], bytes: 'host' });
  expect(echo).toHaveBeenCalledWith(undefined, JSON.parse(row), Uint8Array.of(1, 2));

  const failure = (channel: string) =>
    page.evaluate((name) => hostBridge.invoke(name).catch((error: Error) => error.message), channel);
  expect(await failure('fail')).toBe('bad key');
  expect(await failure('unknown')).toBe('No handler for unknown');
  expect(await page.evaluate(() => hostBridge.invoke('echo', () => {}).catch(() => 'refused'))).toBe(
    'refused'
  );
});

it('delivers pushed events in order, each as a task of its own', async () => {
  await page.evaluate(() => {
    const seen: string[] = [];
    hostBridge.subscribe('tick', async (number) => {
      seen.push(`${number} comes`);
      for (let wait = 0; wait < 10; wait++) await null;
      seen.push(`${number} is done`);
    });
    hostBridge.subscribe('end', (...payload) => Object.assign(globalThis, { seen, payload }));
  });
  const numbers = Array.from({ length: 2_000 }, (_, index) => index);
  for (const number of numbers) window.send('tick', number);
  window.send('end');

  await page.waitForFunction('globalThis.payload');
  expect(await page.evaluate('payload.length')).toBe(0);
  expect(await page.evaluate('seen')).toEqual(numbers.flatMap((n) => [`${n} comes`, `${n} is done`]));
});

it('connects again after a reload and after going back', async () => {
  handlers.set('hello', () => 'hello');
  const hello = () => page.evaluate(() => hostBridge.invoke('hello'));
  await page.reload();
  expect(await hello()).toBe('hello');
  await page.goto(new URL('/second', page.url()).href);
  expect(await hello()).toBe('hello');
  await page.goBack();
  expect(await hello()).toBe('hello');
});

it('shows the bridge to no frame and leaves nothing of itself there', async () => {
  expect(await page.evaluate('atStart[0]')).toBe('object');
  const ofTheBridge = `Object.getOwnPropertyNames(window).filter((name) => /^hostBridge$|^_[0-9a-f]{32}$/.test(name))`;
  expect(await page.evaluate(ofTheBridge)).toEqual(['hostBridge']);
  for (const name of ['inline', 'outside']) expect(await page.frame(name)!.evaluate(ofTheBridge)).toEqual([]);
});

it.each([
  ['#plain', {}, '/plain'],
  ['#plain', { modifiers: ['Control' as const] }, '/plain'],
  ['#plain', { button: 'middle' as const }, '/plain'],
  ['#blank', {}, '/blank'],
  ['#mail', {}, 'mailto:someone@example.com']
])('opens a clicked link outside the window: %s %o', async (link, how, address) => {
  await page.click(link, how);
  await eventually(() =>
    expect(openExternal).toHaveBeenCalledExactlyOnceWith(new URL(address, outside).href)
  );
  onTestPage();
});

it('opens a page of its own in place of a new window', async () => {
  await page.click('#local');
  await page.waitForURL('**/second');
  expect(page.context().pages()).toHaveLength(1);
});

it('opens what the user clicks in a frame, and nothing that a frame or a script wants by itself', async () => {
  await page.getByText('script', { exact: true }).click();
  await page.frameLocator('[name=outside]').getByText('top').click();
  onTestPage();
  expect(openExternal).not.toHaveBeenCalled();

  await page.frameLocator('[name=outside]').getByText('blank').click();
  await eventually(() => expect(openExternal).toHaveBeenCalledExactlyOnceWith(`${outside}/blank`));
  await eventually(() => expect(page.context().pages()).toHaveLength(1));
  onTestPage();
});

it('asks no other program on this computer: that would get the cookies of the page', async () => {
  const stranger = await serve('127.0.0.1', 'stranger');
  const { port } = new URL(stranger);
  const names = [stranger, `http://localhost:${port}`, `http://2130706433:${port}`];
  const ways = ['img', 'script', 'iframe'].flatMap((tag) =>
    [...names, `${outside}/on-to/${stranger}`].map((address) => [tag, `${address}/${tag}`])
  );
  const load = (all: string[][]) => {
    for (const [tag, src] of all) document.body.append(Object.assign(document.createElement(tag), { src }));
  };
  requests.length = 0;
  await page.evaluate(load, ways);
  await page.frame('outside')!.evaluate(load, ways);
  // What goes by a redirect is the last to arrive.
  await eventually(() => expect(requests.filter((request) => request.includes('/on-to/'))).toHaveLength(6));
  await page.evaluate(() => fetch('/cookies').then(() => {}));
  expect(requests.filter((request) => request.split('/')[0].endsWith(`:${port}`))).toEqual([]);
});

it.each([
  [{ key: 'n', code: 'KeyN', ctrlKey: true }, 'stopped'],
  [{ key: 'ى', code: 'KeyN', ctrlKey: true }, 'stopped'],
  [{ key: 'N', code: 'KeyN', shiftKey: true }, 'free'],
  [{ key: 'k', code: 'KeyK', ctrlKey: true }, 'free'],
  [{ key: 'Escape', code: 'Escape' }, 'free']
])('stops only the keys that open pages of the browser: %o', async (key, outcome) => {
  const isFree = await page.evaluate(
    (init) => dispatchEvent(new KeyboardEvent('keydown', { ...init, cancelable: true })),
    key
  );
  expect(isFree ? 'free' : 'stopped').toBe(outcome);
});

it('keeps local storage and cookies over a restart, and no session', async () => {
  const inOneHour = Math.floor(Date.now() / 1000) + 3_600;
  const cookie = { url: page.url(), path: '/', expirationDate: inOneHour, sameSite: 'lax' as const };
  await window.cookies.set({ ...cookie, name: 'session', value: 'secret', httpOnly: true });
  await page.evaluate(() => {
    localStorage.setItem('gone', 'soon');
    localStorage.setItem('mode', 'dark');
    localStorage.removeItem('gone');
    document.cookie = 'locale=ar; path=/; max-age=3600';
  });
  await eventually(() => expect(kept()).toContain('locale'));
  await page.evaluate(() => fetch('/organization'));
  await eventually(() => expect(kept()).toContain('organization'));
  const closed = vi.fn();
  window.onClosed(closed);
  await window.close();
  expect(closed).toHaveBeenCalledOnce();
  expect(kept()).not.toContain('secret');

  const before = page.url();
  await start();
  expect(new URL(page.url()).port).not.toBe(new URL(before).port);
  expect(await page.evaluate('atStart')).toEqual(['object', 'dark', 'locale=ar']);
  const sent = await page.evaluate(async () => (await fetch('/cookies')).text());
  expect(sent.split('; ').sort()).toEqual(['locale=ar', 'organization=second']);
  expect(await page.evaluate('localStorage.length')).toBe(1);
});

it('goes on from an earlier window at its own address, whatever the path says', async () => {
  await window.close();
  await start({ path: `//${new URL(outside).host}/taken`, entries: [] });
  onTestPage();
  expect(new URL(page.url()).pathname).toMatch(/\/taken$/);
});

it('takes a page for loaded though a picture in it never comes', async () => {
  await window.load(`${home}/picture`);
  await page.waitForURL('**/picture', { waitUntil: 'commit' });
});

it('rejects when the page cannot be loaded', async () => {
  await expect(window.load('http://127.0.0.1:1/')).rejects.toThrow('did not load');
  // Nobody goes on with such a window.
  await window.close();
  await start();
});
