import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import type { ModelSummary } from '$bridge/types';
import '../../../app.css';
import ModelPicker from './ModelPicker.svelte';

const DAY_MS = 86_400_000;
const day = (fromNow: number) => new Date(Date.now() + fromNow * DAY_MS).toISOString().slice(0, 10);

const models: ModelSummary[] = [
  { id: 'openrouter-kimi-k3', displayName: 'Kimi K3', provider: 'openrouter', releasedAt: day(-90) },
  {
    id: 'anthropic-opus-5.5',
    displayName: 'Opus 5.5',
    provider: 'anthropic',
    releasedAt: day(-5),
    accessible: false,
    reasoningLevels: ['low', 'medium', 'high'],
    thinkingEffort: 'medium'
  },
  { id: 'openai-gpt-5.5', displayName: 'GPT 5.5', provider: 'openai', releasedAt: day(-60), accessible: true }
];

async function open(props = {}) {
  const handlers = {
    onmodelchange: vi.fn(),
    onfavoritetoggle: vi.fn(),
    onreasoningchange: vi.fn(),
    onopen: vi.fn()
  };
  const screen = await render(ModelPicker, {
    models,
    selectedModel: 'openai-gpt-5.5',
    ...handlers,
    ...props
  });
  const trigger = screen.getByRole('button', { name: 'Select model' });
  await trigger.click();
  await expect.element(search).toHaveFocus();
  return { screen, trigger, ...handlers };
}

const search = page.getByPlaceholder('Search models…');
const tab = (name: string) => page.getByRole('tab', { name, exact: true });
const listed = () =>
  page
    .getByRole('row')
    .elements()
    .map((row) => models.find(({ displayName }) => row.textContent?.includes(displayName))?.displayName);

afterEach(() => void vi.useRealTimers());

test('opens on the favourites, if there are any, and keeps the tab that was left', async () => {
  const { trigger, onopen } = await open({ favoriteModelIds: ['openrouter-kimi-k3', 'openai-gone'] });
  expect(listed()).toEqual(['Kimi K3']);
  await tab('All models').click();
  await expect.poll(listed).toEqual(['Opus 5.5', 'GPT 5.5', 'Kimi K3']);
  expect(
    page
      .getByRole('tab')
      .elements()
      .map((element) => element.textContent?.trim())
  ).toEqual([...['Favorites', 'All models'], ...['OpenAI', 'Anthropic', 'OpenRouter']]);

  await userEvent.keyboard('{Escape}');
  await expect.element(trigger).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(tab('All models')).toHaveAttribute('aria-selected', 'true');
  expect(onopen).toHaveBeenCalledTimes(2);
});

test('searches the tab, and Enter takes the first match', async () => {
  const { onmodelchange, trigger } = await open();
  await expect.element(tab('All models')).toHaveAttribute('aria-selected', 'true');
  await userEvent.keyboard('OPENROUTER');
  await expect.poll(listed).toEqual(['Kimi K3']);
  await tab('Anthropic').click();
  await expect.element(page.getByText('No models match "OPENROUTER".')).toBeVisible();
  await expect.element(search).toHaveFocus();

  await search.fill('');
  await tab('Favorites').click();
  await expect.element(page.getByText('Star a model to pin it here.')).toBeVisible();

  await tab('All models').click();
  await userEvent.keyboard('5.5');
  await expect.poll(listed).toEqual(['Opus 5.5', 'GPT 5.5']);
  await expect.element(page.getByRole('gridcell').first()).toHaveAttribute('aria-selected', 'true');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(onmodelchange).toHaveBeenCalledExactlyOnceWith('openai-gpt-5.5');
  await expect.element(search).not.toBeInTheDocument();
  await expect.element(trigger).toHaveFocus();
});

test('stars and levels are set on a row without choosing it, by pointer and by keyboard', async () => {
  const { screen, onmodelchange, onfavoritetoggle, onreasoningchange } = await open();
  await page.getByRole('button', { name: 'Favorite' }).nth(1).click();
  expect(onfavoritetoggle).toHaveBeenLastCalledWith('openai-gpt-5.5');
  const chip = page.getByRole('toolbar', { name: 'Reasoning level' });
  await chip.hover();
  await chip.getByRole('button', { name: 'low' }).click();
  expect(onreasoningchange).toHaveBeenLastCalledWith('anthropic-opus-5.5', 'low');
  await expect.element(search).toHaveFocus();

  // From the search field: the tabs, then the star and the levels of the highlighted row.
  await userEvent.keyboard('{Home}{Tab}{Tab}');
  await expect.element(page.getByRole('button', { name: 'Favorite' }).first()).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(onfavoritetoggle).toHaveBeenLastCalledWith('anthropic-opus-5.5');
  await userEvent.keyboard('{Tab}{ArrowRight}');
  await expect.element(chip).toHaveFocus();
  expect(onreasoningchange).toHaveBeenLastCalledWith('anthropic-opus-5.5', 'high');
  expect(onmodelchange).not.toHaveBeenCalled();

  await screen.rerender({
    selectedModel: 'anthropic-opus-5.5',
    favoriteModelIds: ['anthropic-opus-5.5'],
    modelReasoningPreferences: { 'anthropic-opus-5.5': 'high' }
  });
  await expect
    .element(page.getByRole('button', { name: 'Unfavorite' }))
    .toHaveAttribute('aria-pressed', 'true');
  await expect
    .element(screen.getByRole('button', { name: 'Select model' }))
    .toHaveAccessibleName(/Select model .*No access with this key.* Opus 5.5 high/);
});

test('a model leaves the open list the moment it retires', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  const retiring = { ...models[0], releasedAt: day(-3), retiresAt: day(40) };
  await open({ models: [...models.slice(1), retiring] });
  const badges = () =>
    page
      .getByText(/^(NEW|Retiring Soon)$/)
      .elements()
      .map(({ textContent }) => textContent?.trim());
  expect(listed()).toEqual(['Kimi K3', 'Opus 5.5', 'GPT 5.5']);
  expect(badges()).toEqual(['Retiring Soon', 'NEW']);

  await vi.advanceTimersByTimeAsync(30 * DAY_MS);
  expect(listed()).toHaveLength(3);
  await vi.advanceTimersByTimeAsync(10 * DAY_MS);
  await expect.poll(listed).toEqual(['Opus 5.5', 'GPT 5.5']);
});
