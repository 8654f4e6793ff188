import { randomUUID } from 'node:crypto';
import type { AgentOrigin } from '@halcyr/shared/messages';
import { keepAlive } from '../agent/keepAlive.ts';
import type { LinkSocket } from '../agent/socketLink.ts';
import type { Clock } from '../base/clock.ts';
import { createLog, errorMessage, errorName } from '../base/logs.ts';
import type { PrimeOutcome } from '../tools/connectionCache.ts';
import type { HandleToolCallRequest } from '../tools/toolCalls.ts';
import type { AskLedger, AskResult, HeldReservation } from './askLedger.ts';

const ASK_TIMEOUT_MS = 600_000;
const DRAIN_TIMEOUT_MS = 600_000;
const PROGRESS_THROTTLE_MS = 750;

// Its lines begin with "[mcp][ask]".
const log = createLog('mcp][ask');
const tell = (event: string, details: object) => log.info(event, JSON.stringify(details));

export type AskProgress =
  { kind: 'text'; textSoFar: string } | { kind: 'tool'; toolName: string; phase: 'start' | 'complete' };

export interface AskDeps extends Clock {
  ledger: AskLedger;
  fetchFreshJwt(template: string): Promise<string>;
  wsBaseUrl: string;
  openSocket(url: string): LinkSocket;
  /** Further fields of the "auth" message. */
  getWsTraceHeaders(): object;
  resolveConvexMeta(conversationId: string): Promise<{ clerkOrgId: string }>;
  requestConversationPrime(conversationId: string, clerkOrgId: string): Promise<PrimeOutcome>;
  handleToolCallRequest: HandleToolCallRequest;
}

export interface Ask {
  conversationId: string;
  question: string;
  requestId?: string;
  agentOrigin?: AgentOrigin;
  reservation: HeldReservation;
  /** Raised when the caller no longer wants the answer. */
  signal?: AbortSignal;
  onProgress?(progress: AskProgress): void;
}

interface Prepared {
  socket: LinkSocket;
  warnings: string[];
}

/**
 * Puts a question to the agent over a socket of its own. Whoever asked waits ten minutes at most, or until they
 * cancel; the turn then goes on by itself, so that the conversation still gets its whole answer.
 */
export async function runAsk(ask: Ask, deps: AskDeps): Promise<AskResult> {
  const { ledger } = deps;
  const { conversationId, requestId, reservation } = ask;
  const { generation } = reservation;
  ledger.startTurn(reservation, conversationId, requestId);
  const startedAt = deps.now();
  let releasePrime = () => {};
  const release = () => {
    releasePrime();
    ledger.release(generation, conversationId);
  };

  const checkAccount = () => {
    if (!ledger.isCurrent(generation)) throw new Error('ask_aborted: auth_transition');
  };
  let prepared: Prepared;
  try {
    const { clerkOrgId } = await deps.resolveConvexMeta(conversationId);
    checkAccount();
    const primed = await deps.requestConversationPrime(conversationId, clerkOrgId);
    releasePrime = primed.release ?? releasePrime;
    checkAccount();
    const warnings = primed.ok ? [] : [`connections_not_primed: ${primed.error}`];
    const socket = deps.openSocket(`${deps.wsBaseUrl}?org=${encodeURIComponent(clerkOrgId)}`);
    prepared = { socket, warnings };
  } catch (error) {
    const outcome = { status: 'error', conversationId, error: errorMessage(error) } as const;
    ledger.recordOutcome(generation, requestId, outcome, { onlyWhileRunning: true });
    release();
    throw error;
  }
  return new Promise((resolve, reject) => {
    openTurn(ask, deps, prepared, { startedAt, resolve, reject, release });
  });
}

interface Caller {
  startedAt: number;
  resolve(result: AskResult): void;
  reject(error: Error): void;
  /** The turn has ended for good. */
  release(): void;
}

function openTurn(
  { conversationId, question, requestId, agentOrigin, reservation, signal, onProgress }: Ask,
  { ledger, now, after, ...deps }: AskDeps,
  { socket, warnings }: Prepared,
  caller: Caller
): void {
  const { generation } = reservation;
  const blockTypes = new Map<unknown, unknown>();
  const eventCounts: Record<string, number> = {};
  let text = '';
  let nonce: string | null = null;
  let lastTextProgressAt = 0;
  let callerSettled = false;
  let terminated = false;
  let drainStartedAt: number | null = null;
  let stopPings = () => {};
  let cancelDrainLimit = () => {};

  const handle = { abort };
  ledger.activeAsks.add(handle);
  const cancelLimit = after(ASK_TIMEOUT_MS, () => enterDrain('ask_timeout_600s_partial_response'));
  const cancelledByClient = () => enterDrain('cancelled_by_client_partial_response');
  if (signal?.aborted) cancelledByClient();
  else signal?.addEventListener('abort', cancelledByClient, { once: true });

  function settleDone(metadata: AskResult['metadata'], timedOut = false): void {
    if (callerSettled) return;
    callerSettled = true;
    const result = { text, metadata, warnings: [...warnings], timedOut };
    ledger.recordOutcome(generation, requestId, { status: 'done', conversationId, result });
    caller.resolve(result);
  }

  function settleError(error: string): void {
    if (callerSettled) return;
    callerSettled = true;
    ledger.recordOutcome(generation, requestId, { status: 'error', conversationId, error });
    caller.reject(new Error(error));
  }

  function enterDrain(reason: string): void {
    if (callerSettled || terminated) return;
    drainStartedAt = now();
    warnings.push(reason);
    cancelLimit();
    signal?.removeEventListener('abort', cancelledByClient);
    const durationMs = drainStartedAt - caller.startedAt;
    tell('entering detached drain', { conversationId, requestId: requestId ?? null, reason, durationMs });
    settleDone(null, true);
    cancelDrainLimit = after(DRAIN_TIMEOUT_MS, () => finish('drain_timeout'));
  }

  function finish(reason: string): void {
    if (terminated) return;
    terminated = true;
    const common = {
      conversationId,
      requestId: requestId ?? null,
      reason,
      durationMs: now() - caller.startedAt
    };
    if (drainStartedAt !== null)
      tell('detached drain exited', { ...common, drainDurationMs: now() - drainStartedAt });
    else tell('turn finished', { ...common, questionLength: question.length, eventCounts });

    stopPings();
    cancelLimit();
    cancelDrainLimit();
    signal?.removeEventListener('abort', cancelledByClient);
    ledger.activeAsks.delete(handle);
    try {
      socket.close();
    } catch {
      // It was closed already.
    }
    caller.release();
  }

  function abort(reason: string): void {
    settleError(`ask_aborted: ${reason}`);
    finish(`aborted_${reason}`);
  }

  function loseSocket(): void {
    settleError('wss_socket_lost mid-turn');
    finish('socket_lost');
  }

  async function authenticate(): Promise<void> {
    try {
      const token = await deps.fetchFreshJwt('');
      if (terminated || socket.readyState !== socket.OPEN) return;
      socket.send(JSON.stringify({ type: 'auth', token, ...deps.getWsTraceHeaders() }));
      stopPings = keepAlive(socket, { now, after, isCurrent: () => !terminated, lose: loseSocket });
    } catch (error) {
      settleError(errorMessage(error));
      finish('auth_token_failed');
    }
  }

  function emit(progress: AskProgress): void {
    if (drainStartedAt !== null) return;
    try {
      onProgress?.(progress);
    } catch {
      // Whoever watches must not disturb the turn.
    }
  }

  function sendQuestion(): void {
    nonce = randomUUID();
    const message = { type: 'send_message', conversationId, content: question, nonce };
    // Nobody is at hand who could answer a question of the agent's.
    socket.send(JSON.stringify({ ...message, canPromptUser: false, ...(agentOrigin && { agentOrigin }) }));
  }

  function follow(event: Record<string, any>): void {
    const isDraining = drainStartedAt !== null;
    switch (event.type) {
      case 'assistant_block_start':
        blockTypes.set(event.blockIndex, event.blockType);
        break;
      case 'assistant_block_delta':
        if (blockTypes.get(event.blockIndex) !== 'text') break;
        text += event.delta;
        if (now() - lastTextProgressAt < PROGRESS_THROTTLE_MS) break;
        lastTextProgressAt = now();
        emit({ kind: 'text', textSoFar: text });
        break;
      case 'tool_call_start':
      case 'tool_call_complete':
        emit({
          kind: 'tool',
          toolName: event.toolName,
          phase: event.type === 'tool_call_start' ? 'start' : 'complete'
        });
        break;
      case 'assistant_awaiting_input':
        if (!isDraining) warnings.push('turn_paused_awaiting_user_no_human_available');
        settleDone(null);
        finish(event.type);
        break;
      case 'assistant_complete':
        settleDone(event.metadata ?? null);
        finish(event.type);
        break;
      case 'assistant_error': {
        const error = event.error || 'assistant_error';
        settleError(event.code ? `${event.code}: ${error}` : error);
        finish(event.type);
        break;
      }
    }
  }

  function receive(event: Record<string, any>): void {
    if (terminated || typeof event !== 'object' || event === null) return;
    const type = typeof event.type === 'string' ? event.type : 'unknown';
    eventCounts[type] = (eventCounts[type] ?? 0) + 1;
    if (type === 'tool_call_request') {
      deps.handleToolCallRequest(socket, event as never).catch((error) => {
        const errorType = error instanceof Error ? error.name : typeof error;
        const { toolCallId } = event;
        log.error('tool handler failed', JSON.stringify({ conversationId, toolCallId, errorType }));
      });
    } else if (type === 'auth:ok') sendQuestion();
    else if (type === 'auth:error') {
      settleError(`wss_auth_failed: ${event.message}`);
      finish('auth_error');
    } else if (nonce && [event.requestNonce, event.nonce].includes(nonce)) follow(event);
  }

  socket.onopen = () => void authenticate();
  socket.onclose = loseSocket;
  socket.onerror = loseSocket;
  socket.onmessage = ({ data }) => {
    try {
      receive(JSON.parse(String(data)));
    } catch (error) {
      // Thrown through the socket, it would deafen it for good.
      log.error('message refused', errorName(error));
    }
  };
}
