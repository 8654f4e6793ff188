import type { Row } from '../scripts/bench.ts';
import { openPage } from './_page.ts';
import { median, ms, percentile } from './_times.ts';

const SAMPLES = 15;
const FRAME = 1000 / 60;
const DASHBOARD_LIMIT = 300;
const TURNS = 10;
/** What the browser may keep for itself. */
const REST_LIMIT = 50;

/** Whether charts are there at once, and nothing of them stays behind. */
export async function run(): Promise<Row[]> {
  const { page, close } = await openPage('bench/_chartsPage.ts');
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const standing = async () => {
    await session.send('HeapProfiler.collectGarbage');
    const { metrics } = await session.send('Performance.getMetrics');
    return ['Nodes', 'JSEventListeners', 'JSHeapUsedSize'].map(
      (wanted) => metrics.find(({ name }) => name === wanted)!.value
    );
  };

  try {
    const rows: Row[] = [];
    for (const [type, name] of Object.entries({ line: 'lines', bar: 'bars' })) {
      const bare: number[] = [];
      const ours: number[] = [];
      for (let sample = 0; sample <= SAMPLES; sample++) {
        const times = [
          await page.evaluate(`drawBare('${type}')`),
          await page.evaluate(`drawOurs('${type}')`)
        ];
        // The first also loads and compiles.
        if (sample === 0) continue;
        bare.push(times[0] as number);
        ours.push(times[1] as number);
      }
      // Between frames nothing changes on the screen.
      const [before, after] = [bare, ours].map((times) => Math.ceil(median(times) / FRAME));
      rows.push(
        {
          name: `five series of 1,000 rows as ${name}, by the charting library alone`,
          value: ms(median(bare))
        },
        {
          name: "the same from a result's text",
          value: ms(median(ours)),
          aim: `at most 2 frames later; ${after - before}`,
          holds: after - before <= 2
        }
      );
    }

    const openings: number[] = [];
    // The last one may stay until the next one comes.
    for (let turn = 0; turn < 3; turn++) await page.evaluate('openDashboard()');
    const before = await standing();
    for (let turn = 0; turn < TURNS; turn++) openings.push(await page.evaluate('openDashboard()'));
    const after = await standing();
    const [nodes, listeners, bytes] = after.map((count, index) => Math.max(0, count - before[index]));
    const opening = percentile(openings, 0.95);
    const frame = percentile(await page.evaluate('scrollDashboard()'), 0.95);
    return [
      ...rows,
      {
        name: 'a dashboard of 12 figures and 3 tabs, 95 %',
        value: ms(opening),
        aim: `at most ${DASHBOARD_LIMIT} ms`,
        holds: opening <= DASHBOARD_LIMIT
      },
      {
        name: 'from frame to frame while it scrolls, 95 %',
        value: ms(frame),
        aim: 'one frame, 16.7 ms',
        holds: frame < FRAME * 1.1
      },
      {
        name: 'nodes, listeners and KB left of ten that were closed',
        value: `${nodes}, ${listeners}, ${Math.round(bytes / 1000)}`,
        aim: 'none but what the browser keeps',
        holds: nodes < REST_LIMIT && listeners < REST_LIMIT && bytes < 500_000
      }
    ];
  } finally {
    await close();
  }
}
