import { build } from 'esbuild';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { bundleWindowScript } from '../host/desktop/browser/pageScript.ts';
import { findBrowser } from '../host/desktop/browser/findBrowser.ts';
import { browserFlags } from '../host/desktop/browser/flags.ts';
import { createDesktopShell } from '../host/desktop/index.ts';
import type { Row } from '../scripts/bench.ts';
import { median, ms, percentile } from './_times.ts';

const STARTS = 7;
const EVENTS_A_SECOND = 2_000;
/** The first second warms the page up and counts only for the order. */
const SECONDS = 4;

const WINDOW = {
  title: 'Halcyr',
  width: 1280,
  height: 820,
  background: { light: '#ffffff', dark: '#231f24' },
  bridgeScript: 'transport => transport'
};

const PAGE = `<title>Bench</title><p>Loaded</p><script>
  addEventListener('load', () => fetch('/loaded', { method: 'POST' }));
  const delays = [];
  window.hostBridge?.subscribe('tick', ([number, sent]) => {
    delays.push([number, performance.timeOrigin + performance.now() - sent]);
  });
  window.hostBridge?.subscribe('end', () => hostBridge.invoke('delays', delays));
</script>`;

/** A host that opens the window and nothing else, bundled as the application is. */
const HOST = `
  import { createDesktopShell } from './host/desktop/index.ts';
  const window = await createDesktopShell().createWindow(${JSON.stringify(WINDOW)});
  await window.load(process.argv[2]);
`;

export async function run(): Promise<Row[]> {
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-bench-'));
  Object.assign(process.env, { HALCYR_HEADLESS: '1', HALCYR_DATA_DIR: join(folder, 'data') });
  const server = createServer((request, response) => {
    response.setHeader('content-type', 'text/html');
    response.end(PAGE);
    if (request.url === '/loaded') server.emit('loaded');
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  try {
    return [...(await measureStart(server, url, folder)), ...(await measureEvents(url))];
  } finally {
    server.close();
    server.closeAllConnections();
    rmSync(folder, { recursive: true, force: true });
  }
}

async function measureStart(server: Server, url: string, folder: string): Promise<Row[]> {
  const root = resolve(import.meta.dirname, '..');
  // Inside the project, where the native packages are found.
  const host = join(root, 'node_modules', '.cache', 'desktop-bench.mjs');
  await build({
    stdin: { contents: HOST, resolveDir: root, loader: 'ts' },
    outfile: host,
    bundle: true,
    platform: 'node',
    format: 'esm',
    external: ['@napi-rs/keyring', 'esbuild'],
    define: { WINDOW_SCRIPT: JSON.stringify(await bundleWindowScript()) }
  });

  async function timeToLoaded(command: string, args: string[]): Promise<number> {
    const started = performance.now();
    const child = spawn(command, args, { stdio: 'ignore' });
    await once(server, 'loaded');
    const time = performance.now() - started;
    child.kill();
    await once(child, 'exit');
    return time;
  }

  const flags = browserFlags(WINDOW, {
    platform: process.platform,
    env: process.env,
    userId: process.getuid?.(),
    hasKeychain: false
  }).map((flag) => (flag.startsWith('--app=') ? `--app=${url}` : flag));
  const profile = `--user-data-dir=${join(folder, 'bare')}`;
  const bare: number[] = [];
  const ours: number[] = [];
  for (let start = 0; start <= STARTS; start++) {
    bare.push(await timeToLoaded(findBrowser()!, [profile, ...flags]));
    ours.push(await timeToLoaded(process.execPath, [host, url]));
  }
  rmSync(host);
  // The first start of each makes its profile.
  const [bareTime, ourTime] = [bare, ours].map((times) => median(times.slice(1)));
  return [
    { name: 'Bare browser, from its start to the loaded page', value: `${Math.round(bareTime)} ms` },
    {
      name: 'Host with its window, from its start to the same page loaded',
      value: `${Math.round(ourTime)} ms`,
      aim: 'at most 1.5 times the bare browser',
      holds: ourTime <= 1.5 * bareTime
    }
  ];
}

async function measureEvents(url: string): Promise<Row[]> {
  const shell = createDesktopShell();
  const delays = new Promise<[number, number][]>((resolve) => shell.handle('delays', resolve));
  const window = await shell.createWindow(WINDOW);
  await window.load(url);

  const total = EVENTS_A_SECOND * SECONDS;
  /** How long a timer of 1 ms takes here tells how busy the machine is. */
  const pauses: number[] = [];
  const started = performance.now();
  for (let sent = 0; sent < total;) {
    const due = Math.min(total, ((performance.now() - started) / 1_000) * EVENTS_A_SECOND);
    for (; sent < due; sent++) window.send('tick', [sent, performance.timeOrigin + performance.now()]);
    const paused = performance.now();
    await new Promise((resolve) => setTimeout(resolve, 1));
    pauses.push(performance.now() - paused);
  }
  window.send('end');
  const seen = await delays;
  await window.close();

  const times = seen.slice(EVENTS_A_SECOND).map(([, delay]) => delay);
  const slowest = percentile(times, 0.99);
  const isComplete = seen.length === total && seen.every(([number], index) => number === index);
  return [
    {
      name: `${total} events pushed at ${EVENTS_A_SECOND} a second, seen in order`,
      value: String(seen.length),
      aim: 'all',
      holds: isComplete
    },
    {
      name: 'Time of an event to the page: median',
      value: ms(median(times))
    },
    {
      name: 'A timer of 1 ms meanwhile: 99 %',
      value: ms(percentile(pauses, 0.99))
    },
    {
      name: 'Time of an event to the page: 99 %',
      value: ms(slowest),
      aim: 'within 5 ms',
      holds: slowest <= 5
    }
  ];
}
