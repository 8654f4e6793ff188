import { once } from 'node:events';
import { createServer, type AddressInfo } from 'node:net';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { AccountScope } from '../account/index.ts';
import { createAgent, type Agent } from './index.ts';
import { openAgentSocket, type Frame, type LinkSocket } from './socketLink.ts';

class FakeSocket {
  readonly OPEN = 1;
  readyState = 0;
  bufferedAmount = 0;
  sent: Frame[] = [];
  onopen!: () => void;
  onmessage!: (event: { data: string }) => void;
  onclose!: () => void;
  onerror!: (event: { message: string }) => void;
  /** The other side is there, and answers a ping. */
  isAlive = true;
  private onPong = () => {};

  constructor(readonly url: string) {}
  send(text: string): void {
    this.sent.push(JSON.parse(text));
  }
  on(_event: 'pong', listener: () => void): void {
    this.onPong = listener;
  }
  ping(): void {
    if (this.isAlive) this.onPong();
  }
  close(): void {
    this.readyState = 3;
  }
  open(): void {
    this.readyState = 1;
    this.onopen();
  }
  receive(frame: object): void {
    this.onmessage({ data: JSON.stringify(frame) });
  }
  drop(): void {
    this.readyState = 3;
    this.onclose();
  }
}

let sockets: FakeSocket[];
let pushed: unknown[][];
let scope: AccountScope | null;
let isQuitting: boolean;
let isAddressReadable: boolean;
let agent: Agent;
const tokens = { fetchFreshJwt: vi.fn(), forget: vi.fn(), clear: vi.fn(), seed: vi.fn() };
const handleToolCall = vi.fn(async () => {});

const socket = () => sockets.at(-1)!;
const types = ({ sent }: FakeSocket) => sent.map((frame) => frame.type);

function signIn(sessionId = 'session'): void {
  const own: AccountScope = { sessionId, isCurrent: () => scope === own, left: new AbortController().signal };
  scope = own;
}

async function connect(): Promise<FakeSocket> {
  agent.connectWS();
  await vi.advanceTimersByTimeAsync(0);
  socket().open();
  return socket();
}

async function authenticate(frame = {}): Promise<FakeSocket> {
  const opened = await connect();
  opened.receive({ type: 'auth:ok', userId: 'user', ...frame });
  return opened;
}

beforeEach(() => {
  vi.useFakeTimers();
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  sockets = [];
  pushed = [];
  isQuitting = false;
  isAddressReadable = true;
  signIn();
  let count = 0;
  tokens.fetchFreshJwt.mockReset().mockImplementation(async () => `token ${++count}`);
  tokens.clear.mockReset();
  handleToolCall.mockReset().mockResolvedValue();
  agent = createAgent({
    baseUrl: 'ws://agent/ws',
    version: '2.0.0',
    account: {
      get scope() {
        return scope;
      },
      tokens
    },
    send: (...event) => void pushed.push(event),
    isQuitting: () => isQuitting,
    traceHeaders: () => ({ sentryTrace: 'trace' }),
    handleToolCall,
    openSocket(url) {
      if (!isAddressReadable) throw new SyntaxError('Invalid URL');
      sockets.push(new FakeSocket(url));
      return socket() as unknown as LinkSocket;
    }
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('hears on after a message that the window could not be given', async () => {
  const opened = await authenticate();
  vi.spyOn(pushed, 'push').mockImplementationOnce(() => {
    throw new RangeError('too deep');
  });
  for (const content of ['odd', 'fine'])
    opened.receive({ type: 'assistant_complete', conversationId: 'c', content });
  expect(pushed.at(-1)).toMatchObject([expect.any(String), { content: 'fine' }]);
});

it('sends questions once it is authenticated, and subscribes the shown conversation again each time', async () => {
  const question = { conversationId: 'c', content: 'How many?', nonce: 'n' };
  const { handlers } = agent;
  handlers['ai:subscribe-conversation']('other');
  handlers['ai:subscribe-conversation']('c');
  const first = await connect();
  expect(handlers['ai:chat'](question)).toEqual({ ok: false, error: 'WebSocket not ready' });
  expect(handlers['ai:answer']({} as never)).toEqual({ ok: false, reason: 'not_ready' });
  expect(first.sent).toEqual([{ type: 'auth', token: 'token 1', sentryTrace: 'trace' }]);

  first.receive({ type: 'auth:ok', userId: 'user' });
  expect(handlers['ai:chat'](question)).toEqual({ ok: true });
  expect(first.sent.slice(1)).toMatchObject([
    { type: 'list_models' },
    { type: 'subscribe_conversation', conversationId: 'c' },
    { type: 'send_message', ...question }
  ]);
  first.send = () => {
    throw new Error('full');
  };
  expect(handlers['ai:answer']({} as never)).toEqual({ ok: false, reason: 'send_failed' });

  first.drop();
  await vi.advanceTimersByTimeAsync(1000);
  socket().open();
  socket().receive({ type: 'auth:ok', userId: 'user' });
  expect(types(socket())).toEqual(['auth', 'list_models', 'subscribe_conversation']);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(types(socket())).toContain('ping');
  expect(pushed.filter(([channel]) => channel === 'ws:status').map(([, status]) => status)).toEqual([
    'connecting',
    'connected',
    'disconnected',
    'connecting',
    'connected'
  ]);
});

it('comes back after 1 s, doubling to 30 s until it is authenticated again', async () => {
  await authenticate();
  for (const seconds of [1, 2, 4, 8, 16, 30, 30]) {
    socket().drop();
    const before = sockets.length;
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
    expect(sockets).toHaveLength(before);
    await vi.advanceTimersByTimeAsync(1);
    expect(sockets).toHaveLength(before + 1);
  }
  socket().open();
  socket().receive({ type: 'auth:ok' });
  socket().drop();
  await vi.advanceTimersByTimeAsync(1000);
  expect(sockets).toHaveLength(9);
});

it('tries again where no token is to be had, and is no longer connected', async () => {
  await authenticate();
  tokens.fetchFreshJwt.mockRejectedValueOnce(new Error('refresh_failed_503'));
  agent.connectWS();
  await vi.advanceTimersByTimeAsync(999);
  expect(agent.handlers['ws:get-status']()).toBe('disconnected');
  expect(sockets).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(sockets).toHaveLength(2);
});

it('does not stay connecting to an address that cannot be read', async () => {
  isAddressReadable = false;
  agent.connectWS();
  await vi.advanceTimersByTimeAsync(0);
  expect(agent.handlers['ws:get-status']()).toBe('disconnected');
});

it('gives up an agent that accepts the call and says nothing', async () => {
  vi.useRealTimers();
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const opening = openAgentSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`, 50);
  await expect(new Promise((_, reject) => (opening.onerror = reject))).rejects.toMatchObject({
    message: expect.stringContaining('timed out')
  });
  server.close();
});

it('leaves a link whose other side is gone without a word', async () => {
  const first = await authenticate();
  await vi.advanceTimersByTimeAsync(600_000);
  expect(first.readyState).toBe(1);
  first.isAlive = false;
  // What is still being sent on a slow line shows that it is there.
  for (first.bufferedAmount = 5; first.bufferedAmount > 0; first.bufferedAmount--)
    await vi.advanceTimersByTimeAsync(30_000);
  expect(first.readyState).toBe(1);
  await vi.advanceTimersByTimeAsync(61_000);
  expect(first.readyState).toBe(3);
  expect(sockets).toHaveLength(2);
});

it('opens a new link soon after the machine has slept', async () => {
  const first = await authenticate();
  vi.setSystemTime(Date.now() + 3_600_000);
  await vi.advanceTimersByTimeAsync(5000);
  expect(first.readyState).toBe(3);
  expect(agent.handlers['ws:get-status']()).toBe('disconnected');
  await vi.advanceTimersByTimeAsync(1000);
  expect(sockets).toHaveLength(2);
});

it('offers a refused socket three fresh tokens, and a later one none until it is accepted', async () => {
  const first = await connect();
  for (let refusal = 1; refusal <= 4; refusal++) {
    first.receive({ type: 'auth:error', message: 'expired' });
    await vi.advanceTimersByTimeAsync(0);
  }
  expect(first.sent.map((frame) => frame.token)).toEqual(['token 1', 'token 2', 'token 3', 'token 4']);
  await vi.advanceTimersByTimeAsync(1000);
  expect(first.readyState).toBe(3);
  socket().open();
  socket().receive({ type: 'auth:error', message: 'expired' });
  await vi.advanceTimersByTimeAsync(2000);
  expect(sockets.map((opened) => opened.sent.length)).toEqual([4, 1, 0]);
});

describe('leaves no socket when it is overtaken while it waits for a token', () => {
  it.each([
    ['sign-out', () => (scope = null)],
    ['a disconnect', () => agent.disconnectWS()],
    ['quitting', () => (isQuitting = true)]
  ])('by %s', async (_, happen) => {
    agent.connectWS();
    happen();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(sockets).toEqual([]);

    isQuitting = false;
    signIn();
    const refused = await connect();
    refused.receive({ type: 'auth:error', message: 'expired' });
    agent.disconnectWS();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(refused).toMatchObject({ readyState: 3, sent: [{ type: 'auth' }] });
    expect(sockets).toHaveLength(1);
  });

  it('by another account, which gets the only one', async () => {
    agent.connectWS();
    signIn('other');
    agent.connectWS();
    await vi.advanceTimersByTimeAsync(0);
    expect(sockets).toHaveLength(1);
    socket().open();
    expect(socket().sent).toMatchObject([{ token: 'token 2' }]);
  });
});

it('closes the socket of a session that was revoked', async () => {
  const opened = await authenticate();
  scope = null;
  opened.receive({ type: 'tool_call_request', toolCallId: 't' });
  expect(opened.readyState).toBe(3);
  expect(handleToolCall).not.toHaveBeenCalled();
  expect(agent.handlers['ws:get-status']()).toBe('disconnected');
});

it('relays the stream unchanged and keeps the rest to itself', async () => {
  const opened = await authenticate();
  const relayed = {
    message_sent: 'ai:message-sent',
    assistant_start: 'ai:start',
    assistant_resumed: 'ai:resumed',
    assistant_block_start: 'ai:block-start',
    assistant_block_delta: 'ai:block-delta',
    tool_call_start: 'ai:tool-start',
    tool_call_complete: 'ai:tool-complete',
    tool_answer_accepted: 'ai:answer-accepted',
    tool_answer_rejected: 'ai:answer-rejected',
    assistant_awaiting_input: 'ai:awaiting-input',
    assistant_complete: 'ai:done',
    assistant_error: 'ai:error'
  };
  pushed = [];
  for (const type of [...Object.keys(relayed), 'tool_call_executing', 'pong', 'toString'])
    opened.receive({ type, nonce: 'n', more: [1] });
  opened.onmessage({ data: 'no JSON' });
  opened.onmessage({ data: 'null' });
  expect(pushed).toEqual(
    Object.entries(relayed).map(([type, channel]) => [channel, { type, nonce: 'n', more: [1] }])
  );

  const request = { type: 'tool_call_request', toolCallId: 't' };
  opened.receive(request);
  expect(handleToolCall).toHaveBeenCalledExactlyOnceWith(opened, request);
  await connect();
  opened.receive(request);
  expect(handleToolCall).toHaveBeenCalledOnce();
});

it.each([
  [undefined, false],
  ['2.0.0', false],
  ['1.9.0', true],
  ['2.1.0', true]
])('compares its version with the expected %s', async (expectedClientVersion, isMismatch) => {
  await authenticate({ expectedClientVersion });
  const mismatch = ['version:mismatch', { currentVersion: '2.0.0', expectedVersion: expectedClientVersion }];
  expect(pushed.filter(([channel]) => channel === 'version:mismatch')).toEqual(isMismatch ? [mismatch] : []);
});

it('opens a new socket with new tokens for another organization', async () => {
  const setOrg = agent.handlers['ws:set-org'];
  const first = await authenticate();
  expect(setOrg('org_1')).toEqual({ ok: true });
  expect(first.readyState).toBe(3);
  expect(tokens.clear).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(0);
  expect(socket().url).toBe('ws://agent/ws?org=org_1');
  setOrg('org_1');
  expect(sockets).toHaveLength(2);

  agent.disconnectWS();
  scope = null;
  setOrg('default');
  await vi.advanceTimersByTimeAsync(0);
  expect(sockets).toHaveLength(2);
});
