import type { Account } from './account/index.ts';
import { createAgent, type Agent } from './agent/index.ts';
import type { ErrorReporting } from './base/errorReporting.ts';
import type { JsonlSink } from './base/logs.ts';
import type { Settings } from './base/settings.ts';
import type { RequestHandlers, SendToWindow } from './bridge/channels.ts';
import type { DesktopShell, ShellWindow } from './desktop/types.ts';
import { createDownloads } from './extracts/downloads.ts';
import { createDownloadUrls } from './extracts/downloadUrl.ts';
import { createExtractRows } from './extracts/extractRows.ts';
import { streamExtractToFile } from './extracts/savedFile.ts';
import { createShareResponse } from './extracts/shareResponse.ts';
import { createExtractUploader, type ExtractUploader } from './extracts/upload.ts';
import { createWorkerRequest } from './extracts/workerRequest.ts';
import type { Room, Shutdown } from './shutdown.ts';
import { createTools, type Tools } from './tools/index.ts';

type Handlers = Partial<RequestHandlers>;

/** What every room may be furnished with. */
export interface HostServices {
  shell: DesktopShell;
  settings: Settings;
  isDev: boolean;
  account: Account;
  /** The main window, or null while there is none. */
  window(): ShellWindow | null;
  send: SendToWindow;
  reporting: ErrorReporting;
  sqlAudit: JsonlSink;
  toolTrace: JsonlSink;
  shutdown: Shutdown;
}

/** The extracts service, downloads and exports. */
export interface ExtractsRoom
  extends
    Pick<ReturnType<typeof createExtractRows>, 'fetchExtractRows'>,
    Pick<ReturnType<typeof createDownloadUrls>, 'mintExtractDownloadUrl'> {
  handlers: Handlers;
  uploadExtractParquet: ExtractUploader;
  streamExtractToFile: typeof streamExtractToFile;
}

/** The local agent-access server. */
export interface McpRoom extends Room {
  /** Resolves when it listens. */
  startMcpServer(): Promise<void>;
  /** Aborts the live asks of outside agents. */
  resetAskState(): void;
  /** The live bearer token, or null. */
  getMcpAuthToken(): string | null;
  rotateMcpAuthToken(): Promise<string>;
}

export interface UpdatesRoom extends Room {
  handlers: Handlers;
  /** Arms the timers that look for a new version. */
  startTimers(): void;
}

const nothing = () => {};

export function furnishAgent(
  { settings, shell, account, send, reporting, shutdown }: HostServices,
  tools: Tools
): Agent {
  return createAgent({
    baseUrl: settings.wsBaseUrl,
    version: shell.version,
    account,
    send,
    isQuitting: () => shutdown.isQuitting,
    traceHeaders: reporting.getWsTraceHeaders,
    handleToolCall: tools.handleToolCallRequest
  });
}

export function furnishTools(services: HostServices, extracts: ExtractsRoom): Tools {
  const { window, account, send, reporting, sqlAudit, toolTrace } = services;
  return createTools({
    account,
    hasWindow: () => window() !== null,
    send,
    upload: extracts.uploadExtractParquet,
    reporting,
    sqlAudit,
    toolTrace
  });
}

/** Services on this computer speak plain HTTP, and their storage does too. */
const isOnThisComputer = (url: string) => /^http:\/\/(127\.0\.0\.1|localhost|\[::1\])[:/]/.test(`${url}/`);

export function furnishExtracts({ settings, isDev, account, window }: HostServices): ExtractsRoom {
  const worker = { extractsUrl: settings.extractsBaseUrl, account };
  const request = createWorkerRequest(worker);
  const uploadExtractParquet = createExtractUploader(worker);
  const rows = createExtractRows(request);
  const urls = createDownloadUrls(request);
  return {
    handlers: {
      'extracts:upload': (file) => uploadExtractParquet(file),
      'extracts:get-rows': rows.fetchExtractRows,
      'extracts:get-shared-rows': rows.fetchSharedExtractRows,
      'extracts:diff': rows.fetchExtractDiff,
      'extracts:share-response': createShareResponse(request),
      ...createDownloads({
        window,
        urls,
        reports: {
          hosts: settings.storageHosts,
          allowLocal: isDev || isOnThisComputer(settings.extractsBaseUrl)
        }
      })
    },
    uploadExtractParquet,
    fetchExtractRows: rows.fetchExtractRows,
    mintExtractDownloadUrl: urls.mintExtractDownloadUrl,
    streamExtractToFile
  };
}

/** Rooms that are not furnished yet: their channels reject, everything else does nothing. */
export const furnishMcp = (_services: HostServices): McpRoom => ({
  startMcpServer: async () => {},
  stop: nothing,
  resetAskState: nothing,
  getMcpAuthToken: () => null,
  async rotateMcpAuthToken() {
    throw new Error('mcp_server_unavailable');
  }
});

export const furnishUpdates = (_services: HostServices): UpdatesRoom => ({
  handlers: {},
  startTimers: nothing,
  stop: nothing
});
