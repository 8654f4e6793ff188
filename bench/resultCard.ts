import type { Row } from '../scripts/bench.ts';
import { openPage } from './_page.ts';
import { ms, percentile } from './_times.ts';

const ROUNDS = 40;
const LIMIT = 200;

/** Whether what the agent read is there at once. */
export async function run(): Promise<Row[]> {
  const { page, close } = await openPage('bench/_resultCardPage.ts');
  try {
    // The first card of a window also loads what every later one shares.
    await page.evaluate('openCard(10, 3)');
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round++) times.push(await page.evaluate('openCard(1000, 30)'));
    const time = percentile(times, 0.95);
    return [
      {
        name: '1,000 rows of 30 columns, from text to open card, 95 %',
        value: ms(time),
        aim: `at most ${LIMIT} ms`,
        holds: time <= LIMIT
      },
      { name: "a window's first such table, its code still cold", value: ms(times[0]) }
    ];
  } finally {
    await close();
  }
}
