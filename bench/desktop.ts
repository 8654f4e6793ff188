import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createDesktopShell } from '../host/desktop/index.ts';
import type { Row } from '../scripts/bench.ts';
import { median, ms, percentile } from './_times.ts';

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
  const delays = [];
  window.hostBridge?.subscribe('tick', ([number, sent]) => {
    delays.push([number, performance.timeOrigin + performance.now() - sent]);
  });
  window.hostBridge?.subscribe('end', () => hostBridge.invoke('delays', delays));
</script>`;

/** How soon what the host pushes is in the page. */
export async function run(): Promise<Row[]> {
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-bench-'));
  Object.assign(process.env, { HALCYR_HEADLESS: '1', HALCYR_DATA_DIR: join(folder, 'data') });
  const server = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html');
    response.end(PAGE);
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  try {
    return await measureEvents(url);
  } finally {
    server.close();
    server.closeAllConnections();
    rmSync(folder, { recursive: true, force: true });
  }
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
