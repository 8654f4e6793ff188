import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright';
import type { Row } from '../scripts/bench.ts';
import { ensureBrowser } from '../scripts/browser.ts';
import { startApplication, type Application } from '../tests/support/application.ts';
import { canHaveKeychain, startKeychain } from '../tests/support/keychain.ts';
import { median, ms } from './_times.ts';

const ROUNDS = 9;
const MOST_TIMES = 1.5;

/** When the page first showed something, on the clock that all processes share. */
const PAINTED = `new Promise((resolve) =>
  new PerformanceObserver((list) => {
    const [entry] = list.getEntriesByName('first-contentful-paint');
    if (entry) resolve(performance.timeOrigin + entry.startTime);
  }).observe({ type: 'paint', buffered: true })
)`;

async function timeBareBrowser(): Promise<number> {
  const started = performance.timeOrigin + performance.now();
  const browser = await chromium.launch({ executablePath: ensureBrowser() });
  const page = await browser.newPage();
  await page.goto('data:text/html,<p>Here');
  const time = (await page.evaluate<number>(PAINTED)) - started;
  await browser.close();
  return time;
}

async function timeStart(app: Application, isSignedIn: boolean): Promise<number> {
  await app.restart();
  const { page } = app;
  await (
    isSignedIn
      ? page.getByPlaceholder('Ask your data a question')
      : page.getByRole('button', { name: 'Sign in' })
  ).waitFor();
  const painted = await page.evaluate<number>(PAINTED);
  return painted - app.startedAt;
}

/** Starts the application as users do, without the debugger that tests look into it with. */
function writeLauncher(application: string, folder: string): string {
  const file = join(folder, 'halcyr');
  writeFileSync(file, `#!/bin/sh\nexec "${process.execPath}" "${application}/host/main.cjs"\n`, {
    mode: 0o755
  });
  return file;
}

/** The starts of the application and of a bare browser, in turn. */
async function compare(isSignedIn: boolean): Promise<Row[]> {
  const app = await startApplication({ sampleDatabase: false, pack: writeLauncher });
  try {
    // From then on a start finds the compiled code of the one before.
    while (!existsSync(join(app.dataFolder, 'screens.code'))) await app.page.waitForTimeout(100);
    const [bare, own]: number[][] = [[], []];
    for (let round = 0; round < ROUNDS; round++) {
      bare.push(await timeBareBrowser());
      own.push(await timeStart(app, isSignedIn));
    }
    const times = median(own) / median(bare);
    return [
      { name: 'a bare browser, from its process to the first paint', value: ms(median(bare)) },
      {
        name: `the application, signed ${isSignedIn ? 'in' : 'out'}`,
        value: `${ms(median(own))}, ${times.toFixed(2)} times`,
        aim: `at most ${MOST_TIMES} times`,
        holds: times <= MOST_TIMES
      }
    ];
  } finally {
    await app.stop();
  }
}

/** How long one looks at nothing after starting the application. */
export async function run(): Promise<Row[]> {
  const rows = await compare(false);
  if (!canHaveKeychain) return rows;
  // The session outlives a restart only in a keychain.
  const keychain = await startKeychain();
  const { DBUS_SESSION_BUS_ADDRESS: address = '' } = process.env;
  process.env.DBUS_SESSION_BUS_ADDRESS = keychain.address;
  try {
    return [...rows, ...(await compare(true))];
  } finally {
    process.env.DBUS_SESSION_BUS_ADDRESS = address;
    keychain.stop();
  }
}
