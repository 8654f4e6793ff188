/*
 * Checks how a conversation gets its model: which one it resolves to, when that is selected, and
 * how a new choice is saved. The resolver runs over a table of changes to one set of sources, the
 * tracker over a sequence of calls. For saving, `arrangeSave` collects promises that a test
 * settles by hand, so it can switch conversations while a save is still running.
 */
import { flushSync } from 'svelte';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { ChatMessage } from '$lib/types/chat';
import { createModelSave, createModelSeedTracker, resolveConversationModel } from './modelChoice.svelte';
import { DEFAULT_MODEL_ID } from '../stores/models';

const model = (id: string) => ({ id, displayName: id, provider: 'openai' });
const catalog = [model('a'), model('b'), model(DEFAULT_MODEL_ID)];
const answer = (model: string, changes: object = {}): ChatMessage => ({
  _id: model,
  _creationTime: 1,
  conversationId: 'c',
  role: 'assistant',
  content: '',
  status: 'complete',
  model,
  ...changes
});
/**
 * User rows without a status take up room among the last 16 but are no answers themselves. With 16
 * of them after 'a' there are 17 rows, and the cut drops 'a'.
 */
const older = (count: number) =>
  Array<ChatMessage>(count).fill(answer('x', { role: 'user', status: undefined }));

it.each([
  ['waits for the conversation', { conversation: { _id: 'other', model: 'a' } }, null],
  [
    'takes the saved model, offered or not',
    { conversation: { _id: 'c', model: 'openai-gpt-5.6' } },
    'openai-gpt-5.6-sol'
  ],
  ['waits for the messages', { messages: undefined }, null],
  ['waits for the catalogue', { catalog: null }, null],
  [
    'takes that of the newest good answer',
    { messages: [answer('a'), answer('b'), answer('a', { status: 'error' })] },
    'b'
  ],
  ['asks no older answer when that is gone', { messages: [answer('a'), answer('gone')] }, DEFAULT_MODEL_ID],
  ['looks back no further than 16 messages', { messages: [answer('a'), ...older(16)] }, DEFAULT_MODEL_ID],
  ['has no default without models', { catalog: [] }, null]
])('%s', (_, changes, expected) => {
  // The changes come last, so an explicit `messages: undefined` replaces the empty list.
  const sources = { conversationId: 'c', conversation: { _id: 'c' }, messages: [], catalog, ...changes };
  expect(resolveConversationModel(sources)).toBe(expected);
});

it('selects a conversation’s model once for each saved one, and not while another is being saved', () => {
  const tracker = createModelSeedTracker();
  const next = (conversationId: string, savedModel?: string, saving = false) =>
    tracker.next({ conversationId, savedModel, resolved: savedModel ?? 'default', saving });
  // A call made while saving isn't remembered, so the same pair is still selected below.
  expect([next('c', 'a', true), tracker.seededFor('c')]).toEqual([null, false]);
  // The tracker keeps the last pair only: coming back from 'd' selects 'b' once more.
  expect([next('c', 'a'), next('c', 'a'), next('c', 'b'), next('d'), next('c', 'b')]).toEqual([
    'a',
    null,
    'b',
    'default',
    'b'
  ]);
  expect([tracker.seededFor('c'), tracker.seededFor('d'), tracker.seededFor('')]).toEqual([
    true,
    false,
    false
  ]);
});

function arrangeSave() {
  let conversationId = $state('c');
  const saves: { model: string; succeed(): void; fail(): void }[] = [];
  const select = vi.fn();
  let save!: ReturnType<typeof createModelSave>;
  // `$effect.root` runs its callback at once, which assigns `save`, and returns the clean-up that
  // is to run when the test ends.
  onTestFinished(
    $effect.root(() => {
      save = createModelSave({
        conversationId: () => conversationId,
        available: (model) => model !== 'retired',
        save: (_, model) =>
          new Promise<void>((succeed, fail) => saves.push({ model, succeed, fail: () => fail(new Error()) })),
        select,
        errorMessage: () => 'Not saved'
      });
    })
  );
  // The effect's first run clears any request, so it has to be over before a test starts a save.
  flushSync();
  const show = (id: string) => {
    conversationId = id;
    flushSync();
  };
  return { save, saves, select, show };
}

it('selects a model once it is saved, and says when it isn’t', async () => {
  const { save, saves, select } = arrangeSave();
  await save.change('retired');
  const first = save.change('a');
  await save.change('b');
  expect([saves.map(({ model }) => model), save.saving]).toEqual([['a'], true]);
  saves[0].fail();
  await first;
  expect([save.saving, save.error, select.mock.calls]).toEqual([false, 'Not saved', []]);

  const second = save.change('b');
  expect(save.error).toBe('');
  saves[1].succeed();
  await second;
  expect(select).toHaveBeenCalledExactlyOnceWith('b');
});

it('has no say in a conversation that the user has left meanwhile, even when they come back', async () => {
  const { save, saves, select, show } = arrangeSave();
  const first = save.change('a');
  show('d');
  expect(save.saving).toBe(false);
  show('c');
  const second = save.change('b');
  // The shown conversation is 'c' again, so only the identity of the request object tells that
  // this save is outdated; it neither selects 'a' nor ends the saving of 'b'.
  saves[0].succeed();
  await first;
  expect([select.mock.calls, save.saving]).toEqual([[], true]);
  saves[1].succeed();
  await second;
  expect(select).toHaveBeenCalledExactlyOnceWith('b');
});
