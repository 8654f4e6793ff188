import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ChatMessage, MessageBlock } from '$lib/types/chat';
import { openWindow, settle } from '../chat/testing/openWindow';
import { createScriptedAgent } from '../chat/testing/scriptedAgent';

const RUNS = 150;
const ID = 'conversation';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Numbers from 0 to below 1, the same for the same seed. */
function createRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

function expectBeginningOf(shown: MessageBlock[] = [], truth: MessageBlock[]): void {
  expect(shown.map(({ type }) => type)).toEqual(truth.slice(0, shown.length).map(({ type }) => type));
  for (const [index, { type, text }] of shown.entries())
    if (type === 'text' || type === 'thinking') expect(truth[index].text.startsWith(text)).toBe(true);
}

const spoken = (blocks: MessageBlock[] = []) =>
  blocks.filter(({ type }) => type === 'text').map(({ text }) => text);

const openQuestions = (messages: ChatMessage[]) => {
  const { blocks = [], status } = messages.at(-1) ?? {};
  const asking = blocks.findLast(
    ({ toolName, text }) => toolName === 'ask_user' && text.includes('questions')
  );
  const isAnswered = blocks.some(
    ({ type, toolCallId }) => type === 'tool_result' && toolCallId === asking?.toolCallId
  );
  return status === 'awaiting_user' && !isAnswered ? asking : undefined;
};

/**
 * Two turns, each with a pause for questions, while stored rows and events overtake one another, events come twice, the
 * link drops, and the user looks at another conversation in between.
 */
async function converse(seed: number): Promise<void> {
  const random = createRandom(seed);
  const chance = (share: number) => random() < share;
  const agent = createScriptedAgent(ID);
  let isFollowed = false;

  const window = openWindow((channel, payload) => {
    if (channel === 'ai:subscribe-conversation') isFollowed = payload === ID;
    if (channel === 'ai:unsubscribe-conversation') isFollowed = false;
    if (channel === 'ai:chat') {
      isFollowed = true;
      agent.takeQuestion(payload);
      if (chance(0.5)) agent.useTool('read');
      agent.say('thinking', 'let me see first');
      agent.say('text', 'one two three four');
      agent.ask();
    }
    if (channel === 'ai:answer') {
      agent.takeAnswer(payload);
      agent.say('text', 'five six seven');
      agent.useTool('read');
      agent.say('text', 'eight nine ten');
      agent.finish();
    }
    return { ok: true };
  });
  await settle();
  // Half of the questions are asked on the home page, before the conversation is opened.
  const isAskedAtHome = chance(0.5);
  window.show(isAskedAtHome ? 'other' : ID);
  if (isAskedAtHome) window.show(null);
  await settle();
  window.chat.sendMessage(ID, 'hello');
  await settle();
  if (isAskedAtHome) window.show(ID);

  const deliverEvent = () => {
    const event = agent.events.shift();
    if (!event || !isFollowed) return;
    window.emit(...event);
    if (chance(0.1) && event[0] !== 'ai:block-delta') window.emit(...event);
    if (chance(0.1)) window.emit(event[0], { ...event[1], nonce: 'foreign', requestNonce: 'foreign' });
  };
  const deliverRows = () => {
    // Live queries skip states that were soon replaced.
    const [latest] = agent.states.splice(0, 1 + Math.floor(random() * 3)).slice(-1);
    if (latest) window.store(ID, latest);
  };

  const asked = ['hello'];
  let wasWhole = false;
  /** The answer to the question before the last, which nothing may take back. */
  let earlier: MessageBlock[] | undefined;
  function askNext(): void {
    wasWhole = false;
    earlier = agent.blocks;
    asked.push('and then?');
    window.chat.sendMessage(ID, 'and then?');
  }
  function check(): void {
    const messages = window.messages(ID);
    const keys = messages.map(({ nonce, _id }) => nonce ?? _id);
    expect(new Set(keys).size).toBe(keys.length);
    expect(messages.filter(({ role }) => role === 'user').map(({ content }) => content)).toEqual(asked);
    const answers = messages.filter(({ role }) => role === 'assistant');
    expect(answers.length - asked.length).toBeOneOf([0, -1]);
    const current = answers[asked.length - 1];
    expectBeginningOf(current?.blocks, agent.blocks);
    if (earlier) expect(spoken(answers[0].blocks)).toEqual(spoken(earlier));
    const isWhole = current?.status === 'complete';
    if (wasWhole) expect(isWhole).toBe(true);
    wasWhole = isWhole;
  }

  for (let step = 0; step < 1000; step++) {
    if (agent.events.length === 0 && agent.states.length === 0) {
      const asking = openQuestions(window.messages(ID));
      if (asking) void window.chat.submitToolAnswer(ID, asking.toolCallId!, [{ selected: ['2025'] }]);
      else if (asked.length === 2) break;
      else askNext();
    } else if (agent.events.length === 0 && asked.length === 1 && wasWhole && chance(0.5)) {
      // The row of the answer is late.
      askNext();
    } else if (chance(0.03)) {
      // Who comes back sees what is stored, which may be a little older.
      wasWhole = false;
      window.show('other');
      await settle();
      for (let lost = 0; lost < 3; lost++) deliverEvent();
      window.show(ID);
    } else if (chance(0.02)) {
      window.emit('ws:status', 'disconnected');
      agent.events.splice(0, 1 + Math.floor(random() * 4));
      window.emit('ws:status', 'connected');
    } else if (chance(0.5)) deliverEvent();
    else deliverRows();
    await settle();
    check();
  }

  expect(window.messages(ID).at(-1)).toMatchObject({ status: 'complete', blocks: agent.blocks });
  expect(window.chat.getChatState(ID).streaming).toBe(false);
  expect(window.draft(ID)).toBe('');
}

it('shows each message once and none too few, however rows and events arrive', async () => {
  for (let seed = 1; seed <= RUNS; seed++)
    await converse(seed).catch((error: Error) => {
      throw new Error(`Seed ${seed}: ${error.message}`, { cause: error });
    });
}, 60_000);
