import { ASK_USER_TOOL_NAME, parseQuestions } from '$lib/stores/askUser';
import { isEnded, isFinal, isRunning, type MessageBlock } from '$lib/types/chat';
import { copyBlocks, isPlaceholder, type ChatState } from './chatState.svelte';
import type { PersistedRow, StreamingAssistant } from './types';

/** The nonce of the question that a stored answer belongs to; listed answers name only the question's row. */
export function requestNonceResolver(rows: PersistedRow[]): (row: PersistedRow) => string | undefined {
  // Long conversations are asked only for what runs.
  let questions: Map<string, string | undefined> | undefined;
  const nonceOf = (questionId: string | undefined) => {
    if (!questionId) return undefined;
    questions ??= new Map(rows.filter(({ role }) => role === 'user').map(({ _id, nonce }) => [_id, nonce]));
    return questions.get(questionId);
  };
  return ({ requestNonce, metadata }) => requestNonce ?? nonceOf(metadata?.requestMessageId);
}

/** The last clarifying questions of a message. */
const findQuestions = (blocks: MessageBlock[] = []): MessageBlock | undefined =>
  blocks.findLast(
    ({ type, toolName, text }) => type === 'tool_use' && toolName === ASK_USER_TOOL_NAME && text
  );

function isAnswered(blocks: MessageBlock[] = [], questions: { toolCallId?: string } | undefined): boolean {
  const id = questions?.toolCallId;
  return !!id && blocks.some(({ type, toolCallId }) => type === 'tool_result' && toolCallId === id);
}

function lacksQuestions(entry: StreamingAssistant, row: PersistedRow): boolean {
  const stored = findQuestions(row.blocks);
  const shown = findQuestions(entry.blocks);
  return !!stored && (shown?.toolCallId !== stored.toolCallId || !parseQuestions(shown?.text));
}

/** A stored answer beside the conversation's live entry. */
interface Turn {
  row: PersistedRow;
  nonce: string;
  requestNonce: string | undefined;
  entry: StreamingAssistant | undefined;
}

/** Settles what the window keeps beside the stored rows against those rows. */
export function createRowReconciler(state: ChatState) {
  /** The events that would say so may have been lost with the link. */
  function noteTakenAnswers(conversationId: string, rows: PersistedRow[]): void {
    for (const answer of state.answersOf(conversationId))
      if (answer.submitting && rows.some(({ blocks }) => isAnswered(blocks, answer)))
        state.endSubmission(answer);
  }

  /** The stored row may name the answer before its first event does. */
  function promotePendingStream(conversationId: string, { entry, nonce, requestNonce }: Turn): void {
    if (!entry || !isPlaceholder(entry) || entry.requestNonce !== requestNonce) return;
    entry.nonce = nonce;
    state.assistantNonceToConversationId.set(nonce, conversationId);
  }

  function reconcilePersistedConversation(conversationId: string, rows: PersistedRow[]): void {
    noteTakenAnswers(conversationId, rows);
    const late = state.settleFinishedAnswers(conversationId, (nonce) =>
      rows.some((row) => row.nonce === nonce && isEnded(row))
    );
    const pending = state.pendingOperations.get(conversationId);
    const requestNonceOf = requestNonceResolver(rows);
    const questionIndex = rows.findIndex(({ role, nonce }) => role === 'user' && nonce && nonce === pending);
    let flags = state.answerFlags(conversationId, pending);

    // Long conversations are opened often, and most of them are quiet.
    let isQuiet =
      !pending &&
      !state.streamingAssistants.has(conversationId) &&
      !state.detachedAssistantNonces.has(conversationId);

    for (const [index, row] of rows.entries()) {
      if (isQuiet && !isRunning(row.status)) continue;
      isQuiet = false;
      if (row.role !== 'assistant' || !row.nonce || late.has(row.nonce)) continue;
      const entry = state.streamingAssistants.get(conversationId);
      const turn = {
        row,
        nonce: row.nonce,
        entry,
        get requestNonce() {
          return requestNonceOf(row);
        }
      };
      if (!isOfInterest(turn, index)) continue;
      if (isFinal(row.status)) finish(turn);
      else if (isRunning(row.status)) follow(turn);
      else if (row.status === 'awaiting_user' && !flags.submitting) pause(turn);
    }

    function isOfInterest(turn: Turn, index: number): boolean {
      const { row, nonce, entry } = turn;
      const detached = state.detachedAssistantNonces.get(conversationId);
      if (nonce === detached || nonce === entry?.nonce) return true;
      // Begun elsewhere, or before the window was reloaded.
      if (!pending) return !entry && isRunning(row.status);
      if (turn.requestNonce === pending) return true;
      if (flags.correlated && !detached && isFinal(row.status)) return true;
      const isLinked = row.requestNonce || row.metadata?.requestMessageId;
      if (isLinked || detached || entry) return false;
      return isRunning(row.status) || (isFinal(row.status) && questionIndex >= 0 && index > questionIndex);
    }

    function finish({ nonce, requestNonce, entry }: Turn): void {
      state.persistedAssistantSnapshots.delete(nonce);
      state.assistantNonceToConversationId.delete(nonce);
      if (requestNonce) state.settleQuestion(conversationId, requestNonce);
      state.stopWaiting(conversationId);
      const isUnnamed = entry && isPlaceholder(entry) && entry.requestNonce === requestNonce;
      if (isUnnamed || entry?.nonce === nonce) state.dropEntry(conversationId);
      for (const settled of [requestNonce, pending])
        if (settled) state.userNonceToConversationId.delete(settled);
      state.forgetAnswers(conversationId);
      flags = state.answerFlags(conversationId, pending);
    }

    function follow(turn: Turn): void {
      const { row, nonce, requestNonce, entry } = turn;
      if (isFinal(entry?.status)) return;
      // The questions came as an event, ahead of the row.
      if (entry?.status === 'awaiting_user' && !isAnswered(row.blocks, findQuestions(entry.blocks))) return;
      promotePendingStream(conversationId, turn);
      // The row may overtake the first block's event, but hardly those of several.
      if (entry?.nonce === nonce && entry.blocks.length === 0 && row.blocks && row.blocks.length > 1)
        entry.hasGaps = true;
      if (requestNonce) state.handedOver.delete(requestNonce);
      state.pendingOperations.set(conversationId, requestNonce ?? pending ?? nonce);
      state.detachedAssistantNonces.set(conversationId, nonce);
    }

    function pause(turn: Turn): void {
      const { row, nonce, requestNonce, entry } = turn;
      // The answer came as an event, ahead of the row.
      if (entry?.nonce === nonce && isAnswered(entry.blocks, findQuestions(row.blocks))) return;
      promotePendingStream(conversationId, turn);
      if (requestNonce) {
        state.settleQuestion(conversationId, requestNonce);
        state.userNonceToConversationId.delete(requestNonce);
      }
      state.stopWaiting(conversationId);
      if (entry?.nonce === nonce) {
        entry.status = 'awaiting_user';
        if (row.blocks && (entry.hasGaps || lacksQuestions(entry, row)))
          entry.blocks = copyBlocks(row.blocks);
        entry.hasGaps = false;
      }
      flags = state.answerFlags(conversationId, pending);
    }
  }

  function syncPersistedAssistantSnapshots(conversationId: string, rows: PersistedRow[]): void {
    state.forgetSnapshots(conversationId);
    const requestNonceOf = requestNonceResolver(rows);
    for (const row of rows) {
      if (row.role !== 'assistant' || !row.nonce || isFinal(row.status)) continue;
      state.persistedAssistantSnapshots.set(row.nonce, {
        conversationId,
        nonce: row.nonce,
        requestNonce: requestNonceOf(row) ?? '',
        blocks: copyBlocks(row.blocks),
        model: row.model ?? state.catalogue.selectedModel,
        startedAt: row._creationTime ?? state.now()
      });
    }
    restoreActiveKnownStream(conversationId);
  }

  /** Takes the active conversation's turn up again that went on while it wasn't shown. */
  function restoreActiveKnownStream(conversationId: string): void {
    if (state.activeStreamConversationId !== conversationId) return;
    if (state.streamingAssistants.has(conversationId)) return;
    const requestNonce = state.pendingOperations.get(conversationId);
    const assistantNonce = state.detachedAssistantNonces.get(conversationId);
    if (!requestNonce || !assistantNonce) return;
    if (state.userNonceToConversationId.get(requestNonce) !== conversationId) return;
    const snapshot = state.persistedAssistantSnapshots.get(assistantNonce);
    if (snapshot?.conversationId !== conversationId) return;
    if (snapshot.requestNonce && snapshot.requestNonce !== requestNonce) return;
    const { blocks, model } = snapshot;
    const entry = state.hydrateStreamFromPersisted(conversationId, assistantNonce, blocks, model);
    entry.requestNonce = requestNonce;
    entry.hasGaps = true;
  }

  /** Only the active conversation's events come; whatever another one still draws from now on has gaps. */
  function setActiveStreamConversation(conversationId: string | null): void {
    state.isStreamIsolated = true;
    state.activeStreamConversationId = conversationId;
    for (const [id, entry] of state.streamingAssistants) if (id !== conversationId) entry.hasGaps = true;
    if (!conversationId) return;
    state.evictedConversations.delete(conversationId);
    restoreActiveKnownStream(conversationId);
  }

  /** Stored questions need no stand-in, and those that were given up for lost leave their draft again. */
  function clearConfirmedOptimisticMessages(conversationId: string, rows: PersistedRow[]): void {
    const waiting = state.optimisticUserMessages.get(conversationId) ?? [];
    if (waiting.length === 0 && state.returnedQuestions.size === 0) return;
    const stored = new Set(rows.map(({ nonce }) => nonce));
    for (const { nonce } of waiting)
      if (stored.has(nonce)) state.clearOptimisticMessage(conversationId, nonce);
    for (const [nonce, question] of state.returnedQuestions) {
      if (!stored.has(nonce)) continue;
      state.returnedQuestions.delete(nonce);
      state.drafts?.takeAway(question.conversationId, question.content);
    }
  }

  function clearSettledStream(conversationId: string, nonce: string): void {
    const entry = state.streamingAssistants.get(conversationId);
    if (entry?.nonce === nonce && isFinal(entry.status)) state.dropEntry(conversationId);
  }

  return {
    reconcilePersistedConversation,
    syncPersistedAssistantSnapshots,
    setActiveStreamConversation,
    clearConfirmedOptimisticMessages,
    clearSettledStream
  };
}
