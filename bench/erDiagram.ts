import type { Page } from 'playwright';
import { drawDiagram } from '../host/view/index.ts';
import type { Row } from '../scripts/bench.ts';
import {
  layoutGraphOf,
  pdfEdges,
  pdfNodes,
  relationEdges,
  tableNodes
} from '../src/lib/environments/diagram/erDiagram.ts';
import { layoutErDiagram } from '../src/lib/environments/diagram/layoutErDiagram.ts';
import { largeSchema } from './_largeSchema.ts';
import { openPage } from './_page.ts';
import { ms, percentile, timed } from './_times.ts';

const TABLES = 400;
const RELATIONS = 900;
const LAYOUT_LIMIT = 4000;
const BLOCK_LIMIT = 200;
const FRAME_LIMIT = 20;
const PANNING = 5000;

/** Drags the canvas to and fro, as a reader looks around; gives the time within which 95 % of the frames came. */
async function pan(page: Page): Promise<number> {
  await page.mouse.move(640, 20);
  await page.mouse.down();
  await page.evaluate('startWatching()');
  for (const start = Date.now(); Date.now() - start < PANNING;) {
    const turn = (Date.now() - start) / 1000;
    await page.mouse.move(640 + 500 * Math.sin(turn * 2), 400 + 380 * Math.sin(turn * 3));
  }
  const frames = await page.evaluate<number[]>('endWatching()');
  await page.mouse.up();
  return percentile(frames, 0.95);
}

async function withDiagram<Result>(
  tables: number,
  relations: number,
  work: (page: Page, opened: { shown: number; frames: number[] }) => Promise<Result>
): Promise<Result> {
  const { page, close } = await openPage('bench/_erDiagramPage.svelte.ts');
  try {
    return await work(page, await page.evaluate(`open(${tables}, ${relations})`));
  } finally {
    await close();
  }
}

async function savePdf(): Promise<void> {
  const schema = largeSchema(TABLES, RELATIONS);
  const places = layoutErDiagram(layoutGraphOf(schema));
  const nodes = tableNodes(schema.nodes, (id) => places.get(id), []);
  await drawDiagram({ nodes: pdfNodes(nodes), edges: pdfEdges(relationEdges(schema, [])) });
}

/** Whether a diagram of many tables, most of them related to the same few, can be worked with. */
export async function run(): Promise<Row[]> {
  const reference = await withDiagram(1, 0, pan);
  const rows = await withDiagram(TABLES, RELATIONS, async (page, { shown, frames }): Promise<Row[]> => {
    const longest = Math.max(...frames);
    const panned = await pan(page);
    const received = await page.evaluate<number>('receive()');
    return [
      {
        name: `a diagram of ${TABLES} tables with ${RELATIONS} relations is laid out and shown`,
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
      { name: 'the same with a single table', value: ms(reference) },
      { name: "a colleague's move and relation are shown", value: ms(received) }
    ];
  });
  return [...rows, { name: 'it is laid out and drawn as a PDF', value: ms(await timed(savePdf)) }];
}
