import type { Row } from '../scripts/bench.ts';
import { openPage } from './_page.ts';
import { median, ms } from './_times.ts';

const LETTERS = 1000;
const SAMPLES = 7;
const LIMIT = 1.5;
const TURNS = 10;
/** What the browser may keep for itself. */
const REST_LIMIT = 50;

/** What movement costs the window beside the framework's own, and whether anything of it stays behind. */
export async function run(): Promise<Row[]> {
  const { page, close } = await openPage('bench/_kinetraPage.svelte.ts');
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const metric = async (wanted: string) => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === wanted)!.value;
  };
  const cycle = (by: string) => page.evaluate(`cycle({ by: '${by}', count: ${LETTERS} })`);
  const standing = async () => {
    await session.send('HeapProfiler.collectGarbage');
    return [await metric('Nodes'), await metric('JSEventListeners')];
  };

  try {
    const times: Record<string, number[]> = { browser: [], framework: [], kinetra: [] };
    for (let sample = 0; sample <= SAMPLES; sample++) {
      for (const [by, costs] of Object.entries(times)) {
        const before = await metric('TaskDuration');
        await cycle(by);
        // The first of each also compiles it.
        if (sample > 0) costs.push((await metric('TaskDuration')) * 1000 - before * 1000);
      }
    }
    const [browser, framework, kinetra] = Object.values(times).map(median);

    const before = await standing();
    for (let turn = 0; turn < TURNS; turn++) await cycle('kinetra');
    const after = await standing();
    const [nodes, listeners] = after.map((count, index) => count - before[index]);
    return [
      { name: "1,000 letters fade in, by the browser's own means", value: ms(browser) },
      { name: "they fade in and out, by the framework's transitions", value: ms(framework) },
      {
        name: 'the same by Kinetra',
        value: ms(kinetra),
        aim: `at most ${LIMIT} times that, ${ms(framework * LIMIT)}`,
        holds: kinetra <= framework * LIMIT
      },
      {
        name: 'nodes and listeners left of 10,000 letters that have gone',
        value: `${nodes}, ${listeners}`,
        aim: 'none but what the browser keeps',
        holds: nodes < REST_LIMIT && listeners < REST_LIMIT
      }
    ];
  } finally {
    await close();
  }
}
