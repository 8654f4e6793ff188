import { expect, it } from 'vitest';
import type { ChatMessage } from '$lib/types/chat';
import { mergeConversationMessages } from './conversationMessages';

it('shows a message that is stored twice once, as it ended', () => {
  const row = (_id: string, nonce: string, fields: Partial<ChatMessage>): ChatMessage => ({
    _id,
    nonce,
    _creationTime: 0,
    role: 'assistant',
    content: '',
    ...fields
  });
  const stored = [
    row('1', 'question', { role: 'user' }),
    row('2', 'question', { role: 'user' }),
    row('3', 'answer', { status: 'pending' }),
    row('4', 'answer', { status: 'complete' }),
    row('5', 'next', { role: 'user' })
  ];
  const nothing = { conversationId: 'c', snapshot: null, optimistic: [], finished: [], live: null };
  expect(mergeConversationMessages({ ...nothing, stored }).map(({ _id }) => _id)).toEqual(['1', '4', '5']);
});
