import type * as T from './types.ts';

/** One call of the window that the host answers. */
export interface RequestChannel<Name extends string, Args extends unknown[], Answer> {
  kind: 'request';
  channel: Name;
  /** Answered where no host is present; a call without it rejects there. */
  fallback?: () => Answer;
  /** A rejected call answers the fallback instead. */
  settles?: boolean;
  /** Only for the compiler. */
  signature?: (...args: Args) => Answer;
}

/** One kind of event that the host pushes to the window. */
export interface EventChannel<Name extends string, Payload> {
  kind: 'event';
  channel: Name;
  /** Only for the compiler. */
  payload?: Payload;
}

const request =
  <Name extends string>(channel: Name) =>
  <Args extends unknown[], Answer>(
    fallback?: () => Answer,
    options: { settles?: boolean } = {}
  ): RequestChannel<Name, Args, Answer> => ({ kind: 'request', channel, fallback, ...options });

const event =
  <Name extends string>(channel: Name) =>
  <Payload = void>(): EventChannel<Name, Payload> => ({ kind: 'event', channel });

const failed = (): { ok: false } => ({ ok: false });
const needsHost = (): T.Failure => ({ ok: false, error: 'This needs the Halcyr desktop application.' });
const nothing = () => undefined;

/**
 * Every channel between the window and the host, by its place in `hostBridge`. The page's object, the host's
 * registration, the types of both and the answers outside the desktop application all come from here.
 */
export const CHANNELS = {
  auth: {
    signIn: request('auth:sign-in')<[options: T.SignInOptions], T.Outcome>(failed),
    signOut: request('auth:sign-out')<[], T.Outcome>(failed),
    onSignedIn: event('auth:signed-in')()
  },
  ai: {
    chat: request('ai:chat')<[message: T.ChatMessage], T.Outcome>(needsHost),
    answer: request('ai:answer')<[answer: T.ToolAnswer], T.ToolAnswerOutcome>(),
    getModels: request('ai:get-models')<
      [organizationId?: string | null, force?: boolean, invalidateAccess?: boolean],
      T.ModelsPayload
    >(() => ({ models: [] })),
    subscribeConversation: request('ai:subscribe-conversation')<[conversationId: string], void>(nothing),
    unsubscribeConversation: request('ai:unsubscribe-conversation')<[], void>(nothing),
    onMessageSent: event('ai:message-sent')<T.AgentEvents['message_sent']>(),
    onStart: event('ai:start')<T.AgentEvents['assistant_start']>(),
    onResumed: event('ai:resumed')<T.AgentEvents['assistant_resumed']>(),
    onBlockStart: event('ai:block-start')<T.AgentEvents['assistant_block_start']>(),
    onBlockDelta: event('ai:block-delta')<T.AgentEvents['assistant_block_delta']>(),
    onToolStart: event('ai:tool-start')<T.AgentEvents['tool_call_start']>(),
    onToolComplete: event('ai:tool-complete')<T.AgentEvents['tool_call_complete']>(),
    onAwaitingInput: event('ai:awaiting-input')<T.AgentEvents['assistant_awaiting_input']>(),
    onAnswerAccepted: event('ai:answer-accepted')<T.AgentEvents['tool_answer_accepted']>(),
    onAnswerRejected: event('ai:answer-rejected')<T.AgentEvents['tool_answer_rejected']>(),
    onDone: event('ai:done')<T.AgentEvents['assistant_complete']>(),
    onError: event('ai:error')<T.AgentEvents['assistant_error']>(),
    onModels: event('ai:models')<T.ModelsPayload>()
  },
  mcp: {
    primeDone: request('mcp:prime-done')<[answer: T.PrimeDone], T.Outcome>(failed),
    getSetupInfo: request('mcp:get-setup-info')<[], T.McpSetupInfo>(() => ({
      port: 0,
      disabled: true,
      token: null,
      flavor: 'dev',
      platform: 'unknown'
    })),
    rotateToken: request('mcp:rotate-token')<[], T.Outcome>(needsHost),
    onPrimeRequest: event('mcp:prime-request')<T.PrimeRequest>()
  },
  ws: {
    setOrg: request('ws:set-org')<[organizationId: string], T.Outcome>(failed),
    getStatus: request('ws:get-status')<[], T.SocketStatus>(() => 'disconnected'),
    onStatus: event('ws:status')<T.SocketStatus>(),
    onVersionMismatch: event('version:mismatch')<T.VersionMismatch>()
  },
  connections: {
    test: request('connections:test')<
      [test: T.ConnectionTest],
      T.ConnectionTestResult | (T.Failure & { testedAt?: undefined })
    >(needsHost),
    getStatuses: request('connections:get-statuses')<[], Record<string, T.ConnectionTestResult>>(() => ({})),
    getCapabilities: request('connections:get-capabilities')<
      [options?: { refresh?: boolean }],
      T.ConnectionCapabilities
    >(() => ({
      as400: {
        available: false,
        drivers: [],
        reason: 'Connection capabilities are only available in the desktop app.'
      }
    })),
    encrypt: request('connections:encrypt')<[secret: { plaintext: string; key: string }], string>(() => ''),
    decrypt: request('connections:decrypt')<[secret: { ciphertext: string; key: string }], string>(() => ''),
    generateKey: request('connections:generate-key')<[], string>(() => ''),
    prepareConversation: request('connections:prepareConversation')<
      [conversation: T.PrepareConversation],
      T.PrepareResult
    >(needsHost),
    releaseConversation: request('connections:releaseConversation')<
      [conversation: { conversationId: string }],
      T.Outcome
    >(needsHost),
    primeConversation: request('connections:primeConversation')<
      [commit: { lease: string; entries: T.PrimeEntry[] }],
      { ok: true; count: number } | T.Failure
    >(needsHost),
    clearConversation: request('connections:clearConversation')<
      [conversation: { conversationId: string }],
      T.Outcome
    >(needsHost)
  },
  web: {
    open: request('web:open')<[page: T.WebPage], T.Outcome>(failed),
    fetchPicture: request('web:fetch-picture')<[picture: { url: string }], T.FetchedPicture | T.Failure>(
      needsHost
    )
  },
  update: {
    check: request('update:check')<[], unknown>(() => null),
    download: request('update:download')<[], unknown>(() => null),
    install: request('update:install')<[], void>(nothing),
    getState: request('update:get-state')<[], T.UpdateState>(() => ({
      status: 'idle',
      currentVersion: '0.0.0',
      availableVersion: null,
      downloadPercent: 0,
      error: null
    })),
    _simulate: request('update:_simulate')<[patch: Partial<T.UpdateState>], T.UpdateState | null>(
      () => null,
      { settles: true }
    ),
    onState: event('update:state')<T.UpdateState>()
  },
  artifacts: {
    download: request('artifacts:download')<
      [file: { artifactId: string; shared?: boolean }],
      T.SaveFileResult
    >(needsHost)
  },
  extracts: {
    upload: request('extracts:upload')<[file: T.ExtractUpload], T.ExtractUploadResult | T.WorkerFailure>(
      needsHost
    ),
    getRows: request('extracts:get-rows')<
      [page: { extractId: string; offset?: number; limit?: number }],
      T.ExtractRowsPage | T.WorkerFailure
    >(needsHost),
    diff: request('extracts:diff')<
      [versions: { aId: string; bId: string; keyColumns?: string[] }],
      T.ExtractDiffResult | T.WorkerFailure
    >(needsHost),
    refresh: request('extracts:refresh')<
      [run: T.ExtractRefresh],
      { ok: true; extractId: string } | T.Failure
    >(needsHost),
    shareResponse: request('extracts:share-response')<
      [share: T.ShareResponse],
      T.ShareResponseResult | T.WorkerFailure
    >(needsHost),
    getSharedRows: request('extracts:get-shared-rows')<
      [page: { sharedExtractId: string; offset?: number; limit?: number }],
      T.ExtractRowsPage | T.WorkerFailure
    >(needsHost),
    download: request('extracts:download')<[file: { extractId: string; shared?: boolean }], T.SaveFileResult>(
      needsHost
    ),
    downloadExcel: request('extracts:download-excel')<
      [file: { extractId: string; shared?: boolean }],
      T.SaveFileResult
    >(needsHost)
  },
  view: {
    generateAndSavePdf: request('view:generate-and-save-pdf')<[diagram: T.DiagramPdf], T.SaveFileResult>(
      needsHost
    )
  }
};

type Groups = typeof CHANNELS;
type Channels = { [G in keyof Groups]: Groups[G][keyof Groups[G]] }[keyof Groups];

type Member<C> =
  C extends RequestChannel<string, infer Args, infer Answer>
    ? (...args: Args) => Promise<Answer>
    : C extends EventChannel<string, infer Payload>
      ? (listener: (payload: Payload) => void) => T.Unsubscribe
      : never;

/** The window's one way to the host. */
export type HostBridge = {
  [G in keyof Groups]: { [M in keyof Groups[G]]: Member<Groups[G][M]> };
} & {
  /** The host's operating system: "darwin", "win32" or "linux". */
  platform: string;
};

/** The host's handlers by channel. */
export type RequestHandlers = {
  [C in Channels as C extends RequestChannel<infer Name, any, any> ? Name : never]: C extends RequestChannel<
    string,
    infer Args,
    infer Answer
  >
    ? (...args: Args) => Answer | Promise<Answer>
    : never;
};

/** The payloads of the host's events by channel. */
export type PushedEvents = {
  [C in Channels as C extends EventChannel<infer Name, any> ? Name : never]: C extends EventChannel<
    string,
    infer Payload
  >
    ? Payload
    : never;
};

/** One event for the window: its channel, and its payload unless it has none. */
export type PushedEvent = {
  [C in keyof PushedEvents]: PushedEvents[C] extends void
    ? [channel: C]
    : [channel: C, payload: PushedEvents[C]];
}[keyof PushedEvents];

/** Pushes one event to the window; it is lost while there is none. */
export type SendToWindow = (...event: PushedEvent) => void;
