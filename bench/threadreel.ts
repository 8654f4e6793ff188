import type { Row } from '../scripts/bench.ts';
import { openPage } from './_page.ts';
import { ms, percentile } from './_times.ts';

const MESSAGES = 5_000;
const SECONDS = 30;
const OPENING_LIMIT = 300;
const FRAME_LIMIT = 20;
const MEMORY_LIMIT_MB = 1;

/** Whether a long conversation opens, scrolls and goes as lightly as a short one. */
export async function run(): Promise<Row[]> {
  const { page, close } = await openPage('bench/_threadreelPage.ts');
  try {
    const devtools = await page.context().newCDPSession(page);
    const memory = async () => {
      await devtools.send('HeapProfiler.collectGarbage');
      const { usedSize } = await devtools.send('Runtime.getHeapUsage');
      return usedSize / 1e6;
    };
    // Time that the page's own thread worked: other programs on the computer don't add to it.
    await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
    const worked = async () => {
      const { metrics } = await devtools.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
    };

    const empty = await page.evaluate<number[]>(`scrollEmptyPage(${SECONDS}, 1_000_000)`);
    // The first list of a page also loads what every later one shares.
    await page.evaluate('openList(10).then(closeList)');
    const before = await memory();
    const opening = await page.evaluate<number>(`openList(${MESSAGES})`);
    const { drawn, visible } = await page.evaluate<{ drawn: number; visible: number }>('drawn()');
    const workedBefore = await worked();
    const frames = await page.evaluate<number[]>(`scrollThrough(${SECONDS})`);
    const work = ((await worked()) - workedBefore) / frames.length;
    const pace = percentile(frames, 0.95);
    await page.evaluate('closeList()');
    const left = (await memory()) - before;

    return [
      {
        name: `an empty page, end to end in ${SECONDS} s, 95 % of frames`,
        value: ms(percentile(empty, 0.95))
      },
      {
        name: `5,000 messages, end to end in ${SECONDS} s, 95 % of frames`,
        value: ms(pace),
        aim: `at most ${FRAME_LIMIT} ms`,
        holds: pace <= FRAME_LIMIT
      },
      { name: 'work in each of these frames, on average', value: ms(work) },
      {
        name: '5,000 messages, from their data to the screen',
        value: ms(opening),
        aim: `at most ${OPENING_LIMIT} ms`,
        holds: opening <= OPENING_LIMIT
      },
      {
        name: 'messages on the page',
        value: `${drawn}, ${visible} visible`,
        aim: 'at most 4 beyond each end',
        holds: drawn - visible <= 8
      },
      {
        name: 'memory left behind when the list is closed',
        value: `${left.toFixed(2)} MB`,
        aim: `at most ${MEMORY_LIMIT_MB} MB`,
        holds: left <= MEMORY_LIMIT_MB
      }
    ];
  } finally {
    await close();
  }
}
