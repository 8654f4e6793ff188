import { expect, it } from 'vitest';
import { openWindow, settle } from '$lib/chat/testing/openWindow';
import { createChatStarter } from './chatStarter.svelte';

it.each([
  ['waits in the draft of the new conversation when the host refuses it', false, 'How many orders?'],
  ['leaves no draft when the host takes it', true, '']
])('the first question %s', async (_, ok, draft) => {
  const window = openWindow(() => ({ ok }));
  await settle();
  const starter = createChatStarter({
    createConversation: async () => 'new',
    setModel: window.chat.setModel,
    sendMessage: window.chat.sendMessage,
    openConversation: async (id) => window.show(id)
  });
  await starter.start(' How many orders? ', { connectionListId: 'sales', model: 'openai-gpt-5.5' });
  await settle();
  expect(window.draft('new')).toBe(draft);
});
