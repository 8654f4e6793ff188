import { createHash, generateKeyPairSync } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { publicKeyOf, signRelease } from '../../../../scripts/packaging/feed.ts';
import type { UpdateNotice } from '../../types.ts';
import { createUpdater } from './index.ts';
import { releaseTarget, type Release } from './release.ts';

const { privateKey } = generateKeyPairSync('ed25519');
const { privateKey: strangersKey } = generateKeyPairSync('ed25519');
const NEXT = `#!/bin/sh\n# the next version\n${'#'.repeat(100_000)}\n`;

const CUT_OFF = '{"release":';
const answers = new Map<string, string | number>();
const server = createServer((request, response) => {
  const answer = answers.get(request.url!) ?? 404;
  if (typeof answer === 'number') response.writeHead(answer).end();
  else if (answer === CUT_OFF)
    response.writeHead(200, { 'content-length': 100 }).write(answer, () => response.destroy());
  else response.end(answer);
});
let folder: string;
let file: string;
let notices: UpdateNotice[];
const restart = vi.fn(async () => {});

beforeAll(() => new Promise<void>((done) => server.listen(0, '127.0.0.1', done)));
afterAll(() => void server.close());

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'halcyr-updater-'));
  file = join(folder, 'halcyr.run');
  writeFileSync(file, 'this version', { mode: 0o755 });
  notices = [];
  restart.mockClear();
  answers.clear();
  answers.set('/feed/2.0.0/halcyr.run', NEXT);
  return () => rmSync(folder, { recursive: true });
});

function publish(change: Partial<Release> = {}, key = privateKey): void {
  const release: Release = {
    version: '2.0.0',
    target: releaseTarget(),
    file: '2.0.0/halcyr.run',
    size: NEXT.length,
    sha512: createHash('sha512').update(NEXT).digest('hex'),
    ...change
  };
  answers.set(`/feed/${releaseTarget()}.json`, JSON.stringify(signRelease(release, key)));
}

function create(options: Partial<Parameters<typeof createUpdater>[0]> = {}) {
  const updater = createUpdater({
    version: '1.9.0',
    publicKey: publicKeyOf(privateKey),
    file,
    restart,
    ...options
  });
  updater.setFeed(`http://127.0.0.1:${(server.address() as AddressInfo).port}/feed/`);
  updater.onNotice((notice) => notices.push(notice));
  return updater;
}

it('loads a newer version, keeps this one beside it and starts the new one', async () => {
  publish();
  const updater = create();
  await updater.check();
  expect(notices).toEqual([{ type: 'checking' }, { type: 'available', version: '2.0.0' }]);
  await updater.download();
  expect(notices).toContainEqual({ type: 'progress', percent: 100 });
  expect(notices.at(-1)).toEqual({ type: 'downloaded', version: '2.0.0' });
  expect(readFileSync(file, 'utf8')).toBe('this version');

  await updater.quitAndInstall();
  expect(restart).toHaveBeenCalledExactlyOnceWith('2.0.0');
  expect(readFileSync(file, 'utf8')).toBe(NEXT);
  expect(readFileSync(join(folder, '.halcyr.run.previous'), 'utf8')).toBe('this version');
});

it.each<[string, () => void]>([
  ['this version', () => publish({ version: '1.9.0' })],
  ['an older one', () => publish({ version: '1.10.0-beta.1', file: 'x' })],
  ['something without a version', () => publish({ version: 'newest' })]
])('stays as it is when the feed offers %s', async (what, arrange) => {
  arrange();
  const updater = create({ version: what === 'an older one' ? '1.10.0' : '1.9.0' });
  await updater.check();
  expect(notices.at(-1)).toEqual({ type: 'none' });
  await expect(updater.download()).rejects.toThrow('no newer version');
});

const feed = `/feed/${releaseTarget()}.json`;

it.each<[string, () => void, RegExp]>([
  ["a stranger's signature", () => publish({}, strangersKey), /doesn't come from Halcyr's makers/],
  ["another system's version", () => publish({ target: 'plan9-x64' }), /doesn't come from Halcyr's makers/],
  ['nonsense', () => answers.set(feed, '<html>'), /doesn't come from Halcyr's makers/],
  ['a part of its answer', () => answers.set(feed, CUT_OFF), /can't be reached/],
  ['nothing', () => answers.set(feed, 503), /no answer at the moment \(503\)/]
])('refuses a feed with %s', async (_, arrange, reason) => {
  arrange();
  await expect(create().check()).rejects.toThrow(reason);
  expect(notices.at(-1)).toEqual({ type: 'error', message: expect.stringMatching(reason) });
});

it('says so when there is no network', async () => {
  const updater = create();
  updater.setFeed('http://127.0.0.1:1');
  await expect(updater.check()).rejects.toThrow("can't be reached. Check the network connection");
});

it.each<[string, string | number, RegExp]>([
  ['a changed byte', NEXT.replace('next', 'nexT'), /arrived damaged/],
  ['a byte too many', `${NEXT}\n`, /arrived damaged/],
  ['a part of it', NEXT.slice(0, 50_000), /arrived damaged/],
  ['no file', 404, /can't be downloaded at the moment \(404\)/],
  ['what cannot be unpacked', '#!/bin/sh\necho no room >&2; exit 1\n', /^no room$/]
])('leaves this version alone after loading %s', async (what, answer, reason) => {
  answers.set('/feed/2.0.0/halcyr.run', answer);
  const text = String(answer);
  publish(
    what === 'what cannot be unpacked'
      ? { size: text.length, sha512: createHash('sha512').update(text).digest('hex') }
      : {}
  );
  const updater = create();
  await updater.check();
  await expect(updater.download()).rejects.toThrow(reason);
  await expect(updater.quitAndInstall()).rejects.toThrow('No new version has been downloaded');
  expect(readFileSync(file, 'utf8')).toBe('this version');
  expect(readdirSync(folder)).toEqual(['halcyr.run']);
});

it.each<[string, Parameters<typeof create>[0], RegExp]>([
  [
    'a Debian package',
    { file: undefined, obstacle: 'It is a package.' },
    /^It is a package\. Get version 2\.0\.0 from http.*\/feed\/2\.0\.0\/halcyr\.deb$/
  ],
  [
    'a version that did not start before',
    { failedVersion: '2.0.0' },
    /didn't start on this computer.*halcyr\.deb$/
  ],
  ['a copy without a key', { publicKey: undefined }, /built without signed updates/]
])('tells the way by hand to %s', async (_, options, reason) => {
  publish({ installer: '2.0.0/halcyr.deb' });
  const updater = create(options);
  await expect(updater.check().then(updater.download)).rejects.toThrow(reason);
});
