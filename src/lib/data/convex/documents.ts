import type { AgentOrigin, MessageBlock, MessageStatus, Theme, ThinkingEffort } from '$lib/types/chat';

/** The backend's documents, as far as the screens read them. */

interface Stored {
  _id: string;
  /** Milliseconds since the epoch, like every time here. */
  _creationTime: number;
}

export interface LookupIds {
  /** The data service's own id of the organization; every organization query needs it. */
  organizationId?: string | null;
}

export interface Connection extends Stored {
  name: string;
  type: string;
  organizationId: string;
  /** Absent means "local". */
  runtime?: 'local' | 'connector';
  connectorWorkerId?: string;
  /** Only the first is used. */
  uris: { encryptedUri: string; accessLevel?: string }[];
}

export interface NewConnection {
  name: string;
  type: string;
  encryptedUri: string;
  accessLevel: string;
  organizationId: string;
  runtime?: 'connector';
  connectorWorkerId?: string;
}

/** An environment: the connections that one conversation may ask. */
export interface ConnectionList extends Stored {
  name: string;
  organizationId: string;
  connectionIds: string[];
  /** One line. */
  summary?: string;
  /** Markdown. */
  summaryFull?: string;
  summaryGeneratedAt?: number;
}

/** An environment that the user has chosen to see. */
export interface ConnectionListSubscription {
  connectionListId: string;
}

/** A conversation as the lists show it. */
export interface ConversationDigest extends Stored {
  /** Absent until the backend has titled it. */
  name?: string;
  connectionListId: string;
  model?: string;
  isPinned?: boolean;
  settledAt?: number;
  archivedAt?: number;
  lastActivityAt?: number;
  lastAssistantStatus?: MessageStatus;
  /** When the last turn completed or failed. */
  lastFinishedAt?: number;
  agentOrigin?: AgentOrigin;
  /** Only where it was asked for. */
  intentRecap?: string;
}

export interface Conversation extends ConversationDigest {
  organizationId: string;
  recapUpdatedAt?: number;
  recapLastMessageId?: string;
  pendingRecapAfterMessageId?: string;
  sentiment?: 'positive' | 'neutral' | 'mixed' | 'negative';
  sentimentReason?: string;
}

export interface ConversationRecap {
  intentRecap?: string;
  recapUpdatedAt?: number;
}

/** What a running turn has said so far. */
export interface StreamSnapshot {
  messageId: string;
  content: string;
  blocks: MessageBlock[];
}

/** A frozen copy of an answer, saved or shared. */
export interface ConversationMessageShare extends Stored {
  title?: string;
  conversationTitle?: string;
  questionContent: string;
  answerContent: string;
  answerBlocks: MessageBlock[];
  model: string;
  note?: string;
  sharedByName: string;
  sharedByImageUrl?: string;
  sharedBy?: string;
  sharedWith?: string;
  readAt?: number;
  archivedAt?: number;
}

/** Which message of a conversation the user saved, and as what. */
export interface SavedMessage {
  sourceMessageId: string;
  shareId: string;
}

export interface UserPreferences {
  language?: 'en' | 'ar';
  theme?: Theme;
  favoriteModelIds?: string[];
  modelReasoningPreferences?: Record<string, ThinkingEffort>;
}

export interface BackendUser {
  _id: string;
  clerkUserId: string;
}

export interface UsageTotals {
  /** The period that the backend used; it limits the request's. */
  days: number;
  totalTokens: number;
  totalCostUsd: number;
}

export interface OrganizationMembership {
  organizationId: string;
  /** The sign-in service's id. */
  id: string;
  name?: string;
  slug?: string;
  imageUrl?: string;
  role: string;
}

export interface OrganizationMember {
  userId: string;
  clerkUserId: string;
  name: string;
  email?: string;
}
