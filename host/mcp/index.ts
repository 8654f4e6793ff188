import { join } from 'node:path';
import { openAgentSocket, type LinkSocket } from '../agent/socketLink.ts';
import { systemClock, type Clock } from '../base/clock.ts';
import { createLog } from '../base/logs.ts';
import type { ExtractsRoom } from '../extracts/index.ts';
import { resolveConvexMeta } from '../tools/conversationMeta.ts';
import type { Tools } from '../tools/index.ts';
import { createAskLedger } from './askLedger.ts';
import { createAuthToken } from './authToken.ts';
import { createDataFunctions } from './dataFunctions.ts';
import type { Endpoint } from './endpoint.ts';
import { createExtractFolder } from './extractFolder.ts';
import type { Sessions } from './sessions.ts';

const log = createLog('mcp');

export interface McpServerDeps
  extends Partial<Clock>, Pick<Tools, 'requestConversationPrime' | 'handleToolCallRequest'> {
  port: number;
  version: string;
  dataDirectory: string;
  wsBaseUrl: string;
  fetchFreshJwt(template: string): Promise<string>;
  isSignedIn(): boolean;
  getWsTraceHeaders(): object;
  getCachedModels(): unknown[] | null;
  extracts: Pick<ExtractsRoom, 'fetchExtractRows' | 'mintExtractDownloadUrl' | 'streamExtractToFile'>;
  openSocket?(url: string): LinkSocket;
}

/** The local agent-access server. */
export interface McpRoom {
  /** Resolves when it listens; rejects when it can't, which leaves everything else at work. */
  startMcpServer(): Promise<void>;
  /** Ends every session and turn; repeating it does no harm. */
  stop(): void;
  readonly isListening: boolean;
  /** Another account: aborts the live asks of outside agents and forgets what was asked and downloaded. */
  resetAskState(): void;
  /** The live bearer token, or null. */
  getMcpAuthToken(): string | null;
  /** From the next request on only the new token counts. */
  rotateMcpAuthToken(): Promise<string>;
}

export function createMcp({
  now = systemClock.now,
  after = systemClock.after,
  openSocket = openAgentSocket,
  ...deps
}: McpServerDeps): McpRoom {
  const token = createAuthToken(join(deps.dataDirectory, 'mcp-auth-token'));
  const ledger = createAskLedger();
  const data = createDataFunctions(deps.fetchFreshJwt);
  const downloads = createExtractFolder(join(deps.dataDirectory, 'mcp-extracts'), deps.extracts);
  const turns = {
    ...deps,
    now,
    after,
    openSocket,
    ledger,
    resolveConvexMeta: (conversationId: string) => resolveConvexMeta(deps.fetchFreshJwt, conversationId)
  };
  let running: { endpoint: Endpoint; sessions: Sessions } | null = null;

  function stopMcpServer(): void {
    if (!running) return;
    const { endpoint, sessions } = running;
    running = null;
    token.forget();
    // A turn would go on by itself, and keep the process from ending.
    ledger.resetAskState('shutdown');
    void sessions.closeAll().then(endpoint.close);
  }

  return {
    async startMcpServer() {
      if (running) throw new Error('mcp_server_already_started');
      await token.load();
      // The protocol's code is needed by nothing that the first window waits for.
      const [{ handleMcpRequest, listenLocally }, { createSessions }, { buildMcpServer }] = await Promise.all(
        [import('./endpoint.ts'), import('./sessions.ts'), import('./tools.ts')]
      );
      const build = () =>
        buildMcpServer({
          ...deps,
          ledger,
          data,
          turns,
          downloads,
          fetchExtractRows: deps.extracts.fetchExtractRows
        });
      const endpoint = await listenLocally(deps.port, token, (request, response) =>
        handleMcpRequest(request, response, { token, sessions })
      );
      // No request can come in before this line.
      const sessions = createSessions(build, endpoint.port, { now, after });
      running = { endpoint, sessions };
      log.info(`listening on 127.0.0.1:${endpoint.port}`);
    },

    stop: stopMcpServer,
    get isListening() {
      return running !== null;
    },
    resetAskState() {
      ledger.resetAskState('auth_transition');
      void downloads.empty();
    },
    getMcpAuthToken: () => token.current,
    rotateMcpAuthToken: async () => token.rotate()
  };
}
