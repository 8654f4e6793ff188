import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { parsePythonVisualSummary } from '@halcyr/shared/python-visual-summary';
import type { Conversation, ConversationMessage, Id } from '../documents.ts';
import { createServices, type Services } from '../index.ts';
import { openDesktop } from './scriptedDesktop.ts';

const ANY_PORTS = { web: 0, agent: 0, extracts: 0, data: 0 };
let services: Services;
let asker: Id;

beforeAll(async () => {
  services = createServices({ ports: ANY_PORTS });
  services.switches.agent.fullSpeed = true;
  await services.start();
  asker = services.store.list('users')[0]._id;
});
afterAll(() => services.stop());

function newConversation({ store } = services, userId = asker): Conversation {
  const { _id: connectionListId, organizationId } = store.list('connectionLists')[0];
  return store.insert('conversations', { userId, organizationId, connectionListId });
}

const answersIn = ({ _id }: Conversation, { store } = services): ConversationMessage[] =>
  store.list('conversationMessages', (row) => row.conversationId === _id && row.role === 'assistant');

const resultsIn = (row: ConversationMessage) =>
  row.blocks!.filter((block) => block.type === 'tool_result').map((block) => JSON.parse(block.text));

it('names no model and no price where none was asked, nor in the sample conversations', async () => {
  const desktop = await openDesktop(services, asker);
  await desktop.ask(newConversation()._id, 'how many orders?');
  const answers = services.store.list('conversationMessages', ({ role }) => role === 'assistant');
  const signs = answers.map(({ model, metadata: { inputTokens, pricing } = {} }) => [
    model,
    inputTokens,
    pricing
  ]);
  expect(new Set(signs.map(String))).toEqual(new Set(['rules,,']));
});

it('answers a question from the database, and stores what it streamed', async () => {
  const desktop = await openDesktop(services, asker);
  const conversation = newConversation();
  await desktop.ask(conversation._id, 'how many orders per month?');

  const response = await fetch(`http://127.0.0.1:${services.ports.data}/api/query`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${desktop.token}` },
    body: JSON.stringify({
      path: 'conversationMessages:listByConversation',
      format: 'convex_encoded_json',
      args: [{ conversationId: conversation._id }]
    })
  });
  const { value } = (await response.json()) as { value: ConversationMessage[] };
  const [question, answer] = value;
  expect(answer).toMatchObject({ status: 'complete', metadata: { requestMessageId: question._id } });
  expect(answer.content).toContain('| 2025-12 |');
  expect(resultsIn(answer)[1].records).toHaveLength(36);

  const events = desktop.frames.filter((frame) => /^assistant_|^tool_call_(start|complete)/.test(frame.type));
  expect(events.every((event) => event.requestNonce === question.nonce && event.nonce === answer.nonce)).toBe(
    true
  );
  const texts = answer.blocks!.map((_, index) =>
    events
      .filter((event) => event.type === 'assistant_block_delta' && event.blockIndex === index)
      .map((event) => event.delta)
      .join('')
  );
  expect(texts.filter(Boolean).join('\n\n')).toBe(answer.content);
  await vi.waitFor(() =>
    expect(services.store.get('conversations', conversation._id)).toMatchObject({
      name: 'How many orders per month',
      lastAssistantStatus: 'complete',
      recapLastMessageId: answer._id
    })
  );
  expect(services.store.list('streamSnapshots')).toEqual([]);
  desktop.socket.close();
});

it.each([
  ['select 1', 'read', { operation: 'query', sql: 'select 1' }],
  ['EXPLAIN select 1', 'read', { operation: 'explain', explainSql: 'select 1' }],
  ['delete from orders', 'read', { operation: 'query', sql: 'delete from orders' }],
  ['extract select 1', 'extract', { operation: 'query', sql: 'select 1' }],
  ['select the best customers, please?', 'get_database_info', {}]
])('runs "%s" as %s', async (message, toolName, input) => {
  const refuse = () => Promise.reject(new Error('refused'));
  const tools = { read: refuse, extract: refuse, get_database_info: refuse };
  const desktop = await openDesktop(services, asker, tools);
  const conversation = newConversation();
  await desktop.ask(conversation._id, message);
  const [call] = desktop.frames.filter((frame) => frame.type === 'tool_call_request');
  expect(call).toMatchObject({ toolName, input: { ...input, connectionId: expect.any(String) } });
  expect(answersIn(conversation)[0].content).toContain('refused');
  desktop.socket.close();
});

it('asks back, refuses answers that do not fit, and goes on with those that do', async () => {
  const desktop = await openDesktop(services, asker);
  const { _id: conversationId } = newConversation();
  desktop.send({ type: 'send_message', conversationId, content: 'ask me', nonce: 'n1' });
  const { toolCallId, questionsJson } = await desktop.receive('assistant_awaiting_input');
  expect(JSON.parse(String(questionsJson)).questions).toHaveLength(2);

  const submit = (submissionNonce: string, fields: object) =>
    desktop.send({ type: 'submit_tool_answer', conversationId, toolCallId, submissionNonce, ...fields });
  const answers = [{ selected: ['Top products'], otherText: 'How many customers?' }, { selected: ['2025'] }];
  submit('a', { answers: [{ selected: ['Nothing of this'] }, { selected: ['2025'] }] });
  submit('b', { answers, toolCallId: 'an earlier question' });
  submit('c', { answers });
  submit('d', { answers });
  await desktop.receive('assistant_complete');

  const replies = desktop.frames.filter((frame) => frame.type.startsWith('tool_answer_'));
  expect(replies.map(({ submissionNonce, reason }) => [submissionNonce, reason])).toEqual([
    ['a', 'invalid_answers'],
    ['b', 'stale_question'],
    ['c', undefined],
    ['d', 'resume_in_progress']
  ]);
  const [answer] = answersIn({ _id: conversationId } as Conversation);
  expect(answer.status).toBe('complete');
  expect(resultsIn(answer)[0].answers[0]).toEqual({
    header: 'Figures',
    selected: ['Top products'],
    other: 'How many customers?'
  });
  expect(answer.content).toMatch(/Revenue by product \(2025[\s\S]+Customers \(signed up 2025\): \*\*17\*\*/);
  desktop.socket.close();
});

it.each([
  ['Revenue', ['Cafés', 'Hotels'], /Revenue by customer \(Café, Hotel, /],
  ['Orders', ['Shops'], /Orders by customer \(Retail\)/],
  ['Average order value', ['Offices'], /Average order value by customer \(Office, /]
])('takes up the sample conversation that waits: %s of %s', async (measure, segments, words) => {
  const desktop = await openDesktop(services, asker);
  const [waiting] = services.store.list('conversationMessages', ({ status }) => status === 'awaiting_user');
  const { toolCallId } = waiting.blocks!.at(-1)!;
  const answers = [{ selected: [measure] }, { selected: segments }];
  const { conversationId } = waiting;
  desktop.send({ type: 'submit_tool_answer', conversationId, toolCallId, submissionNonce: 's', answers });
  await desktop.receive('assistant_complete');
  expect(services.store.get('conversationMessages', waiting._id)!.content).toMatch(words);
  services.store.patch('conversationMessages', waiting._id, waiting);
  desktop.socket.close();
});

it('goes on from the question before', async () => {
  const desktop = await openDesktop(services, asker);
  const conversation = newConversation();
  const talk: [string, RegExp][] = [
    ['What was our revenue in 2025?', /^Revenue \(2025, /],
    ['and in 2024?', /^Revenue \(2024, /],
    ['by month', /^Revenue by month \(2024, /],
    ['What about Germany?', /^Revenue by month \(2024, Germany, /],
    ['top 5 customers by revenue', /^Revenue by customer \(without/],
    ['and by orders?', /^Orders by customer\./],
    ['and the weather?', /^I don't know what to do with “weather”/],
    ['in March 2025', /^Orders by customer \(March 2025\)/],
    ['and the worst?', /^Orders by customer \(March 2025\)\. The lowest/],
    ['without Germany', /^Orders by customer \(March 2025, without Germany\)\. The lowest/]
  ];
  for (const [question, words] of talk) {
    await desktop.ask(conversation._id, question);
    expect(answersIn(conversation).at(-1)!.content).toMatch(words);
  }
  // The tables are known by then.
  const calls = desktop.frames.filter(
    ({ toolName, type }) => type === 'tool_call_request' && toolName !== 'read'
  );
  expect(calls).toHaveLength(1);
  desktop.socket.close();
});

it.each(['chart', 'dashboard', 'report', 'categorize', 'a chart of revenue by country'])(
  'plays "%s" with results that pass the checks',
  async (message) => {
    const desktop = await openDesktop(services, asker);
    const conversation = newConversation();
    await desktop.ask(conversation._id, message);
    const result = resultsIn(answersIn(conversation)[0]).at(-1);
    expect(result.ok).toBe(true);
    const figures = result.dashboard?.sections.flatMap(({ item }: { item?: object }) => item ?? []) ?? [];
    // Five at a time, as many as one analysis may show.
    for (const visuals of [result.visuals, figures.slice(0, 5), figures.slice(5)])
      expect(parsePythonVisualSummary(visuals).errors).toEqual([]);
    for (const { extractId } of result.outputs ?? [])
      expect(services.store.get('extracts', extractId)).toMatchObject({ status: 'uploaded' });
    desktop.socket.close();
  }
);

it('finishes a turn whose socket closed before the tool had answered', async () => {
  const desktop = await openDesktop(services, asker, {
    get_database_info: () => {
      desktop.socket.terminate();
      return new Promise(() => {});
    }
  });
  const conversation = newConversation();
  desktop.send({
    type: 'send_message',
    conversationId: conversation._id,
    content: 'top customers',
    nonce: 'n'
  });
  await vi.waitFor(() => expect(answersIn(conversation)[0]?.status).toBe('complete'));
  expect(resultsIn(answersIn(conversation)[0])).toEqual([{ error: expect.stringContaining('closed') }]);
});

it('holds up nobody over a long text', async () => {
  const desktop = await openDesktop(services, asker);
  const conversation = newConversation();
  await desktop.ask(conversation._id, 'a line of some log '.repeat(50_000));
  expect(answersIn(conversation)[0].content).toContain("I don't understand this question");
  desktop.socket.close();
});

it("keeps other people's conversations closed", async () => {
  const stranger = services.store.list('users')[1]._id;
  const desktop = await openDesktop(services, stranger);
  const conversation = newConversation();
  expect((await desktop.ask(conversation._id, 'top customers')).type).toBe('assistant_error');
  desktop.send({ type: 'subscribe_conversation', conversationId: conversation._id });

  const owner = await openDesktop(services, asker);
  await owner.ask(conversation._id, 'chart');
  expect(answersIn(conversation)).toHaveLength(1);
  expect(desktop.frames.some((frame) => frame.type === 'assistant_start')).toBe(false);
  desktop.socket.close();
  owner.socket.close();
});

it('lets a test hold back a frame while its row is already there', async () => {
  const desktop = await openDesktop(services, asker);
  const conversation = newConversation();
  let release = () => {};
  services.switches.agent.beforeFrame = (frame) =>
    frame.type === 'assistant_complete' ? new Promise<void>((resolve) => (release = resolve)) : undefined;
  const end = desktop.ask(conversation._id, 'report');
  await vi.waitFor(() => expect(answersIn(conversation)[0]?.status).toBe('complete'));
  expect(desktop.frames.at(-1)?.type).not.toBe('assistant_complete');
  release();
  expect((await end).type).toBe('assistant_complete');
  services.switches.agent.beforeFrame = null;
  desktop.socket.close();
});

it('closes what was under way when the services ended, and keeps what it had said', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'halcyr-agent-'));
  const options = { dataFolder, ports: ANY_PORTS, sampleDatabase: false };
  const first = createServices(options);
  await first.start();
  const [{ _id: person }] = first.store.list('users');
  const conversation = newConversation(first, person);
  const desktop = await openDesktop(first, person);
  desktop.send({
    type: 'send_message',
    conversationId: conversation._id,
    content: 'long answer',
    nonce: 'n'
  });
  await vi.waitFor(() => expect(first.store.list('streamSnapshots')[0]?.content).toContain('Orders grew'));
  await first.stop();

  const second = createServices(options);
  await second.start();
  expect(answersIn(conversation, second)[0]).toMatchObject({
    status: 'error',
    content: expect.stringContaining('Orders grew')
  });
  await second.stop();
  rmSync(dataFolder, { recursive: true });
});
