/*
 * Renders the chip in a real browser and drives it with keys and pointer. The `onchange` mock only
 * records, so the shown value changes solely when a test passes another one with `rerender`.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import type { ThinkingEffort } from '$lib/types/chat';
import '../../../app.css';
import ReasoningChip from './ReasoningChip.svelte';

const levels: ThinkingEffort[] = ['minimal', 'low', 'medium', 'high', 'max'];
const chip = page.getByRole('toolbar', { name: 'Reasoning level' });
const level = (name: string) => chip.getByRole('button', { name, exact: true });

test('the arrow keys go up and down without turning round at the ends', async () => {
  const onchange = vi.fn();
  const { rerender } = await render(ReasoningChip, { levels, value: 'high', onchange });
  await userEvent.tab();
  await expect.element(chip).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}');
  expect(onchange.mock.calls).toEqual([['max']]);
  await rerender({ value: 'max' });
  // At `max` the right arrow reports nothing, so the one new call comes from the left arrow.
  await userEvent.keyboard('{ArrowRight}{ArrowLeft}');
  expect(onchange.mock.calls).toEqual([['max'], ['high']]);
  // `none` is not among `levels`; the chip then marks the first one, and the left arrow has
  // nowhere to go.
  await rerender({ value: 'none' });
  await expect.element(level('minimal')).toHaveAttribute('aria-pressed', 'true');
  await userEvent.keyboard('{ArrowLeft}');
  expect(onchange).toHaveBeenCalledTimes(2);
});

test.each(['ltr', 'rtl'])('names the level under the pointer, and takes it with a click: %s', async (dir) => {
  document.documentElement.dir = dir;
  const onchange = vi.fn();
  await render(ReasoningChip, { levels, value: 'low', onchange });
  await expect.element(chip).toHaveTextContent('low');
  expect(level('high').query()).toBeNull();

  await chip.hover();
  const xOf = (name: string) => level(name).element().getBoundingClientRect().x;
  // Two steps, from `low` over `medium` to `high`. The distance is positive for `rtl` too, so the
  // levels aren't mirrored.
  await expect.poll(() => xOf('high') - xOf('low')).toBe(28);
  await level('high').hover();
  await expect.element(chip).toHaveTextContent('high');
  // The current level is no change.
  await level('low').click();
  expect(onchange).not.toHaveBeenCalled();
  await level('max').click();
  expect(onchange).toHaveBeenCalledExactlyOnceWith('max');
  document.documentElement.dir = 'ltr';
});
