import type { Account } from './account/index.ts';
import { createAgent, type Agent } from './agent/index.ts';
import { systemClock } from './base/clock.ts';
import { setConvexUrl } from './base/dataService.ts';
import type { ErrorReporting } from './base/errorReporting.ts';
import type { JsonlSink } from './base/logs.ts';
import { createPictureFetcher } from './base/pictures.ts';
import type { Settings } from './base/settings.ts';
import type { SendToWindow } from './bridge/channels.ts';
import { registerHandlers } from './bridge/register.ts';
import type { DesktopShell, ShellWindow } from './desktop/types.ts';
import { createExtracts, type ExtractsRoom } from './extracts/index.ts';
import { createMcp, type McpRoom } from './mcp/index.ts';
import { createMcpSetupHandlers } from './mcp/setup.ts';
import type { Shutdown } from './shutdown.ts';
import { createTools, type Tools } from './tools/index.ts';
import { createUpdates, type Updates } from './updates/index.ts';
import { createView } from './view/index.ts';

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

function furnishAgent(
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

function furnishTools(services: HostServices, extracts: ExtractsRoom): Tools {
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

const furnishExtracts = ({ settings, isDev, account, window }: HostServices): ExtractsRoom =>
  createExtracts({ settings, isDev, account, window });

function furnishMcp(
  { shell, settings, account, reporting }: HostServices,
  { agent, tools, extracts }: { agent: Agent; tools: Tools; extracts: ExtractsRoom }
): McpRoom {
  return createMcp({
    port: settings.mcpPort,
    version: shell.version,
    dataDirectory: shell.dataDirectory,
    wsBaseUrl: settings.wsBaseUrl,
    fetchFreshJwt: account.tokens.fetchFreshJwt,
    isSignedIn: () => account.scope !== null,
    getWsTraceHeaders: reporting.getWsTraceHeaders,
    getCachedModels: () => agent.cachedModels,
    requestConversationPrime: tools.requestConversationPrime,
    handleToolCallRequest: tools.handleToolCallRequest,
    extracts
  });
}

const furnishUpdates = ({ shell, settings, isDev, send, shutdown }: HostServices): Updates =>
  createUpdates({
    updater: shell.updater,
    isReplaced: shell.isReplaced,
    startAnew: shell.startAnew,
    version: shell.version,
    feedUrl: settings.updateUrl,
    isDev,
    send,
    clock: systemClock,
    isQuitting: () => shutdown.isQuitting,
    announceInstall: shutdown.announceInstall
  });

export interface Rooms {
  agent: Agent;
  tools: Tools;
  mcp: McpRoom;
  updates: Updates;
}

/** Furnishes all rooms, and has them answer the window. */
export function furnishRooms(services: HostServices): Rooms {
  const { shell, settings, isDev, account, window } = services;
  setConvexUrl(settings.convexUrl);
  const extracts = furnishExtracts(services);
  const tools = furnishTools(services, extracts);
  const agent = furnishAgent(services, tools);
  const mcp = furnishMcp(services, { agent, tools, extracts });
  const updates = furnishUpdates(services);
  registerHandlers(shell.handle.bind(shell), {
    ...account.handlers,
    'web:fetch-picture': createPictureFetcher(settings.localServices),
    ...createMcpSetupHandlers(mcp, { port: settings.mcpPort, disabled: settings.mcpDisabled, isDev }),
    ...agent.handlers,
    ...tools.handlers,
    ...extracts.handlers,
    ...createView(window, () => account.scope?.left),
    ...updates.handlers
  });
  return { agent, tools, mcp, updates };
}
