import { randomUUID } from 'node:crypto';
import { systemClock, type Clock } from '../base/clock.ts';
import type { PrepareConversation, PrepareResult, PrimeEntry } from '../bridge/types.ts';

const MAX_CONVERSATIONS = 20;
const FAILED_TTL_MS = 15_000;
const PREPARE_LEASE_TTL_MS = 60_000;
/** A question of an outside agent holds its conversation for 20 minutes at most. */
const MCP_OWNER_TTL_MS = 21 * 60_000;

export type ConnectionCacheEntry = Omit<PrimeEntry, 'connectionId'>;

/** The decrypted connections of one conversation by their ids. */
export type ConnectionMap = ReadonlyMap<string, ConnectionCacheEntry>;

export interface PrimeOutcome {
  ok: boolean;
  count?: number;
  error?: string;
  /** Gives back what the priming holds in the cache. */
  release?: () => void;
}

export interface ConnectionCacheOptions extends Partial<Clock> {
  /** The sign-in service's id of the conversation's organization. */
  resolveMeta(conversationId: string): Promise<{ clerkOrgId: string }>;
  /** Has the window prime the conversation. */
  requestPrime(conversationId: string, clerkOrgId: string): Promise<PrimeOutcome>;
  /** No conversation uses the connection any more. */
  onUnused?(uri: string): void;
  maxConversations?: number;
  leaseTtlMs?: number;
  mcpOwnerTtlMs?: number;
}

interface ConversationRecord {
  connections: ConnectionMap;
  fingerprint: string;
  isUsedByWindow: boolean;
  /** What cancels the last-resort timer of each priming request that holds the conversation. */
  requests: Map<string, () => void>;
}

interface Lease {
  conversationId: string;
  fingerprint: string;
  owner: 'ui' | 'mcp';
  requestId?: string;
  generation: number;
  expiresAt: number;
  cancelTimer: () => void;
}

export type ConversationConnectionCache = ReturnType<typeof createConversationConnectionCache>;

/**
 * Decrypted connection strings by conversation, in memory only and only while something uses them.
 *
 * Whoever fills it first takes a lease, decrypts, which may take long, and then commits. A lease is refused when
 * the world has moved on meanwhile: another account, a newer preparation, or an ended priming request.
 */
export function createConversationConnectionCache(options: ConnectionCacheOptions) {
  const { now = systemClock.now, after = systemClock.after, resolveMeta, requestPrime } = options;
  const {
    maxConversations = MAX_CONVERSATIONS,
    leaseTtlMs = PREPARE_LEASE_TTL_MS,
    mcpOwnerTtlMs = MCP_OWNER_TTL_MS
  } = options;

  /** Least recently used first. */
  const records = new Map<string, ConversationRecord>();
  const leases = new Map<string, Lease>();
  /** A lease is good for the generation it was issued in. Numbers are never used twice. */
  const generations = new Map<string, number>();
  let lastGeneration = 0;
  /** Open priming requests with their conversations. */
  const requests = new Map<string, string>();
  const inflight = new Map<string, Promise<ConnectionMap | undefined>>();
  /** When priming a conversation last failed; the oldest failure first. */
  const failed = new Map<string, number>();
  let accountEpoch = 0;

  const getConnections = (conversationId: string): ConnectionMap | undefined =>
    records.get(conversationId)?.connections;

  const isOpen = ({ requestId, conversationId }: Pick<Lease, 'requestId' | 'conversationId'>) =>
    requestId !== undefined && requests.get(requestId) === conversationId;

  const leasesOf = (conversationId: string) =>
    [...leases].filter(([, lease]) => lease.conversationId === conversationId);

  function deleteLease(token: string): void {
    leases.get(token)?.cancelTimer();
    leases.delete(token);
  }

  function pruneGeneration(conversationId: string): void {
    if (!records.has(conversationId) && leasesOf(conversationId).length === 0)
      generations.delete(conversationId);
  }

  function touch(conversationId: string, record: ConversationRecord): void {
    records.delete(conversationId);
    records.set(conversationId, record);
  }

  function addOwner(conversationId: string, { owner, requestId }: Pick<Lease, 'owner' | 'requestId'>): void {
    const record = records.get(conversationId)!;
    if (owner === 'ui') {
      record.isUsedByWindow = true;
      return;
    }
    record.requests.get(requestId!)?.();
    const release = () => releaseMcp(conversationId, requestId);
    record.requests.set(requestId!, after(mcpOwnerTtlMs, release));
  }

  function invalidate(conversationId: string): void {
    const record = records.get(conversationId);
    for (const cancel of record?.requests.values() ?? []) cancel();
    for (const [token] of leasesOf(conversationId)) deleteLease(token);
    for (const kept of [records, generations, failed]) kept.delete(conversationId);
    const others = [...records.values()].flatMap(({ connections }) => [...connections.values()]);
    const used = new Set(others.map(({ uri }) => uri));
    for (const { uri } of record?.connections.values() ?? []) if (!used.has(uri)) options.onUnused?.(uri);
  }

  function releaseIfUnowned(conversationId: string): void {
    const record = records.get(conversationId);
    const isOwned =
      record?.isUsedByWindow ||
      (record && record.requests.size > 0) ||
      leasesOf(conversationId).some(([, lease]) => lease.owner === 'mcp' && isOpen(lease));
    if (!isOwned) invalidate(conversationId);
  }

  function releaseMcp(conversationId: string, requestId?: string): void {
    const held = records.get(conversationId)?.requests;
    for (const id of requestId === undefined ? [...(held?.keys() ?? [])] : [requestId]) {
      held?.get(id)?.();
      held?.delete(id);
    }
    releaseIfUnowned(conversationId);
  }

  function acquire(preparation: Partial<PrepareConversation>): PrepareResult {
    const { conversationId, fingerprint, owner, requestId } = preparation;
    if (!conversationId || !fingerprint || (owner !== 'ui' && owner !== 'mcp'))
      return { ok: false, error: 'invalid_prepare' };
    if (owner === 'mcp' && !isOpen({ conversationId, requestId }))
      return { ok: false, error: 'expired_request' };

    const record = records.get(conversationId);
    if (record?.fingerprint === fingerprint) {
      touch(conversationId, record);
      addOwner(conversationId, { owner, requestId });
      return { ok: true, hit: true };
    }

    const pending = leasesOf(conversationId);
    const isJoining =
      !record && pending.some(([, lease]) => lease.owner !== owner && lease.fingerprint === fingerprint);
    if (isJoining) {
      for (const [token, lease] of pending) if (lease.owner === owner) deleteLease(token);
    } else {
      invalidate(conversationId);
      generations.set(conversationId, ++lastGeneration);
    }

    const token = randomUUID();
    leases.set(token, {
      conversationId,
      fingerprint,
      owner,
      requestId,
      generation: generations.get(conversationId)!,
      expiresAt: now() + leaseTtlMs,
      cancelTimer: after(leaseTtlMs, () => {
        leases.delete(token);
        pruneGeneration(conversationId);
      })
    });
    return { ok: true, hit: false, lease: token };
  }

  function commit(
    token: string,
    entries: unknown
  ): { ok: true; count: number } | { ok: false; error: string } {
    const lease = leases.get(token);
    if (!lease) return { ok: false, error: 'stale_lease' };
    deleteLease(token);
    const { conversationId, fingerprint } = lease;
    const isStale =
      now() >= lease.expiresAt ||
      lease.generation !== generations.get(conversationId) ||
      (lease.owner === 'mcp' && !isOpen(lease));
    if (isStale || !Array.isArray(entries)) {
      pruneGeneration(conversationId);
      return { ok: false, error: isStale ? 'stale_lease' : 'invalid_entries' };
    }

    const connections = new Map<string, ConnectionCacheEntry>();
    for (const { connectionId, uri, accessLevel, type } of entries as PrimeEntry[])
      if (connectionId && uri) connections.set(connectionId, { uri, accessLevel, type });
    // A record that is there was committed by the other owner in the same generation, so for the same connections.
    const { isUsedByWindow = false, requests = new Map() } = records.get(conversationId) ?? {};
    touch(conversationId, { connections, fingerprint, isUsedByWindow, requests });
    addOwner(conversationId, lease);
    failed.delete(conversationId);
    for (const oldest of records.keys()) {
      if (records.size <= maxConversations) break;
      invalidate(oldest);
    }
    return { ok: true, count: connections.size };
  }

  function rememberFailure(conversationId: string): void {
    failed.delete(conversationId);
    failed.set(conversationId, now());
    for (const oldest of failed.keys()) {
      if (failed.size <= maxConversations) break;
      failed.delete(oldest);
    }
  }

  async function prime(conversationId: string, epoch: number): Promise<ConnectionMap | undefined> {
    const before = getConnections(conversationId);
    let outcome: PrimeOutcome | undefined;
    try {
      const { clerkOrgId } = await resolveMeta(conversationId);
      if (epoch !== accountEpoch) return undefined;
      outcome = await requestPrime(conversationId, clerkOrgId);
    } catch {
      // Counts as a refusal.
    }
    try {
      if (epoch !== accountEpoch) return undefined;
      const connections = getConnections(conversationId);
      if (outcome?.ok === true && connections && connections !== before) failed.delete(conversationId);
      else rememberFailure(conversationId);
      return connections;
    } finally {
      // The conversation may be dropped right here; the caller still has its connections.
      outcome?.release?.();
    }
  }

  return {
    /** Prepares a conversation: a hit, or a lease for the decrypted entries. */
    acquire,
    /** Stores the entries under their lease. */
    commit,
    getConnections,
    /** Drops a conversation with all that is being prepared for it. */
    invalidate,
    /** Gives back the hold of one priming request, or of all. */
    releaseMcp,

    /** The window no longer keeps the conversation. */
    releaseUI(conversationId: string): void {
      const record = records.get(conversationId);
      if (record) record.isUsedByWindow = false;
      for (const [token, lease] of leasesOf(conversationId)) if (lease.owner === 'ui') deleteLease(token);
      releaseIfUnowned(conversationId);
    },

    beginRequest(requestId: string, conversationId: string): void {
      requests.set(requestId, conversationId);
    },

    /** From now on nothing can be committed for the request; what it holds already stays. */
    endRequest(requestId: string): void {
      const conversationId = requests.get(requestId);
      if (conversationId === undefined) return;
      requests.delete(requestId);
      for (const [token, lease] of leases) if (lease.requestId === requestId) deleteLease(token);
      releaseIfUnowned(conversationId);
    },

    /** Forgets everything, for another account. */
    reset(): void {
      accountEpoch++;
      for (const conversationId of [...records.keys()]) invalidate(conversationId);
      for (const token of [...leases.keys()]) deleteLease(token);
      for (const kept of [generations, requests, failed, inflight]) kept.clear();
    },

    /**
     * The conversation's connections, for which the window is asked to prime them. Never fails. Callers at the same
     * time share one attempt, and for a while after a failed one there is no other.
     */
    async ensure(conversationId: string): Promise<ConnectionMap | undefined> {
      const epoch = accountEpoch;
      const failedAt = failed.get(conversationId);
      if (failedAt !== undefined) {
        if (now() - failedAt < FAILED_TTL_MS) return getConnections(conversationId);
        failed.delete(conversationId);
      }
      const running = inflight.get(conversationId);
      if (running) return running;

      const attempt = prime(conversationId, epoch);
      inflight.set(conversationId, attempt);
      try {
        return await attempt;
      } finally {
        if (inflight.get(conversationId) === attempt) inflight.delete(conversationId);
      }
    },

    /** Least recently used first. */
    cachedConversationIds: (): string[] => [...records.keys()],
    get accountEpoch() {
      return accountEpoch;
    },
    get cachedCount() {
      return records.size;
    },
    get inflightCount() {
      return inflight.size;
    },
    get failedCount() {
      return failed.size;
    },
    get generationCount() {
      return generations.size;
    }
  };
}
