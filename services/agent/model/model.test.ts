import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { parsePythonVisualSummary } from '@halcyr/shared/python-visual-summary';
import type { Conversation, Id } from '../../documents.ts';
import { createServices, type Services } from '../../index.ts';
import { freePort } from '../../database/server.ts';
import { openDesktop } from '../scriptedDesktop.ts';
import { readAccess, type ProviderId } from './access.ts';
import { createSilence } from './relay.ts';
import { startProvider, type Asked, type Reply } from './scriptedProvider.ts';

const PATIENCE = 20_000;
const KEY = 'sk-scripted-0123456789';

let provider: Awaited<ReturnType<typeof startProvider>>;
let services: Services;
let asker: Id;
let connectionId: Id;
/** What the model does, step by step, and where it is asked for notes. */
let replies: (Reply | ((asked: Asked) => Reply))[] = [];
let notes: Reply = { status: 500 };

beforeAll(async () => {
  provider = await startProvider((asked) => {
    if (asked.isLookBack) return notes;
    const next = replies.shift() ?? { text: 'Nothing was left to say.' };
    return typeof next === 'function' ? next(asked) : next;
  });
  services = createServices({
    ports: { web: 0, agent: 0, extracts: 0, data: 0 },
    providers: [provider.access()]
  });
  services.switches.agent.fullSpeed = true;
  await services.start();
  asker = services.store.list('users')[0]._id;
  connectionId = services.store.list('connectionLists')[0].connectionIds[0];
});
const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
beforeEach(() => {
  replies = [];
  notes = { status: 500 };
  provider.requests.length = 0;
});
afterEach(() => {
  // Neither a key nor a row leaves by way of the log.
  for (const complaint of complaints.mock.calls.splice(0))
    expect(complaint.join()).toMatch(/^A model did not answer: \w+\.$/);
  expect(JSON.stringify(services.store.list('conversationMessages'))).not.toContain(KEY);
});
afterAll(async () => {
  await services.stop();
  await provider.stop();
});

function newConversation({ store } = services, userId = asker): Conversation {
  const { _id: connectionListId, organizationId } = store.list('connectionLists')[0];
  return store.insert('conversations', { userId, organizationId, connectionListId });
}

const answerIn = ({ _id }: Conversation, { store } = services) =>
  store.list('conversationMessages', (row) => row.conversationId === _id && row.role === 'assistant').at(-1)!;

/** The requests for an answer; notes may be asked for at any time after it. */
const asked = () => provider.requests.filter((request) => !request.isLookBack);

const read = (sql: string) => ({ name: 'read', input: { connectionId, sql, limit: 10 } });
const YEARS = `select extract(year from ordered_at)::int as year, sum(total) as revenue from orders group by 1 order by 1`;

const QUESTION = {
  question: 'Which years?',
  header: 'Years',
  multiSelect: false,
  options: [
    { label: 'All', description: '' },
    { label: 'The last', description: '' }
  ]
};

it('thinks, reads, draws, asks and goes on, and is remembered', async () => {
  const chart = { title: 'Revenue', result: 1, x: 'year', y: ['revenue'], type: 'bar' };
  const growth = { title: 'Growth', result: 1, column: 'revenue', format: 'number' };
  replies = [
    {
      reasoning: 'The tables first.',
      text: 'One moment.',
      calls: [{ name: 'get_database_info', input: { connectionId } }, read(YEARS)]
    },
    { calls: [{ name: 'ask_user', input: { questions: [QUESTION] } }] },
    { calls: [{ name: 'show_figures', input: { charts: [chart], keyFigures: [growth] } }] },
    { text: 'It grew each year.' }
  ];
  notes = {
    text: `Here you are: ${JSON.stringify({
      name: 'Revenue by year',
      recap: '- It grew.',
      followUps: [{ kind: 'narrow', question: 'And by month?' }]
    })}`
  };
  const desktop = await openDesktop(services, asker);
  const conversation = newConversation();
  const { _id: conversationId } = conversation;
  desktop.send({ type: 'send_message', conversationId, content: 'How did revenue develop?', nonce: 'n' });
  const { toolCallId } = await desktop.receive('assistant_awaiting_input');
  const answers = [{ selected: ['All'] }];
  desktop.send({ type: 'submit_tool_answer', conversationId, toolCallId, submissionNonce: 's', answers });
  await desktop.receive('assistant_complete');

  const answer = answerIn(conversation);
  expect(answer.blocks!.map(({ type, toolName }) => toolName ?? type)).toEqual([
    'thinking',
    'text',
    ...['get_database_info', 'read', 'ask_user', 'run_code'].flatMap((name) => [name, name]),
    'text'
  ]);
  expect(answer).toMatchObject({ status: 'complete', content: 'One moment.\n\nIt grew each year.' });
  expect(answer.metadata).toMatchObject({ upCount: 4, inputTokens: 4000, outputTokens: 200 });
  expect(answer.metadata).not.toHaveProperty('pricing');
  const { visuals, errors } = parsePythonVisualSummary(JSON.parse(answer.blocks!.at(-2)!.text).visuals);
  expect(errors).toEqual([]);
  expect(visuals).toMatchObject([
    { kind: 'kpi' },
    { kind: 'chart', data: [{ year: 2023 }, { year: 2024 }, { year: 2025 }] }
  ]);

  // The model got its own words back, the rows, and the user's answer.
  const { body, text } = asked().at(-2)!;
  expect(body.messages.map(({ role }: { role: string }) => role)).toEqual(
    'system user assistant tool tool assistant tool'.split(' ')
  );
  expect(text).toContain('The tables first.');
  expect(text).toContain('[2024,');
  expect(body.messages.at(-1).content).toBe('{"answers":[{"header":"Years","selected":["All"]}]}');
  await vi.waitFor(
    () => {
      expect(services.store.get('conversations', conversationId)).toMatchObject({
        name: 'Revenue by year',
        intentRecap: '- It grew.',
        recapLastMessageId: answer._id
      });
      expect(answerIn(conversation).metadata).toMatchObject({
        followUps: [{ question: 'And by month?' }],
        upCount: 5,
        inputTokens: 4100
      });
    },
    { timeout: PATIENCE }
  );

  await desktop.ask(conversationId, 'And the orders?');
  const again = asked().at(-1)!;
  expect(again.text).toContain('It grew each year.');
  expect(again.text).toContain('[2024,');
  desktop.socket.close();
});

it('tells the model what went wrong with a call, and lets it go on', async () => {
  replies = [
    {
      calls: [
        { name: 'read', input: { sql: 'select 1' } },
        { name: 'delete_everything', input: {} },
        read('select nothing from nowhere'),
        {
          name: 'show_figures',
          input: { charts: [{ title: 'A', result: 3, x: 'a', y: ['b'], type: 'bar' }] }
        }
      ]
    },
    { text: 'That did not work.' }
  ];
  const desktop = await openDesktop(services, asker);
  const conversation = newConversation();
  await desktop.ask(conversation._id, 'Try something');
  expect(answerIn(conversation)).toMatchObject({ status: 'complete', content: 'That did not work.' });
  const told = asked()[1]
    .body.messages.filter(({ role }: { role: string }) => role === 'tool')
    .map(({ content }: { content: string }) => content);
  expect(told).toHaveLength(4);
  expect(told.join('\n')).toMatch(
    /connectionId[\s\S]+delete_everything[\s\S]+"nowhere" does not exist[\s\S]+no read result 3/
  );
  desktop.socket.close();
});

it.each<[string, Reply, RegExp]>([
  [
    'a refused key',
    { status: 401, error: { message: `Incorrect API key: ${KEY}` } },
    /refuses the key in `OPENAI_API_KEY`/
  ],
  [
    'an empty account',
    { status: 429, error: { code: 'insufficient_quota', message: 'x' } },
    /credit or quota is used up/
  ],
  [
    'a minute with too many questions',
    {
      status: 429,
      error: {
        message: 'You exceeded your current quota, please check your plan and billing details.',
        details: [{ quotaId: 'GenerateRequestsPerMinutePerProjectPerModel-FreeTier' }]
      }
    },
    /Ask again in a minute/
  ],
  ['a crowd', { status: 503, error: { message: 'The engine is overloaded' } }, /overloaded at the moment/],
  [
    'a model without tools',
    { status: 400, error: { message: 'tea does not support tools' } },
    /can't call tools/
  ],
  [
    'another refusal',
    { status: 400, error: { message: `No *${KEY}*` } },
    /could not answer:\n\n> No \\\*…\\\*/
  ],
  ['a figure that is cut', { text: 'It was 1,0', isCut: true }, /^It was 1,0[\s\S]+ends here unfinished/],
  ['a socket that closes', { text: 'It began and', breaksOff: 'socket' }, /^It began[\s\S]+broke off here/],
  [
    'a stream that merely ends',
    { text: 'It began and', breaksOff: 'silently' },
    /^It began[\s\S]+broke off here/
  ]
])('says in plain words what happened: %s', async (_, reply, words) => {
  replies = [reply, reply, reply];
  const desktop = await openDesktop(services, asker);
  const conversation = newConversation();
  await desktop.ask(conversation._id, 'How are we doing?');
  expect(answerIn(conversation)).toMatchObject({ status: 'complete' });
  expect(answerIn(conversation).content).toMatch(words);
  // What was cut is paid for all the same.
  if (reply.isCut) expect(answerIn(conversation).metadata).toMatchObject({ inputTokens: 1000 });
  desktop.socket.close();
});

it('says so when nothing was said of what was looked up', async () => {
  replies = [{ text: 'Let me see.', calls: [read('select 1')] }, {}];
  const desktop = await openDesktop(services, asker);
  const conversation = newConversation();
  await desktop.ask(conversation._id, 'How are we doing?');
  expect(answerIn(conversation).content).toMatch(/^Let me see\.\n\n.+ stopped answering/);
  desktop.socket.close();
});

it('gives up a model server that takes the question and never says a word', async () => {
  vi.useFakeTimers();
  const silence = createSilence(1000);
  void silence.watch({ [Symbol.asyncIterator]: () => ({ next: () => new Promise<never>(() => {}) }) }).next();
  await vi.advanceTimersByTimeAsync(1000);
  expect(silence.signal.aborted).toBe(true);
  vi.useRealTimers();
});

it('shows the card for a model that is out of reach', async () => {
  replies = [{ status: 404, error: { code: 'model_not_found', message: 'x' } }];
  const desktop = await openDesktop(services, asker);
  const conversation = newConversation();
  expect(await desktop.ask(conversation._id, 'Hello')).toMatchObject({ code: 'PROVIDER_MODEL_UNAVAILABLE' });
  desktop.socket.close();
});

it('answers 20 conversations at once, each with its own rows', async () => {
  const script = (asked: Asked): Reply => {
    const [, number] = /number (\d+)/.exec(asked.text)!;
    const isRead = asked.body.messages.at(-1).role === 'tool';
    return isRead
      ? { text: `${number} is ${/\[(\d+)\]/.exec(asked.text)![1]}` }
      : { calls: [read(`select ${number} as n`)] };
  };
  replies = Array(40).fill(script);
  const desktop = await openDesktop(services, asker);
  const conversations = Array.from({ length: 20 }, () => newConversation());
  conversations.forEach(({ _id: conversationId }, index) =>
    desktop.send({
      type: 'send_message',
      conversationId,
      content: `number ${100 + index}`,
      nonce: `n${index}`
    })
  );
  await vi.waitFor(
    () =>
      expect(conversations.map((conversation) => answerIn(conversation)?.content)).toEqual(
        conversations.map((_, index) => `${100 + index} is ${100 + index}`)
      ),
    { timeout: PATIENCE }
  );
  desktop.socket.close();
});

it('asks nobody where nobody sits, and follows the model that was chosen', async () => {
  const desktop = await openDesktop(services, asker);
  const { models } = await (async () => {
    desktop.send({ type: 'list_models', requestId: 'r' });
    return desktop.receive('models_list');
  })();
  expect((models as { id: string }[]).map(({ id }) => id)).toEqual([
    'openai-gpt-5.5',
    'openai-tea-leaves-7b'
  ]);
  const conversation = newConversation();
  services.store.patch('conversations', conversation._id, { model: 'openai-tea-leaves-7b' });
  const content = 'Hello';
  desktop.send({
    type: 'send_message',
    conversationId: conversation._id,
    content,
    nonce: 'n',
    canPromptUser: false
  });
  await desktop.receive('assistant_complete');
  const { body, headers } = asked()[0];
  expect(body.model).toBe('tea-leaves-7b');
  expect(headers.authorization).toBe(`Bearer ${KEY}`);
  expect(body.tools.map((tool: any) => tool.function.name)).not.toContain('ask_user');
  expect(answerIn(conversation).model).toBe('openai-tea-leaves-7b');
  desktop.socket.close();
});

it('takes questions while the model server is down, and answers once it runs', async () => {
  const port = await freePort();
  const own = createServices({
    ports: { web: 0, agent: 0, extracts: 0, data: 0 },
    providers: readAccess({ OPENAI_BASE_URL: `localhost:${port}` }),
    sampleDatabase: false
  });
  own.switches.agent.fullSpeed = true;
  await own.start();
  const [{ _id: userId }] = own.store.list('users');
  const desktop = await openDesktop(own, userId);
  const conversation = newConversation(own, userId);
  await desktop.ask(conversation._id, 'هل أنت هنا؟');
  expect(answerIn(conversation, own).content).toContain(`يتعذر الوصول إلى localhost:${port}`);

  const server = await startProvider(() => ({ text: 'Here.' }), port);
  server.state.refusal = 'Missing scopes: api.model.read';
  await desktop.ask(conversation._id, 'Who are you?');
  expect(answerIn(conversation, own).content).toContain('could not answer:\n\n> Missing scopes: api');
  delete server.state.refusal;
  server.state.models = [];
  await desktop.ask(conversation._id, 'Which model are you?');
  expect(answerIn(conversation, own).content).toContain('has no model');
  server.state.models = ['tea-leaves-7b'];
  // Nothing but the address was given: no key, and no path.
  await desktop.ask(conversation._id, 'And now?');
  expect(answerIn(conversation, own)).toMatchObject({ model: 'openai-tea-leaves-7b', content: 'Here.' });
  expect(server.requests.at(-1)!.headers).not.toHaveProperty('authorization');
  desktop.socket.close();
  await own.stop();
  await server.stop();
});

/** Each provider's own address leads to the scripted one. */
function redirectProviders() {
  const { fetch } = globalThis;
  const hosts: string[] = [];
  vi.stubGlobal('fetch', (input: string | URL, init?: RequestInit) => {
    const url = new URL(input);
    if (url.hostname === '127.0.0.1') return fetch(input, init);
    hosts.push(url.hostname);
    return fetch(new URL(url.pathname + url.search, provider.url), init);
  });
  return hosts;
}

it.each<[ProviderId, string, string, object]>([
  ['anthropic', 'claude-sonnet-5-5', 'anthropic-sonnet-5.5', { output_config: { effort: 'low' } }],
  ['openai', 'gpt-5.5', 'openai-gpt-5.5', { store: false, reasoning: { effort: 'low' } }],
  [
    'google',
    'gemini-4-flash',
    'google-gemini-4-flash',
    { generationConfig: { thinkingConfig: { thinkingLevel: 'low' } } }
  ],
  ['openrouter', 'maker/kimi-k3', 'openrouter-kimi-k3', { usage: { include: true } }]
])('speaks the protocol of %s', async (id, name, modelId, options) => {
  const hosts = redirectProviders();
  provider.state.models = [name];
  const others = createServices({
    ports: { web: 0, agent: 0, extracts: 0, data: 0 },
    providers: [{ provider: id, key: KEY }],
    sampleDatabase: false
  });
  others.switches.agent.fullSpeed = true;
  const [{ _id: userId }] = others.store.list('users');
  const preferences = others.store.list('userPreferences', (row) => row.userId === userId)[0];
  const modelReasoningPreferences = { [modelId]: 'low' as const };
  if (preferences) others.store.patch('userPreferences', preferences._id, { modelReasoningPreferences });
  else others.store.insert('userPreferences', { userId, modelReasoningPreferences });
  await others.start();
  // Saved when another model answered.
  const conversation = newConversation(others, userId);
  const ask = {
    name: 'read',
    input: { connectionId: others.store.list('connections')[0]._id, sql: 'x', limit: 1 }
  };
  replies = [{ text: 'Let me see.', calls: [ask] }, { text: 'Done.' }];
  const desktop = await openDesktop(others, userId, { read: async () => ({ records: [{ a: 'row' }] }) });
  await desktop.ask(conversation._id, 'Hello');
  const answer = answerIn(conversation, others);
  expect(answer).toMatchObject({ model: modelId, content: 'Let me see.\n\nDone.' });
  expect(answer.metadata).toMatchObject({ inputTokens: 2000 });
  expect(asked()[1].text).toContain('row');
  expect(asked()[0].body).toMatchObject(options);
  if (id === 'openai')
    expect(asked()[0].body.tools).toContainEqual(expect.objectContaining({ strict: false }));
  const askUser = { name: 'ask_user', input: { questions: [QUESTION] } };
  replies = [{ reasoning: 'Which?', calls: [ask, askUser] }, { text: 'As you wish.' }];
  const { _id: conversationId } = conversation;
  desktop.send({ type: 'send_message', conversationId, content: 'Ask me', nonce: 'n' });
  const { toolCallId } = await desktop.receive('assistant_awaiting_input');
  // Meanwhile the team notes something about the data.
  const { connectionListId } = conversation;
  others.store.patch('connectionLists', connectionListId, { summaryFull: 'Totals are in euros.' });
  const answers = [{ selected: ['All'] }];
  const { length } = desktop.frames;
  desktop.send({ type: 'submit_tool_answer', conversationId, toolCallId, submissionNonce: 's', answers });
  await desktop.receive('assistant_complete', length);
  expect(answerIn(conversation, others).content).toBe('As you wish.');

  // What was said and looked up before is told again, however long the conversation.
  for (let count = 0; count < 21; count++) await desktop.ask(conversation._id, 'And now?');
  expect(answerIn(conversation, others).content).toBe('Nothing was left to say.');
  expect(new Set(hosts).size).toBe(1);
  expect(others.store.list('conversations').filter(({ model }) => model && model !== modelId)).toEqual([]);
  desktop.socket.close();
  await others.stop();
  vi.unstubAllGlobals();
});
