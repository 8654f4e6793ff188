import type { FunctionReference } from 'convex/server';
import type { ColumnDescriptor } from './extracts.ts';
import type { Language } from './languages.ts';
import type { AgentOrigin, MessageBlock, MessageStatus, StoredMetadata, ThinkingEffort } from './messages.ts';

/** The data service: its documents, and every function that is called by name. */

export type Id = string;

/** What every stored document carries beside its own fields. */
export interface Stored {
  _id: Id;
  /** Milliseconds since the epoch, like every time here. */
  _creationTime: number;
}

/**
 * So many conversations are listed at most, the newest ones. The list is of all organizations, and the window shows one:
 * the data service must keep the newest of each among them.
 */
export const CONVERSATIONS_LISTED = 100;

export interface LookupIds {
  /** The data service's own id of the organization; every organization query needs it. */
  organizationId?: Id | null;
}

export interface Connection extends Stored {
  name: string;
  type: string;
  organizationId: Id;
  /** Absent means "local". */
  runtime?: 'local' | 'connector';
  connectorWorkerId?: Id;
  /** Only the first is used. */
  uris: { encryptedUri: string; accessLevel?: string }[];
}

export interface NewConnection {
  name: string;
  type: string;
  encryptedUri: string;
  accessLevel: string;
  organizationId: Id;
  runtime?: 'connector';
  connectorWorkerId?: Id;
}

/** An environment: the connections that one conversation may ask. */
export interface ConnectionList extends Stored {
  name: string;
  organizationId: Id;
  connectionIds: Id[];
  /** One line. */
  summary?: string;
  /** Markdown. */
  summaryFull?: string;
  summaryGeneratedAt?: number;
}

/** An environment that the user has chosen to see. */
export interface ConnectionListSubscription {
  connectionListId: Id;
}

/** A conversation as the lists show it. */
export interface ConversationDigest extends Stored {
  /** Absent until the backend has titled it. */
  name?: string;
  connectionListId: Id;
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
  organizationId: Id;
  recapUpdatedAt?: number;
  recapLastMessageId?: Id;
  pendingRecapAfterMessageId?: Id;
  sentiment?: 'positive' | 'neutral' | 'mixed' | 'negative';
  sentimentReason?: string;
}

export interface ConversationRecap {
  intentRecap?: string;
  recapUpdatedAt?: number;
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

/** What a running turn has said so far. */
export interface StreamSnapshot {
  messageId: Id;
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
  sharedBy?: Id;
  sharedWith?: Id;
  readAt?: number;
  archivedAt?: number;
}

/** As the lists show it: a thousand whole answers would be tens of megabytes, anew with each change of one. */
export type ListedShare = Omit<ConversationMessageShare, 'answerBlocks'>;

/** Which message of a conversation the user saved, and as what. */
export interface SavedMessage {
  sourceMessageId: Id;
  shareId: Id;
}

/** The full result of a query, stored as a file; `storageKey` is the backend's own affair. */
export interface Extract extends Stored {
  conversationId: Id;
  toolName: string;
  /** The tool call's id. */
  nonce?: string;
  /** The first version; absent on the first version itself. */
  lineageId?: Id;
  status: 'pending' | 'uploaded' | 'failed';
  error?: string;
  columns: ColumnDescriptor[];
  rowCount: number;
  sizeBytes?: number;
  uploadedAt?: number;
  /** Names the stored file. */
  storageKey?: string;
}

export interface NewExtract extends Record<string, unknown> {
  conversationId: Id;
  toolName: string;
  nonce?: string;
  lineageId?: Id;
  columns: ColumnDescriptor[];
  rowCount: number;
}

/** An extract that came along with a shared answer. */
export interface SharedExtractView {
  sharedExtractId: Id;
  columns: ColumnDescriptor[];
  rowCount: number;
  storageKey?: string;
  status?: string;
  error?: string;
}

export interface UserPreferences {
  language?: Language;
  theme?: 'light' | 'dark' | 'system';
  favoriteModelIds?: string[];
  modelReasoningPreferences?: Record<string, ThinkingEffort>;
}

export interface BackendUser {
  _id: Id;
  /** The sign-in service's id. */
  clerkUserId: string;
}

export interface UsageTotals {
  /** The period that the backend used; it limits the request's. */
  days: number;
  totalTokens: number;
  totalCostUsd: number;
}

export interface OrganizationMembership {
  organizationId: Id;
  /** The sign-in service's id. */
  id: string;
  name?: string;
  slug?: string;
  imageUrl?: string;
  role: string;
}

export interface OrganizationMember {
  userId: Id;
  clerkUserId: string;
  name: string;
  email?: string;
}

/** A service in the customer's network that runs queries on databases that this computer can't reach. */
export interface ConnectorWorker {
  _id: Id;
  name: string;
  status: 'active' | 'revoked';
  /** The last heartbeat; null when it never connected. */
  lastSeenAt: number | null;
  /** The first characters of its key. */
  keyPrefix?: string;
  version?: string;
}

export interface ConnectorJob {
  status: 'waiting' | 'running' | 'completed' | 'failed' | 'expired';
  /** JSON text. */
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

export interface Page<Row> {
  page: Row[];
  isDone: boolean;
  continueCursor: string;
}

interface PaginationOptions {
  numItems: number;
  cursor: string | null;
  endCursor?: string | null;
}

type Kind = 'query' | 'mutation' | 'action';
interface Signature<K extends Kind, Args, Answer> {
  kind: K;
  args: Args;
  answer: Answer;
}
type Query<Args, Answer> = Signature<'query', Args, Answer>;
/** Most answer nothing. */
type Mutation<Args, Answer = null> = Signature<'mutation', Args, Answer>;
type Action<Args, Answer> = Signature<'action', Args, Answer>;

type Nothing = Record<string, never>;
interface OfOrganization {
  organizationId: Id;
}
interface OfEnvironment {
  connectionListId: Id;
}
interface OfConversation {
  conversationId: Id;
}
interface ById {
  id: Id;
}

/** Every function by its name, with what it takes and answers. */
export interface DataFunctions {
  'billing:getUsageTotals': Query<OfOrganization & { days?: number }, UsageTotals>;

  'connectionActions:getOrgEncryptionKey': Action<{ clerkOrgId: string }, string>;
  'connectionLists:create': Mutation<{ name: string; connectionIds: Id[]; organizationId: Id }, Id>;
  'connectionLists:get': Query<ById, ConnectionList | null>;
  'connectionLists:list': Query<OfOrganization, ConnectionList[]>;
  'connectionLists:rename': Mutation<{ id: Id; name: string }>;
  'connectionListSubscriptions:list': Query<Nothing, ConnectionListSubscription[]>;
  'connectionListSubscriptions:subscribe': Mutation<OfEnvironment>;
  'connectionListSubscriptions:unsubscribe': Mutation<OfEnvironment>;
  'connections:create': Mutation<NewConnection, Id>;
  'connections:list': Query<OfOrganization, Connection[]>;
  'connections:lookupIds': Query<{ clerkUserId: string; clerkOrgId?: string }, LookupIds | null>;
  'connections:update': Mutation<{ connectionId: Id; name?: string; connectorWorkerId?: Id }>;

  'connectorActions:registerWorker': Action<{ organizationId: Id; name: string }, { key: string }>;
  'connectorJobs:enqueue': Mutation<{ connectionId: Id; kind: 'test' | 'extract'; input: string }, Id>;
  'connectorJobs:enqueueTest': Mutation<{ targetWorkerId: Id; input: string }, Id>;
  'connectorJobs:get': Query<{ jobId: Id }, ConnectorJob | null>;
  'connectorWorkers:getEncryptedKey': Query<{ workerId: Id }, string | null>;
  'connectorWorkers:list': Query<OfOrganization, ConnectorWorker[]>;
  'connectorWorkers:remove': Mutation<{ workerId: Id }>;
  'connectorWorkers:rename': Mutation<{ workerId: Id; name: string }>;
  'connectorWorkers:revoke': Mutation<{ workerId: Id }>;

  'conversations:archive': Mutation<ById>;
  'conversations:create': Mutation<{ connectionListId: Id; model?: string; agentOrigin?: AgentOrigin }, Id>;
  'conversations:get': Query<ById, Conversation | null>;
  'conversations:getRecap': Query<ById, ConversationRecap | null>;
  'conversations:list': Query<{ includeRecap?: boolean; archived?: boolean }, ConversationDigest[]>;
  'conversations:rename': Mutation<{ id: Id; name: string }>;
  'conversations:setPinned': Mutation<{ id: Id; pinned: boolean }>;
  'conversations:settle': Mutation<ById>;
  'conversations:unarchive': Mutation<ById>;
  'conversations:unsettle': Mutation<ById>;
  'conversations:updateModel': Mutation<{ id: Id; model: string }>;
  'conversationMessages:listByConversation': Query<
    OfConversation & { limit?: number },
    ConversationMessage[]
  >;
  'conversationStreamSnapshots:getForConversation': Query<OfConversation, StreamSnapshot | null>;

  'erDiagrams:addEdge': Mutation<
    OfEnvironment & Omit<ErEdge, 'id' | 'reason' | 'source'> & { source: 'user' }
  >;
  'erDiagrams:getByConnectionListId': Query<OfEnvironment, ErDiagram | null>;
  'erDiagrams:removeEdge': Mutation<OfEnvironment & { edgeId: Id }>;
  'erDiagrams:updateNodePosition': Mutation<
    OfEnvironment & { schema?: string; table: string; x: number; y: number }
  >;

  'llmMessageCalls:adminListForTurn': Query<
    { messageId: Id; paginationOpts: PaginationOptions },
    Page<LlmMessageCall>
  >;

  'memories:create': Mutation<OfEnvironment & { scope: 'shared' | 'user'; content: string }, Id>;
  'memories:list': Query<OfEnvironment, { shared: EnvironmentMemory[]; mine: EnvironmentMemory[] }>;
  'memories:remove': Mutation<ById>;
  'memories:update': Mutation<{ id: Id; content: string }>;

  'organizations:getLlmAvailability': Query<OfOrganization, { ownKeys: string[] }>;
  'organizations:listMembers': Query<OfOrganization, OrganizationMember[]>;
  'organizations:listMine': Query<Nothing, OrganizationMembership[]>;

  'src/routes/conversationMessageShares/mutations:archive': Mutation<ById>;
  'src/routes/conversationMessageShares/mutations:markRead': Mutation<{ ids: Id[] }>;
  'src/routes/conversationMessageShares/mutations:updateTitle': Mutation<{ id: Id; title: string }>;
  'src/routes/conversationMessageShares/queries:get': Query<ById, ConversationMessageShare | null>;
  'src/routes/conversationMessageShares/queries:listMySavesForConversation': Query<
    OfConversation,
    SavedMessage[]
  >;
  'src/routes/conversationMessageShares/queries:listSavedByMe': Query<
    OfOrganization & { includeArchived?: boolean },
    ListedShare[]
  >;
  'src/routes/conversationMessageShares/queries:listSharedWithMe': Query<
    OfOrganization & { includeArchived?: boolean },
    ListedShare[]
  >;

  'src/routes/extracts/mutations:assignLineage': Mutation<{ id: Id; lineageId: Id }>;
  'src/routes/extracts/mutations:create': Mutation<NewExtract, Id>;
  'src/routes/extracts/mutations:markFailed': Mutation<{ id: Id; error: string }>;
  'src/routes/extracts/queries:listByConversation': Query<OfConversation, Extract[]>;
  'src/routes/extracts/queries:listVersions': Query<{ rootId: Id }, Extract[]>;
  'src/routes/sharedConversationExtracts/queries:getForViewer': Query<
    { sharedExtractId: Id },
    SharedExtractView
  >;

  'users:getCurrent': Query<Nothing, BackendUser | null>;
  'users:getPreferences': Query<Nothing, UserPreferences>;
  'users:getUsageDiagnosticsCapability': Query<Nothing, boolean>;
  'users:setModelReasoning': Mutation<{ modelId: string; effort: ThinkingEffort | null }>;
  'users:toggleFavoriteModel': Mutation<{ modelId: string }>;
  'users:updatePreferences': Mutation<UserPreferences>;
}

export type FunctionName = keyof DataFunctions;

/** An interface as the client's plain record. */
type Plain<Args> = { [Key in keyof Args]: Args[Key] };

/** Refers to a function, for the data service's client. */
export type DataReference<Name extends FunctionName> = FunctionReference<
  DataFunctions[Name]['kind'],
  'public',
  Plain<DataFunctions[Name]['args']>,
  DataFunctions[Name]['answer']
>;
