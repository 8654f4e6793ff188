import type { Account } from '../account/index.ts';
import { createAuthedConvexClient } from '../base/dataService.ts';
import type { RequestHandlers, SendToWindow } from '../bridge/channels.ts';
import type { ExtractUploader } from '../extracts/upload.ts';
import { closeResting, getAdapter } from './adapters/index.ts';
import type { CallSinks } from './callRecord.ts';
import { createConversationConnectionCache } from './connectionCache.ts';
import { secretHandlers } from './connectionSecrets.ts';
import { createConnectionChecks } from './connectionChecks.ts';
import { resolveConvexMeta } from './conversationMeta.ts';
import { runLocalExtract, type LocalExtract } from './localExtract.ts';
import { createPriming, type Priming } from './priming.ts';
import { createExtractRefresh } from './refreshExtract.ts';
import { createToolCallHandler, type HandleToolCallRequest } from './toolCalls.ts';

export interface ToolsOptions extends CallSinks {
  account: Pick<Account, 'tokens'>;
  hasWindow(): boolean;
  send: SendToWindow;
  upload: ExtractUploader;
}

/** The agent's questions to the user's databases, and the connections they run on. */
export interface Tools extends Pick<Priming, 'requestConversationPrime'> {
  handlers: Partial<RequestHandlers>;
  /** Answers one tool call on the socket that brought it. */
  handleToolCallRequest: HandleToolCallRequest;
  /** Drops every decrypted connection string, and ends what runs on the connections made with them. */
  resetConnections(): void;
  /** Answers what still waits for the window to prime a conversation with "auth_transition". */
  endPrimeRequests(): void;
  /** Ends what still runs, on the database servers too. */
  stop(): void;
}

export function createTools({ account, hasWindow, send, upload, ...sinks }: ToolsOptions): Tools {
  const { fetchFreshJwt } = account.tokens;
  /** Everything that runs on the databases for the present account. */
  let work = new AbortController();

  function endWork(reason: string): void {
    work.abort(new Error(reason));
    // Also the connections of conversations that nobody has open any more.
    closeResting();
  }

  const cache = createConversationConnectionCache({
    resolveMeta: (conversationId) => resolveConvexMeta(fetchFreshJwt, conversationId),
    requestPrime: (...conversation) => priming.requestConversationPrime(...conversation),
    onUnused: closeResting
  });
  const priming = createPriming({
    cache,
    hasWindow,
    ask: (request) => send('mcp:prime-request', request)
  });
  const extractServices = { createDataClient: () => createAuthedConvexClient(fetchFreshJwt), upload };

  const runs = {
    cache,
    getAdapter,
    runExtract: (extract: LocalExtract) => runLocalExtract(extract, extractServices),
    getSignal: () => work.signal
  };

  return {
    handlers: {
      ...priming.handlers,
      ...secretHandlers,
      ...createConnectionChecks(),
      'extracts:refresh': createExtractRefresh(runs)
    },
    handleToolCallRequest: createToolCallHandler({ ...sinks, ...runs }),
    requestConversationPrime: priming.requestConversationPrime,
    resetConnections() {
      cache.reset();
      endWork('Another account has signed in, or none is.');
      work = new AbortController();
    },
    endPrimeRequests: priming.endRequests,
    stop: () => endWork('The application is closing.')
  };
}
