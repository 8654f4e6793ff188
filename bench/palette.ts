import type { Row } from '../scripts/bench.ts';
import { startApplication } from '../tests/support/application.ts';
import { median, ms } from './_times.ts';

const ENTRIES = 1_000;
const ROUNDS = 30;
const LIMIT_MS = 50;

/** `timeKey(text, wanted)`: milliseconds until the frame that shows `wanted`; null for the text is the palette's own key. */
const TIMING = `{
  const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  const toggle = () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'k', ctrlKey: true }));
  const type = (text) => {
    const input = document.querySelector('[data-command-input]');
    input.value = text;
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  };
  globalThis.timeFrame = async () => {
    await frame();
    const start = performance.now();
    await frame();
    return performance.now() - start;
  };
  globalThis.timeKey = async (text, wanted) => {
    await frame();
    const start = performance.now();
    text === null ? toggle() : type(text);
    while (!document.querySelector('[data-command-list]')?.textContent.includes(wanted)) await frame();
    const time = performance.now() - start;
    text === null ? toggle() : type('');
    await new Promise((done) => setTimeout(done, 300));
    return time;
  };
}`;

function aimed(name: string, times: number[]): Row {
  const time = median(times);
  return {
    name: `${ENTRIES.toLocaleString('en')} entries, ${name}, median`,
    value: ms(time),
    aim: `at most ${LIMIT_MS} ms`,
    holds: time <= LIMIT_MS
  };
}

/** Whether the palette keeps up with the fingers of somebody who has saved a lot. */
export async function run(): Promise<Row[]> {
  const app = await startApplication({ sampleDatabase: false });
  try {
    const { store } = app.services;
    const [{ _id: user }] = store.list('users');
    const [{ _id: _, ...saved }] = store.list(
      'shares',
      ({ sharedBy, sharedWith }) => sharedBy === user && sharedWith === user
    );
    store.transact(() => {
      for (let index = 0; index < ENTRIES; index++)
        store.insert('shares', { ...saved, title: `Revenue of region ${index}` });
    });
    const { page } = app;
    // The first opening asks for the lists, which then stay.
    await page.keyboard.press('Control+k');
    await page.getByText('Revenue of region').first().waitFor();
    await page.keyboard.press('Escape');
    await page.waitForTimeout(500);

    await page.evaluate(TIMING);
    const frames: number[] = [];
    for (let round = 0; round < ROUNDS; round++) frames.push(await page.evaluate('timeFrame()'));
    const opening: number[] = [];
    for (let round = 0; round < ROUNDS; round++)
      opening.push(await page.evaluate("timeKey(null, 'New conversation')"));
    await page.keyboard.press('Control+k');
    const matching: number[] = [];
    for (let round = 0; round < ROUNDS; round++)
      matching.push(await page.evaluate(`timeKey('region ${round + 60}', 'region ${round + 60}')`));
    return [
      { name: 'a frame in which nothing changes, median', value: ms(median(frames)) },
      aimed('from the key to the list', opening),
      aimed('from a letter to its matches', matching)
    ];
  } finally {
    await app.stop();
  }
}
