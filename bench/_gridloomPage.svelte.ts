import { mount, unmount } from 'svelte';
import ResultTable from '$lib/components/chat/ResultTable.svelte';
import VirtualTable, { type Line } from '../packages/gridloom/testing/VirtualTable.svelte';
import '../src/app.css';
import { nextFrame, painted } from './_frames.ts';

const PAGE = 500;

const windowOf = (start: number, end: number): Line[] =>
  Array.from({ length: end - start }, (_, at) => ({ index: start + at }));

/** Scrolls a window on a million rows to the end; gives the time between frames, in ms, and the last row. */
async function scroll({ rows, seconds }: { rows: number; seconds: number }) {
  let resident = $state.raw({ start: 0, lines: windowOf(0, PAGE) });
  const props = {
    get lines() {
      return resident.lines;
    },
    headerHeight: 44,
    height: 600,
    options: {
      totalRows: rows,
      dataOffset: () => resident.start,
      estimatedRowHeight: 32,
      bufferSize: 6,
      onRangeChange(range: { start: number; end: number }) {
        const start = Math.floor(range.start / PAGE) * PAGE;
        const end = Math.min(rows, Math.ceil(range.end / PAGE) * PAGE);
        resident = { start, lines: windowOf(start, end) };
      }
    }
  };
  const table = mount(VirtualTable, { target: document.body, props });
  for (let frame = 0; frame < 30; frame++) await nextFrame();

  const container = document.querySelector<HTMLElement>('[data-testid=container]')!;
  const distance = container.scrollHeight - container.clientHeight;
  const times: number[] = [];
  const start = await nextFrame();
  let last = start;
  while (last - start < seconds * 1000) {
    const now = await nextFrame();
    times.push(now - last);
    last = now;
    container.scrollTop = distance * Math.min(1, (now - start) / (seconds * 1000 - 500));
  }
  await nextFrame();
  const lastRow = Number([...container.querySelectorAll<HTMLElement>('[data-row]')].at(-1)?.dataset.row);
  await unmount(table);
  return { times, lastRow };
}

/** The time until a `read` that has just arrived can be seen, in ms. */
async function show({ rows, columns }: { rows: number; columns: number }): Promise<number> {
  const keys = Array.from({ length: columns }, (_, column) => `column_${column}`);
  const value = (row: number, column: number) =>
    [row * 31, `Customer ${row}`, row % 2 === 0, null][column % 4];
  const data = Array.from({ length: rows }, (_, row) =>
    Object.fromEntries(keys.map((key, column) => [key, value(row, column)]))
  );
  await painted();
  const start = performance.now();
  const table = mount(ResultTable, {
    target: document.body,
    props: { rows: data, columns: keys, formatCell: (cell: unknown) => String(cell ?? '') }
  });
  await painted();
  const time = performance.now() - start;
  await unmount(table);
  return time;
}

Object.assign(window, { scroll, show });
