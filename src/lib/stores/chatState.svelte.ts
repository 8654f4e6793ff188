/* eslint-disable svelte/prefer-svelte-reactivity -- What nobody draws needs no signals. */
import { SvelteMap } from 'svelte/reactivity';
import { isFinal, isRunning, type MessageBlock } from '$lib/types/chat';
import { ModelCatalogue } from './modelCatalogue.svelte';
import type {
  OptimisticMessage,
  PersistedAssistantSnapshot,
  QuestionDrafts,
  StreamingAssistant,
  ToolAnswerState
} from './types';

const PLACEHOLDER_PREFIX = 'pending-';

export const placeholderNonce = (requestNonce: string): string => PLACEHOLDER_PREFIX + requestNonce;

/** The backend hasn't named the answer yet. */
export const isPlaceholder = ({ nonce }: StreamingAssistant): boolean => nonce.startsWith(PLACEHOLDER_PREFIX);

/** An answer that waits for the user doesn't count: a new question may take its place. */
export const isLiveTurn = (entry: StreamingAssistant | undefined): entry is StreamingAssistant =>
  isRunning(entry?.status);

export const toolAnswerKey = (conversationId: string, toolCallId: string): string =>
  `${conversationId}:${toolCallId}`;

export const copyBlocks = (blocks: MessageBlock[] = []): MessageBlock[] =>
  blocks.map((block) => ({ ...block }));

/** Readers of any part of it are told when that part changes. */
function observed<T extends object>(value: T): T {
  const proxy = $state(value);
  return proxy;
}

function deleteWhere<Key, Value>(map: Map<Key, Value>, isUnwanted: (value: Value, key: Key) => boolean) {
  for (const [key, value] of [...map]) if (isUnwanted(value, key)) map.delete(key);
}

/**
 * What the window knows of its conversations beyond their stored rows: questions on their way, the answer that is
 * being written, answers to clarifying questions, and the nonces that lead an event to its conversation.
 */
export class ChatState {
  readonly catalogue = new ModelCatalogue();
  language = $state('en');

  /** By conversation, like every map here that doesn't say otherwise. */
  readonly optimisticUserMessages = new SvelteMap<string, OptimisticMessage[]>();
  readonly streamingAssistants = new SvelteMap<string, StreamingAssistant>();
  /** Answers that ended and gave way before their rows had; they stand in for those until then. */
  readonly finishedAnswers = new SvelteMap<string, StreamingAssistant[]>();
  /**
   * What the conversation still waits for: the nonce of a question, of a submitted answer, or of an answer that was
   * begun elsewhere.
   */
  readonly pendingOperations = new SvelteMap<string, string>();
  /** By `toolAnswerKey`. */
  readonly toolAnswerStates = new SvelteMap<string, ToolAnswerState>();

  /** The nonce of a running answer that isn't drawn from its events. */
  readonly detachedAssistantNonces = new Map<string, string>();
  /** Conversations to forget as soon as nothing of theirs is on its way any more. */
  readonly evictedConversations = new Set<string>();
  readonly userNonceToConversationId = new Map<string, string>();
  readonly assistantNonceToConversationId = new Map<string, string>();
  /** By the answer's nonce. */
  readonly persistedAssistantSnapshots = new Map<string, PersistedAssistantSnapshot>();

  /** Nonces of questions and answers that the host took and the agent doesn't yet show to have taken up. */
  readonly handedOver = new Set<string>();
  /** Questions whose text went back into a draft, by nonce. */
  readonly returnedQuestions = new Map<string, { conversationId: string; content: string }>();
  drafts: QuestionDrafts | null = null;

  activeStreamConversationId: string | null = null;
  /** Until a conversation has been activated, the events of all are drawn. */
  isStreamIsolated = false;

  constructor(readonly now: () => number) {}

  isDetachedConversation(conversationId: string): boolean {
    return this.isStreamIsolated && conversationId !== this.activeStreamConversationId;
  }

  /** Replaces the conversation's entry, and answers the new one as its readers see it. */
  startEntry(
    conversationId: string,
    entry: Pick<StreamingAssistant, 'nonce' | 'requestNonce' | 'model'> & Partial<StreamingAssistant>
  ): StreamingAssistant {
    this.keepFinishedAnswer(conversationId);
    const started = observed<StreamingAssistant>({
      blocks: [],
      startedAt: this.now(),
      status: 'pending',
      hasGaps: false,
      ...entry
    });
    this.streamingAssistants.set(conversationId, started);
    return started;
  }

  dropEntry(conversationId: string): void {
    const entry = this.streamingAssistants.get(conversationId);
    if (!entry) return;
    this.assistantNonceToConversationId.delete(entry.nonce);
    this.streamingAssistants.delete(conversationId);
  }

  /** The stored row of an answer that has just ended may still lack its end. */
  private keepFinishedAnswer(conversationId: string): void {
    const entry = this.streamingAssistants.get(conversationId);
    if (!entry || !isFinal(entry.status) || isPlaceholder(entry) || entry.hasGaps) return;
    this.finishedAnswers.set(conversationId, [...(this.finishedAnswers.get(conversationId) ?? []), entry]);
  }

  /** Forgets the finished answers whose rows have ended too, and answers the nonces of the others. */
  settleFinishedAnswers(conversationId: string, isEnded: (nonce: string) => boolean): Set<string> {
    const kept = this.finishedAnswers.get(conversationId) ?? [];
    const left = kept.filter(({ nonce }) => !isEnded(nonce));
    if (left.length === 0) this.finishedAnswers.delete(conversationId);
    else if (left.length < kept.length) this.finishedAnswers.set(conversationId, left);
    return new Set(left.map(({ nonce }) => nonce));
  }

  streamForNonce(assistantNonce: string): StreamingAssistant | undefined {
    const conversationId = this.assistantNonceToConversationId.get(assistantNonce);
    const entry = conversationId && this.streamingAssistants.get(conversationId);
    return entry && entry.nonce === assistantNonce ? entry : undefined;
  }

  answerFlags(conversationId: string, pendingNonce: string | undefined) {
    const answers = this.answersOf(conversationId);
    return {
      /** The conversation waits for one of its answers. */
      correlated: answers.some(({ submissionNonce }) => submissionNonce === pendingNonce),
      submitting: answers.some(({ submitting }) => submitting)
    };
  }

  answersOf(conversationId: string): ToolAnswerState[] {
    return [...this.toolAnswerStates.values()].filter((answer) => answer.conversationId === conversationId);
  }

  findToolAnswerBySubmissionNonce(submissionNonce: string): ToolAnswerState | undefined {
    return [...this.toolAnswerStates.values()].find((answer) => answer.submissionNonce === submissionNonce);
  }

  setToolAnswer(answer: ToolAnswerState): void {
    this.toolAnswerStates.set(toolAnswerKey(answer.conversationId, answer.toolCallId), observed(answer));
  }

  /** The backend has spoken, or never will. */
  endSubmission(answer: ToolAnswerState, error?: string): void {
    answer.submitting = false;
    answer.error = error;
    this.handedOver.delete(answer.submissionNonce);
    this.settleEvicted(answer.conversationId);
  }

  forgetAnswers(conversationId: string, isUnwanted: (answer: ToolAnswerState) => boolean = () => true): void {
    for (const answer of this.answersOf(conversationId).filter(isUnwanted)) {
      this.handedOver.delete(answer.submissionNonce);
      this.toolAnswerStates.delete(toolAnswerKey(conversationId, answer.toolCallId));
    }
  }

  /** The question has reached the agent, or never will. */
  settleQuestion(conversationId: string, nonce: string): void {
    this.handedOver.delete(nonce);
    this.clearOptimisticMessage(conversationId, nonce);
  }

  clearOptimisticMessage(conversationId: string, nonce: string): void {
    const messages = this.optimisticUserMessages.get(conversationId);
    if (!messages?.some((message) => message.nonce === nonce)) return;
    const left = messages.filter((message) => message.nonce !== nonce);
    if (left.length > 0) this.optimisticUserMessages.set(conversationId, left);
    else {
      this.optimisticUserMessages.delete(conversationId);
      this.settleEvicted(conversationId);
    }
  }

  /** Nobody will answer the question. Unless it is stored, its text goes back to where it was written. */
  returnQuestion(conversationId: string, nonce: string): void {
    const messages = this.optimisticUserMessages.get(conversationId);
    const content = messages?.find((message) => message.nonce === nonce)?.content;
    this.settleQuestion(conversationId, nonce);
    if (content === undefined) return;
    this.returnedQuestions.set(nonce, { conversationId, content });
    this.drafts?.giveBack(conversationId, content);
  }

  /** Makes an entry of what is stored of an answer. */
  hydrateStreamFromPersisted(
    conversationId: string,
    assistantNonce: string,
    blocks: MessageBlock[],
    model: string
  ): StreamingAssistant {
    const snapshot = this.persistedAssistantSnapshots.get(assistantNonce);
    this.assistantNonceToConversationId.set(assistantNonce, conversationId);
    return this.startEntry(conversationId, {
      nonce: assistantNonce,
      requestNonce: snapshot?.requestNonce ?? '',
      blocks: copyBlocks(blocks),
      model,
      startedAt: snapshot?.startedAt ?? this.now()
    });
  }

  /** The card may be answered again. */
  releaseResumingStream(conversationId: string): void {
    const entry = this.streamingAssistants.get(conversationId);
    if (entry?.status === 'resuming') entry.status = 'awaiting_user';
    this.stopWaiting(conversationId);
  }

  stopWaiting(conversationId: string): void {
    this.pendingOperations.delete(conversationId);
    this.detachedAssistantNonces.delete(conversationId);
  }

  /** Drops what is drawn, and keeps what leads back to a running answer. */
  detachConversationState(conversationId: string): void {
    const entry = this.streamingAssistants.get(conversationId);
    if (isLiveTurn(entry)) {
      if (entry.requestNonce) this.pendingOperations.set(conversationId, entry.requestNonce);
      if (!isPlaceholder(entry)) this.detachedAssistantNonces.set(conversationId, entry.nonce);
    }
    this.keepFinishedAnswer(conversationId);
    this.dropEntry(conversationId);
    this.forgetSnapshots(conversationId);
  }

  forgetSnapshots(conversationId: string): void {
    deleteWhere(this.persistedAssistantSnapshots, (snapshot) => snapshot.conversationId === conversationId);
  }

  /** Forgets a conversation that is no longer kept warm, at the latest when nothing of it is on its way any more. */
  evictDormantConversationState(conversationId: string): void {
    this.detachConversationState(conversationId);
    this.finishedAnswers.delete(conversationId);
    const isUnacknowledged =
      this.optimisticUserMessages.has(conversationId) || this.answerFlags(conversationId, '').submitting;
    if (isUnacknowledged) this.evictedConversations.add(conversationId);
    else {
      this.evictedConversations.delete(conversationId);
      this.stopWaiting(conversationId);
      const isOwn = (id: string) => id === conversationId;
      deleteWhere(this.userNonceToConversationId, isOwn);
      deleteWhere(this.assistantNonceToConversationId, isOwn);
    }
    this.forgetAnswers(conversationId, ({ submitting }) => !submitting);
  }

  settleEvicted(conversationId: string): void {
    if (this.evictedConversations.has(conversationId)) this.evictDormantConversationState(conversationId);
  }

  /** Nothing of one user's or organization's conversations may reach the next. */
  clearAllConversationState(): void {
    const all = [
      this.optimisticUserMessages,
      this.streamingAssistants,
      this.finishedAnswers,
      this.pendingOperations,
      this.toolAnswerStates,
      this.detachedAssistantNonces,
      this.evictedConversations,
      this.userNonceToConversationId,
      this.assistantNonceToConversationId,
      this.persistedAssistantSnapshots,
      this.handedOver,
      this.returnedQuestions
    ];
    for (const part of all) part.clear();
    this.activeStreamConversationId = null;
  }
}
