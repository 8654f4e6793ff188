/*
 * Renders a JSON tree in a browser and checks how clicks, keys, the pointer and selected text act
 * on its rows. The tests share one piece of data and one clipboard mock, and `open` gives them the
 * screen, a way from a label to its row, and the text of the status element. What a copy will do
 * has to be set on the mock before the click or key that starts it; the outcome is then read from
 * the row's `data-copy-state`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../../../../app.css';
import JsonTree from './JsonTree.svelte';

/**
 * The quotes in the name show that a string is copied bare, as Ada "A.", and not as JSON with
 * escapes.
 */
const DATA = { name: 'Ada "A."', address: { city: 'Umeå', tags: [1, null] }, empty: {} };
const writeText = vi.fn<(text: string) => Promise<void>>();

beforeEach(() => {
  writeText.mockReset().mockResolvedValue();
  vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(writeText);
});
afterEach(() => vi.restoreAllMocks());

async function open(shouldExpandNode?: () => boolean) {
  const screen = await render(JsonTree, { data: DATA, shouldExpandNode });
  const row = (label: string) => screen.getByText(label).element().closest<HTMLElement>('.json-row')!;
  return { screen, row, status: () => screen.getByRole('status').element().textContent };
}

test('a click copies the row that was hit, and only that one tells of it', async () => {
  const { screen, row, status } = await open(() => true);
  await screen.getByText('"Umeå"').click();
  expect(writeText).toHaveBeenLastCalledWith('Umeå');
  await expect.poll(status).toBe('Copied!');
  expect(row('city:').dataset.copyState).toBe('copied');
  expect(row('address:').dataset.copyState).toBeUndefined();
  expect(row('city:').querySelector('[data-status=copied]')).not.toBeNull();

  await screen.getByText('address:').click();
  expect(writeText).toHaveBeenLastCalledWith('{\n  "city": "Umeå",\n  "tags": [\n    1,\n    null\n  ]\n}');
  await expect.poll(() => row('address:').dataset.copyState).toBe('copied');
  expect(row('city:').dataset.copyState).toBeUndefined();
});

test('the chevron opens a node and copies nothing', async () => {
  const { screen, row } = await open();
  expect(row('address:').getAttribute('aria-expanded')).toBe('false');
  await screen.getByRole('button', { name: 'expand JSON' }).click();
  await expect.element(screen.getByText('city:')).toBeVisible();
  expect(writeText).not.toHaveBeenCalled();
});

test('the keyboard copies rows, and the newest attempt alone is told', async () => {
  const { row, status } = await open();
  let refuse!: (reason: Error) => void;
  // Holds the first write open and keeps its reject function, so that it can fail after the second
  // attempt has ended.
  writeText.mockImplementationOnce(() => new Promise((_, reject) => (refuse = reject)));
  row('name:').focus();
  await userEvent.keyboard('{Enter}');
  writeText.mockRejectedValueOnce(new Error('denied'));
  row('empty:').focus();
  await userEvent.keyboard(' ');
  expect(writeText.mock.calls).toEqual([['Ada "A."'], ['{}']]);
  await expect.poll(status).toBe('Could not copy. Try again.');
  // This refusal belongs to the older attempt, so it must neither mark its own row nor take the
  // failure from the newer one.
  refuse(new Error('late'));
  await Promise.resolve();
  expect(row('name:').dataset.copyState).toBeUndefined();
  expect(row('empty:').dataset.copyState).toBe('failed');
});

test('selected text stays selected', async () => {
  const { screen } = await open();
  getSelection()!.selectAllChildren(screen.getByText('name:').element());
  // Dispatched by hand, because a real press of the pointer would clear the selection before the
  // click is handled.
  screen
    .getByText('empty:')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(writeText).not.toHaveBeenCalled();
  expect(getSelection()!.toString()).toBe('name:');
  getSelection()!.removeAllRanges();
});

test('one tooltip goes with the pointer from row to row', async () => {
  const { screen, row } = await open();
  // Makes room for the tooltip above the first row.
  screen.container.style.paddingTop = '100px';
  const tooltip = screen.getByRole('tooltip');
  const gapTo = (label: string) =>
    row(label).getBoundingClientRect().top - tooltip.element().getBoundingClientRect().bottom;
  await screen.getByText('name:').hover();
  await expect.element(tooltip).toHaveTextContent('Copy value');
  // A precision of -1 allows a difference below 10 / 2 = 5, so the gap may lie between 0 and 10
  // pixels.
  await expect.poll(() => gapTo('name:')).toBeCloseTo(5, -1);
  await screen.getByText('empty:').hover();
  await expect.poll(() => gapTo('empty:')).toBeCloseTo(5, -1);
  expect(row('empty:').getAttribute('aria-describedby')).toContain(tooltip.element().id);
  expect(row('name:').getAttribute('aria-describedby')).not.toContain(tooltip.element().id);
  expect(document.querySelectorAll('[data-hovered]')).toHaveLength(1);
});
