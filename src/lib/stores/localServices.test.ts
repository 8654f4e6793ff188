import type { StreamSnapshot } from '@halcyr/shared/dataService';
import { ConvexClient } from 'convex/browser';
import { makeFunctionReference } from 'convex/server';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { ChatMessage } from '$lib/types/chat';
import { openDesktop } from '../../../services/agent/scriptedDesktop.ts';
import { createServices, type Services } from '../../../services/index.ts';
import { openWindow } from '../chat/testing/openWindow';

const EVENTS: Record<string, string> = {
  assistant_start: 'ai:start',
  assistant_resumed: 'ai:resumed',
  assistant_block_start: 'ai:block-start',
  assistant_block_delta: 'ai:block-delta',
  tool_call_start: 'ai:tool-start',
  tool_call_complete: 'ai:tool-complete',
  assistant_awaiting_input: 'ai:awaiting-input',
  tool_answer_accepted: 'ai:answer-accepted',
  tool_answer_rejected: 'ai:answer-rejected',
  assistant_complete: 'ai:done',
  assistant_error: 'ai:error'
};

let services: Services;
const until = <T>(check: () => T) => vi.waitFor(check, { interval: 5 });
const query = (name: string) => makeFunctionReference<'query'>(name);

beforeAll(async () => {
  services = createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 }, sampleDatabase: false });
  await services.start();
}, 60_000);
afterAll(() => services.stop());

/** The window's store between the real agent socket and the real live queries. */
async function connect() {
  const user = services.store.list('users')[0]._id;
  const { _id: connectionListId, organizationId } = services.store.list('connectionLists')[0];
  const { _id: id } = services.store.insert('conversations', {
    userId: user,
    organizationId,
    connectionListId
  });
  const desktop = await openDesktop(services, user);

  const window = openWindow((channel, payload) => {
    if (channel === 'ai:chat') desktop.send({ type: 'send_message', ...payload });
    if (channel === 'ai:answer') desktop.send({ type: 'submit_tool_answer', ...payload });
    if (channel === 'ai:subscribe-conversation')
      desktop.send({ type: 'subscribe_conversation', conversationId: payload });
    if (channel === 'ai:unsubscribe-conversation') desktop.send({ type: 'unsubscribe_conversation' });
    return { ok: true };
  });

  /** How many messages were shown, and how much of the answer. */
  const history: { count: number; length: number }[] = [];
  function note(): void {
    const messages = window.messages(id);
    const { role, blocks = [] } = messages.at(-1) ?? {};
    const length = role === 'assistant' ? blocks.map(({ text }) => text).join('').length : 0;
    history.push({ count: messages.length, length });
  }
  desktop.socket.on('message', (data) => {
    const frame = JSON.parse(String(data));
    if (!EVENTS[frame.type]) return;
    window.emit(EVENTS[frame.type], frame);
    note();
  });

  const client = new ConvexClient(`http://127.0.0.1:${services.ports.data}`, {
    webSocketConstructor: WebSocket as never,
    unsavedChangesWarning: false,
    logger: false
  });
  client.setAuth(
    async () => services.tokens.mint(services.store.insert('sessions', { userId: user })._id).token
  );
  let rows: ChatMessage[] = [];
  let snapshot: StreamSnapshot | null = null;
  const follow = (name: string, take: (result: any) => void) =>
    client.onUpdate(query(name), { conversationId: id }, (result) => {
      take(result);
      window.store(id, { rows, snapshot });
      note();
    });
  follow('conversationMessages:listByConversation', (result) => (rows = result));
  follow('conversationStreamSnapshots:getForConversation', (result) => (snapshot = result));
  onTestFinished(async () => {
    desktop.socket.terminate();
    await client.close();
  });

  window.show(id);
  const view = window.chat.getChatState(id);
  await until(() => expect(view.modelsStatus).toBe('ready'));
  return { id, window, view, history, stored: () => rows };
}

it('follows a turn with questions through the local services, each message once at every moment', async () => {
  const { id, window, view, history, stored } = await connect();
  window.chat.sendMessage(id, 'ask me');
  const { toolCallId } = await until(() => {
    const asking = window.messages(id).at(-1)!;
    expect(asking.status).toBe('awaiting_user');
    return asking.blocks!.at(-1)!;
  });
  await until(() => expect(view.streaming).toBe(false));
  const { questions } = JSON.parse(window.messages(id).at(-1)!.blocks!.at(-1)!.text);
  const answers = questions.map(({ options }: any) => ({ selected: [options[0].label] }));
  await window.chat.submitToolAnswer(id, toolCallId!, answers);
  await until(() => expect(stored().at(-1)?.status).toMatch(/complete|error/));
  await until(() => expect(view.streaming).toBe(false));

  expect(window.messages(id)).toEqual(stored());
  const counts = history.map(({ count }) => count);
  expect(counts).toEqual(counts.toSorted());
  const lengths = history.map(({ length }) => length);
  expect(lengths).toEqual(lengths.toSorted((a, b) => a - b));
  // Word by word, not in the larger steps of what is stored.
  expect(new Set(lengths).size).toBeGreaterThan(20);
}, 60_000);
