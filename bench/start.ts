import { chromium } from 'playwright';
import type { Row } from '../scripts/bench.ts';
import { ensureBrowser } from '../scripts/browser.ts';
import { startApplication, type Application } from '../tests/support/application.ts';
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

async function timeStart(app: Application): Promise<number> {
  await app.restart();
  await app.page.getByRole('button', { name: 'Sign in' }).waitFor();
  const painted = await app.page.evaluate<number>(PAINTED);
  return painted - (await app.inHost<number>('performance.timeOrigin'));
}

/** How long one looks at nothing after starting the application. */
export async function run(): Promise<Row[]> {
  const app = await startApplication({ sampleDatabase: false });
  try {
    const [bare, own]: number[][] = [[], []];
    for (let round = 0; round < ROUNDS; round++) {
      bare.push(await timeBareBrowser());
      own.push(await timeStart(app));
    }
    const times = median(own) / median(bare);
    return [
      { name: 'a bare browser, from its process to the first paint', value: ms(median(bare)) },
      { name: 'the application, from its process to the first paint', value: ms(median(own)) },
      {
        name: 'the application beside the bare browser',
        value: `${times.toFixed(2)} times`,
        aim: `at most ${MOST_TIMES} times`,
        holds: times <= MOST_TIMES
      }
    ];
  } finally {
    await app.stop();
  }
}
