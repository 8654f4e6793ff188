import type { StreamSnapshot } from '@halcyr/shared/dataService';
import type { OptimisticMessage, StreamingAssistant } from '$lib/stores/chatStore';
import { requestNonceResolver } from '$lib/stores/persistedRows';
import { isEnded, isRunning, type ChatMessage, type MessageBlock } from '$lib/types/chat';
import { isSnapshotTarget, overlayStreamSnapshot } from './streamSnapshot';

export interface ConversationSources {
  conversationId: string;
  /** The conversation's stored rows, oldest first. */
  stored: ChatMessage[];
  snapshot: StreamSnapshot | null | undefined;
  optimistic: OptimisticMessage[];
  /** Earlier answers whose rows lack their ends. */
  finished: StreamingAssistant[];
  live: StreamingAssistant | null;
}

/** The rows themselves: just after a switch they may still be another conversation's, which leaves none. */
export const ofConversation = (id: string, rows: ChatMessage[]): ChatMessage[] =>
  rows.every(({ conversationId }) => conversationId === id) ? rows : [];

/** Whether the stored progress of a running answer has to be read: the window doesn't have all of it. */
export function needsStreamSnapshot({
  stored,
  finished,
  live
}: Pick<ConversationSources, 'stored' | 'finished' | 'live'>): boolean {
  const drawn = live && !live.hasGaps ? stored.filter(isOfOtherTurn(stored, live)) : stored;
  return drawn.some((row) => isSnapshotTarget(row) && !finished.some(({ nonce }) => nonce === row.nonce));
}

/**
 * Whether the stored row of the live entry has ended too, so that `clearSettledStream` may drop the entry. A row that
 * still runs is only late, and would take a finished answer back to what it was before.
 */
export const isLiveEntryStored = (stored: ChatMessage[], live: StreamingAssistant | null): boolean =>
  !!live && stored.some((row) => row.nonce === live.nonce && isEnded(row));

const settledRows = new WeakMap<ChatMessage[], ChatMessage[]>();

/**
 * A message may be stored twice, when whoever stored it didn't hear that it was. The one that has ended counts. The
 * same rows give the same list: long conversations are looked through once, and not whenever they are opened.
 */
function eachOnce(stored: ChatMessage[]): ChatMessage[] {
  const known = settledRows.get(stored);
  if (known) return known;
  const rows = new Map<string, ChatMessage>();
  for (const row of stored) {
    const name = `${row.role} ${row.nonce || row._id}`;
    const twin = rows.get(name);
    if (!twin || (isEnded(row) && !isEnded(twin))) rows.set(name, row);
  }
  const settled = rows.size < stored.length ? [...rows.values()] : stored;
  settledRows.set(stored, settled);
  return settled;
}

/** What a conversation shows, each message once: what is stored, then what isn't yet. */
export function mergeConversationMessages({
  conversationId,
  stored: storedRows,
  snapshot,
  optimistic,
  finished,
  live
}: ConversationSources): ChatMessage[] {
  const stored = eachOnce(storedRows);
  const rows = finished.reduce(
    (list, answer) => withAnswer(list, toLiveRow(conversationId, answer), answer.requestNonce),
    withQuestions(conversationId, overlayStreamSnapshot(stored, snapshot), optimistic)
  );
  if (!live || isBetterStored(live, rows, snapshot))
    return rows.some((row) => asRunning(row) !== row) ? rows.map(asRunning) : rows;
  const isOther = isOfOtherTurn(rows, live);
  const place = placeOf(live, rows);
  const [before, after] = [rows.slice(0, place), rows.slice(place)].map((part) =>
    part.filter(isOther).map(asRunning)
  );
  return [...before, toLiveRow(conversationId, live), ...after];
}

/** More comes of a stored answer that runs, though in larger steps, and what stands isn't drawn anew for it. */
const asRunning = (row: ChatMessage): ChatMessage =>
  row.role === 'assistant' && isRunning(row.status) ? { ...row, streaming: true } : row;

/** Where the answer's row stands or will. That isn't the end when another window has asked something since. */
function placeOf({ nonce, requestNonce }: StreamingAssistant, rows: ChatMessage[]): number {
  const own = rows.findLastIndex((row) => row.nonce === nonce);
  if (own >= 0) return own;
  const question = rows.findLastIndex((row) => row.nonce === requestNonce);
  return question < 0 ? rows.length : question + 1;
}

/** Adds the questions that aren't stored yet. */
function withQuestions(
  conversationId: string,
  rows: ChatMessage[],
  optimistic: OptimisticMessage[]
): ChatMessage[] {
  if (optimistic.length === 0) return rows;
  const known = new Set(rows.map(({ nonce }) => nonce));
  const questions = optimistic.filter(({ nonce }) => !known.has(nonce));
  return [...rows, ...questions.map((message) => toUserRow(conversationId, message))];
}

/** Puts an answer in the place of its row, or where that will be. */
function withAnswer(rows: ChatMessage[], answer: ChatMessage, requestNonce: string): ChatMessage[] {
  const own = rows.findIndex(({ nonce }) => nonce === answer._id);
  if (own >= 0) return isEnded(rows[own]) ? rows : rows.with(own, answer);
  const question = rows.findIndex(({ nonce }) => nonce === requestNonce);
  return question < 0 ? rows : rows.toSpliced(question + 1, 0, answer);
}

/** The live entry has gaps, and the row or its snapshot has come at least as far: what was read doesn't go back. */
function isBetterStored(
  live: StreamingAssistant,
  rows: ChatMessage[],
  snapshot: StreamSnapshot | null | undefined
): boolean {
  const row = live.hasGaps && rows.find(({ nonce }) => nonce === live.nonce);
  if (!row || (isSnapshotTarget(row) && row._id !== snapshot?.messageId)) return false;
  return isEnded(row) || lengthOf(row.blocks) >= lengthOf(live.blocks);
}

const lengthOf = (blocks: MessageBlock[] = []): number =>
  blocks.reduce((length, { text }) => length + text.length, 0);

/** While the live entry has no name yet, any running row may be its own, unless it answers another question. */
function isOfOtherTurn(rows: ChatMessage[], live: StreamingAssistant): (row: ChatMessage) => boolean {
  const requestNonceOf = requestNonceResolver(rows);
  return (row) => {
    if (row.nonce === live.nonce) return false;
    if (!isSnapshotTarget(row)) return true;
    const requestNonce = requestNonceOf(row);
    return !!requestNonce && !!live.requestNonce && requestNonce !== live.requestNonce;
  };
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
