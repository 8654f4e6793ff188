import { once } from 'node:events';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { hostname, tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterAll, afterEach, expect, it, vi } from 'vitest';
import { findBrowsers } from './findBrowser.ts';
import { browserFlags } from './flags.ts';
import { launchBrowser } from './launchBrowser.ts';

const folder = mkdtempSync(join(tmpdir(), 'halcyr-launch-'));
const profiles = join(folder, 'profiles');

afterEach(() => void vi.useRealTimers());
afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }));

const options = {
  title: 'Halcyr',
  width: 900,
  height: 700,
  background: { light: '#ffffff', dark: '#231f24' },
  bridgeScript: ''
};
const surroundings = { platform: 'linux' as const, env: { DISPLAY: ':0' }, userId: 1000, hasKeychain: true };

/** A browser that behaves as `script` says. */
function fakeBrowser(name: string, script: string): string {
  const path = join(folder, name);
  writeFileSync(path, `#!/bin/sh\n${script}\n`);
  chmodSync(path, 0o755);
  return path;
}

const [installed] = findBrowsers();
const flags = browserFlags(options, {
  ...surroundings,
  env: { HALCYR_HEADLESS: '1' },
  userId: process.getuid?.()
});

it('gives up a browser that never answers and takes the next one', async () => {
  const silent = fakeBrowser('silent', 'exec sleep 60');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const launching = launchBrowser({ browsers: [silent, installed], profiles, flags });
  await vi.advanceTimersByTimeAsync(15_000);
  const browser = await launching;
  await expect(browser.client.browser.send('Browser.getVersion')).resolves.toHaveProperty('product');
  await browser.close();
});

it('keeps the profile where a browser that Snap has installed may write', async () => {
  const snap = fakeBrowser('snap', `exec '${installed}' "$@"`);
  symlinkSync(snap, join(folder, 'chromium'));
  const home = join(folder, 'home');
  vi.stubEnv('HOME', home);
  const browser = await launchBrowser({ browsers: [join(folder, 'chromium')], profiles, flags });
  await browser.close();
  vi.unstubAllEnvs();
  expect(readdirSync(join(home, 'snap', 'chromium', 'common', basename(folder)))).toContain('Default');
});

it.each([
  ['takes', 'an older browser', '1.0.0.0', true],
  ['begins anew', 'a newer one', '9999.0.0.0', false]
])('%s the profile of %s', async (_does, _whose, version, isKept) => {
  const profile = join(profiles, basename(installed));
  mkdirSync(profile, { recursive: true });
  for (const name of ['Last Version', 'left']) writeFileSync(join(profile, name), version);
  const browser = await launchBrowser({ browsers: [installed], profiles, flags });
  expect(existsSync(join(profile, 'left'))).toBe(isKept);
  await browser.close();
});

it('starts where a killed browser left its lock before the computer got another name', async () => {
  const lock = join(profiles, basename(installed), 'SingletonLock');
  mkdirSync(dirname(lock), { recursive: true });
  symlinkSync('earlier-name-1', lock);
  const browser = await launchBrowser({ browsers: [installed], profiles, flags });
  expect(readlinkSync(lock)).toContain(hostname());
  await browser.close();
});

it('leaves no title of a page on the disk', async () => {
  const server = createServer(({ url }, response) => {
    response.setHeader('Cache-Control', 'no-store');
    response.end(`<!doctype html><title>Salaries in ${url!.slice(1)}</title>`);
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const { client, page, pageId, close } = await launchBrowser({ browsers: [installed], profiles, flags });
  for (const month of ['May', 'June']) {
    await page.send('Page.navigate', { url: `http://127.0.0.1:${port}/${month}` });
    await vi.waitFor(async () => {
      const { targetInfo } = await client.browser.send('Target.getTargetInfo', { targetId: pageId });
      expect(targetInfo.title).toBe(`Salaries in ${month}`);
    });
  }
  await close();
  server.close();
  const files = readdirSync(profiles, { recursive: true, encoding: 'utf8' }).map((name) =>
    join(profiles, name)
  );
  const telling = files.filter((file) => {
    const found = statSync(file, { throwIfNoEntry: false });
    return found?.isFile() && /S\0?a\0?l\0?a\0?r\0?i\0?e\0?s/.test(readFileSync(file, 'latin1'));
  });
  expect(telling).toEqual([]);
});

it('tells why no browser could be used', async () => {
  const browsers = [fakeBrowser('broken', 'echo no display >&2; exit 1')];
  await expect(launchBrowser({ browsers, profiles, flags: [] })).rejects.toThrow('no display');
  await expect(launchBrowser({ browsers: [], profiles, flags: [] })).rejects.toThrow('installed');
});

it.each([
  ['a keychain', surroundings, '--password-store=gnome-libsecret', '--incognito'],
  ['no keychain', { ...surroundings, hasKeychain: false }, '--incognito', '--password-store=gnome-libsecret'],
  [
    'macOS',
    { ...surroundings, platform: 'darwin' as const, hasKeychain: false },
    '--no-first-run',
    '--incognito'
  ]
])('never leaves a session readable on the disk: %s', (_case, given, present, absent) => {
  const flags = browserFlags(options, given);
  expect(flags).toContain(present);
  expect(flags).not.toContain(absent);
});
