/*
 * Fills the view state past its limits to see what is forgotten first and what stays: drafts, the
 * choices made in cards, and reading positions.
 */
import { expect, it } from 'vitest';
import {
  CONVERSATION_LIMIT,
  createConversationViewState,
  DRAFT_LIMIT,
  MESSAGE_LIMIT,
  resultChoices
} from './conversationViewState.svelte';

const ids = (count: number) => Array.from({ length: count }, (_, index) => `c${index}`);

it('gives up empty drafts before written ones, and never the active conversation’s', () => {
  const state = createConversationViewState();
  for (const id of ids(DRAFT_LIMIT)) state.draft(id).text = `text of ${id}`;
  state.setActive('c0');
  state.draft('c0').text = state.draft('c5').text = '';
  // One draft more than the limit of 20, so c5 goes: it is empty, and c0, empty too, is active.
  state.draft('new 1');
  // Reading c1 also makes it the last used, which leaves c2 as the oldest written draft.
  expect(state.draft('c1').text).toBe('text of c1');

  // Left empty, this one would go in place of c2 when the next draft is made.
  state.draft('new 1').text = 'written';
  state.draft('new 2').text = 'written';
  expect(state.draft('c2').text).toBe('');
  expect(state.draft('c0').text).toBe('');
});

it('gives the same choices for the same slot until they are forgotten', () => {
  const state = createConversationViewState();
  const context = { store: state, conversationId: 'c0', messageId: 'm0', prefix: 'message/tool:T' };
  resultChoices(context, 'card')!.tab = 'query';
  expect(state.result('c0', 'm0', 'message/tool:T:card')).toEqual({ tab: 'query' });
  // With m0 the last of these makes 101 messages, one over the limit, and m0 was used longest ago.
  for (let index = 1; index <= MESSAGE_LIMIT; index++) state.result('c0', `m${index}`, 'message:card');
  expect(resultChoices(context, 'card')).toEqual({});

  expect(resultChoices(undefined, 'card')).toBeUndefined();
  expect(resultChoices({ ...context, store: null }, 'card')).toBeUndefined();
  expect(resultChoices({ ...context, conversationId: '' }, 'card')).toBeUndefined();
});

it('keeps the reading positions of the conversations used last, apart from their drafts', () => {
  const state = createConversationViewState();
  const anchor = { messageId: 'm', offset: 0, followBottom: false };
  state.draft('c0').text = 'unsent';
  state.setActive('c1');
  for (const id of ids(CONVERSATION_LIMIT)) state.saveAnchor(id, anchor);
  // Asking for an anchor makes a record too: the first call pushes out c0, the second c2, since c1
  // is active.
  state.anchor('one more');
  state.anchor('and another');
  expect(state.conversationCount).toBe(CONVERSATION_LIMIT);
  expect(state.draft('c0').text).toBe('unsent');
  expect(state.anchor('c1')).toBe(anchor);
  expect(state.anchor('c0')).toBeUndefined();
});
