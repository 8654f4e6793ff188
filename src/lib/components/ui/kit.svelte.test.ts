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

test('a title shows where a text is cut or a sign needs a word, and once', async () => {
  const screen = await render(Fixture);
  const tip = () => screen.getByRole('tooltip').query()?.textContent.trim();
  const copy = screen.getByRole('button', { name: '+' });
  await screen.getByText('Returns of autumn').hover();
  await expect.poll(tip).toBe('Returns of autumn');
  // The browser has nothing left to show beside it.
  expect(screen.getByText('Returns of autumn').first().element().getAttribute('title')).toBe('');

  await screen.getByText('Orders of spring').hover();
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(tip()).toBeUndefined();
  expect(screen.getByTitle('Returns of autumn').query()).not.toBeNull();

  await copy.hover();
  await expect.poll(tip).toBe('Copy');
  await copy.click();
  await expect.poll(tip).toBe('Copied');
});
