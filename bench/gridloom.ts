import type { Row } from '../scripts/bench.ts';
import { openPage } from './_page.ts';
import { median, ms, percentile } from './_times.ts';

const ROWS = 1_000_000;
const FRAME_LIMIT = 20;
const SHOW_LIMIT = 200;
const SAMPLES = 7;

/** Whether tables keep up with the reader, and how soon they stand. */
export async function run(): Promise<Row[]> {
  const { page, close } = await openPage('bench/_gridloomPage.svelte.ts');
  try {
    const { times, lastRow } = await page.evaluate<{ times: number[]; lastRow: number }>(
      `scroll({ rows: ${ROWS}, seconds: 6 })`
    );
    const shown: number[] = [];
    for (let sample = 0; sample < SAMPLES; sample++) {
      shown.push(await page.evaluate<number>('show({ rows: 1000, columns: 30 })'));
    }
    const frame = percentile(times, 0.95);
    return [
      {
        name: '95 % of frames while scrolling 1,000,000 rows',
        value: ms(frame),
        aim: `at most ${FRAME_LIMIT} ms`,
        holds: frame <= FRAME_LIMIT
      },
      {
        name: 'the row reached at the end',
        value: String(lastRow + 1),
        aim: 'the last',
        holds: lastRow === ROWS - 1
      },
      {
        name: 'a result of 1,000 rows with 30 columns is seen, in the middle',
        value: ms(median(shown)),
        aim: `within ${SHOW_LIMIT} ms`,
        holds: median(shown) <= SHOW_LIMIT
      },
      { name: 'the first such result in a window', value: ms(shown[0]) }
    ];
  } finally {
    await close();
  }
}
