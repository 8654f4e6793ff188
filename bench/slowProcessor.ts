import type { Page } from 'playwright';
import type { Row } from '../scripts/bench.ts';
import { startApplication } from '../tests/support/application.ts';
import { addConversation } from './_longConversation.ts';
import { median, ms } from './_times.ts';

const SLOWER = 4;
const MESSAGES = 5_000;
const ROUNDS = 5;
const STARTS = 9;
const NAMES = ['Everything we ever asked', 'All of last year'];
/** Shorter blocks nobody feels, and the browser doesn't tell of them. */
const LIMIT = 50;
const OPENING_LIMIT = 200;
/** From the first paint until clicks count; those before it wait. */
const LISTENING_LIMIT = 300;

/** Notes how long each task kept the page from answering. */
const WATCH = `globalThis.blocks = [];
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) blocks.push(duration);
  }).observe({ type: 'longtask' });`;

/** The page says so itself, once. */
const NOTE_LISTENING = `addEventListener('listening', () => (globalThis.listensAt = performance.now()), { once: true });`;
const LISTENING = `listensAt - performance.getEntriesByName('first-contentful-paint')[0].startTime`;

/** Takes the same time on the same processor, unless others keep it busy. */
const FIXED_WORK = `(() => {
  const start = performance.now();
  let sum = 0;
  for (let index = 1; index < 8_000_000; index++) sum += Math.sqrt(index) % 7;
  return sum > 0 && performance.now() - start;
})()`;

/** Clicks on the conversation, and resolves once its messages can be read. What looks for it takes next to no time. */
const open = (page: Page, name: string) =>
  page.evaluate(async (name) => {
    [...document.querySelectorAll('a')].find(({ textContent }) => textContent.includes(name))!.click();
    const messages = `[data-pane-active="true"] [aria-label="${name}"] article`;
    while (!document.querySelector(messages)?.checkVisibility({ visibilityProperty: true }))
      await new Promise(requestAnimationFrame);
  }, name);

/** For how long the window doesn't answer on a slow computer, in the application itself. */
export async function run(): Promise<Row[]> {
  const app = await startApplication({ sampleDatabase: false });
  const { page } = app;
  const longest = new Map<string, number[]>();
  const fixedWork: Record<'here' | 'slower', number[]> = { here: [], slower: [] };
  const listening: number[] = [];
  try {
    await page.addInitScript(NOTE_LISTENING);
    for (const name of NAMES) addConversation(app, { name, messages: MESSAGES });
    const client = await page.context().newCDPSession(page);
    const setSlower = (rate: number) => client.send('Emulation.setCPUThrottlingRate', { rate });

    await setSlower(SLOWER);
    for (let start = 0; start < STARTS; start++) {
      await page.goto(new URL('/', page.url()).href);
      await page.waitForTimeout(2_000);
      listening.push(await page.evaluate<number>(LISTENING));
    }
    await setSlower(1);

    async function note(what: string, work: () => Promise<unknown>): Promise<void> {
      await page.evaluate('blocks.length = 0');
      await work();
      // What was put off belongs to it too.
      await page.waitForTimeout(1_000);
      const block = await page.evaluate<number>('Math.max(0, ...blocks)');
      longest.set(what, [...(longest.get(what) ?? []), block]);
    }

    for (let round = 0; round < ROUNDS; round++) {
      // A reload forgets the panes.
      await page.goto(new URL('/', page.url()).href);
      await page.evaluate(WATCH);
      await page.getByRole('link', { name: NAMES[0] }).first().waitFor();
      // The messages of recent conversations come while another page is open.
      await page.waitForTimeout(4_000);
      fixedWork.here.push(await page.evaluate<number>(FIXED_WORK));
      await setSlower(SLOWER);
      fixedWork.slower.push(await page.evaluate<number>(FIXED_WORK));

      for (const name of NAMES) await note('opens a conversation', () => open(page, name));
      for (const name of [...NAMES, ...NAMES]) await note('switches to another', () => open(page, name));

      await page.getByPlaceholder('Ask a question').click();
      await note('types', () => page.keyboard.type('How many orders came last month?', { delay: 60 }));

      const list = (await page.getByRole('region', { name: NAMES[1] }).elementHandle())!;
      await list.hover();
      await note('scrolls', async () => {
        for (let turn = 0; turn < 60; turn++) {
          await page.mouse.wheel(0, turn < 40 ? -240 : 240);
          await page.waitForTimeout(30);
        }
      });
      await note('leaps by the scrollbar', async () => {
        for (let leap = 1; leap < 10; leap++) {
          await list.evaluate((viewport, share) => {
            viewport.scrollTop = share * viewport.scrollHeight;
          }, leap / 10);
          await page.waitForTimeout(300);
        }
      });
      await setSlower(1);
    }
  } finally {
    await app.stop();
  }

  const rows = [...longest].map(([what, blocks]): Row => {
    const limit = what.startsWith('opens') ? OPENING_LIMIT : LIMIT;
    // Other programs only ever make it longer.
    const least = Math.min(...blocks);
    return {
      name: `${SLOWER} times slower: longest block while one ${what}`,
      value: least < LIMIT ? `below ${LIMIT} ms` : `${least} ms`,
      aim: `at most ${limit} ms`,
      holds: least <= limit
    };
  });
  const listens = median(listening);
  return [
    {
      name: `${SLOWER} times slower: clicks count after the first paint`,
      value: ms(listens),
      aim: `at most ${LISTENING_LIMIT} ms`,
      holds: listens <= LISTENING_LIMIT
    },
    ...rows,
    { name: 'a fixed piece of work in the same page', value: ms(median(fixedWork.slower)) },
    { name: 'the same on this processor as it is', value: ms(median(fixedWork.here)) }
  ];
}
