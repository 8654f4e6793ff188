import type { Account } from '../account/index.ts';
import { createLog, errorMessage } from '../base/logs.ts';
import type { PushedEvent, PushedEvents, RequestHandlers, SendToWindow } from '../bridge/channels.ts';
import type { AgentEvents, ModelsPayload, ModelSummary } from '../bridge/types.ts';
import { createModelCatalogue } from './models.ts';
import { createSocketLink, openAgentSocket, type Frame, type LinkSocket } from './socketLink.ts';

const log = createLog('ws');

/** The backend's events that go on to the window as they are. */
const RELAYED: { [type in keyof AgentEvents]: keyof PushedEvents } = {
  message_sent: 'ai:message-sent',
  assistant_start: 'ai:start',
  assistant_resumed: 'ai:resumed',
  assistant_block_start: 'ai:block-start',
  assistant_block_delta: 'ai:block-delta',
  tool_call_start: 'ai:tool-start',
  tool_call_complete: 'ai:tool-complete',
  tool_answer_accepted: 'ai:answer-accepted',
  tool_answer_rejected: 'ai:answer-rejected',
  assistant_awaiting_input: 'ai:awaiting-input',
  assistant_complete: 'ai:done',
  assistant_error: 'ai:error'
};

export interface AgentOptions {
  baseUrl: string;
  /** The running application's own version. */
  version: string;
  account: Pick<Account, 'scope' | 'tokens'>;
  send: SendToWindow;
  isQuitting(): boolean;
  traceHeaders(): object;
  /** Answers a database tool call, the frame as it came, on the socket that brought it. */
  handleToolCall(socket: LinkSocket, request: any): Promise<void>;
  openSocket?: (url: string) => LinkSocket;
}

/** The link to the agent backend: questions out, the stream of their answers in. */
export interface Agent {
  handlers: Pick<
    RequestHandlers,
    | 'ai:chat'
    | 'ai:answer'
    | 'ai:get-models'
    | 'ai:subscribe-conversation'
    | 'ai:unsubscribe-conversation'
    | 'ws:set-org'
    | 'ws:get-status'
  >;
  /** The models as last fetched, or null. */
  readonly cachedModels: ModelSummary[] | null;
  /** Starts a connection attempt; nobody waits for it. */
  connectWS(): void;
  disconnectWS(): void;
  /** The same, for the end of the host. */
  stop(): void;
  /** The next account must not inherit the organization that the model list is pinned to. */
  forgetModelsOrganization(): void;
}

export function createAgent(options: AgentOptions): Agent {
  const { account, send, version } = options;
  /** What the window shows; told to the backend again after each authentication. */
  let conversationId: string | null = null;

  const models = createModelCatalogue({
    send: (frame) => link.send(frame),
    push: (payload) => send('ai:models', payload)
  });
  const link = createSocketLink({
    baseUrl: options.baseUrl,
    openSocket: options.openSocket ?? openAgentSocket,
    account: () => account.scope,
    tokens: account.tokens,
    isQuitting: options.isQuitting,
    traceHeaders: options.traceHeaders,
    onStatus: (status) => send('ws:status', status),
    onAuthenticated({ expectedClientVersion }) {
      if (typeof expectedClientVersion === 'string') checkClientVersion(expectedClientVersion);
      models.refresh();
      if (conversationId) link.send({ type: 'subscribe_conversation', conversationId });
    },
    onFrame: receive,
    onClosed: models.forgetRequest,
    onDisconnected() {
      models.stopRetrying();
      models.drop();
    }
  });

  function receive(frame: Frame, socket: LinkSocket): void {
    if (frame.type === 'models_list') return models.acceptAnswer(frame as ModelsPayload);
    if (frame.type === 'tool_call_request') {
      options
        .handleToolCall(socket, frame)
        .catch((error) => log.error('tool_call_request handler error:', errorMessage(error)));
      return;
    }
    if (Object.hasOwn(RELAYED, frame.type)) {
      send(...([RELAYED[frame.type as keyof AgentEvents], frame] as unknown as PushedEvent));
    }
  }

  function checkClientVersion(expectedVersion: string): void {
    if (!expectedVersion || expectedVersion === version) return;
    log.warn(`Client version mismatch: running ${version}, server expects ${expectedVersion}`);
    send('version:mismatch', { currentVersion: version, expectedVersion });
  }

  return {
    get cachedModels() {
      return models.cachedModels;
    },
    connectWS: link.connect,
    disconnectWS: link.disconnect,
    stop: link.disconnect,
    forgetModelsOrganization: models.unpin,
    handlers: {
      'ai:chat'({ conversationId, content, nonce }) {
        if (link.send({ type: 'send_message', conversationId, content, nonce })) return { ok: true };
        createLog('ai:chat').warn('not ready,', link.describe());
        return { ok: false, error: 'WebSocket not ready' };
      },
      'ai:answer'({ conversationId, toolCallId, submissionNonce, answers }) {
        const frame = { type: 'submit_tool_answer', conversationId, toolCallId, submissionNonce, answers };
        try {
          if (link.send(frame)) return { ok: true };
        } catch (error) {
          createLog('ai:answer').error('failed to send:', errorMessage(error));
          return { ok: false, reason: 'send_failed' };
        }
        createLog('ai:answer').warn('not ready,', link.describe());
        return { ok: false, reason: 'not_ready' };
      },
      'ai:get-models': models.getModels,
      'ai:subscribe-conversation'(id) {
        conversationId = id;
        link.send({ type: 'subscribe_conversation', conversationId: id });
      },
      'ai:unsubscribe-conversation'() {
        conversationId = null;
        link.send({ type: 'unsubscribe_conversation' });
      },
      'ws:set-org'(organizationId) {
        if (organizationId === link.organizationId) return { ok: true };
        link.organizationId = organizationId;
        models.drop();
        if (account.scope) {
          account.tokens.clear();
          link.connect();
        }
        return { ok: true };
      },
      'ws:get-status': () => link.status
    }
  };
}
