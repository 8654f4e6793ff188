import type { Extract } from '@halcyr/shared/dataService';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { createPaneHolds } from '$lib/chat/paneActivity';
import { answer, answers, subscriptions } from '$lib/data/convex/testing/dataService.svelte';
import '../../app.css';
import Fixture from './extract-fixture.svelte';
import ExtractPanel from './ExtractPanel.svelte';

vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));

const host = {
  getRows: vi.fn(),
  getSharedRows: vi.fn(),
  diff: vi.fn(),
  refresh: vi.fn(),
  download: vi.fn(),
  downloadExcel: vi.fn()
};
Object.assign(window, { hostBridge: { extracts: host } });

const LINEAGE = 'src/routes/extracts/queries:listVersions';
const SHARED = 'src/routes/sharedConversationExtracts/queries:getForViewer';

const columns = (...keys: string[]) => keys.map((key) => ({ key, type: 'string' as const }));
const version = (id: string, fields: Partial<Extract> = {}): Extract => ({
  _id: id,
  _creationTime: 1_750_000_000_000,
  conversationId: 'c',
  toolName: 'extract',
  status: 'uploaded',
  columns: columns('id', 'name'),
  rowCount: 2,
  storageKey: `${id}.parquet`,
  ...fields
});
const DIFF = {
  ok: true,
  strategy: 'key',
  keyColumns: ['id'],
  counts: { added: 1, removed: 1, changed: 12_345 },
  changes: [
    {
      kind: 'changed',
      before: { id: 'a', name: -2081 },
      after: { id: 'a', name: -1688 },
      changedColumns: ['name']
    },
    { kind: 'removed', before: { id: 'b', name: 7 } },
    { kind: 'odd' }
  ],
  truncated: true
};

beforeEach(() => {
  vi.resetAllMocks();
  answers.clear();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  host.getRows.mockImplementation(async ({ extractId }) => ({
    ok: true,
    rows: [{ id: extractId, name: 'x' }]
  }));
  host.getSharedRows.mockImplementation(async () => ({ ok: true, rows: [{ id: 'copy', name: 'x' }] }));
});

async function open(props: object = {}, surroundings: object = {}) {
  const given = {
    extractId: 'one',
    name: 'months',
    conversationId: 'c',
    input: { connectionId: 'db' },
    ...props
  };
  const screen = await render(Fixture, { part: ExtractPanel, given, ...surroundings });
  return {
    screen,
    button: (name: string | RegExp) => screen.getByRole('button', { name, exact: true })
  };
}

test('the newest version that can be read is shown, and stays so until another is chosen', async () => {
  const { screen, button } = await open();
  await expect.element(screen.getByText('Preparing export…')).toBeVisible();
  answer({ [LINEAGE]: [version('one'), version('two'), version('three', { status: 'pending' })] });
  await expect.element(screen.getByRole('cell', { name: 'two' })).toBeVisible();
  await expect.element(screen.getByText('Version 2 of 2')).toBeVisible();
  await expect.element(button('Newer version')).toBeDisabled();

  answer({ [LINEAGE]: ['one', 'two', 'three'].map((id) => version(id)) });
  await expect.element(screen.getByRole('cell', { name: 'three' })).toBeVisible();
  await button('Older version').click();
  await button('Older version').click();
  await expect.element(screen.getByRole('cell', { name: 'one' })).toBeVisible();
  // The chosen one is gone.
  answer({ [LINEAGE]: [version('one', { status: 'failed' }), version('two')] });
  await expect.element(screen.getByRole('cell', { name: 'two' })).toBeVisible();
  await expect.element(button('Older version')).not.toBeInTheDocument();
});

test.each([
  [[version('one', { status: 'failed', error: 'boom' })], 'This export failed to generate: boom'],
  [[version('one', { status: 'failed' })], /Re-run the query to try again/],
  [[version('other')], 'Preparing export…'],
  [new Error('offline'), 'Preparing export…']
])('without a version to read it says why', async (lineage, text) => {
  answer({ [LINEAGE]: lineage });
  const { screen } = await open();
  await expect.element(screen.getByText(text)).toBeVisible();
  expect(screen.getByRole('table').query()).toBeNull();
});

test('two versions are compared by columns and rows, and a failure can be tried again', async () => {
  answer({
    [LINEAGE]: [version('one'), version('two', { columns: columns('id', 'name', 'city'), rowCount: 5 })]
  });
  host.diff.mockResolvedValueOnce({ ok: false, status: 500, error: 'busy' }).mockResolvedValue(DIFF);
  const { screen, button } = await open();
  await button('Compare versions').click();
  await expect.element(screen.getByText('1 columns added')).toBeVisible();
  await expect.element(screen.getByText('+city')).toBeVisible();
  await button('Try again').click();
  await expect.element(screen.getByText('Matched on id')).toBeVisible();
  await expect.element(screen.getByText('Showing the first 3 of 12,347 changes.')).toBeVisible();
  await expect.element(screen.getByText('Increased 18.885%')).toBeInTheDocument();
  const rows = screen.getByRole('row', { name: /^(Changed|Removed)/ });
  expect(rows.elements().map((row) => row.textContent.replace(/\s+/g, ' ').trim())).toEqual([
    '~Changeda-2,081 → -1,688 19% Increased 18.885%',
    '\u2212Removedb7',
    '~Changed'
  ]);

  // In the order of the columns, whichever was chosen first.
  await button(/^Match rows on one or more columns/).click();
  for (const name of ['name', 'id']) await screen.getByRole('option', { name }).click();
  await expect
    .poll(() => host.diff.mock.lastCall)
    .toEqual([{ aId: 'one', bId: 'two', keyColumns: ['id', 'name'] }]);
  expect(host.diff).toHaveBeenCalledTimes(4);
});

test('in a narrow window no button lies on another', async () => {
  answer({ [LINEAGE]: [version('one'), version('two')] });
  const { screen, button } = await open();
  screen.container.querySelector('div')!.style.width = '220px';
  const boxOf = (name: string) => button(name).element().getBoundingClientRect();
  await expect.poll(() => boxOf('Compare versions').width).toBe(24);
  const [compare, refresh] = ['Compare versions', 'Refresh extract'].map(boxOf);
  expect(compare.right <= refresh.left || compare.bottom <= refresh.top).toBe(true);
});

test('the version to compare with is chosen by the keyboard, too', async () => {
  answer({ [LINEAGE]: ['one', 'two', 'three'].map((id) => version(id)) });
  host.diff.mockResolvedValue(DIFF);
  const { button } = await open();
  await button('Compare versions').click();
  button(/^Base version/)
    .element()
    .focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('option', { name: 'Version 1 of 3' })).toBeVisible();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await expect.element(button('Base version: Version 3 of 3')).toHaveFocus();
});

test('a change of any size is told with all of its digits', async () => {
  answer({ [LINEAGE]: [version('one'), version('two')] });
  const [before, after] = [1000, 2_500_000].map((name) => ({ id: 'a', name }));
  const changes = [{ kind: 'changed', before, after, changedColumns: ['name'] }];
  host.diff.mockResolvedValue({ ...DIFF, changes });
  const { screen, button } = await open();
  await button('Compare versions').click();
  const cell = screen.getByRole('cell', { name: '249,900' });
  await expect.poll(() => cell.element().scrollWidth - cell.element().clientWidth).toBe(0);
});

test('the rows of long versions are not compared', async () => {
  answer({ [LINEAGE]: [version('one'), version('two', { rowCount: 10_001 })] });
  const { screen, button } = await open();
  await button('Compare versions').click();
  await expect.element(screen.getByText(/needs both versions under 10,000 rows/).first()).toBeVisible();
  await expect.element(screen.getByText(/\+9,999/)).toBeVisible();
  expect(host.diff).not.toHaveBeenCalled();
});

test('a comparison that a hidden pane has dropped is made again when it comes back', async () => {
  answer({ [LINEAGE]: [version('one'), version('two')] });
  let finish = (_: unknown) => {};
  host.diff.mockImplementation(() => new Promise((resolve) => (finish = resolve)));
  const { screen, button } = await open();
  await button('Compare versions').click();
  await expect.element(screen.getByText('Comparing rows…')).toBeVisible();
  await screen.rerender({ active: false });
  expect(subscriptions).toEqual([]);
  finish({ ...DIFF, keyColumns: ['late'] });
  await screen.rerender({ active: true });
  await expect.poll(() => host.diff.mock.calls.length).toBe(2);
  finish(DIFF);
  await expect.element(screen.getByText('Matched on id')).toBeVisible();
  await screen.rerender({ active: false });
  await screen.rerender({ active: true });
  await expect.element(screen.getByText('Matched on id')).toBeVisible();
  expect(host.diff).toHaveBeenCalledTimes(2);
});

test('a refresh leads to the new version, or shows that there is none', async () => {
  answer({ [LINEAGE]: [version('one'), version('two')] });
  const { screen, button } = await open();
  await button('Older version').click();
  host.refresh.mockImplementationOnce(async () => {
    answer({ [LINEAGE]: [version('one'), version('two'), version('three')] });
    return { ok: true, extractId: 'three' };
  });
  await button('Refresh extract').click();
  await expect.element(screen.getByText('Version 3 of 3')).toBeVisible();
  expect(host.refresh).toHaveBeenCalledExactlyOnceWith({
    conversationId: 'c',
    rootExtractId: 'one',
    input: { connectionId: 'db' }
  });
  host.refresh.mockResolvedValue({ ok: false, error: 'refresh_failed' });
  await expect.element(button('Refresh extract')).toBeEnabled();
  await button('Refresh extract').click();
  await expect
    .poll(() => button('Refresh extract').element().querySelector('.text-destructive'))
    .not.toBeNull();
});

test('the version in view is saved, the window says where, and the pane is held meanwhile', async () => {
  answer({ [LINEAGE]: [version('one'), version('two', { rowCount: 900_001 })] });
  const holds = createPaneHolds();
  const { screen, button } = await open({}, { holds });
  const saved = vi.fn();
  addEventListener('filesaved', saved);
  await expect.element(button(/^Too large for Excel/)).toBeVisible();
  await button(/^Too large for Excel/).click({ force: true });

  await button('Older version').click();
  let finish = (_: unknown) => {};
  host.downloadExcel.mockImplementation(() => new Promise((resolve) => (finish = resolve)));
  await button('Download as Excel').click();
  await expect.poll(() => holds.busy).toBe(1);
  finish({ ok: true, filePath: '/home/maya/months.xlsx' });
  await expect.poll(() => saved.mock.lastCall?.[0].detail).toBe('/home/maya/months.xlsx');
  expect(host.downloadExcel).toHaveBeenCalledExactlyOnceWith({ extractId: 'one', shared: false });
  expect(holds.busy).toBe(0);

  host.download.mockResolvedValueOnce({ ok: false, cancelled: true }).mockRejectedValue(new Error('full'));
  await button('Download as Parquet').click();
  await expect.element(button('Download as Parquet')).toBeEnabled();
  expect(screen.getByText(/could not be saved/).query()).toBeNull();
  await button('Download as Parquet').click();
  await expect.element(screen.getByText(/could not be saved/)).toBeVisible();
  removeEventListener('filesaved', saved);
});

test('a shared copy is read and saved as one, and has no versions', async () => {
  answer({ [SHARED]: { sharedExtractId: 'one', columns: columns('id'), rowCount: 1, storageKey: 'k' } });
  const { screen, button } = await open({ shared: true });
  await expect.element(screen.getByRole('cell', { name: 'copy' })).toBeVisible();
  expect(button('Refresh extract').query()).toBeNull();
  expect(subscriptions).toEqual([`${SHARED} {"sharedExtractId":"one"}`]);
  host.download.mockResolvedValue({ ok: false, cancelled: true });
  await button('Download as Parquet').click();
  expect(host.download).toHaveBeenCalledWith({ extractId: 'one', shared: true });
  answer({ [SHARED]: null });
  await expect.element(screen.getByText(/no longer available/)).toBeVisible();
});
