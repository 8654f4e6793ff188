import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import '../../app.css';
import Fixture from './extract-fixture.svelte';
import ExtractTable from './ExtractTable.svelte';

const getRows = vi.fn();
const getSharedRows = vi.fn();
Object.assign(window, { hostBridge: { extracts: { getRows, getSharedRows } } });

type Request = { offset: number; limit: number };
const pageOf = ({ offset, limit }: Request) => ({
  ok: true,
  rows: Array.from({ length: limit }, (_, index) => ({ id: offset + index, name: `Row ${offset + index}` }))
});
/** The pages that were asked for, by their first row. */
const asked = () => getRows.mock.calls.map(([{ offset }]) => offset);

beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  getRows.mockImplementation(async (request: Request) => pageOf(request));
});

const COLUMNS = ['id', 'name'];

async function open(props: object = {}) {
  const table = {
    extractId: 'x',
    revision: 'file',
    columns: COLUMNS,
    columnTypes: { id: 'integer' },
    rowCount: 1_000_000,
    formatCell: (value: unknown) => String(value ?? ''),
    ...props
  };
  const screen = await render(Fixture, { part: ExtractTable, given: table });
  const viewport = () => screen.container.querySelector<HTMLElement>('[role="region"]')!;
  return {
    screen,
    table,
    viewport,
    async scrollTo(share: number) {
      viewport().scrollTop = share * (viewport().scrollHeight - viewport().clientHeight);
      for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    },
    /** The last row that is drawn: its number and its cells. */
    lastRow: () =>
      [...[...screen.container.querySelectorAll<HTMLTableRowElement>('[data-row-index]')].at(-1)!.cells].map(
        (cell) => cell.textContent.trim()
      ),
    rerender: (changes: object) => screen.rerender(changes)
  };
}

test('a million rows are read to the very last one, page by page', async () => {
  const { screen, scrollTo, lastRow } = await open();
  await expect.element(screen.getByRole('cell', { name: 'Row 10', exact: true })).toBeVisible();
  expect(getRows.mock.calls).toEqual([[{ extractId: 'x', offset: 0, limit: 500 }]]);

  await scrollTo(1);
  await expect.poll(lastRow).toEqual(['1000000', '999999', 'Row 999999']);
  await expect.element(screen.getByText(/- 1000000 of 1000000/)).toBeVisible();
  expect(asked()).toEqual([0, 999_500]);
});

test('a table from elsewhere may have two columns of one name', async () => {
  const { lastRow } = await open({ columns: ['id', 'name', 'name'], rowCount: 3 });
  await expect.poll(lastRow).toEqual(['03', '2', 'Row 2', 'Row 2']);
});

test('a figure far down is shown with all of its digits', async () => {
  const largest = '98765432109876543210.12';
  getRows.mockImplementation(async ({ offset, limit }: Request) => ({
    ok: true,
    rows: Array.from({ length: limit }, () => ({ total: offset === 0 ? 5 : largest }))
  }));
  const { screen, scrollTo } = await open({ columns: ['total'], columnTypes: { total: 'number' } });
  await expect.element(screen.getByText('5', { exact: true }).first()).toBeVisible();
  await scrollTo(0.5);
  const cell = screen.getByText(largest).first();
  await expect.poll(() => cell.element().scrollWidth - cell.element().clientWidth).toBe(0);
});

test('whoever drags through everything waits only for the rows where they stop', async () => {
  const { scrollTo, lastRow } = await open();
  await expect.poll(() => asked().length).toBe(1);
  const waiting: (() => void)[] = [];
  getRows.mockImplementation(
    (request: Request) => new Promise((answer) => waiting.push(() => answer(pageOf(request))))
  );
  for (let share = 0.1; share <= 1; share += 0.1) await scrollTo(share);
  await scrollTo(1);
  await expect.poll(() => asked().at(-1)).toBe(999_500);
  waiting.at(-1)!();
  await expect.poll(lastRow).toEqual(['1000000', '999999', 'Row 999999']);
});

test('rows that could not be loaded can be asked for again, also after one has read elsewhere', async () => {
  const { screen, scrollTo } = await open();
  const retry = screen.getByRole('button', { name: 'Retry' });
  await expect.poll(() => asked().length).toBe(1);
  getRows.mockImplementation(async ({ offset }: Request) =>
    offset === 500_000 ? { ok: false, status: 503, error: 'busy' } : pageOf({ offset, limit: 500 })
  );
  const failures = () => asked().filter((offset) => offset === 500_000).length;
  // It is given up after the third time.
  for (let time = 1; time <= 4; time++) {
    await scrollTo(0.50012);
    await expect.element(retry).toBeVisible();
    await expect.poll(failures).toBe(Math.min(time, 3));
    await scrollTo(0.502);
    await expect.element(retry).not.toBeInTheDocument();
  }
  await scrollTo(0.50012);
  getRows.mockImplementation(async (request: Request) => pageOf(request));
  await retry.click();
  await expect.element(retry).not.toBeInTheDocument();
  expect(failures()).toBe(4);
});

test('an extract whose file was removed says so in place of its rows', async () => {
  getRows.mockResolvedValue({ ok: false, status: 410, error: 'gone' });
  const { screen } = await open();
  await expect.element(screen.getByText(/no longer available/)).toBeVisible();
  expect(screen.getByRole('table').query()).toBeNull();
  expect(asked()).toEqual([0]);
});

test('a hidden pane takes no answer, and comes back to the same row', async () => {
  const { screen, scrollTo, lastRow, viewport, rerender } = await open();
  await expect.poll(() => lastRow()[1]).not.toBe('…');
  await scrollTo(0.5);
  await expect.poll(() => lastRow()[1]).not.toBe('…');
  const firstInView = () => screen.getByText(/^Rows/).element().textContent.trim().split(' - ')[0];
  const row = firstInView();
  let answer = () => {};
  getRows.mockImplementation(
    (request: Request) => new Promise((resolve) => (answer = () => resolve(pageOf(request))))
  );
  const top = viewport().scrollTop;
  await scrollTo(0.8);
  await expect.poll(() => lastRow()[1]).toBe('…');
  await rerender({ active: false });
  answer();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(lastRow()[1]).toBe('…');
  getRows.mockImplementation(async (request: Request) => pageOf(request));
  await rerender({ active: true });
  await expect.poll(() => lastRow()[1]).not.toBe('…');

  viewport().scrollTop = top;
  await expect.poll(firstInView).toBe(row);
  await rerender({ shown: false });
  await rerender({ shown: true });
  await expect.poll(firstInView).toBe(row);
});

test('another number of rows begins anew; a shared extract is read as one', async () => {
  const { screen, table, rerender, lastRow } = await open({ rowCount: 3 });
  await expect.poll(lastRow).toEqual(['03', '2', 'Row 2']);
  await rerender({ given: { ...table, rowCount: 0 } });
  await expect.element(screen.getByText('Rows 00 - 00 of 0')).toBeVisible();
  expect(screen.container.querySelector('[data-row-index]')).toBeNull();
  const calls = getRows.mock.calls.length;

  getSharedRows.mockImplementation(async (request: Request) => pageOf(request));
  await rerender({ given: { ...table, rowCount: 2, shared: true } });
  await expect.poll(lastRow).toEqual(['02', '1', 'Row 1']);
  expect(getSharedRows).toHaveBeenCalledWith({ sharedExtractId: 'x', offset: 0, limit: 500 });
  expect(getRows).toHaveBeenCalledTimes(calls);
});
