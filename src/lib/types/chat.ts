import type {
  AgentOrigin,
  MessageBlock,
  MessageMetadata,
  MessageStatus,
  StoredMetadata
} from '@halcyr/shared/messages';

export type * from '@halcyr/shared/messages';

export { LANGUAGES } from '@halcyr/shared/languages';

/** In menu order. */
export const THEMES = ['light', 'dark', 'system'] as const;
export type Theme = (typeof THEMES)[number];

/** Nothing more comes of the turn. */
export const isFinal = (status: MessageStatus | undefined): boolean =>
  status === 'complete' || status === 'error';

/** The agent is at work on the answer, and doesn't wait for the user. */
export const isRunning = (status: MessageStatus | undefined): boolean =>
  status === 'pending' || status === 'resuming';

/** Whether a stored message is all there; older ones have no status. */
export const isEnded = ({ status = 'complete' }: { status?: MessageStatus }): boolean => isFinal(status);

/** The last piece of text that a running answer received. */
export interface StreamDelta {
  seq: number;
  blockIndex: number;
  delta: string;
}

export interface ChatMessage {
  /** A row that isn't stored yet bears its nonce here. */
  _id: string;
  _creationTime: number;
  conversationId?: string;
  role: 'user' | 'assistant';
  content: string;
  blocks?: MessageBlock[];
  status?: MessageStatus;
  errorCode?: string;
  errorMessage?: string;
  model?: string;
  nonce?: string;
  requestNonce?: string;
  metadata?: StoredMetadata;
  agentOrigin?: AgentOrigin;
  streaming?: boolean;
  streamDelta?: StreamDelta | null;
}

/** The metadata stored with a message, complete; the model is the message's own. */
export function toMessageMetadata(
  stored: Partial<MessageMetadata> | null | undefined,
  model: string
): MessageMetadata {
  const { llmKey, thinkingEffort, pricing, followUps } = stored ?? {};
  return {
    upCount: stored?.upCount ?? 0,
    downCount: stored?.downCount ?? 0,
    readChars: stored?.readChars ?? 0,
    writeChars: stored?.writeChars ?? 0,
    secondsToComplete: stored?.secondsToComplete ?? 0,
    inputTokens: stored?.inputTokens ?? 0,
    outputTokens: stored?.outputTokens ?? 0,
    model,
    ...(llmKey && { llmKey }),
    ...(thinkingEffort && { thinkingEffort }),
    ...(pricing && { pricing }),
    ...(followUps && { followUps })
  };
}
