import type { Row } from '../scripts/bench.ts';
import { openPage } from './_page.ts';
import { ms, percentile } from './_times.ts';

const FRAME_LIMIT = 20;

/** Whether the window keeps its pace while an answer grows below a long one. */
export async function run(): Promise<Row[]> {
  const { page, close } = await openPage('bench/_markdownPage.ts');
  try {
    const measure = async (standing: number) => {
      const times = await page.evaluate<number[]>(
        `stream({ standing: ${standing}, charactersPerSecond: 400, seconds: 10 })`
      );
      return percentile(times, 0.95);
    };
    const short = await measure(2_000);
    const long = await measure(200_000);
    await page.evaluate('showCode(1000)');
    const colouredCode = await page.evaluate<number>('showCode(49_000)');
    const longCode = await page.evaluate<number>('showCode(1_000_000)');
    return [
      { name: '95 % of frames while streaming 400 characters/s, 2 KB above', value: ms(short) },
      {
        name: '95 % of frames while streaming 400 characters/s, 200 KB above',
        value: ms(long),
        aim: `at most ${FRAME_LIMIT} ms`,
        holds: long <= FRAME_LIMIT
      },
      {
        name: 'the longest pause while 1 MB of SQL comes up',
        value: ms(longCode),
        aim: 'within 1 s',
        holds: longCode < 1000
      },
      { name: 'the same for 49 KB, which are coloured', value: ms(colouredCode) }
    ];
  } finally {
    await close();
  }
}
