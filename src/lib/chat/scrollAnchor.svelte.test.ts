import { afterEach, beforeEach, expect, it } from 'vitest';
import {
  captureReadingAnchor,
  readingAnchorCorrection,
  retainTablePosition,
  type TablePosition
} from './scrollAnchor';

let viewport: HTMLElement;
const frames = async (count: number) => {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
};

beforeEach(() => {
  viewport = document.createElement('div');
  viewport.style.cssText = 'height: 100px; overflow: auto; position: relative';
  document.body.append(viewport);
});
afterEach(() => viewport.remove());

function fill(attribute: string, keys: (string | number)[], height = 40): void {
  viewport.innerHTML = keys
    .map((key) => `<p ${attribute}="${key}" style="height:${height}px;margin:0"></p>`)
    .join('');
}

it('finds the reader’s place again, or the nearest to it that is left', () => {
  const ids = ['a', 'b', 'c', 'd"e', 'f'];
  expect(captureReadingAnchor(viewport, ids, false)).toBeUndefined();
  fill('data-conversation-message-id', ['a', 'b', 'c', 'd&quot;e', 'f']);
  viewport.scrollTop = 90;
  const anchor = captureReadingAnchor(viewport, ids, false)!;
  expect(anchor).toEqual({ messageId: 'c', offset: -10, followBottom: false, beforeId: 'b', afterId: 'd"e' });

  viewport.scrollTop = 0;
  expect(readingAnchorCorrection(viewport, anchor, ids)).toEqual({ targetId: 'c', error: 90 });
  expect(readingAnchorCorrection(viewport, anchor, ['a', 'b', 'd"e'])).toEqual({
    targetId: 'd"e',
    error: 120
  });
  expect(readingAnchorCorrection(viewport, anchor, ['a', 'b'])).toEqual({ targetId: 'b', error: 40 });
  expect(readingAnchorCorrection(viewport, anchor, ['a'])).toEqual({});
});

function openTable(choices: { table?: Record<string, TablePosition> }, rowCount = 50) {
  fill('data-row-index', [...Array(rowCount).keys()], 20);
  viewport.scrollTop = 0;
  const position = retainTablePosition({
    choices,
    key: 'table',
    viewport: () => viewport,
    rowCount: () => rowCount,
    firstVisibleRow: () => Math.floor(viewport.scrollTop / 20),
    scrollToIndex: (index) => (viewport.scrollTop = index * 20)
  });
  position.mount();
  return position;
}

it('brings a table back to its row, unless the reader scrolls first', async () => {
  const choices: { table?: Record<string, TablePosition> } = {};
  let table = openTable(choices);
  viewport.scrollTop = 410;
  table.onScroll();
  table.destroy();
  expect(choices.table!.table).toEqual({ row: 20, offset: -10, left: 0, rowCount: 50 });

  table = openTable(choices);
  await frames(2);
  expect(viewport.scrollTop).toBe(410);
  // What is above changes its height while the rows settle.
  viewport.firstElementChild!.setAttribute('style', 'height:60px');
  await frames(2);
  expect(viewport.querySelector('[data-row-index="20"]')!.getBoundingClientRect().top).toBe(
    viewport.getBoundingClientRect().top - 10
  );
  table.destroy();
  expect(choices.table!.table.row).toBe(20);

  table = openTable(choices, 10);
  viewport.dispatchEvent(new WheelEvent('wheel'));
  viewport.scrollTop = 20;
  await frames(2);
  expect(viewport.scrollTop).toBe(20);
  table.destroy();
  expect(choices.table!.table).toMatchObject({ row: 1, rowCount: 10 });
});

it('forgets nothing while its table is hidden', () => {
  const kept = { row: 7, offset: 0, left: 0, rowCount: 50 };
  const choices = { table: { table: kept } };
  const table = openTable(choices);
  table.cancel();
  viewport.style.display = 'none';
  table.capture();
  table.destroy();
  expect(choices.table.table).toBe(kept);
});
