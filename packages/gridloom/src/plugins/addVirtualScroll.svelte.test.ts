import { mount, unmount, type ComponentProps } from 'svelte';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import VirtualTable, { type Line } from '../../testing/VirtualTable.svelte';
import { createTable } from '../table';
import type { RowRange } from '../utils/HeightManager';
import { addVirtualScroll, type VirtualScrollState } from './addVirtualScroll.svelte';

const lines = (count: number, from = 0): Line[] =>
  Array.from({ length: count }, (_, at) => ({ index: from + at }));

async function open(props: ComponentProps<typeof VirtualTable>) {
  let scroll!: VirtualScrollState;
  const screen = await render(VirtualTable, {
    onready: (state: VirtualScrollState) => (scroll = state),
    ...props
  });
  const container = () => screen.getByTestId('container').element() as HTMLElement;
  return { screen, scroll, container };
}

/** The lines of which at least a pixel can be seen, below the head if there is one. */
function seen(container: HTMLElement): number[] {
  const box = container.getBoundingClientRect();
  const head = container.querySelector('thead')?.getBoundingClientRect().bottom ?? box.top;
  return [...container.querySelectorAll<HTMLElement>('[data-row]')]
    .filter((row) => {
      const { top, bottom } = row.getBoundingClientRect();
      return bottom > Math.max(head, box.top) + 0.6 && top < box.bottom - 0.6;
    })
    .map((row) => Number(row.textContent));
}
const frame = () => new Promise(requestAnimationFrame);
const settled = async () => {
  for (let count = 0; count < 4; count++) await frame();
};

afterEach(() => vi.restoreAllMocks());

test('rows of different heights lie where they were measured', async () => {
  const uneven = lines(120).map((line) => ({ ...line, height: 20 + (line.index % 5) * 15 }));
  const { scroll, container } = await open({ lines: uneven, headerHeight: 44 });
  await settled();
  expect(container().querySelectorAll('[data-row]').length).toBeLessThan(45);
  for (let top = 0; top < 6000; top += 300) {
    container().scrollTop = top;
    await settled();
  }
  expect(scroll.totalHeight.current).toBe(6000);

  for (const [index, align] of [
    [70, 'start'],
    [119, 'end'],
    [40, 'center'],
    [0, 'auto']
  ] as const) {
    scroll.scrollToIndex(index, { align });
    await settled();
    const rows = seen(container());
    const { start, end } = scroll.viewportRange.current;
    expect([rows[0], rows.at(-1)]).toEqual([start, end - 1]);
    expect(
      align === 'start' ? rows[0] : align === 'end' ? rows.at(-1) : rows.find((row) => row === index)
    ).toBe(index);
  }
  scroll.scrollToIndex(2, { align: 'auto' });
  scroll.scrollToIndex(120);
  await settled();
  expect(container().scrollTop).toBe(0);
});

test.each([true, false])(
  'a row lies right below the head it is scrolled to: sticky %s',
  async (stickyHeader) => {
    const { scroll, container } = await open({ lines: lines(300), headerHeight: 60, stickyHeader });
    await settled();
    scroll.scrollToIndex(100);
    await settled();
    const row = container().querySelector('[data-row="100"]')!.getBoundingClientRect();
    const top = container().getBoundingClientRect().top + (stickyHeader ? 60 : 0);
    expect(Math.abs(row.top - top)).toBeLessThan(1);
    expect(scroll.viewportRange.current.start).toBe(100);
  }
);

test('what one reads stays in place while the rows above turn out higher or lower than thought', async () => {
  const uneven = lines(400).map((line) => ({ ...line, height: 20 + ((line.index * 37) % 11) * 25 }));
  const { scroll, container } = await open({ lines: uneven, headerHeight: 44 });
  await settled();
  const arrival = new Promise((resolve) => container().addEventListener('scrollend', resolve));
  scroll.scrollToIndex(300, { behavior: 'smooth' });
  await arrival;
  expect(scroll.viewportRange.current.start).toBeGreaterThan(250);

  const topOf = (line: number) =>
    container().querySelector(`[data-row="${line}"]`)!.getBoundingClientRect().top;
  const jumps: number[] = [];
  for (let step = 0; step < 40; step++) {
    const line = seen(container())[1];
    const expected = topOf(line) + 50;
    container().scrollTop -= 50;
    await settled();
    jumps.push(Math.abs(topOf(line) - expected));
  }
  expect(Math.max(...jumps)).toBeLessThan(2);
});

test('the scrollbar leads from the first row to the last at one height, and leaves the reader where it was let go', async () => {
  const uneven = lines(300).map((line) => ({ ...line, height: 40 + ((line.index * 37) % 11) * 25 }));
  const { container } = await open({ lines: uneven, headerHeight: 44 });
  await settled();
  const height = container().scrollHeight;
  const way = height - container().clientHeight;
  container().dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  for (let share = 0; share <= 1; share += 0.125) {
    container().scrollTop = share * way;
    await settled();
    expect(container().scrollHeight).toBe(height);
    if (share === 1) expect(seen(container()).at(-1)).toBe(299);
  }
  container().scrollTop = way / 2;
  await settled();
  const rows = seen(container());
  expect(rows[0]).toBeGreaterThan(120);
  window.dispatchEvent(new PointerEvent('pointerup'));
  await settled();
  expect(seen(container())).toEqual(rows);
});

test('rows that are drawn smaller, while what stands around them grows, count at their own height', async () => {
  document.body.style.transform = 'scaleY(0.1)';
  const { scroll } = await open({ lines: lines(300), headerHeight: 64 });
  await settled();
  document.body.style.transform = '';
  expect(scroll.totalHeight.current).toBeCloseTo(9600, 1);
  expect(scroll.viewportRange.current).toEqual({ start: 0, end: 10 });
});

test('a window of a million rows follows the reader to the very last one', async () => {
  const total = 1_000_000;
  const resident = $state({ start: 0, end: 500 });
  const onRangeChange = vi.fn(({ start, end }) => {
    resident.start = Math.floor(start / 500) * 500;
    resident.end = Math.min(total, Math.ceil(end / 500) * 500);
  });
  const { screen, scroll, container } = await open({
    lines: lines(500),
    headerHeight: 40,
    options: {
      totalRows: total,
      dataOffset: () => resident.start,
      estimatedRowHeight: 32,
      bufferSize: 6,
      onRangeChange
    }
  });
  const follow = async () => {
    await settled();
    await screen.rerender({ lines: lines(resident.end - resident.start, resident.start) });
    await settled();
  };
  await follow();
  expect(container().scrollHeight).toBeLessThan(16_100_000);

  for (const [index, align] of [
    [999_999, 'end'],
    [999_999, 'start'],
    [543_210, 'start'],
    [0, 'start']
  ] as const) {
    scroll.scrollToIndex(index, { align });
    await follow();
    const rows = seen(container());
    expect(rows).toContain(index);
    expect(rows).toEqual(lines(rows.length, rows[0]).map((line) => line.index));
  }

  container().scrollTop = container().scrollHeight;
  await follow();
  expect(seen(container()).at(-1)).toBe(999_999);
  const last = container().querySelector('[data-row="999999"]')!.getBoundingClientRect();
  expect(Math.abs(last.bottom - container().getBoundingClientRect().bottom)).toBeLessThan(1.5);
  expect(scroll.bottomSpacerHeight.current).toBe(0);
});

test('a turn of the wheel passes over no row, however many share the height', async () => {
  const { container } = await open({
    lines: [],
    headerHeight: 40,
    options: { totalRows: 10_000_000, estimatedRowHeight: 32 }
  });
  container().style.width = '10px';
  const turn = new WheelEvent('wheel', { deltaX: 3, deltaY: 320, cancelable: true });
  container().dispatchEvent(turn);
  expect(turn.defaultPrevented).toBe(true);
  const { scrollTop, scrollLeft } = container();
  expect([scrollTop, scrollLeft]).toEqual([16, 3]);
});

test('millions of pixels down, where places are measured coarsely, each scroll still asks once', async () => {
  const steps = 60;
  let resident = $state.raw({ start: 0, lines: lines(500) });
  const onRangeChange = vi.fn(({ start }: RowRange) => {
    const from = Math.min(999_000, Math.floor(start / 500) * 500);
    // Without the limit a fault would freeze the window and not tell.
    if (onRangeChange.mock.calls.length < 10 * steps) resident = { start: from, lines: lines(1000, from) };
  });
  const table = mount(VirtualTable, {
    target: document.body,
    props: {
      get lines() {
        return resident.lines;
      },
      headerHeight: 44,
      options: {
        totalRows: 1_000_000,
        dataOffset: () => resident.start,
        estimatedRowHeight: 32,
        onRangeChange
      }
    }
  });
  await settled();
  const container = document.querySelector<HTMLElement>('[data-testid=container]')!;
  for (let step = 1; step <= steps; step++) {
    container.scrollTop = (step / steps) * 16_000_000;
    await frame();
  }
  await settled();
  await unmount(table);
  expect(onRangeChange.mock.calls.length).toBeLessThanOrEqual(2 * steps);
});

test('rows that are not there yet leave their room empty', async () => {
  const { scroll, container } = await open({
    lines: lines(100),
    options: { totalRows: 1000, estimatedRowHeight: 32 }
  });
  const height = container().scrollHeight;
  scroll.scrollToIndex(600);
  await settled();
  expect(seen(container())).toEqual([]);
  expect(scroll.viewportRange.current).toEqual({ start: 600, end: 612 });
  expect(container().scrollHeight).toBe(height);
});

test('only the latest range is told, and the work for an older one is called off', async () => {
  const requests: { range: unknown; signal: AbortSignal }[] = [];
  const { container } = await open({
    lines: lines(1000),
    options: {
      estimatedRowHeight: 32,
      onRangeChange: (range, { signal }) => requests.push({ range, signal })
    }
  });
  await settled();
  requests.length = 0;
  container().scrollTop = 3200;
  await settled();
  container().scrollTop = 6400;
  await settled();
  expect(requests.map(({ range }) => range)).toEqual([
    { start: 90, end: 122 },
    { start: 190, end: 222 }
  ]);
  expect(requests.map(({ signal }) => signal.aborted)).toEqual([true, false]);
});

test('a table that comes back stands where it was left', async () => {
  const { screen, scroll, container } = await open({ lines: lines(1000) });
  await settled();
  scroll.scrollToIndex(400);
  await settled();
  const position = container().scrollTop;
  await screen.rerender({ shown: false });
  scroll.scrollToIndex(10);
  await screen.rerender({ shown: true });
  await settled();
  expect(container().scrollTop).toBe(position);
  expect(seen(container())[0]).toBe(400);
});

test('more rows are asked for once on nearing the end, also after a failure', async () => {
  const hasMore = $state({ current: true });
  let fail!: (reason: Error) => void;
  const onLoadMore = vi.fn(() => new Promise((_, reject) => (fail = reject)));
  const { scroll, container } = await open({ lines: lines(100), options: { hasMore, onLoadMore } });
  const scrollTo = async (top: number) => {
    container().scrollTop = top;
    await settled();
  };
  await scrollTo(500);
  expect(onLoadMore).not.toHaveBeenCalled();
  await scrollTo(2700);
  await scrollTo(2750);
  expect(onLoadMore).toHaveBeenCalledOnce();
  expect(scroll.isLoading.current).toBe(true);
  fail(new Error('offline'));
  await settled();
  expect(scroll.isLoading.current).toBe(false);
  await scrollTo(2760);
  expect(onLoadMore).toHaveBeenCalledTimes(2);
  hasMore.current = false;
  fail(new Error('offline'));
  await scrollTo(2770);
  expect(onLoadMore).toHaveBeenCalledTimes(2);
});

test('a plugin that drives two tables says so', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const virtualScroll = addVirtualScroll<Line>();
  const build = () => {
    const table = createTable(lines(3), { virtualScroll });
    return () => table.createViewModel([table.column({ accessor: 'index' })]);
  };
  const first = build();
  first();
  first();
  expect(warn).not.toHaveBeenCalled();
  build()();
  expect(warn).toHaveBeenCalledOnce();
});
