import type * as data from '@halcyr/shared/dataService';
import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import type { ThinkingEffort } from '@halcyr/shared/messages';

/** What the local services store: the documents that the application reads, and what only they know of them. */

export type {
  ConversationMessage,
  EnvironmentMemory,
  ErDiagram,
  ErEdge,
  ErNode,
  Extract,
  Id,
  LlmMessageCall,
  Stored
} from '@halcyr/shared/dataService';

type Id = data.Id;
type Stored = data.Stored;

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

export interface Connection extends data.Connection {
  uris: { encryptedUri: string; accessLevel: string }[];
  /** Follows the sample database to its address. */
  isSample?: boolean;
}

export interface ConnectionList extends data.ConnectionList {
  /** New members of the organization follow it at once. */
  isForEveryone?: boolean;
}

export interface ConnectionListSubscription extends Stored, data.ConnectionListSubscription {
  userId: Id;
}

export interface Conversation extends data.Conversation {
  userId: Id;
}

export interface StreamSnapshot extends Stored, data.StreamSnapshot {
  conversationId: Id;
}

/** Sharer and recipient are one for a saved answer. */
export interface Share extends data.ConversationMessageShare {
  organizationId: Id;
  conversationId: Id;
  sourceMessageId: Id;
  sharedBy: Id;
  sharedWith: Id;
}

export interface UserPreferences extends Stored, data.UserPreferences {
  userId: Id;
}

export interface ConnectorWorker extends Stored, data.ConnectorWorker {
  organizationId: Id;
  /** Null for a worker older than revealable keys. */
  encryptedKey: string | null;
}

export interface ConnectorJob extends Stored, data.ConnectorJob {
  organizationId: Id;
  workerId: Id;
  kind: 'test' | 'extract';
  input: string;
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

/** What a provider of language models offered when it was last asked. */
export interface ModelList extends Stored {
  /** The provider, and the address where it isn't the usual one. */
  place: string;
  models: { name: string; displayName: string; releasedAt?: number; levels?: ThinkingEffort[] }[];
}

/** What a language model needs back of an answer that waits for its user. */
export interface RestingTurn extends Stored {
  messageId: Id;
  /** As the model's package keeps them. */
  messages: object[];
  /** The call that waits, as the provider knows it. */
  toolCallId: string;
  calls: Omit<data.LlmMessageCall, keyof Stored | 'messageId'>[];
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
  conversationMessages: data.ConversationMessage;
  streamSnapshots: StreamSnapshot;
  shares: Share;
  extracts: data.Extract;
  sharedExtracts: SharedExtract;
  artifacts: Artifact;
  userPreferences: UserPreferences;
  connectorWorkers: ConnectorWorker;
  connectorJobs: ConnectorJob;
  environmentMemories: data.EnvironmentMemory;
  erDiagrams: data.ErDiagram;
  llmMessageCalls: data.LlmMessageCall;
  modelLists: ModelList;
  restingTurns: RestingTurn;
}

export type DocumentType = keyof Documents;
