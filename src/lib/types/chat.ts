import type { ThinkingEffort } from '$bridge/types';

export type { ThinkingEffort };

/** The languages of the interface, in menu order. */
export const LANGUAGES = [
  { code: 'en', label: 'English' },
  { code: 'ar', label: 'العربية' }
] as const;

/** In menu order. */
export const THEMES = ['light', 'dark', 'system'] as const;
export type Theme = (typeof THEMES)[number];

export interface MessageBlock {
  type: 'thinking' | 'text' | 'tool_use' | 'tool_result';
  /** Reasoning, markdown, the tool's input as JSON text, or its result. */
  text: string;
  /** Pairs a tool's use with its result. */
  toolCallId?: string;
  toolName?: string;
}

/** Only "complete" and "error" are final. */
export type MessageStatus = 'pending' | 'awaiting_user' | 'resuming' | 'complete' | 'error';

/** A coding agent that asked on the user's behalf. */
export interface AgentOrigin {
  clientName: string;
  clientVersion?: string;
  /** The model that the agent says it is. */
  callerModel?: string;
}

/** The last piece of text that a running answer received. */
export interface StreamDelta {
  seq: number;
  blockIndex: number;
  delta: string;
}

export interface PriceRow {
  /** Tokens. */
  qty: number;
  /** US dollars for a million tokens. */
  rate: number;
  subtotal: number;
}

export interface MessagePricing {
  /** US dollars. */
  total: number;
  model: string;
  trace: string;
  breakdown?: {
    input: PriceRow;
    output: PriceRow;
    cache?: { read?: PriceRow; write5m?: PriceRow; write1h?: PriceRow };
  };
}

/** Whose provider key served a turn: "halcyr" is the product's own, anything else the organization's. */
export interface LlmKeyInfo {
  source: string;
  maskedKey: string;
}

export interface FollowUpSuggestion {
  kind: 'narrow' | 'widen' | 'verify';
  question: string;
}

export interface MessageMetadata {
  upCount: number;
  downCount: number;
  readChars: number;
  writeChars: number;
  secondsToComplete: number;
  inputTokens: number;
  outputTokens: number;
  model: string;
  llmKey?: LlmKeyInfo;
  thinkingEffort?: ThinkingEffort;
  pricing?: MessagePricing;
  followUps?: FollowUpSuggestion[];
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
  /** A stored answer names the stored question that it answers. */
  metadata?: Partial<MessageMetadata> & { requestMessageId?: string };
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
