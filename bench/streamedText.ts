import type { Row } from '../scripts/bench.ts';
import { openPage } from './_page.ts';
import { ms, percentile } from './_times.ts';

const FRAME_LIMIT = 20;
const LENGTH = 20_000;
const SLOWED_LENGTH = 8_000;
const SLOWNESS = 4;

/** What letters that fade in cost while an answer streams by 400 characters a second, and what they leave behind. */
export async function run(): Promise<Row[]> {
  const { page, close } = await openPage('bench/_effectsPage.ts');
  try {
    const browser = await page.context().newCDPSession(page);
    const stream = async (length: number, letters: 'fading' | 'still' | 'bare') => {
      const times = await page.evaluate<number[]>(
        `stream({ length: ${length}, letters: '${letters}', charactersPerSecond: 400 })`
      );
      return percentile(times, 0.95);
    };
    const memory = async () => {
      // What is only weakly held goes in the second round.
      for (let round = 0; round < 3; round++) await browser.send('HeapProfiler.collectGarbage');
      const { usedSize } = await browser.send('Runtime.getHeapUsage');
      return usedSize / 1e6;
    };

    await stream(1000, 'fading');
    const frame = await stream(LENGTH, 'fading');
    await page.waitForTimeout(2000);
    const elements = await page.locator('main *').count();
    const settled = await memory();
    await page.waitForTimeout(10_000);
    const later = await memory();

    const still = await stream(SLOWED_LENGTH, 'still');
    await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS });
    const slowed = await stream(SLOWED_LENGTH, 'fading');
    const bare = await stream(SLOWED_LENGTH, 'bare');
    return [
      {
        name: '95 % of frames while 20 KB stream with effects',
        value: ms(frame),
        aim: `at most ${FRAME_LIMIT} ms`,
        holds: frame <= FRAME_LIMIT
      },
      { name: 'the same without effects', value: ms(still) },
      {
        name: 'with effects on a processor slowed four times',
        value: ms(slowed),
        aim: 'at most a quarter more than bare elements',
        holds: slowed <= bare * 1.25
      },
      { name: 'bare elements with the browser’s own fades, slowed', value: ms(bare) },
      {
        name: 'memory 10 s after the answer has settled',
        value: `${later.toFixed(1)} MB`,
        aim: 'no more than when it had',
        holds: later <= settled * 1.01
      },
      { name: 'when it had settled', value: `${settled.toFixed(1)} MB` },
      { name: 'elements that are left of 20,000 letters', value: String(elements) }
    ];
  } finally {
    await close();
  }
}
