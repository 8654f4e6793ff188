import type { ChatMessage, MessageBlock, MessageMetadata, MessageStatus, StreamDelta } from '$lib/types/chat';

/** An answer while it is written. A conversation has at most one. */
export interface StreamingAssistant {
  /** "pending-" and the request nonce, until the backend has named the answer. */
  nonce: string;
  /** That of the question it answers; empty when the question isn't known. */
  requestNonce: string;
  blocks: MessageBlock[];
  model: string;
  startedAt: number;
  status: MessageStatus;
  metadata?: Partial<MessageMetadata>;
  error?: string;
  lastDelta?: StreamDelta;
  /** Some of its events never came here: it no longer grows, and what is stored of the answer is drawn instead. */
  hasGaps: boolean;
}

/** A question that isn't stored yet, as far as the window knows. */
export interface OptimisticMessage {
  nonce: string;
  content: string;
  timestamp: number;
}

/** The user's answer to one clarifying question card. */
export interface ToolAnswerState {
  conversationId: string;
  toolCallId: string;
  submissionNonce: string;
  /** Until the backend has accepted or refused it. */
  submitting: boolean;
  /** For the card. */
  error?: string;
}

/** An unfinished stored answer, from which the running one can be taken up again. */
export interface PersistedAssistantSnapshot {
  conversationId: string;
  nonce: string;
  /** Empty when the question isn't known. */
  requestNonce: string;
  blocks: MessageBlock[];
  model: string;
  startedAt: number;
}

/** A stored message, as far as the store reads it. */
export type PersistedRow = Pick<
  ChatMessage,
  '_id' | 'role' | 'nonce' | 'requestNonce' | 'metadata' | 'status' | 'blocks' | 'model'
> & { _creationTime?: number };

/** Where the text of a question waits that the backend didn't take. */
export interface QuestionDrafts {
  /** Keeps the text, ahead of what the user has written meanwhile. */
  giveBack(conversationId: string, text: string): void;
  /** Drops the text if it still stands there unchanged. */
  takeAway(conversationId: string, text: string): void;
}
