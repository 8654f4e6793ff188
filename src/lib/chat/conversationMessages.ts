import type { StreamSnapshot } from '@halcyr/shared/dataService';
import type { OptimisticMessage, StreamingAssistant } from '$lib/stores/chatStore';
import { requestNonceResolver } from '$lib/stores/persistedRows';
import { isFinal, type ChatMessage } from '$lib/types/chat';
import { isSnapshotTarget, overlayStreamSnapshot } from './streamSnapshot';

export interface ConversationSources {
  conversationId: string;
  /** The conversation's stored rows, oldest first. */
  stored: ChatMessage[];
  snapshot: StreamSnapshot | null | undefined;
  optimistic: OptimisticMessage[];
  live: StreamingAssistant | null;
}

/** Whether the stored progress of a running answer has to be read: the window doesn't have all of it. */
export const needsStreamSnapshot = (stored: ChatMessage[], live: StreamingAssistant | null): boolean =>
  (!live || live.hasGaps) && stored.some(isSnapshotTarget);

/**
 * Whether the stored row of the live entry has ended too, so that `clearSettledStream` may drop the entry. A row that
 * still runs is only late, and would take a finished answer back to what it was before.
 */
export const isLiveEntryStored = (stored: ChatMessage[], live: StreamingAssistant | null): boolean =>
  !!live && stored.some(({ nonce, status = 'complete' }) => nonce === live.nonce && isFinal(status));

/** What a conversation shows, each message once: what is stored, then what isn't yet. */
export function mergeConversationMessages({
  conversationId,
  stored,
  snapshot,
  optimistic,
  live
}: ConversationSources): ChatMessage[] {
  const known = new Set(stored.map(({ nonce }) => nonce));
  const rows = overlayStreamSnapshot(stored, snapshot);
  const drawn = live && !isBetterStored(live, stored, snapshot) ? live : null;
  return [
    ...(drawn ? withoutTurn(rows, drawn) : rows),
    ...optimistic
      .filter(({ nonce }) => !known.has(nonce))
      .map((message) => toUserRow(conversationId, message)),
    ...(drawn ? [toLiveRow(conversationId, drawn)] : [])
  ];
}

/** The live entry has gaps, and the row or its snapshot hasn't. */
function isBetterStored(
  live: StreamingAssistant,
  stored: ChatMessage[],
  snapshot: StreamSnapshot | null | undefined
): boolean {
  const row = live.hasGaps && stored.find(({ nonce }) => nonce === live.nonce);
  return !!row && (!isSnapshotTarget(row) || row._id === snapshot?.messageId);
}

/** While the live entry has no name yet, any running row may be its own, unless it answers another question. */
function withoutTurn(rows: ChatMessage[], live: StreamingAssistant): ChatMessage[] {
  const requestNonceOf = requestNonceResolver(rows);
  return rows.filter((row) => {
    if (row.nonce === live.nonce) return false;
    if (!isSnapshotTarget(row)) return true;
    const requestNonce = requestNonceOf(row);
    return !!requestNonce && !!live.requestNonce && requestNonce !== live.requestNonce;
  });
}

const toUserRow = (
  conversationId: string,
  { nonce, content, timestamp }: OptimisticMessage
): ChatMessage => ({
  _id: nonce,
  _creationTime: timestamp,
  conversationId,
  role: 'user',
  content,
  nonce
});

/** Reads the entry anew at each access, so that a growing answer changes its own row and not the list. */
const toLiveRow = (conversationId: string, live: StreamingAssistant): ChatMessage => ({
  _id: live.nonce,
  _creationTime: live.startedAt,
  conversationId,
  role: 'assistant',
  get content() {
    return live.blocks.map(({ type, text }) => (type === 'text' ? text : '')).join('');
  },
  get blocks() {
    return live.blocks;
  },
  get model() {
    return live.model;
  },
  get status() {
    return live.status;
  },
  get errorMessage() {
    return live.error;
  },
  get metadata() {
    return live.metadata;
  },
  get streaming() {
    return live.status === 'pending';
  },
  get streamDelta() {
    return live.lastDelta ?? null;
  }
});
