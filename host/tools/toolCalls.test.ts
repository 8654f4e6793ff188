import { AdapterError, type DbAdapter, type FailureFacts, type ReadResult } from '@halcyr/adapters/shared';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { CF_WS_INBOUND_LIMIT_BYTES } from '../base/errorReporting.ts';
import type { ConnectionMap } from './connectionCache.ts';
import { createToolCallHandler, type HandleToolCallRequest, type ToolCallRequest } from './toolCalls.ts';

const PASSWORD = 'p@ss:word';
const URI = `postgres://reader:${encodeURIComponent(PASSWORD)}@db.example:5432/sales`;
const SQL = `select * from people where name = 'Grace Hopper'`;

let time: number;
let primed: ConnectionMap | undefined;
let adapter: {
  [Name in Exclude<keyof DbAdapter, 'closeResting'>]: ReturnType<typeof vi.fn<DbAdapter[Name]>>;
};
let replies: string[];
let handle: HandleToolCallRequest;
const ensure = vi.fn<() => Promise<ConnectionMap | undefined>>();
const runExtract = vi.fn();
const audit = vi.fn();
const trace = vi.fn();
const reporting = { traceToolPhase: vi.fn(), traceToolPayloadSize: vi.fn() };
const socket = {
  send(text: string, done: (error?: Error) => void) {
    replies.push(text);
    done();
  }
};

const rows = (records: Record<string, unknown>[]): ReadResult => ({
  provider: 'postgres',
  operation: 'query',
  records,
  returned: records.length,
  hasMore: false,
  limit: 100
});
const call = (fields: Partial<ToolCallRequest> = {}): ToolCallRequest => ({
  toolCallId: 'call',
  toolName: 'read',
  conversationId: 'c',
  input: { connectionId: 'db', sql: SQL },
  ...fields
});
const phases = () => trace.mock.calls.map(([{ phase }]) => phase);

async function answerTo(request: ToolCallRequest): Promise<any> {
  await handle(socket, request);
  expect(replies).toHaveLength(1);
  return JSON.parse(replies.pop()!);
}

beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  for (const mock of [ensure, runExtract, audit, trace, ...Object.values(reporting)]) mock.mockReset();
  time = 1_000_000;
  replies = [];
  primed = new Map([
    ['db', { uri: URI, type: 'postgres', accessLevel: 'readWrite' }],
    ['old', { uri: 'x', type: 'oracle' }]
  ]);
  ensure.mockResolvedValue(undefined);
  adapter = { test: vi.fn(), getDatabaseInfo: vi.fn(), read: vi.fn(), extract: vi.fn() };
  handle = createToolCallHandler({
    cache: { getConnections: () => primed, ensure, cachedConversationIds: () => ['c'] },
    getAdapter(type) {
      if (type !== 'postgres') throw new Error(`unsupported_connection_type:${type}`);
      return adapter;
    },
    runExtract,
    reporting,
    sqlAudit: { append: audit },
    toolTrace: { append: trace },
    now: () => time
  });
});
afterEach(() => vi.restoreAllMocks());

it('answers a read with its rows, its time and its records', async () => {
  adapter.read.mockImplementation(async () => {
    time += 42;
    return rows([{ n: 1 }]);
  });
  const request = call({ traceId: 'trace' });
  await expect(answerTo(request)).resolves.toEqual({
    type: 'tool_call_response',
    toolCallId: 'call',
    result: { ...rows([{ n: 1 }]), durationMs: 42 }
  });
  expect(adapter.read).toHaveBeenCalledWith(URI, request.input, expect.anything());
  expect(audit).toHaveBeenCalledExactlyOnceWith({
    conversationId: 'c',
    connectionId: 'db',
    type: 'postgres',
    toolName: 'read',
    operation: null,
    accessLevel: 'readWrite',
    sqlLen: SQL.length,
    sqlHash: expect.stringMatching(/^[0-9a-f]{16}$/),
    elapsedMs: 42,
    returned: 1,
    hasMore: false,
    success: true,
    error: null
  });
  expect(phases()).toEqual([
    'request_received',
    'adapter_resolved',
    'adapter_start',
    'adapter_complete',
    'reply_sending'
  ]);
  expect(reporting.traceToolPhase).toHaveBeenCalledWith(
    expect.objectContaining({ phase: 'adapter_complete', traceId: 'trace', connectionId: 'db' })
  );
});

it('hands an extract its call, and adds the time', async () => {
  runExtract.mockResolvedValue({ extractId: 'e' });
  const { result } = await answerTo(call({ toolName: 'extract' }));
  expect(result).toEqual({ extractId: 'e', durationMs: 0 });
  expect(runExtract).toHaveBeenCalledWith(expect.objectContaining({ adapter, nonce: 'call' }));
});

it('runs on a connection that the window primes for the call', async () => {
  ensure.mockResolvedValue(primed);
  primed = undefined;
  adapter.getDatabaseInfo.mockResolvedValue({ provider: 'postgres', databases: [] });
  const { result } = await answerTo(call({ toolName: 'get_database_info' }));
  expect(result).toEqual({ provider: 'postgres', databases: [], durationMs: 0 });
  expect(ensure).toHaveBeenCalledOnce();
});

describe('refuses with a bare code', () => {
  it.each<[string, Partial<ToolCallRequest>]>([
    ['missing_connectionId', { input: undefined }],
    ['missing_connectionId', { input: { connectionId: '' } }],
    ['connection_not_primed', { input: { connectionId: 'unknown' } }],
    ['unsupported_connection_type:oracle', { toolName: 'drop', input: { connectionId: 'old' } }],
    ['unknown_tool:drop', { toolName: 'drop' }]
  ])('%s', async (error, fields) => {
    await expect(answerTo(call(fields))).resolves.toEqual({
      type: 'tool_call_response',
      toolCallId: 'call',
      error
    });
    expect(audit).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ success: false, error }));
    expect(phases()).toContain('preflight_failed');
    expect(ensure).toHaveBeenCalledTimes(error === 'connection_not_primed' ? 1 : 0);
  });
});

describe('says which limit ended a call', () => {
  it.each([
    ['Timeout expired', '(connect after 1.5s, limit 45.0s)'],
    ['connection <monitor> to 10.0.0.5:27017 timed out', '(connect after 1.5s, limit 45.0s)'],
    ['ConnectionError: Failed to connect: TIMEOUT', '(connect after 1.5s, limit 45.0s)'],
    ['canceling statement due to statement timeout', '(query after 1.5s, limit 45.0s)'],
    ['operation exceeded maxTimeMS', '(query after 1.5s, limit 45.0s)'],
    ['refused_multi_statement_sql', '(after 1.5s)'],
    ['refused_relation:timeouts', '(after 1.5s)', {}],
    ['no answer', '(connect after 1.5s, limit 8.0s)', { phase: 'connect', limitMs: 8000 } as const]
  ])('%s', async (message, suffix, facts?: FailureFacts) => {
    adapter.read.mockImplementation(async () => {
      time += 1500;
      throw facts ? new AdapterError(message, facts) : new Error(message);
    });
    const { error } = await answerTo(call());
    expect(error).toBe(`read_failed: ${message} ${suffix}`);
  });

  it('a failure that a server tells at great length holds up nobody', async () => {
    adapter.read.mockRejectedValue(new Error('connectionerror'.repeat(100_000)));
    const { error } = await answerTo(call());
    expect(error.length).toBeLessThan(5000);
  });
});

it('never lets a secret out, and keeps the statement out of every log and report', async () => {
  const message = `near "'Grace Hopper'": ${URI} (password ${PASSWORD}) for user "reader" in ${SQL}`;
  adapter.read.mockRejectedValue(new Error(message));
  const { error } = await answerTo(call());
  expect(error).toBe(
    `read_failed: near "'Grace Hopper'": [hidden] (password [hidden]) for user "reader" in ${SQL} (after 0ms)`
  );
  const kept = JSON.stringify([
    audit.mock.calls,
    trace.mock.calls,
    ...Object.values(reporting).map((mock) => mock.mock.calls),
    ...[console.log, console.warn, console.error].map((method) => vi.mocked(method).mock.calls)
  ]);
  expect(kept).toContain('for user');
  expect(kept).not.toMatch(/Grace|word@|p@ss|p%40ss/);
});

it('answers with a failure what no frame can carry', async () => {
  adapter.read.mockResolvedValueOnce(rows([{ text: 'é'.repeat(CF_WS_INBOUND_LIMIT_BYTES / 2) }]));
  await expect(answerTo(call())).resolves.toMatchObject({
    error: expect.stringMatching(/^read_failed: payload_too_large: 1048\d{3} bytes/)
  });
  adapter.read.mockResolvedValueOnce(rows([{ n: 1n }]));
  await expect(answerTo(call())).resolves.toMatchObject({ error: expect.stringContaining('BigInt') });
  adapter.read.mockRejectedValueOnce(new Error('x'.repeat(2 * CF_WS_INBOUND_LIMIT_BYTES)));
  const { error } = await answerTo(call());
  expect(error.length).toBeLessThan(5000);
});

it('notes a reply that could not be sent, and does not repeat it', async () => {
  adapter.read.mockResolvedValue(rows([]));
  const send = vi.fn((_, done) => done(new Error('WebSocket is not open')));
  await handle({ send }, call());
  await handle(
    {
      send() {
        throw new Error('closed');
      }
    },
    call()
  );
  expect(send).toHaveBeenCalledOnce();
  expect(
    trace.mock.calls.map(([record]) => record).filter(({ phase }) => phase === 'reply_send_failed')
  ).toMatchObject([{ error: 'WebSocket is not open' }, { error: 'closed' }]);
});

it('answers a thousand calls at once, each one time and within the frame', async () => {
  const tooLarge = rows([{ text: 'x'.repeat(CF_WS_INBOUND_LIMIT_BYTES) }]);
  const outcomes = [
    () => rows([{ n: 1 }]),
    () => rows([{ n: 1n }]),
    () => {
      throw new Error('canceling statement');
    },
    () => {
      throw undefined;
    }
  ];
  adapter.read.mockImplementation(async (_, { n }) => {
    for (let turn = (Number(n) * 7919) % 97; turn > 0; turn--) await null;
    return Number(n) % 50 === 1 ? tooLarge : outcomes[Number(n) % outcomes.length]();
  });
  const requests = Array.from({ length: 1000 }, (_, n) =>
    call({
      toolCallId: `call ${n}`,
      toolName: n % 11 === 0 ? 'other' : 'read',
      input: n % 13 === 0 ? undefined : { connectionId: n % 17 === 0 ? 'unknown' : 'db', n }
    })
  );
  await Promise.all(requests.map((request) => handle(socket, request)));
  const answered = replies.map((text) => JSON.parse(text));
  expect(answered.map(({ toolCallId }) => toolCallId)).not.toEqual(
    requests.map(({ toolCallId }) => toolCallId)
  );
  expect(new Set(answered.map(({ toolCallId }) => toolCallId)).size).toBe(1000);
  expect(answered).toHaveLength(1000);
  expect(answered.every((reply) => 'result' in reply !== 'error' in reply)).toBe(true);
  expect(Math.max(...replies.map((text) => Buffer.byteLength(text)))).toBeLessThanOrEqual(
    CF_WS_INBOUND_LIMIT_BYTES
  );
});
