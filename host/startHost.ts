import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { createAccount } from './account/index.ts';
import { setConvexUrl } from './base/dataService.ts';
import { DEV_PORT } from './base/devServer.ts';
import { initSentry } from './base/errorReporting.ts';
import { integrateLinuxAppImage } from './base/linuxIntegration.ts';
import { createLog, errorMessage, initLogger, initSqlAudit, initToolTrace } from './base/logs.ts';
import { createPictureFetcher } from './base/pictures.ts';
import { createScreens } from './base/screens.ts';
import { loadEnvFile, readSettings } from './base/settings.ts';
import type { SendToWindow } from './bridge/channels.ts';
import { registerHandlers } from './bridge/register.ts';
import { loadBridgeScript } from './bridge/script.ts';
import type { DesktopShell } from './desktop/types.ts';
import { keepRemovingLeftRows } from './extracts/leftovers.ts';
import { createMainWindow } from './mainWindow.ts';
import { createMcpSetupHandlers } from './mcpSetup.ts';
import { furnishAgent, furnishExtracts, furnishMcp, furnishTools, furnishUpdates } from './rooms.ts';
import { createShutdown } from './shutdown.ts';
import { createView } from './view/index.ts';

export interface HostOptions {
  /** The folder with `.env` and the built screens. */
  appFolder: string;
}

/** Failures of a folder that is closed to us, or of a full disk. */
const UNWRITABLE = ['EACCES', 'EPERM', 'EROFS', 'ENOSPC', 'EDQUOT'];

/** Starts the host; resolves when everything runs, or when another instance has taken over this launch. */
export async function startHost(shell: DesktopShell, options: HostOptions): Promise<void> {
  try {
    await startRooms(shell, options);
  } catch (error) {
    const lines = [`Halcyr could not start: ${errorMessage(error)}`];
    if (UNWRITABLE.includes((error as NodeJS.ErrnoException).code ?? ''))
      lines.push(
        `It keeps its data in ${shell.dataDirectory} and must be able to write there. HALCYR_DATA_DIR names another folder.`
      );
    for (const line of lines) console.error(line);
    shell.tellFailure(lines.join('\n'));
    process.exitCode = 1;
    shell.quit();
    throw error;
  }
}

async function startRooms(shell: DesktopShell, { appFolder }: HostOptions): Promise<void> {
  const isDev = !shell.isPackaged;
  // Before anything else: the keychain names its entry after the application.
  shell.setName(isDev ? 'Halcyr-dev' : 'Halcyr');
  if (process.platform === 'linux') shell.setDesktopFileName('halcyr.desktop');
  const reporting = await initSentry(process.env.PUBLIC_SENTRY_DSN, isDev);
  if (isDev) shell.dataDirectory = join(shell.dataDirectory, '-dev');

  const logFolder = join(shell.dataDirectory, 'logs');
  initLogger(logFolder);
  const sqlAudit = initSqlAudit(logFolder);
  const toolTrace = initToolTrace(logFolder);

  const scheme = isDev ? 'halcyr-dev' : 'halcyr';
  const bridgeScript = await loadBridgeScript();
  if (!(await shell.requestSingleInstanceLock())) {
    console.warn(`${isDev ? 'Halcyr-dev' : 'Halcyr'} runs already. Its window comes to the front.`);
    shell.quit();
    return shell.exit(0);
  }
  if (!isDev) integrateLinuxAppImage(scheme, join(appFolder, 'host', 'icon.png'));
  shell.registerUrlScheme(scheme).catch((error) => {
    createLog('auth').warn(`cannot become the handler of ${scheme}: addresses:`, errorMessage(error));
  });

  const settings = readSettings(loadEnvFile(join(appFolder, '.env')), isDev);
  setConvexUrl(settings.convexUrl);
  // Earlier versions kept the session there in plain text.
  rmSync(join(shell.dataDirectory, 'auth.json'), { force: true });

  const screens = createScreens({ appFolder, isDev, webUrl: settings.webUrl, renewal: shell });
  const shutdown = createShutdown(() => shell.exit(0));
  function quit(): void {
    shutdown.beginShutdown();
    shell.quit();
  }

  const send: SendToWindow = (...event) => mainWindow.current?.send(...(event as [string, unknown?]));
  const account = createAccount({
    ...settings,
    scheme,
    credentialFile: join(shell.dataDirectory, 'session-credential.bin'),
    secrets: shell.secrets,
    window: () => mainWindow.current,
    appServerUrl: () => screens.url,
    otherOrigins: [`http://localhost:${DEV_PORT}`, `http://127.0.0.1:${DEV_PORT}`],
    openExternal: (url) => shell.openExternal(url),
    send,
    invalidateAccountCaches() {
      mcp.resetAskState();
      tools.resetConnections();
      tools.endPrimeRequests();
    },
    forgetModelsOrganization: () => agent.forgetModelsOrganization(),
    connectAgent: () => agent.connectWS(),
    disconnectAgent: () => agent.disconnectWS()
  });
  const mainWindow = createMainWindow(shell, {
    bridgeScript,
    services: settings.localServices,
    appUrl: () => screens.ready,
    syncAppSessionCookie: account.syncAppSessionCookie,
    openDevTools: isDev,
    debuggingPort: isDev ? Number(process.env.HALCYR_DEBUGGING_PORT ?? 9007) : undefined
  });

  const window = () => mainWindow.current;
  const services = {
    shell,
    settings,
    isDev,
    account,
    window,
    send,
    reporting,
    sqlAudit,
    toolTrace,
    shutdown
  };
  const extracts = furnishExtracts(services);
  const tools = furnishTools(services, extracts);
  const agent = furnishAgent(services, tools);
  const mcp = furnishMcp(services, { agent, tools, extracts });
  const updates = furnishUpdates(services);
  shutdown.willStop(updates, screens, agent, tools, mcp);

  registerHandlers(shell.handle.bind(shell), {
    ...account.handlers,
    'web:fetch-picture': createPictureFetcher(settings.localServices),
    ...createMcpSetupHandlers(mcp, { port: settings.mcpPort, disabled: settings.mcpDisabled, isDev }),
    ...agent.handlers,
    ...tools.handlers,
    ...extracts.handlers,
    ...createView(window),
    ...updates.handlers
  });

  shell.on('open-url', (url) => void account.handleDeepLink(url));
  shell.on('second-instance', (args) => {
    const link = args.find((arg) => arg.startsWith(`${scheme}://`));
    if (link) void account.handleDeepLink(link);
    // Whoever has just installed another version wants to see that one.
    else if (shell.isReplaced()) return void shell.startAnew();
    if (mainWindow.current) void mainWindow.current.restoreAndFocus();
    else if (screens.url) void mainWindow.createWindow();
  });
  shell.on('window-all-closed', () => {
    if (process.platform !== 'darwin') quit();
  });
  shell.on('before-quit', shutdown.beginShutdown);
  if (process.platform !== 'win32') {
    for (const signal of ['SIGINT', 'SIGTERM'])
      process.on(signal, () => {
        if (!shutdown.isQuitting) quit();
      });
  }

  async function startMcp(): Promise<void> {
    const log = createLog('mcp');
    if (settings.mcpDisabled) return log.info('disabled via HALCYR_MCP_DISABLED');
    try {
      await mcp.startMcpServer();
    } catch (error) {
      log.error('failed to start:', errorMessage(error));
    }
  }

  try {
    await shell.whenReady();
    // The keychain may be asked only now.
    await account.loadSessionId();
    // The browser takes longest to start; the screens are ready by then.
    await Promise.all([mainWindow.createWindow(), screens.start()]);
    shell.confirmStart();
    if (account.scope) agent.connectWS();
    await startMcp();
    if (!isDev) updates.startTimers();
    keepRemovingLeftRows();
    shell.on('activate', () => {
      if (!mainWindow.current) void mainWindow.createWindow();
    });
  } catch (error) {
    // Closing the window while its page loads is no failure.
    if (!shutdown.isQuitting) throw error;
  }
}
