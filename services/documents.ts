import type { DatabaseType } from '@halcyr/shared/databases';
import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import type {
  AgentOrigin,
  MessageBlock,
  MessageStatus,
  StoredMetadata,
  ThinkingEffort
} from '@halcyr/shared/messages';

export type Id = string;

/** What every stored document carries beside its own fields. */
export interface Stored {
  _id: Id;
  _creationTime: number;
}

export interface User extends Stored {
  clerkUserId: string;
  firstName: string | null;
  lastName: string | null;
  email: string;
  imageUrl?: string;
  isStaff?: boolean;
  /** Offered for a click on the sign-in page, with this line below the name. */
  introduction?: { en: string; ar: string };
}

export interface Organization extends Stored {
  clerkOrgId: string;
  name: string;
  slug: string | null;
  imageUrl?: string;
  /** 64 hex digits. */
  encryptionKey: string;
}

export interface Membership extends Stored {
  organizationId: Id;
  userId: Id;
  role: 'org:admin' | 'org:member';
}

/** A signed-in application; its `_id` is the session id. */
export interface Session extends Stored {
  userId: Id;
  revokedAt?: number;
}

/** What signs the tokens, so that they outlive a restart. */
export interface SigningKey extends Stored {
  secret: string;
}

export interface Connection extends Stored {
  name: string;
  organizationId: Id;
  type: DatabaseType;
  runtime?: 'local' | 'connector';
  connectorWorkerId?: Id;
  uris: { encryptedUri: string; accessLevel: string }[];
  /** Follows the sample database to its address. */
  isSample?: boolean;
}

/** An environment: the connections that one conversation may ask. */
export interface ConnectionList extends Stored {
  name: string;
  organizationId: Id;
  connectionIds: Id[];
  summary?: string;
  summaryFull?: string;
  summaryGeneratedAt?: number;
  /** New members of the organization follow it at once. */
  isForEveryone?: boolean;
}

export interface ConnectionListSubscription extends Stored {
  userId: Id;
  connectionListId: Id;
}

export interface Conversation extends Stored {
  userId: Id;
  organizationId: Id;
  connectionListId: Id;
  name?: string;
  model?: string;
  isPinned?: boolean;
  settledAt?: number;
  archivedAt?: number;
  lastActivityAt?: number;
  lastFinishedAt?: number;
  lastAssistantStatus?: MessageStatus;
  agentOrigin?: AgentOrigin;
  intentRecap?: string;
  recapUpdatedAt?: number;
  recapLastMessageId?: Id;
  pendingRecapAfterMessageId?: Id;
  sentiment?: 'positive' | 'neutral' | 'mixed' | 'negative';
  sentimentReason?: string;
}

export interface ConversationMessage extends Stored {
  conversationId: Id;
  role: 'user' | 'assistant';
  content: string;
  nonce: string;
  agentOrigin?: AgentOrigin;
  status?: MessageStatus;
  blocks?: MessageBlock[];
  model?: string;
  errorCode?: string;
  errorMessage?: string;
  requestNonce?: string;
  metadata?: StoredMetadata;
}

/** What a running turn has said so far, for a window that opens in mid-turn. */
export interface StreamSnapshot extends Stored {
  conversationId: Id;
  messageId: Id;
  content: string;
  blocks: MessageBlock[];
}

/** A frozen copy of an answer; sharer and recipient are one for a saved answer. */
export interface Share extends Stored {
  organizationId: Id;
  conversationId: Id;
  sourceMessageId: Id;
  title?: string;
  conversationTitle?: string;
  questionContent: string;
  answerContent: string;
  answerBlocks: MessageBlock[];
  model: string;
  note?: string;
  sharedByName: string;
  sharedByImageUrl?: string;
  sharedBy: Id;
  sharedWith: Id;
  readAt?: number;
  archivedAt?: number;
}

export interface Extract extends Stored {
  conversationId: Id;
  toolName: string;
  nonce?: string;
  /** The first version; absent on the first version itself. */
  lineageId?: Id;
  status: 'pending' | 'uploaded' | 'failed';
  error?: string;
  columns: ColumnDescriptor[];
  rowCount: number;
  sizeBytes?: number;
  uploadedAt?: number;
  storageKey?: string;
}

/** The copy of an extract that came along with a share; its `_id` is the shared extract's id. */
export interface SharedExtract extends Stored {
  shareId: Id;
  columns: ColumnDescriptor[];
  rowCount: number;
  storageKey: string;
}

/** A report as PDF; `shareId` marks the copy that came along with a share. */
export interface Artifact extends Stored {
  conversationId: Id;
  shareId?: Id;
  filename: string;
  storageKey: string;
  sizeBytes: number;
}

export interface UserPreferences extends Stored {
  userId: Id;
  language?: 'en' | 'ar';
  theme?: 'light' | 'dark' | 'system';
  favoriteModelIds?: string[];
  modelReasoningPreferences?: Record<string, ThinkingEffort>;
}

export interface ConnectorWorker extends Stored {
  organizationId: Id;
  name: string;
  status: 'active' | 'revoked';
  keyPrefix?: string;
  version?: string;
  lastSeenAt: number | null;
  /** Null for a worker older than revealable keys. */
  encryptedKey: string | null;
}

export interface ConnectorJob extends Stored {
  organizationId: Id;
  workerId: Id;
  kind: 'test' | 'extract';
  input: string;
  status: 'waiting' | 'running' | 'completed' | 'failed' | 'expired';
  result?: string;
  error?: string;
}

export interface EnvironmentMemory extends Stored {
  connectionListId: Id;
  scope: 'shared' | 'user';
  userId: Id;
  content: string;
  source?: string;
}

export interface ErNode {
  schema?: string;
  table: string;
  position?: { x: number; y: number };
  columns: { name: string; type?: string; isPrimaryKey: boolean; isNullable: boolean }[];
}

export interface ErEdge {
  id: Id;
  fromSchema?: string;
  fromTable: string;
  fromColumn: string;
  toSchema?: string;
  toTable: string;
  toColumn: string;
  source: 'user' | 'ai_declared' | 'ai_inferred';
  reason: string;
}

export interface ErDiagram extends Stored {
  connectionListId: Id;
  nodes: ErNode[];
  edges: ErEdge[];
}

/** One model call of an answer, for the usage diagnostics. */
export interface LlmMessageCall extends Stored {
  messageId: Id;
  callNumber: number;
  segmentId: string;
  requestedModel: string;
  reportedModel: string | null;
  provider: 'anthropic' | 'openai' | 'openrouter' | 'google';
  status: 'completed' | 'failed';
  blockStart: number;
  blockEndExclusive: number;
  usageReported: boolean;
  usageAvailable: boolean;
  cacheReadAvailable: boolean;
  cacheWriteAvailable: boolean;
  inputTokens: number | null;
  outputTokens: number | null;
  freshInputTokens: number | null;
  cacheReadTokens: number | null;
  cacheWriteTokens: number | null;
  durationMs: number | null;
  cacheDetail: 'complete' | 'partial' | 'unreported' | 'invalid';
  costUsd: number | null;
  costSource: 'computed' | 'provider-reported' | null;
}

/** Every document type of the store under its name. */
export interface Documents {
  users: User;
  organizations: Organization;
  memberships: Membership;
  sessions: Session;
  signingKeys: SigningKey;
  connections: Connection;
  connectionLists: ConnectionList;
  connectionListSubscriptions: ConnectionListSubscription;
  conversations: Conversation;
  conversationMessages: ConversationMessage;
  streamSnapshots: StreamSnapshot;
  shares: Share;
  extracts: Extract;
  sharedExtracts: SharedExtract;
  artifacts: Artifact;
  userPreferences: UserPreferences;
  connectorWorkers: ConnectorWorker;
  connectorJobs: ConnectorJob;
  environmentMemories: EnvironmentMemory;
  erDiagrams: ErDiagram;
  llmMessageCalls: LlmMessageCall;
}

export type DocumentType = keyof Documents;
