/* eslint-disable svelte/prefer-svelte-reactivity -- What nobody draws needs no signals. */
import type { ConversationDigest } from '@halcyr/shared/dataService';
import { untrack } from 'svelte';
import { desktopBridge } from '$lib/desktopBridge';
import { chatStore, type ChatStore } from '$lib/stores/chatStore';
import { createOptionalContext } from '$lib/utils/optionalContext';
import { quietly } from '$lib/utils/quietly';
import { createConversationSessions, type SessionOptions } from './conversationSessions';
import { createConversationViewState } from './conversationViewState.svelte';
import { holdUnsentTexts, keepUnsentTexts, takeUnsentTexts } from './unsentTexts';

/** How many conversations are kept warm, and how many visits are remembered. */
export const RETAINED_BUDGET = 5;
const PREFETCH_DELAY = 100;

/**
 * Why a conversation is no longer kept warm: others took its place, somebody else signed in, it was given up, it is
 * nobody's to see, or the workspace has ended.
 */
export type EvictionReason = 'budget' | 'scope' | 'release' | 'rejected' | 'dispose';
export type EvictionListener = (conversationId: string, reason: EvictionReason) => void;

interface PrefetchIntent {
  id: string;
  cancel(): void;
}

export interface WorkspaceOptions {
  chat?: SessionOptions['chat'] & Pick<ChatStore, 'clearAllConversationState'>;
  bridge?: SessionOptions['bridge'];
}

export type ConversationWorkspace = ReturnType<typeof createConversationWorkspace>;

const without = (ids: string[], unwanted: string) => ids.filter((id) => id !== unwanted);
const isSameList = (a: string[], b: string[]) =>
  a.length === b.length && a.every((id, index) => id === b[index]);

/**
 * Decides which conversations are kept warm: the one on screen, those seen last, the one that the pointer rests on,
 * and the most recently active. Whatever is done later for one of them bears the epoch in which it began.
 */
export function createConversationWorkspace({
  chat = chatStore,
  bridge = desktopBridge.ai
}: WorkspaceOptions = {}) {
  const viewState = createConversationViewState();
  const sessions = createConversationSessions({ chat, bridge });

  let epoch = $state(0);
  let activeId = $state<string | null>(null);
  let retainedIds = $state.raw<string[]>([]);
  let warmedIds = $state.raw<string[]>([]);
  let rejected = $state.raw<string[]>([]);

  let visits: string[] = [];
  let seeds: string[] = [];
  let scope: string | null = null;
  /** A prefetch whose delay is over. */
  let speculative: string | null = null;
  let candidate: PrefetchIntent | null = null;
  const listeners = new Set<EvictionListener>();

  function select(reason: EvictionReason = 'budget'): void {
    const visited = visits.filter((id) => id !== activeId && !rejected.includes(id));
    const room = speculative ? RETAINED_BUDGET - (activeId ? 2 : 1) : RETAINED_BUDGET;
    const candidates = [activeId, ...visited.slice(0, room), speculative, ...visited, ...seeds];
    const next = [...new Set(candidates)]
      .filter((id): id is string => !!id && !rejected.includes(id))
      .slice(0, RETAINED_BUDGET);

    for (const id of retainedIds)
      if (!next.includes(id)) for (const listener of [...listeners]) listener(id, reason);
    if (!isSameList(next, retainedIds)) retainedIds = next;
    if (!warmedIds.every((id) => next.includes(id))) warmedIds = warmedIds.filter((id) => next.includes(id));
  }

  function noteVisit(id: string): void {
    if (!rejected.includes(id)) visits = [id, ...without(visits, id)].slice(0, RETAINED_BUDGET);
  }

  function visit(id: string): void {
    noteVisit(id);
    select();
  }

  function setActive(id: string | null): void {
    if (id === activeId) return;
    activeId = id;
    viewState.setActive(id);
    if (id) noteVisit(id);
    // Only now: it may be the very one, and would lose its messages if it left for a moment.
    candidate?.cancel();
    select();
  }

  function prefetchIntent(id: string): () => void {
    candidate?.cancel();
    if (id === activeId || rejected.includes(id)) return () => {};
    const begun = epoch;
    const isCurrent = () => candidate === intent && epoch === begun;
    const timer = setTimeout(() => {
      if (!isCurrent()) return;
      speculative = id;
      select();
    }, PREFETCH_DELAY);
    const intent: PrefetchIntent = {
      id,
      cancel() {
        clearTimeout(timer);
        if (!isCurrent()) return;
        candidate = speculative = null;
        select();
      }
    };
    candidate = intent;
    return () => untrack(intent.cancel);
  }

  function release(id: string, reason: EvictionReason = 'release'): void {
    if (!rejected.includes(id)) rejected = [...rejected, id];
    visits = without(visits, id);
    if (candidate?.id === id) candidate.cancel();
    select(reason);
  }

  function tearDown(reason: EvictionReason, clearsConversations: boolean): void {
    candidate?.cancel();
    sessions.reset();
    if (clearsConversations) {
      chat.clearAllConversationState();
      viewState.clear();
    }
    epoch++;
    visits = seeds = [];
    speculative = activeId = null;
    rejected = warmedIds = [];
    select(reason);
  }

  /** True when somebody else signed in, or with another organization; everything has then begun anew. */
  function resetScope(userId: string | null, organizationId?: string | null): boolean {
    const next = userId ? JSON.stringify([userId, organizationId ?? null]) : null;
    if (next === scope) return false;
    // Where the web site can't be reached, the user writes before anybody knows who it is.
    const hadScope = scope !== null;
    scope = next;
    tearDown('scope', hadScope);
    if (scope) takeUnsentTexts(scope, viewState);
    return true;
  }

  /** For work that may end after its epoch has. */
  const inEpoch = <Rest extends unknown[]>(operation: (id: string, ...rest: Rest) => void) =>
    quietly((id: string, begun: number, ...rest: Rest) => {
      if (begun === epoch) operation(id, ...rest);
    });

  return {
    viewState,
    sessions,
    get epoch() {
      return epoch;
    },
    /** The conversation on screen. */
    get activeId() {
      return activeId;
    },
    /** The most wanted first. */
    get retainedIds() {
      return retainedIds;
    },
    /** Doesn't notify by itself, but every visit is followed by a change of what does. */
    isVisited: (id: string): boolean => visits.includes(id),
    /** Its messages are subscribed. */
    isWarmed: (id: string): boolean => warmedIds.includes(id),
    setWarmed: inEpoch((id, warmed: boolean) => {
      if (!warmed) warmedIds = without(warmedIds, id);
      else if (retainedIds.includes(id) && !warmedIds.includes(id)) warmedIds = [...warmedIds, id];
    }),
    resetScope: quietly(resetScope),
    /** The page may be about to be loaded anew. */
    keepUnsentTexts: quietly(() => scope && keepUnsentTexts(scope, viewState)),
    visit: quietly(visit),
    setActive: quietly(setActive),
    /** The user's conversations, in any order. */
    setSeeds: quietly((rows: Pick<ConversationDigest, '_id' | 'lastActivityAt'>[]) => {
      seeds = rows
        .toSorted((a, b) => (b.lastActivityAt ?? 0) - (a.lastActivityAt ?? 0))
        .map(({ _id }) => _id);
      select();
    }),
    /** Access was refused, or the conversation was given up. */
    isRejected: (id: string): boolean => rejected.includes(id),
    reject: inEpoch((id) => release(id, 'rejected')),
    authorize: inEpoch((id) => {
      if (!rejected.includes(id)) return;
      rejected = without(rejected, id);
      select();
    }),
    release: quietly(release),
    /** The user may be about to open it; true until the returned function is called. */
    prefetchIntent: quietly(prefetchIntent),
    onEvict(listener: EvictionListener): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    dispose: quietly(() => {
      // The session may have ended in the middle of a sentence.
      if (scope) holdUnsentTexts(scope, viewState);
      tearDown('dispose', true);
      listeners.clear();
    })
  };
}

/** Provided by the signed-in shell. */
export const [getConversationWorkspace, setConversationWorkspace] =
  createOptionalContext<ConversationWorkspace>();
