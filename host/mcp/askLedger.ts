import type { MessageMetadata } from '@halcyr/shared/messages';

export const MAX_CONCURRENT_ASKS = 3;
const REQUEST_CACHE_MAX = 200;

export interface AskResult {
  text: string;
  metadata: Partial<MessageMetadata> | null;
  warnings: string[];
  timedOut: boolean;
}

type Entry =
  | { status: 'reserved'; conversationId?: undefined }
  | { status: 'running'; conversationId: string }
  | { status: 'done'; conversationId: string; result: AskResult }
  | { status: 'error'; conversationId: string; error: string };

export interface HeldReservation {
  cached: null;
  generation: number;
  /** Keeps every other turn out of the conversation; throws when one is in it. */
  claim(conversationId: string): void;
  /** The turn has begun: it gives the place back itself. */
  consume(): void;
  /** Gives the place back, once, unless a turn has begun with it. */
  rollback(): void;
}

/** The answer of an earlier ask, or a place for a new one. */
export type Reservation = { cached: AskResult } | HeldReservation;

export interface TurnHandle {
  abort(reason: string): void;
}

export type AskLedger = ReturnType<typeof createAskLedger>;

/**
 * What makes asks safe for agents that try again: one turn for a request id, one for a conversation, three in all.
 * Nothing here waits, and whatever began under another account changes nothing.
 */
export function createAskLedger() {
  /** By request id, the latest written last. */
  const requestCache = new Map<string, Entry>();
  const inFlightConversationIds = new Set<string>();
  const activeAsks = new Set<TurnHandle>();
  let activeAskSlots = 0;
  let accountGeneration = 0;

  function rememberRequest(requestId: string | undefined, entry: Entry): void {
    if (!requestId) return;
    requestCache.delete(requestId);
    requestCache.set(requestId, entry);
    for (const oldest of requestCache.keys()) {
      if (requestCache.size <= REQUEST_CACHE_MAX) break;
      requestCache.delete(oldest);
    }
  }

  const entryOf = (requestId?: string) => (requestId ? requestCache.get(requestId) : undefined);

  return {
    activeAsks,
    isCurrent: (generation: number) => generation === accountGeneration,
    isInFlight: (conversationId: string) => inFlightConversationIds.has(conversationId),
    getAskRequestConversationId: (requestId?: string): string | null =>
      entryOf(requestId)?.conversationId ?? null,

    reserveAsk(requestId?: string): Reservation {
      const generation = accountGeneration;
      const entry = entryOf(requestId);
      if (entry?.status === 'reserved' || entry?.status === 'running')
        throw new Error(`request_in_flight: ${entry.conversationId ?? 'pending'}`);
      if (entry?.status === 'error') throw new Error(entry.error);
      if (entry) return { cached: entry.result };
      if (activeAskSlots >= MAX_CONCURRENT_ASKS)
        throw new Error(`too_many_concurrent_asks: max ${MAX_CONCURRENT_ASKS}`);

      activeAskSlots++;
      rememberRequest(requestId, { status: 'reserved' });
      let isHeld = true;
      let claimed: string | null = null;
      return {
        cached: null,
        generation,
        claim(conversationId) {
          if (claimed === conversationId) return;
          if (inFlightConversationIds.has(conversationId))
            throw new Error('ask_already_in_flight for this conversation');
          inFlightConversationIds.add(conversationId);
          claimed = conversationId;
        },
        consume() {
          isHeld = false;
        },
        rollback() {
          if (!isHeld) return;
          isHeld = false;
          if (generation !== accountGeneration) return;
          activeAskSlots--;
          if (claimed !== null) inFlightConversationIds.delete(claimed);
          if (entryOf(requestId)?.status === 'reserved') requestCache.delete(requestId!);
        }
      };
    },

    /** Begins the turn that the place was taken for. */
    startTurn(reservation: HeldReservation, conversationId: string, requestId?: string): void {
      try {
        if (reservation.generation !== accountGeneration) throw new Error('ask_aborted: auth_transition');
        reservation.claim(conversationId);
      } catch (error) {
        reservation.rollback();
        throw error;
      }
      reservation.consume();
      rememberRequest(requestId, { status: 'running', conversationId });
    },

    /** Remembers a turn's first outcome. */
    recordOutcome(
      generation: number,
      requestId: string | undefined,
      outcome: Extract<Entry, { status: 'done' | 'error' }>,
      { onlyWhileRunning = false } = {}
    ): void {
      if (generation !== accountGeneration) return;
      if (onlyWhileRunning && entryOf(requestId)?.status !== 'running') return;
      rememberRequest(requestId, outcome);
    },

    /** The turn has ended for good. */
    release(generation: number, conversationId: string): void {
      if (generation !== accountGeneration) return;
      activeAskSlots--;
      inFlightConversationIds.delete(conversationId);
    },

    /** Cuts off every turn and forgets every outcome. */
    resetAskState(reason = 'auth_transition'): void {
      accountGeneration++;
      for (const turn of [...activeAsks]) turn.abort(reason);
      requestCache.clear();
      inFlightConversationIds.clear();
      activeAskSlots = 0;
    }
  };
}
