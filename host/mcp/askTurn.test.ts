import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createAskLedger, type HeldReservation } from './askLedger.ts';
import { runAsk, type AskDeps, type AskProgress } from './askTurn.ts';

const MINUTE = 60_000;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function open(changes: Partial<AskDeps> = {}) {
  const ledger = createAskLedger();
  const sent: Record<string, any>[] = [];
  const pongs: (() => void)[] = [];
  const socket = {
    readyState: 1,
    OPEN: 1,
    send: (text: string) => void sent.push(JSON.parse(text)),
    // The other side answers each ping.
    ping: () => pongs.forEach((pong) => pong()),
    on: (_event: string, pong: () => void) => pongs.push(pong),
    close: vi.fn(),
    onopen: null as any,
    onmessage: null as any,
    onclose: null as any,
    onerror: null as any
  };
  const releasePrime = vi.fn();
  const deps: AskDeps = {
    ledger,
    now: Date.now,
    after(delay, run) {
      const timer = setTimeout(run, delay);
      return () => clearTimeout(timer);
    },
    fetchFreshJwt: async () => 'token',
    wsBaseUrl: 'ws://agent',
    openSocket: vi.fn(() => socket as never),
    getWsTraceHeaders: () => ({}),
    resolveConvexMeta: async () => ({ clerkOrgId: 'org' }),
    requestConversationPrime: async () => ({ ok: true, release: releasePrime }),
    handleToolCallRequest: vi.fn(async () => {}),
    ...changes
  };
  const controller = new AbortController();
  const progress: AskProgress[] = [];
  const answer = runAsk(
    {
      conversationId: 'c',
      question: 'How many?',
      requestId: 'r',
      reservation: ledger.reserveAsk('r') as HeldReservation,
      signal: controller.signal,
      onProgress: (update) => void progress.push(update)
    },
    deps
  );
  answer.catch(() => {});
  const receive = (event: object) => socket.onmessage({ data: JSON.stringify(event) });
  return {
    ledger,
    deps,
    socket,
    sent,
    releasePrime,
    controller,
    progress,
    answer,
    receive,
    /** Brings the turn to where its question is with the agent, and answers its nonce. */
    async ask(): Promise<string> {
      await vi.advanceTimersByTimeAsync(0);
      await socket.onopen();
      receive({ type: 'auth:ok' });
      return sent.at(-1)!.nonce;
    }
  };
}

it('asks with nobody at hand, answers with the text alone, and frees everything once', async () => {
  const turn = open();
  const nonce = await turn.ask();
  expect(turn.deps.openSocket).toHaveBeenCalledWith('ws://agent?org=org');
  expect(turn.sent).toMatchObject([
    { type: 'auth', token: 'token' },
    { type: 'send_message', conversationId: 'c', content: 'How many?', canPromptUser: false }
  ]);
  turn.receive({ type: 'tool_call_request', toolCallId: 't' });
  turn.receive({ type: 'assistant_block_start', nonce, blockIndex: 0, blockType: 'thinking' });
  turn.receive({ type: 'assistant_block_delta', nonce, blockIndex: 0, delta: 'hm' });
  turn.receive({ type: 'assistant_block_start', requestNonce: nonce, blockIndex: 1, blockType: 'text' });
  for (const delta of ['4', '2'])
    turn.receive({ type: 'assistant_block_delta', nonce, blockIndex: 1, delta });
  turn.receive({ type: 'assistant_block_delta', nonce: 'another', blockIndex: 1, delta: '!' });
  turn.receive({ type: 'tool_call_start', nonce, toolName: 'read' });
  turn.receive({ type: 'assistant_complete', nonce, metadata: { inputTokens: 1 } });
  turn.socket.onclose();

  await expect(turn.answer).resolves.toEqual({
    text: '42',
    metadata: { inputTokens: 1 },
    warnings: [],
    timedOut: false
  });
  // The second piece came too soon after the first.
  expect(turn.progress).toEqual([
    { kind: 'text', textSoFar: '4' },
    { kind: 'tool', toolName: 'read', phase: 'start' }
  ]);
  expect(turn.deps.handleToolCallRequest).toHaveBeenCalledOnce();
  expect(turn.releasePrime).toHaveBeenCalledOnce();
  expect(turn.ledger.isInFlight('c')).toBe(false);
  expect(vi.getTimerCount()).toBe(0);
});

it.each(['cancelled_by_client_partial_response', 'ask_timeout_600s_partial_response'])(
  'answers with what there is when %s, and lets the turn go on',
  async (reason) => {
    const turn = open();
    const nonce = await turn.ask();
    turn.receive({ type: 'assistant_block_start', nonce, blockIndex: 0, blockType: 'text' });
    turn.receive({ type: 'assistant_block_delta', nonce, blockIndex: 0, delta: 'So far' });
    if (reason.startsWith('cancelled')) turn.controller.abort();
    else await vi.advanceTimersByTimeAsync(10 * MINUTE);
    await expect(turn.answer).resolves.toEqual({
      text: 'So far',
      metadata: null,
      warnings: [reason],
      timedOut: true
    });
    expect(turn.releasePrime).not.toHaveBeenCalled();
    expect(turn.ledger.isInFlight('c')).toBe(true);
    turn.receive({ type: 'assistant_complete', nonce });
    expect(turn.releasePrime).toHaveBeenCalledOnce();
    expect(turn.socket.close).toHaveBeenCalledOnce();
    expect(turn.ledger.reserveAsk('r').cached?.text).toBe('So far');
  }
);

it('gives up a turn that goes on for ten minutes more', async () => {
  const turn = open();
  await turn.ask();
  turn.controller.abort();
  await vi.advanceTimersByTimeAsync(10 * MINUTE);
  expect(turn.releasePrime).toHaveBeenCalledOnce();
});

it.each<[string, (turn: ReturnType<typeof open>, nonce: string) => void]>([
  ['wss_auth_failed: expired', ({ receive }) => receive({ type: 'auth:error', message: 'expired' })],
  ['wss_socket_lost mid-turn', ({ socket }) => socket.onclose()],
  [
    'BUSY: Too much',
    ({ receive }, nonce) => receive({ type: 'assistant_error', nonce, code: 'BUSY', error: 'Too much' })
  ],
  ['assistant_error', ({ receive }, nonce) => receive({ type: 'assistant_error', nonce })],
  ['ask_aborted: auth_transition', ({ ledger }) => ledger.resetAskState()]
])('fails with "%s" and frees everything', async (error, end) => {
  const turn = open();
  end(turn, await turn.ask());
  await expect(turn.answer).rejects.toThrow(error);
  expect(turn.releasePrime).toHaveBeenCalledOnce();
  expect(turn.ledger.isInFlight('c')).toBe(false);
  expect(vi.getTimerCount()).toBe(0);
});

it('goes no further after a change of account, whatever it was waiting for', async () => {
  let primed = (_outcome: object) => {};
  const turn = open({
    requestConversationPrime: () => new Promise((resolve) => (primed = resolve as never))
  });
  await vi.advanceTimersByTimeAsync(0);
  turn.ledger.resetAskState();
  primed({ ok: true, release: turn.releasePrime });
  await expect(turn.answer).rejects.toThrow('ask_aborted: auth_transition');
  expect(turn.releasePrime).toHaveBeenCalledOnce();
  expect(turn.deps.openSocket).not.toHaveBeenCalled();
  expect(turn.ledger.reserveAsk('r').cached).toBeNull();
});

it('frees everything when there is no way to the agent', async () => {
  const turn = open({
    openSocket() {
      throw new SyntaxError('Invalid URL');
    }
  });
  await expect(turn.answer).rejects.toThrow('Invalid URL');
  expect(turn.releasePrime).toHaveBeenCalledOnce();
  expect(turn.ledger.isInFlight('c')).toBe(false);
});

it('asks all the same when the connections could not be made ready, and says so', async () => {
  const turn = open({ requestConversationPrime: async () => ({ ok: false, error: 'no_window' }) });
  const nonce = await turn.ask();
  turn.receive({ type: 'assistant_awaiting_input', nonce });
  await expect(turn.answer).resolves.toMatchObject({
    timedOut: false,
    warnings: ['connections_not_primed: no_window', 'turn_paused_awaiting_user_no_human_available']
  });
});
