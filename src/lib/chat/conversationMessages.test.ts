/*
 * Checks how stored rows, a snapshot and the live entry become one list, when a message is stored
 * twice or an answer's events were cut off.
 */
import { expect, it } from 'vitest';
import type { StreamingAssistant } from '$lib/stores/types';
import type { ChatMessage, MessageBlock } from '$lib/types/chat';
import { mergeConversationMessages } from './conversationMessages';

const row = (_id: string, nonce: string, fields: Partial<ChatMessage>): ChatMessage => ({
  _id,
  nonce,
  _creationTime: 0,
  role: 'assistant',
  content: '',
  ...fields
});
const nothing = { conversationId: 'c', snapshot: null, optimistic: [], finished: [], live: null };

it('shows a message that is stored twice once, as it ended', () => {
  const stored = [
    row('1', 'question', { role: 'user' }),
    row('2', 'question', { role: 'user' }),
    row('3', 'answer', { status: 'pending' }),
    row('4', 'answer', { status: 'complete' }),
    row('5', 'next', { role: 'user' })
  ];
  // Row 4 takes the place of row 3 because it alone has ended. Both questions have the same
  // status, so the first one stays.
  expect(mergeConversationMessages({ ...nothing, stored }).map(({ _id }) => _id)).toEqual(['1', '4', '5']);
});

// The live text has 11 characters: a running row with 6 loses to it, one with 18 wins, and one
// that has ended wins even with 6.
it.each([
  { name: 'has come less far', said: 'Orders', status: 'pending', shown: 'Orders grew' },
  { name: 'has come further', said: 'Orders grew in May', status: 'pending', shown: 'Orders grew in May' },
  { name: 'has ended', said: 'Orders', status: 'error', shown: 'Orders' }
] as const)('of an answer whose events were cut off, what is stored and $name', ({ said, status, shown }) => {
  const text = (text: string): MessageBlock[] => [{ type: 'text', text }];
  const live: StreamingAssistant = {
    nonce: 'answer',
    requestNonce: 'question',
    blocks: text('Orders grew'),
    model: 'm',
    startedAt: 0,
    status: 'pending',
    hasGaps: true
  };
  const isUnderWay = status === 'pending';
  const stored = [row('1', 'answer', { status, blocks: text(isUnderWay ? '' : said) })];
  // A running row is stored empty here, so its text has to come from the snapshot whose messageId
  // names it.
  const snapshot = isUnderWay ? { messageId: '1', content: said, blocks: text(said) } : null;
  const messages = mergeConversationMessages({ ...nothing, stored, snapshot, live });
  expect(messages.map(({ blocks }) => blocks)).toEqual([text(shown)]);
});
