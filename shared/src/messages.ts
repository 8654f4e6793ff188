/** The parts of a stored message, as every side reads them. */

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

/** Stands as the model of what no language model wrote. */
export const RULES_MODEL = 'rules';

export type ThinkingEffort = 'none' | 'minimal' | 'low' | 'medium' | 'high' | 'xhigh' | 'max';

/** A coding agent that asked on the user's behalf. */
export interface AgentOrigin {
  clientName: string;
  clientVersion?: string;
  /** The model that the agent says it is. */
  callerModel?: string;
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

/** Where a suggested question leads from the one before. */
export const FOLLOW_UP_KINDS = ['narrow', 'widen', 'verify'] as const;

export interface FollowUpSuggestion {
  kind: (typeof FOLLOW_UP_KINDS)[number];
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

/** What is stored of it with a message; an answer names the stored question that it answers. */
export type StoredMetadata = Partial<MessageMetadata> & { requestMessageId?: string };
