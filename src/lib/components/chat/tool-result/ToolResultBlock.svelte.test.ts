import { parquetReadObjects } from 'hyparquet';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { createPaneHolds } from '$lib/chat/paneActivity';
import '../../../../app.css';
import Fixture from './card-fixture.svelte';

afterEach(() => vi.restoreAllMocks());

const SQL = 'select id, name from customers where id < 1000';
const read = (records: object[], rest: object = {}) => ({
  stateKey: 'call_1',
  toolName: 'read',
  queryText: JSON.stringify({ operation: 'query', sql: SQL }),
  text: JSON.stringify({ provider: 'postgres', records, durationMs: 342, ...rest })
});
const customers = (count: number) =>
  Array.from({ length: count }, (_, id) => ({ id, name: `Customer ${id}` }));

async function open(props: Parameters<typeof render<typeof Fixture>>[1]) {
  const screen = await render(Fixture, props);
  const header = screen.getByRole('button', { expanded: false });
  await header.click();
  return screen;
}

test('a read tells what was asked and shows its rows and its query', async () => {
  const result = read(customers(1000), { hasMore: true });
  const screen = await open(result);
  const size = result.text.length.toLocaleString('en');
  const header = screen.getByRole('button', { name: `Result from read · ${size} chars · 342ms` });
  await expect.element(header).toHaveAccessibleDescription(`${SQL} 1,000 rows`);
  await expect.element(screen.getByRole('cell', { name: 'Customer 7', exact: true })).toBeVisible();
  await expect.element(screen.getByText(/^Additional rows truncated/)).toBeVisible();

  await screen.getByRole('tab', { name: 'Query' }).click();
  const query = screen.getByRole('tabpanel', { name: 'Query' });
  await expect.element(query).toHaveTextContent('SELECT id, name FROM customers WHERE id < 1000');
  const keyword = query.getByText('SELECT', { exact: true });
  await expect.poll(() => keyword.element().getAttribute('style')).toMatch(/color/);
});

test.each<[kind: string, text: string, shown: string, summary?: string]>([
  ['a catalogue', '{"databases":[{"name":"shop"}]}', 'databases'],
  ['an older shape', '[{"n":1,"s":"one"}]', 'one'],
  ['plain text', 'Noted.', 'Noted.'],
  ['broken JSON', '{"rows":[{"a"', '{"rows":[{"a"'],
  ['no text', '', ''],
  ['10 MB of text', 'lorem\n'.repeat(1_700_000), 'lorem'],
  ['a list too long for a tree', `[${'1,'.repeat(300_000)}2]`, '1,'],
  [
    'hostile names and cells',
    '{"rows":[{"__proto__":"<img src=x onerror=alert(1)>","constructor":2}],"toString":1}',
    '<img src=x onerror=alert(1)>'
  ],
  ['documents in which nothing stands', '{"documents":[{},{}]}', '02'],
  ['a failure without its call', '{"error":"no such table"}', 'error', 'no such table']
])('%s is shown as what it is', async (_, text, shown, summary) => {
  const screen = await open({ toolName: 'get', text });
  const said = summary ?? `${text.length.toLocaleString('en')} chars`;
  await expect.element(screen.getByRole('button', { name: `Result from get · ${said}` })).toBeVisible();
  const body = screen.getByRole('group', { name: 'Result from get' }).element().lastElementChild!;
  expect(body.textContent).toContain(shown);
  expect(body.querySelector('img')).toBeNull();
});

test('a failure opens at the command that failed', async () => {
  const screen = await open({ ...read([]), text: '{"error":"read_failed: timeout expired"}' });
  await expect.element(screen.getByRole('button', { name: /read_failed: timeout expired$/ })).toBeVisible();
  await expect.element(screen.getByRole('tab', { name: 'Query' })).toHaveAttribute('aria-selected', 'true');
  await expect.element(screen.getByText('SELECT', { exact: true })).toBeVisible();
});

test('what one reads in a card stays as it is when its command becomes known', async () => {
  const { queryText, ...running } = read(customers(5));
  const screen = await open(running);
  const table = screen.getByRole('table').element();
  await screen.rerender({ queryText });
  await expect.element(screen.getByRole('tab', { name: 'Result' })).toHaveAttribute('aria-selected', 'true');
  expect(screen.getByRole('table').element()).toBe(table);
});

test('what a card shows keeps its shape while the card grows around it', async () => {
  const screen = await open(read(customers(50)));
  await screen.getByRole('tab', { name: 'Query' }).click();
  await screen.getByRole('tab', { name: 'Result' }).click();
  const row = screen.container.querySelector<HTMLElement>('tr[data-row-index]')!;
  const shapes = new Set<string>();
  for (let frame = 0; frame < 20; frame++) {
    await new Promise(requestAnimationFrame);
    shapes.add((row.getBoundingClientRect().height / row.offsetHeight).toFixed(1));
  }
  expect([...shapes]).toEqual(['1.0']);
});

test('a card that comes back is open at the same tab and row, and its pane can be parked', async () => {
  const screen = await open(read(customers(500)));
  const tally = () => screen.getByText(/^Rows/).element().textContent;
  await expect.poll(tally).toMatch(/^Rows 001/);
  screen.container.querySelector('[data-row-index]')!.closest('[tabindex]')!.scrollTop = 4000;
  await expect.poll(tally).not.toMatch(/^Rows 001/);
  const scroller = screen.container.querySelector('[data-row-index]')!.closest('[tabindex]')!;
  // The rows' true heights take a few frames to be known.
  for (let before = -1; before !== scroller.scrollTop;) {
    before = scroller.scrollTop;
    for (let frame = 0; frame < 12; frame++) await new Promise(requestAnimationFrame);
  }
  const first = Number(/\d+/.exec(tally())![0]);
  /** Of a row in the middle: one at an edge may be in view by less than a pixel. */
  const place = () => {
    const row = screen.container.querySelector(`[data-row-index="${first + 5}"]`);
    const { top = 0 } = row?.closest('[tabindex]')?.getBoundingClientRect() ?? {};
    return row ? row.getBoundingClientRect().top - top : NaN;
  };
  const left = place();
  const distance = () => Math.abs(place() - left);
  expect(
    screen.container.querySelector('[data-state="open"], [aria-busy="true"], [role="progressbar"]')
  ).toBeNull();

  // The way back has half a second, which doesn't pass here however slow the machine.
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  await screen.rerender({ shown: false });
  await screen.rerender({ shown: true });
  await expect.poll(distance).toBeLessThan(1);

  await screen.getByRole('tab', { name: 'Query' }).click();
  await screen.rerender({ shown: false });
  await screen.rerender({ shown: true });
  await expect.element(screen.getByRole('tab', { name: 'Query' })).toHaveAttribute('aria-selected', 'true');
  await screen.getByRole('tab', { name: 'Result' }).click();
  await expect.poll(distance).toBeLessThan(1);
});

test('what is on screen is copied', async () => {
  const copied: string[] = [];
  vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(async (text) => void copied.push(text));
  const screen = await open(
    read([
      { id: 1, note: 'a\t"b"' },
      { id: 2, more: { x: [1] } }
    ])
  );
  await screen.getByRole('button', { name: 'Copy result' }).click();
  await expect.element(screen.getByRole('button', { name: 'Copied!' })).toBeVisible();
  await screen.getByRole('tab', { name: 'Query' }).click();
  await screen.getByRole('button', { name: 'Copy query' }).click();
  expect(copied).toEqual([
    'id\tnote\tmore\n1\t"a\t""b"""\t\n2\t\t"{""x"":[1]}"',
    'SELECT\n  id,\n  name\nFROM\n  customers\nWHERE\n  id < 1000'
  ]);
});

test('rows are saved whole, and hold the pane while they are written', async () => {
  const files: Blob[] = [];
  const names: string[] = [];
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => `blob:${files.push(file as Blob)}`);
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    names.push(this.download);
  });
  const holds = createPaneHolds();
  const hold = vi.spyOn(holds, 'hold');
  const rows = [...Array.from({ length: 60 }, (_, n) => ({ n })), { n: 2.5 }];
  const screen = await open({ ...read(rows), holds });
  await screen.getByRole('button', { name: 'Download as Parquet' }).click();
  await expect.poll(() => names).toEqual(['read.parquet']);
  const saved = await parquetReadObjects({ file: await files[0].arrayBuffer() });
  expect(saved.at(-1)).toEqual({ n: 2.5 });

  await screen.getByRole('button', { name: 'Download as Excel' }).click();
  await expect.poll(() => names).toEqual(['read.parquet', 'read.xlsx']);
  expect(hold).toHaveBeenCalledTimes(2);
  await expect.poll(() => holds.busy).toBe(0);
  await expect.element(screen.getByRole('button', { name: 'Download as Excel' })).toBeEnabled();
});

test('the keyboard opens a card and reaches its rows', async () => {
  const screen = await render(Fixture, read(customers(50)));
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('cell', { name: 'Customer 3', exact: true })).toBeVisible();
});
