import { randomUUID } from 'node:crypto';
import { systemClock, type Clock } from '../base/clock.ts';
import type { RequestHandlers } from '../bridge/channels.ts';
import type { Failure, PrimeRequest } from '../bridge/types.ts';
import type { ConversationConnectionCache, PrimeOutcome } from './connectionCache.ts';

const ANSWER_LIMIT_MS = 20_000;
/** A page that is just being loaded hears nothing, so a request is pushed until it is answered. */
const REPEAT_MS = 2000;

export interface PrimingOptions extends Partial<Pick<Clock, 'after'>> {
  cache: Pick<
    ConversationConnectionCache,
    | 'accountEpoch'
    | 'acquire'
    | 'commit'
    | 'releaseUI'
    | 'releaseMcp'
    | 'invalidate'
    | 'beginRequest'
    | 'endRequest'
  >;
  hasWindow(): boolean;
  /** Pushes the request to the window; throws when that is impossible. */
  ask(request: PrimeRequest): void;
}

interface PendingRequest {
  settle(outcome: PrimeOutcome): void;
  cancelTimers(): void;
  release(): void;
}

export interface Priming {
  handlers: Pick<
    RequestHandlers,
    | 'connections:prepareConversation'
    | 'connections:primeConversation'
    | 'connections:releaseConversation'
    | 'connections:clearConversation'
    | 'mcp:prime-done'
  >;
  /** Has the window decrypt and commit a conversation's connections. Never fails. */
  requestConversationPrime(conversationId: string, clerkOrgId: string): Promise<PrimeOutcome>;
  /** Answers every open request with "auth_transition"; the cache has been reset before. */
  endRequests(): void;
}

/** Only the window can fetch the key of the stored connection strings, so the host has it fill the cache. */
export function createPriming({ cache, hasWindow, ask, after = systemClock.after }: PrimingOptions): Priming {
  const pending = new Map<string, PendingRequest>();

  function takePending(requestId: string): PendingRequest | undefined {
    const request = pending.get(requestId);
    request?.cancelTimers();
    pending.delete(requestId);
    return request;
  }

  /** For the release and clear channels, which name a conversation and nothing else. */
  const withConversation =
    (action: (conversationId: string) => void) =>
    (payload?: { conversationId?: string }): { ok: true } | Failure => {
      if (!payload?.conversationId) return { ok: false, error: 'missing_conversationId' };
      action(payload.conversationId);
      return { ok: true };
    };

  return {
    handlers: {
      'connections:prepareConversation': (preparation) => cache.acquire(preparation ?? {}),
      'connections:primeConversation': (payload) => cache.commit(payload?.lease, payload?.entries),
      'connections:releaseConversation': withConversation(cache.releaseUI),
      'connections:clearConversation': withConversation(cache.invalidate),
      'mcp:prime-done'({ requestId, ok, count, error }) {
        const request = takePending(requestId);
        if (!request) return { ok: false };
        cache.endRequest(requestId);
        if (ok !== true) request.release();
        request.settle({ ok, count, error, release: request.release });
        return { ok: true };
      }
    },

    async requestConversationPrime(conversationId, clerkOrgId) {
      if (!hasWindow()) return { ok: false, error: 'no_window' };
      const requestId = randomUUID();
      const epoch = cache.accountEpoch;
      let isHeld = true;
      function release(): void {
        if (isHeld && cache.accountEpoch === epoch) cache.releaseMcp(conversationId, requestId);
        isHeld = false;
      }

      cache.beginRequest(requestId, conversationId);
      return new Promise((settle) => {
        function fail(error: string): void {
          takePending(requestId);
          cache.endRequest(requestId);
          release();
          settle({ ok: false, error, release });
        }
        let cancelRepeat = () => {};
        function push(): void {
          cancelRepeat = after(REPEAT_MS, push);
          try {
            ask({ requestId, conversationId, clerkOrgId });
          } catch {
            fail('prime_dispatch_failed');
          }
        }
        const cancelLimit = after(ANSWER_LIMIT_MS, () => fail('prime_timeout'));
        pending.set(requestId, {
          settle,
          cancelTimers() {
            cancelLimit();
            cancelRepeat();
          },
          release
        });
        push();
      });
    },

    endRequests() {
      for (const requestId of [...pending.keys()])
        takePending(requestId)!.settle({ ok: false, error: 'auth_transition' });
    }
  };
}
