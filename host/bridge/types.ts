/** What crosses the bridge between the window and the host. Everything here is plain data. */

import type { ThinkingEffort } from '@halcyr/shared/messages';

/** A failed answer; `error` is a snake-case code, perhaps followed by a colon and a detail. */
export interface Failure {
  ok: false;
  error: string;
}

/** The answer of calls that only succeed or fail. */
export type Outcome = { ok: true } | { ok: false; error?: string };

/** What connects `hostBridge` to the host; the desktop layer provides it. */
export interface BridgeTransport {
  /** Calls the host's handler of `channel` and resolves to its answer; rejects when it fails or there is none. */
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  /** Runs `listener` with the payload of every event on `channel` until the returned function is called. */
  subscribe(channel: string, listener: (payload: any) => void): Unsubscribe;
  /** "darwin", "win32" or "linux". */
  platform: string;
}

export type Unsubscribe = () => void;

// Signing in and the web site's pages

export interface SignInOptions {
  mode: 'sign-in' | 'sign-up';
  locale: string;
  /** The resolved theme, never "system". */
  theme: 'light' | 'dark';
}

export interface WebPage {
  /** Path on the web site, beginning with "/". */
  path: string;
  locale?: string;
  theme?: string;
}

export interface FetchedPicture {
  ok: true;
  bytes: Uint8Array;
  /** Its media type, such as "image/png". */
  type: string;
}

// The agent: questions, its models and the events of its answers

export interface ChatMessage {
  conversationId: string;
  content: string;
  /** A fresh UUID; the events of the turn refer to it. */
  nonce: string;
}

/** The answer to one question of the agent: labels of the chosen options, and the user's own words. */
export interface AskUserSubmission {
  selected: string[];
  otherText?: string;
}

export interface ToolAnswer {
  conversationId: string;
  toolCallId: string;
  submissionNonce: string;
  answers: AskUserSubmission[];
}

export type ToolAnswerOutcome = { ok: true } | { ok: false; reason: 'not_ready' | 'send_failed' };

export interface ModelSummary {
  /** Provider id, "-" and the model's name. */
  id: string;
  displayName: string;
  provider: string;
  /** YYYY-MM-DD, as is `retiresAt`. */
  releasedAt?: string;
  retiresAt?: string;
  /** Whether the organization may use the model; null when that has not been verified. */
  accessible?: boolean | null;
  reasoningLevels?: ThinkingEffort[];
  /** The model's own default level. */
  thinkingEffort?: ThinkingEffort;
}

export type ModelsStatus = 'loading' | 'ready' | 'error';

export interface ModelsPayload {
  models?: ModelSummary[];
  status?: ModelsStatus;
  type?: 'models_list';
  requestId?: string;
  organizationId?: string | null;
  accessPending?: boolean;
}

/** Frames of the agent backend that the host relays unchanged, by their `type`. */
export interface AgentEvents {
  message_sent: { type: 'message_sent' } & Record<string, unknown>;
  assistant_start: { type: 'assistant_start'; requestNonce: string; nonce: string; model: string };
  assistant_resumed: { type: 'assistant_resumed'; conversationId: string; nonce: string; model: string };
  assistant_block_start: {
    type: 'assistant_block_start';
    nonce: string;
    blockIndex: number;
    blockType: string;
  };
  assistant_block_delta: { type: 'assistant_block_delta'; nonce: string; blockIndex: number; delta: string };
  tool_call_start: { type: 'tool_call_start'; nonce: string; toolCallId: string; toolName: string };
  tool_call_complete: {
    type: 'tool_call_complete';
    nonce: string;
    conversationId: string;
    toolCallId: string;
    toolName: string;
    resultText: string;
  };
  assistant_awaiting_input: {
    type: 'assistant_awaiting_input';
    conversationId: string;
    nonce?: string;
    toolCallId: string;
    questionsJson: string;
    blockCount: number;
  };
  tool_answer_accepted: { type: 'tool_answer_accepted'; submissionNonce: string };
  tool_answer_rejected: {
    type: 'tool_answer_rejected';
    conversationId: string;
    submissionNonce?: string;
    toolCallId?: string;
    reason: string;
  };
  assistant_complete: { type: 'assistant_complete'; nonce: string; metadata?: Record<string, unknown> };
  /** `nonce` is the request's own when the turn failed before it started. */
  assistant_error: { type: 'assistant_error'; nonce: string; error: string; code?: string };
}

export type SocketStatus = 'connected' | 'connecting' | 'disconnected';

export interface VersionMismatch {
  currentVersion: string;
  expectedVersion: string;
}

// The local agent-access server

export interface McpSetupInfo {
  port: number;
  disabled: boolean;
  /** The live bearer token, or null when none is live. */
  token: string | null;
  flavor: 'dev' | 'prod';
  platform: string;
}

/** The host asks the window to prime a conversation's connections. */
export interface PrimeRequest {
  requestId: string;
  conversationId: string;
  clerkOrgId: string;
}

export interface PrimeDone {
  requestId: string;
  ok: boolean;
  count?: number;
  error?: string;
}

// Connections

export interface ConnectionTest {
  uri: string;
  type: string;
  connectionId?: string;
}

export interface ConnectionTestResult {
  ok: boolean;
  error?: string;
  /** Milliseconds since the epoch. */
  testedAt: number;
}

export interface ConnectionCapabilities {
  as400: { available: boolean; drivers: string[]; reason?: string; error?: string };
}

/** One decrypted connection handed to the host's connection cache. */
export interface PrimeEntry {
  connectionId: string;
  uri: string;
  accessLevel?: string;
  type?: string;
}

export interface PrepareConversation {
  conversationId: string;
  fingerprint: string;
  owner: 'ui' | 'mcp';
  /** The priming request that an "mcp" owner answers. */
  requestId?: string;
}

/** Without a `hit` there is a `lease`, under which the decrypted entries are committed. */
export type PrepareResult = { ok: true; hit: boolean; lease?: string } | Failure;

// Updates

export interface UpdateState {
  status: 'idle' | 'checking' | 'available' | 'downloading' | 'downloaded' | 'up-to-date' | 'error';
  currentVersion: string;
  availableVersion: string | null;
  /** Whole percent, 0 to 100. */
  downloadPercent: number;
  error: string | null;
}

// Extracts, reports and saved files

/** A failed call of the extracts service or the object storage; `status` is there when it answered. */
export interface WorkerFailure extends Failure {
  status?: number;
  cancelled?: undefined;
}

export type SaveFileResult =
  | { ok: true; filePath: string }
  | { ok: false; cancelled: true; error?: undefined; status?: undefined }
  | WorkerFailure;

export interface ExtractUpload {
  extractId: string;
  /** The whole Parquet file. */
  bytes: ArrayBuffer | ArrayBufferView;
}

export type ExtractUploadResult = { ok: true; storageKey: string; sizeBytes: number };

export type ExtractRow = Record<string, unknown>;

export interface ExtractRowsPage {
  ok: true;
  rows: ExtractRow[];
  offset: number;
  limit: number;
  total: number;
}

export interface ExtractRowChange {
  kind: 'added' | 'removed' | 'changed';
  before?: ExtractRow;
  after?: ExtractRow;
  changedColumns?: string[];
}

export interface ExtractDiffResult {
  ok: true;
  strategy: 'key' | 'whole-row';
  keyColumns: string[];
  counts: { added: number; removed: number; changed: number };
  /** May be cut short by the service, while the counts stay complete. */
  changes: ExtractRowChange[];
  truncated: boolean;
}

export interface ExtractRefresh {
  conversationId: string;
  rootExtractId: string;
  /** The tool input of the run being refreshed, with its `connectionId`. */
  input: Record<string, unknown>;
}

export interface ShareResponse {
  conversationId: string;
  messageId: string;
  recipientIds: string[];
  note?: string;
}

export interface ShareResponseResult {
  ok: true;
  sharedCount: number;
  shareIds: string[];
  failedRecipientIds?: string[];
}

// The diagram of an environment as PDF

export interface ErdPdfNode {
  id: string;
  x: number;
  y: number;
  width: number;
  schema?: string;
  table: string;
  columns: { name: string; type?: string; isPrimaryKey: boolean; isNullable: boolean }[];
}

export interface ErdPdfEdge {
  sourceId: string;
  sourceHandle: string;
  targetId: string;
  targetHandle: string;
  source: 'user' | 'ai_declared' | 'ai_inferred';
}

export interface ErdPdfLegend {
  title: string;
  user: string;
  aiDeclared: string;
  aiInferred: string;
}

export interface DiagramPdf {
  nodes: ErdPdfNode[];
  edges?: ErdPdfEdge[];
  legend?: ErdPdfLegend;
  defaultFilename?: string;
  saveDialogTitle?: string;
}
