import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { startAppServer } from '../host/base/appServer.ts';
import type { Row } from '../scripts/bench.ts';
import { buildApplication } from '../scripts/build.ts';
import { LOCAL_ADDRESSES } from '../scripts/localSettings.ts';
import { createServices, type Services } from '../services/index.ts';
import { PortTaken } from '../services/listen.ts';
import { ms, percentile } from './_times.ts';

const WARM_UP = 20;
const ROUNDS = 200;
const LIMIT = 50;

/** The local services on their usual ports, which the screens are built for; null when they run already. */
async function startServices(): Promise<Services | null> {
  const services = createServices({ sampleDatabase: false });
  try {
    await services.start();
    return services;
  } catch (error) {
    await services.stop();
    if (error instanceof PortTaken) return null;
    throw error;
  }
}

/** Signs the first person of the sign-in page in, as their click does, and answers the session's cookie. */
async function signIn(): Promise<string> {
  const page = await (await fetch(LOCAL_ADDRESSES.HALCYR_AUTH_URL)).text();
  const user = /name="user" value="([^"]+)"/.exec(page)![1];
  const body = new URLSearchParams({ user });
  const done = await (await fetch(LOCAL_ADDRESSES.HALCYR_AUTH_URL, { method: 'POST', body })).text();
  return `halcyr_session_id=${/sessionId=([\w-]+)/.exec(done)![1]}`;
}

/** Milliseconds until the whole page is there. */
async function load(url: string, cookie: string): Promise<{ time: number; page: string }> {
  const start = performance.now();
  const page = await (await fetch(url, { headers: { cookie } })).text();
  return { time: performance.now() - start, page };
}

async function measure(url: string, cookies: string[]): Promise<number> {
  const times: number[] = [];
  for (const cookie of cookies) times.push((await load(url, cookie)).time);
  return percentile(times.slice(WARM_UP), 0.95);
}

/** How long the window waits for its page. Each render is for a new session, so nothing about it is cached. */
export async function run(): Promise<Row[]> {
  await buildApplication(LOCAL_ADDRESSES);
  const services = await startServices();
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-bench-'));
  const screens = await startAppServer({
    appFolder: resolve(import.meta.dirname, '../dist'),
    codeFile: join(folder, 'screens.code'),
    webUrl: LOCAL_ADDRESSES.HALCYR_WEB_URL
  });
  const plain = createServer((_request, response) => response.end(page)).listen(0, '127.0.0.1');
  await once(plain, 'listening');
  const cookies: string[] = [];
  for (let round = 0; round < WARM_UP + ROUNDS; round++) cookies.push(await signIn());
  const { page } = await load(screens.url, cookies[0]);
  if (!page.includes('Wholesale')) throw new Error('The page came without the data of its user.');

  const shell = await measure(screens.url, cookies);
  const reference = await measure(`http://127.0.0.1:${(plain.address() as AddressInfo).port}`, cookies);
  plain.close();
  plain.closeAllConnections();
  screens.stop();
  rmSync(folder, { recursive: true });
  await services?.stop();
  return [
    {
      name: 'the shell rendered by the app server, 95 % of 200',
      value: ms(shell),
      aim: `at most ${LIMIT} ms`,
      holds: shell <= LIMIT
    },
    {
      name: `a plain answer of the same size (${Math.round(page.length / 1024)} KiB)`,
      value: ms(reference)
    }
  ];
}
