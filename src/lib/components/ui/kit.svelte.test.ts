import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../../../app.css';
import Fixture from './kit-fixture.svelte';

const cookie = () => document.cookie.match(/sidebar:state=(\w+)/)?.[1];

beforeEach(() => {
  document.cookie = 'sidebar:state=; path=/; max-age=0';
});

test('Ctrl+B hides the sidebar from everybody, and it stays hidden', async () => {
  const screen = await render(Fixture);
  const sidebar = screen.getByTestId('sidebar');
  await expect.element(screen.getByRole('button', { name: 'Warehouse' })).toBeVisible();

  await userEvent.keyboard('{Control>}b{/Control}');
  await expect.element(sidebar).toHaveAttribute('inert');
  await expect.poll(() => sidebar.element().getBoundingClientRect().width).toBe(0);
  expect(cookie()).toBe('false');

  await screen.unmount();
  const again = (await render(Fixture, { initiallyOpen: cookie() !== 'false' })).getByTestId('sidebar');
  await expect.element(again).toHaveAttribute('inert');

  // An Arabic keyboard writes another letter with the same key.
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'لا', code: 'KeyB', ctrlKey: true }));
  await expect.element(again).not.toHaveAttribute('inert');
  expect(cookie()).toBe('true');
});

test.each(['ltr', 'rtl'] as const)('a tooltip at the end stands where reading ends: %s', async (dir) => {
  const screen = await render(Fixture, { dir });
  const place = (text: string) => screen.getByText(text).element().getBoundingClientRect().x;
  const side = () => place('Keep on top') && (place('Keep on top') > place('Pin') ? 'right' : 'left');
  await screen.getByRole('button', { name: 'Pin' }).hover();
  await expect.element(screen.getByText('Keep on top')).toBeVisible();
  await expect.poll(side).toBe(dir === 'ltr' ? 'right' : 'left');
});
