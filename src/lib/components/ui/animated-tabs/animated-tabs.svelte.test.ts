import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../../../../app.css';
import Fixture from './animated-tabs-fixture.svelte';

const indicators = (root: Element) =>
  [...root.querySelectorAll('[role=tab]')].map((tab) => tab.querySelectorAll('.absolute').length);

test.each([true, false])(
  'one panel shows at a time, chosen by the keyboard: animated %s',
  async (animated) => {
    const screen = await render(Fixture, { animated });
    const tab = (name: string) => screen.getByRole('tab', { name });
    expect(indicators(screen.container)).toEqual(animated ? [1, 0] : [0, 0]);
    await expect.element(screen.getByLabelText('Result filter')).toBeVisible();
    await screen.getByLabelText('Result filter').fill('kept nowhere');

    (tab('Result').element() as HTMLElement).focus();
    await userEvent.keyboard('{ArrowRight}');
    await expect.element(tab('Query')).toHaveAttribute('data-state', 'active');
    await expect.element(screen.getByLabelText('Query filter')).toBeVisible();
    await expect.element(screen.getByLabelText('Result filter')).not.toBeVisible();
    expect(indicators(screen.container)).toEqual(animated ? [0, 1] : [0, 0]);

    await userEvent.keyboard('{ArrowRight}');
    await expect.element(screen.getByLabelText('Result filter')).toHaveValue(animated ? '' : 'kept nowhere');
  }
);

test('nothing is chosen without a value', async () => {
  const screen = await render(Fixture, { value: '' });
  expect(indicators(screen.container)).toEqual([0, 0]);
  await expect.element(screen.getByLabelText('Result filter')).not.toBeVisible();
});
