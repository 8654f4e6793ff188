import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../../../app.css';
import Fixture from './table-fixture.svelte';

const formatCell = (value: unknown) => (value === null || value === undefined ? '' : String(value));
const rowsOf = (count: number) =>
  Array.from({ length: count }, (_, n) => ({
    total: n * 1.5,
    name: `Customer ${n + 1}`,
    note: n % 4 === 2 ? 'one\ntwo\nthree' : null
  }));
const settled = async () => {
  for (let frame = 0; frame < 6; frame++) await new Promise(requestAnimationFrame);
};
const texts = (elements: Iterable<Element>) => Array.from(elements, (element) => element.textContent.trim());
const columns = ['total', 'name', 'note'];

test('columns stand in their order, and the keyboard reaches the last row under a head that stays', async () => {
  const screen = await render(Fixture, { rows: rowsOf(545), columns, formatCell });
  const scroller = screen.getByRole('region').element();
  const visible = () => {
    const { bottom } = scroller.querySelector('thead')!.getBoundingClientRect();
    return [...scroller.querySelectorAll('[data-row-index]')].filter((row) => {
      const box = row.getBoundingClientRect();
      return box.bottom > bottom + 1 && box.top < scroller.getBoundingClientRect().bottom - 1;
    });
  };
  const headers = texts(scroller.querySelectorAll('th'));
  expect(headers).toEqual(['№', 'total # · number', 'name Aa · string', 'note Aa · string']);
  expect(texts(visible()[1].children)).toEqual(['002', '1.5', 'Customer 2', '']);
  expect(scroller.querySelectorAll('tr').length).toBeLessThan(40);
  getSelection()!.selectAllChildren(visible()[1]);
  expect(getSelection()!.toString().trimEnd()).toBe('1.5\tCustomer 2');
  getSelection()!.empty();

  await userEvent.tab();
  expect(document.activeElement).toBe(scroller);
  await userEvent.keyboard('{End}');
  await expect.poll(() => texts(visible().at(-1)!.children)).toEqual(['545', '816', 'Customer 545', '']);
  await expect.element(screen.getByText(/^Rows 53\d - 545 of 545$/)).toBeVisible();
  const head = scroller.querySelector('thead')!.getBoundingClientRect();
  expect(head.top).toBeCloseTo(scroller.getBoundingClientRect().top, 0);
});

test('a table that comes back shows the row it was left at, another dataset its first', async () => {
  // The first rows are no measure for those further down.
  const rows = rowsOf(300).map((row, n) => ({ ...row, note: 'line\n'.repeat(n > 12 ? 8 : 0) }));
  const props = { rows, columns, formatCell, datasetKey: 'a' };
  const screen = await render(Fixture, props);
  const scroller = () => screen.getByRole('region').element();
  await settled();
  scroller().scrollTop = 5000;
  await settled();
  const tally = () => screen.getByText(/^Rows/).element().textContent;
  // The rows' true heights take a few frames to be known.
  let left;
  do {
    left = tally();
    await settled();
  } while (left !== tally());
  expect(left).not.toMatch(/^Rows 001/);
  await screen.rerender({ shown: false });
  await screen.rerender({ shown: true });
  await expect.poll(tally).toBe(left);
  await screen.rerender({ datasetKey: 'b' });
  await expect.poll(tally).toMatch(/^Rows 001/);
});

test('untrusted rows are shown as what they say', async () => {
  const rows = [
    JSON.parse('{"__proto__": "<img src=x onerror=alert(1)>", "": 1}'),
    { constructor: 'x'.repeat(1_000_000) }
  ];
  const screen = await render(Fixture, { rows, columns: ['__proto__', 'constructor', ''], formatCell });
  const cells = () => [...screen.getByRole('region').element().querySelectorAll('tbody td')];
  expect(texts(cells()).slice(0, 4)).toEqual(['01', '<img src=x onerror=alert(1)>', '', '1']);
  expect(texts(cells())[6]).toMatch(/^x{10000}…$/);
});

test('in an Arabic window a value reads as it was written, and digits stand in line', async () => {
  document.dir = 'rtl';
  onTestFinished(() => document.documentElement.removeAttribute('dir'));
  const rows = [{ note: 'a\tb', change: '-5' }];
  const screen = await render(Fixture, { rows, columns: ['note', 'change'], formatCell });
  const placeOf = (text: Node, character: number) => {
    const range = new Range();
    range.setStart(text, character);
    range.setEnd(text, character + 1);
    return range.getBoundingClientRect().left;
  };
  const cells = [...screen.container.querySelectorAll('td bdi')];
  const readsFromLeft = cells.map((cell) => {
    const text = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT).nextNode()!;
    return placeOf(text, 0) < placeOf(text, text.textContent!.length - 1);
  });
  expect(readsFromLeft).toEqual([true, true]);
  expect(cells.map((cell) => getComputedStyle(cell).textAlign)).toEqual(['right', 'right']);
});
