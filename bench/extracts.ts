import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DuckDBInstance } from '@duckdb/node-api';
import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import type { Row } from '../scripts/bench.ts';
import { newStorageKey, storagePath } from '../services/extracts/storage.ts';
import { startApplication, type Application } from '../tests/support/application.ts';
import { median, ms, percentile } from './_times.ts';

const ROWS = 1_000_000;
const COLUMNS = 30;
const ROUNDS = 9;
const OPEN_LIMIT = 300;
const DRAG_LIMIT = 500;
const FRAME_LIMIT = 20;
const MOST_GROWTH = 1.1;

/** Every third column is of the same kind. */
const KINDS = [
  ['integer', (column: number) => `i * ${column + 1} AS c${column}`],
  ['string', (column: number) => `'Customer ' || i % 5000 AS c${column}`],
  ['number', (column: number) => `i % 1000 * 1.25 + ${column} AS c${column}`]
] as const;
const columns = Array.from({ length: COLUMNS }, (_, column) => KINDS[column % KINDS.length]);

/** Becomes `extractTable` in the page: how the table of the open conversation is read and scrolled. */
const HELPERS = `window.extractTable = {
  get element() {
    return document.querySelector('[data-pane-active="true"] [aria-rowcount]')?.parentElement;
  },
  get reach() {
    return this.element.scrollHeight - this.element.clientHeight;
  },
  frame: () => new Promise(requestAnimationFrame),
  painted: () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))),
  /** The row in the middle, counted from 0, once it is here and drawn. */
  async row() {
    for (;;) {
      const { left, top, height } = this.element?.getBoundingClientRect() ?? {};
      const row = height && document.elementFromPoint(left + 100, top + height / 2)?.closest('[data-row-index]');
      if (row && row.cells[1].textContent !== '…') {
        await this.painted();
        return Number(row.dataset.rowIndex);
      }
      await this.frame();
    }
  },
  /** Moves to a place as a hand moves the scrollbar; gives the time between frames, in ms. */
  async drag(share, duration) {
    const { element, reach } = this;
    const from = element.scrollTop;
    const times = [];
    const start = await this.frame();
    for (let last = start; last - start < duration; ) {
      const now = await this.frame();
      times.push(now - last);
      last = now;
      element.scrollTop = from + (share * reach - from) * Math.min(1, (now - start) / duration);
    }
    return times;
  },
  async timeToRow() {
    const start = performance.now();
    await this.row();
    return performance.now() - start;
  }
}`;

async function storeRows({ services }: Application, folder: string): Promise<void> {
  const { store, dataFolder, clock } = services;
  const file = join(folder, 'rows.parquet');
  const instance = await DuckDBInstance.create(':memory:');
  const connection = await instance.connect();
  const cells = columns.map(([, write], column) => write(column)).join();
  // In groups of rows as the application writes them.
  const format = 'FORMAT parquet, ROW_GROUP_SIZE 20480';
  await connection.run(`COPY (SELECT ${cells} FROM range(${ROWS}) t(i)) TO '${file}' (${format})`);
  connection.closeSync();
  const storageKey = newStorageKey('parquet');
  copyFileSync(file, storagePath(dataFolder, storageKey));

  // Each opened for the first time.
  const [{ _id, ...like }] = store.list('conversations', ({ name }) => name === 'Revenue by category');
  for (let round = 0; round < ROUNDS; round++) {
    const { _id: conversationId } = store.insert('conversations', {
      ...like,
      name: nameOf(round)
    });
    const extract = store.insert('extracts', {
      conversationId,
      toolName: 'extract',
      status: 'uploaded',
      columns: columns.map(([type], column): ColumnDescriptor => ({ key: `c${column}`, type })),
      rowCount: ROWS,
      storageKey,
      uploadedAt: clock()
    });
    const call = { toolCallId: 'call', toolName: 'extract' };
    store.insert('conversationMessages', {
      conversationId,
      role: 'assistant',
      content: '',
      nonce: `answer-${round}`,
      status: 'complete',
      blocks: [
        { type: 'tool_use', text: '{}', ...call },
        { type: 'tool_result', text: JSON.stringify({ extractId: extract._id }), ...call }
      ]
    });
  }
}

const nameOf = (round: number) => `A million rows, ${round}`;

/** Whether a result of a million rows is read as easily as a short one. */
export async function run(): Promise<Row[]> {
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-rows-'));
  const app = await startApplication({ sampleDatabase: false });
  try {
    await storeRows(app, folder);
    const { page } = app;
    const measure = <Result>(code: string) => page.evaluate<Result>(`extractTable.${code}`);
    await page.evaluate(HELPERS);

    const opened: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      await page
        .getByRole('link', { name: nameOf(round) })
        .first()
        .waitFor();
      opened.push(
        await page.evaluate(`(async () => {
          const link = [...document.querySelectorAll('a')].find((a) => a.textContent.includes('${nameOf(round)}'));
          const before = extractTable.element;
          const start = performance.now();
          link.click();
          while (!extractTable.element || extractTable.element === before) await extractTable.frame();
          await extractTable.row();
          return performance.now() - start;
        })()`)
      );
    }

    const asked: number[] = [];
    for (let round = 0; round < ROUNDS; round++)
      asked.push(await page.evaluate(timeOfPage(app, (round * 110_000) % ROWS)));

    const dragged: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      await measure(`drag(${((round * 7 + 5) % 10) / 10}, 600)`);
      dragged.push(await measure('timeToRow()'));
    }

    const resting = await measure<number[]>('drag(0, 300)').then(() => measure<number[]>('drag(0, 2000)'));
    const whole = await measure<number[]>('drag(1, 6000)');
    await measure('row()');
    const last = await page.evaluate<number>(
      `Number([...extractTable.element.querySelectorAll('[data-row-index]')].at(-1).dataset.rowIndex) + 1`
    );
    const memory: number[] = [];
    for (let round = 0; round < 4; round++) {
      await measure('drag(0, 3000)');
      await measure('drag(1, 3000)');
      memory.push(await memoryOf(app));
    }
    const growth = memory.at(-1)! / memory[0];
    const frame = percentile(whole, 0.95);
    return [
      {
        name: 'a conversation with 1,000,000 rows of 30 columns shows the first, median',
        value: ms(median(opened)),
        aim: `within ${OPEN_LIMIT} ms`,
        holds: median(opened) <= OPEN_LIMIT
      },
      { name: 'the first one in a window', value: ms(opened[0]) },
      {
        name: 'rows are there after a drag to any place, slowest of 9',
        value: ms(Math.max(...dragged)),
        aim: `within ${DRAG_LIMIT} ms`,
        holds: Math.max(...dragged) <= DRAG_LIMIT
      },
      { name: 'one page of them by the host alone, median', value: ms(median(asked)) },
      {
        name: '95 % of frames while one drags through all of them',
        value: ms(frame),
        aim: `at most ${FRAME_LIMIT} ms`,
        holds: frame <= FRAME_LIMIT
      },
      { name: 'the same while the table rests', value: ms(percentile(resting, 0.95)) },
      { name: 'the row reached at the end', value: String(last), aim: 'the last', holds: last === ROWS },
      {
        name: 'memory of the window after eight ways through all of them, against two',
        value: `${(growth * 100).toFixed(0)} %`,
        aim: `at most ${(MOST_GROWTH * 100).toFixed(0)} %`,
        holds: growth <= MOST_GROWTH
      }
    ];
  } finally {
    await app.stop();
    rmSync(folder, { recursive: true, force: true });
  }
}

/** Code that asks the host for a page and gives the time of that, in ms. */
function timeOfPage({ services: { store } }: Application, offset: number): string {
  const page = { extractId: store.list('extracts').at(-1)!._id, offset, limit: 500 };
  return `(async () => {
    const start = performance.now();
    await hostBridge.extracts.getRows(${JSON.stringify(page)});
    return performance.now() - start;
  })()`;
}

async function memoryOf({ page }: Application): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  await session.send('HeapProfiler.collectGarbage');
  const { metrics } = await session.send('Performance.getMetrics');
  await session.detach();
  return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value;
}
