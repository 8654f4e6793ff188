import { flushSync } from 'svelte';
import { expect, it, onTestFinished, vi } from 'vitest';
import { openWindow, settle } from '../chat/testing/openWindow';
import { createScriptedAgent } from '../chat/testing/scriptedAgent';

it('tells a screen of each word, without touching the list that the message stands in', async () => {
  const agent = createScriptedAgent('c');
  const window = openWindow((channel, payload) => {
    if (channel === 'ai:chat') agent.takeQuestion(payload);
    return { ok: true };
  });
  await settle();
  window.show('c');

  const words: string[] = [];
  let listChanges = 0;
  onTestFinished(
    $effect.root(() => {
      const messages = $derived(window.messages('c'));
      $effect(() => {
        void messages;
        listChanges++;
      });
      $effect(() => {
        const { streamDelta } = messages.at(-1) ?? {};
        if (streamDelta) words.push(`${streamDelta.seq} ${streamDelta.delta}`);
      });
    })
  );
  flushSync();
  window.chat.sendMessage('c', 'go');
  await settle();
  agent.say('text', 'one two three');
  flushSync(() => window.emit(...agent.events.shift()!));
  const before = listChanges;
  for (const event of agent.events) flushSync(() => window.emit(...event));
  expect(words).toEqual(['1 one ', '2 two ', '3 three']);
  expect(listChanges).toBe(before);
});

it('tells a screen at once when the selected model retires', async () => {
  vi.useFakeTimers({ now: new Date('2030-05-05') });
  onTestFinished(() => void vi.useRealTimers());
  const window = openWindow();
  await settle();
  window.chat.setModel('a');
  const model = { id: 'a', displayName: 'A', provider: 'openai', retiresAt: '2030-07-01' };
  window.emit('ai:models', { models: [model], status: 'ready' });
  const reasons: (string | null)[] = [];
  onTestFinished(
    $effect.root(() => {
      $effect(() => void reasons.push(window.chat.getChatState('c').modelAccessReason));
    })
  );
  flushSync();
  vi.advanceTimersByTime(57 * 86_400_000);
  flushSync();
  expect(reasons).toEqual([null, expect.stringContaining('No models available')]);
});
