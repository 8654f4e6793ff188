import type { UserPreferences } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { userPrefersMode } from 'mode-watcher';
import { flushSync } from 'svelte';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setLocale } from '$messages';
import { createPreferences } from './preferences.svelte';

let preferences = $state<{ data?: UserPreferences }>({});
let locale = 'en';

vi.mock('$messages', async (original) => ({
  ...(await original<object>()),
  getLocale: () => locale,
  isLocale: (value: string) => ['en', 'ar'].includes(value),
  setLocale: vi.fn((next: string) => void (locale = next))
}));
vi.mock('$lib/data/convex/frontend/users', async (original) => ({
  ...(await original<object>()),
  getPreferencesQuery: () => preferences
}));

let stop: () => void;
let save: PromiseWithResolvers<null>;
const mutation = vi.fn((..._call: unknown[]) => save.promise);

/** The preferences of a user who is looking at the window in the given language. */
function open(language: string) {
  locale = language;
  let context!: ReturnType<typeof createPreferences>;
  stop = $effect.root(() => {
    context = createPreferences({ mutation } as unknown as ConvexClient, { current: false });
  });
  flushSync();
  return context;
}

function load(data: UserPreferences) {
  preferences.data = data;
  flushSync();
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  preferences = {};
  save = Promise.withResolvers();
});
afterEach(() => {
  stop();
  vi.useRealTimers();
});

it('follows the saved language once it has loaded, and leaves the window alone where none is saved', () => {
  const context = open('ar');
  expect(setLocale).not.toHaveBeenCalled();
  load({});
  expect(setLocale).not.toHaveBeenCalled();
  expect(context.language).toBe('ar');
  load({ language: 'ar' });
  expect(setLocale).not.toHaveBeenCalled();
  load({ language: 'en' });
  expect(setLocale).toHaveBeenCalledExactlyOnceWith('en');
});

it('saves a chosen language before the window reloads in it', async () => {
  const context = open('ar');
  load({ language: 'ar' });
  const choosing = context.updateLanguage('en');
  await vi.advanceTimersByTimeAsync(1000);
  expect(mutation.mock.lastCall?.[1]).toEqual({ language: 'en' });
  expect(setLocale).not.toHaveBeenCalled();
  save.resolve(null);
  await choosing;
  expect(setLocale).toHaveBeenCalledWith('en');
});

it('waits no longer than 2 s for that', async () => {
  const choosing = open('ar').updateLanguage('en');
  await vi.advanceTimersByTimeAsync(2000);
  await choosing;
  expect(setLocale).toHaveBeenCalledWith('en');
});

it('knows models by their canonical ids and saves them by the ids they were saved under', () => {
  const context = open('en');
  const [alias, canonical] = ['openai-gpt-5.6', 'openai-gpt-5.6-sol'];
  load({ favoriteModelIds: [alias, canonical, 'x'], modelReasoningPreferences: { [alias]: 'high' } });
  expect(context.favoriteModelIds).toEqual([canonical, 'x']);
  expect(context.modelReasoningPreferences).toEqual({ [canonical]: 'high' });
  context.toggleFavoriteModel(canonical);
  expect(mutation.mock.lastCall?.[1]).toEqual({ modelId: alias });
  context.setModelReasoning(canonical, null);
  expect(mutation.mock.lastCall?.[1]).toEqual({ modelId: alias, effort: null });
});

it('shows the saved theme, unless only a later version knows it', () => {
  const context = open('en');
  load({ theme: 'dark' });
  expect(userPrefersMode.current).toBe('dark');
  load({ theme: 'sepia' as 'dark' });
  expect(context.theme).toBe('system');
});
