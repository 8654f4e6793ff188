import type { Page } from 'playwright';
import type { Row } from '../scripts/bench.ts';
import { openPage } from './_page.ts';
import { ms, percentile } from './_times.ts';

const LAYOUT_LIMIT = 4000;
const BLOCK_LIMIT = 200;
const FRAME_LIMIT = 20;
const PANNING = 5000;

/** Drags the canvas to and fro, as a reader looks around. */
async function pan(page: Page): Promise<number[]> {
  await page.mouse.move(640, 20);
  await page.mouse.down();
  await page.evaluate('startWatching()');
  for (const start = Date.now(); Date.now() - start < PANNING;) {
    const turn = (Date.now() - start) / 1000;
    await page.mouse.move(640 + 500 * Math.sin(turn * 2), 400 + 380 * Math.sin(turn * 3));
  }
  const frames = await page.evaluate<number[]>('endWatching()');
  await page.mouse.up();
  return frames;
}

/** Whether a diagram of 400 tables with 900 relations can be worked with. */
export async function run(): Promise<Row[]> {
  const { page, close } = await openPage('bench/_erDiagramPage.svelte.ts');
  try {
    const { shown, frames } = await page.evaluate<{ shown: number; frames: number[] }>('open()');
    const longest = Math.max(...frames);
    const panned = percentile(await pan(page), 0.95);
    const received = await page.evaluate<number>('receive()');
    return [
      {
        name: 'a diagram of 400 tables with 900 relations is laid out and shown',
        value: ms(shown),
        aim: `within ${LAYOUT_LIMIT} ms`,
        holds: shown <= LAYOUT_LIMIT
      },
      {
        name: 'the longest time that the window stood still meanwhile',
        value: ms(longest),
        aim: `at most ${BLOCK_LIMIT} ms`,
        holds: longest <= BLOCK_LIMIT
      },
      {
        name: '95 % of frames while panning it at full size',
        value: ms(panned),
        aim: `at most ${FRAME_LIMIT} ms`,
        holds: panned <= FRAME_LIMIT
      },
      { name: "a colleague's move and relation are shown", value: ms(received) }
    ];
  } finally {
    await close();
  }
}
