import { flushSync, untrack } from 'svelte';
import { expect, it, onTestFinished } from 'vitest';
import { createConversationViewState } from './conversationViewState.svelte';
import { choicesWithDefaults, retainedWhilePaused } from './retained.svelte';

it('fills a slot’s gaps with defaults, also where it is looked up while rendering', () => {
  const slot = createConversationViewState().result('c', 'm', 'key');
  slot.tab = 'query';
  const found = $derived(choicesWithDefaults(slot, { tab: 'result', page: 1 }));
  const choices = untrack(() => found);
  expect(choices).toEqual({ tab: 'query', page: 1 });
  choices.page = 2;
  expect(slot.page).toBe(2);
  expect(choicesWithDefaults(undefined, { tab: 'result' })).toEqual({ tab: 'result' });
});

it('shows the last live value of the same thing while none comes', () => {
  let identity = $state('a');
  let live = $state<string | null | undefined>('A');
  let retained!: { readonly current: string | null };
  onTestFinished(
    $effect.root(() => {
      retained = retainedWhilePaused(
        () => identity,
        () => live
      );
    })
  );
  const after = (change: () => void) => {
    flushSync(change);
    return retained.current;
  };
  expect(after(() => {})).toBe('A');
  expect(after(() => (live = undefined))).toBe('A');
  expect(after(() => (identity = 'b'))).toBeNull();
  expect(after(() => (identity = 'a'))).toBeNull();
  expect(after(() => (live = 'A'))).toBe('A');
  expect(after(() => (live = null))).toBeNull();
  expect(after(() => (live = undefined))).toBeNull();
});
