import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { createAccount } from './account/index.ts';
import { DEV_PORT } from './base/devServer.ts';
import { initSentry } from './base/errorReporting.ts';
import { createLog, errorMessage, initLogger, initSqlAudit, initToolTrace } from './base/logs.ts';
import { createScreens } from './base/screens.ts';
import { loadEnvFile, readSettings } from './base/settings.ts';
import type { SendToWindow } from './bridge/channels.ts';
import { loadBridgeScript } from './bridge/script.ts';
import { DESKTOP_FILE_NAME, integrateLinuxAppImage } from './desktop/system/linuxIntegration.ts';
import type { DesktopShell } from './desktop/types.ts';
import { keepRemovingLeftRows } from './extracts/leftovers.ts';
import { createMainWindow } from './mainWindow.ts';
import { createShutdown } from './shutdown.ts';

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
        `It keeps its data in ${shell.dataDirectory} and must be able to write there. Set HALCYR_DATA_DIR to use another folder.`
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
  if (process.platform === 'linux') shell.setDesktopFileName(DESKTOP_FILE_NAME);
  const reporting = await initSentry(process.env.PUBLIC_SENTRY_DSN, isDev);
  if (isDev) shell.dataDirectory = join(shell.dataDirectory, '-dev');

  const logFolder = join(shell.dataDirectory, 'logs');
  initLogger(logFolder);
  const sqlAudit = initSqlAudit(logFolder);
  const toolTrace = initToolTrace(logFolder);

  const scheme = isDev ? 'halcyr-dev' : 'halcyr';
  const bridgeScript = await loadBridgeScript();
  if (!(await shell.requestSingleInstanceLock())) {
    console.warn(`${isDev ? 'Halcyr-dev' : 'Halcyr'} is already running. Its window comes to the front.`);
    shell.quit();
    return shell.exit(0);
  }
  const settings = readSettings(loadEnvFile(join(appFolder, '.env')), isDev);
  // Earlier versions kept the session there in plain text.
  rmSync(join(shell.dataDirectory, 'auth.json'), { force: true });

  const screens = createScreens({
    appFolder,
    codeFile: join(shell.dataDirectory, 'screens.code'),
    isDev,
    webUrl: settings.webUrl,
    renewal: shell
  });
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
      rooms.mcp.resetAskState();
      rooms.tools.resetConnections();
      rooms.tools.endPrimeRequests();
    },
    forgetModelsOrganization: () => rooms.agent.forgetModelsOrganization(),
    connectAgent: () => rooms.agent.connectWS(),
    disconnectAgent: () => rooms.agent.disconnectWS()
  });
  const mainWindow = createMainWindow(shell, {
    bridgeScript,
    services: settings.localServices,
    // The page calls on the rooms as soon as it is there.
    appUrl: () => furnishing.then(() => screens.ready),
    syncAppSessionCookie: account.syncAppSessionCookie,
    hasDevTools: isDev,
    // Open only where it is asked for: through it every user of the computer can read the files of this one.
    debuggingPort: (isDev && Number(process.env.HALCYR_DEBUGGING_PORT)) || undefined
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

  const restored = account.loadSessionId();
  // The browser takes longest to start, so everything else is loaded and made ready meanwhile.
  const opening = Promise.all([
    restored.then(mainWindow.createWindow),
    screens.start(restored.then(account.cookieHeader))
  ]);
  // Heard of below.
  opening.catch(() => {});
  const furnishing = restored
    .then(() => import('./rooms.ts'))
    .then(({ furnishRooms }) =>
      furnishRooms({
        shell,
        settings,
        isDev,
        account,
        window: () => mainWindow.current,
        send,
        reporting,
        sqlAudit,
        toolTrace,
        shutdown
      })
    );
  const rooms = await furnishing;
  shutdown.willStop(rooms.updates, screens, rooms.agent, rooms.tools, rooms.mcp);

  if (!isDev) integrateLinuxAppImage(scheme, join(appFolder, 'host', 'icon.png'));
  shell.registerUrlScheme(scheme).catch((error) => {
    createLog('auth').warn(`cannot become the handler of ${scheme}: addresses:`, errorMessage(error));
  });
  shell.on('second-instance', (args) => {
    const link = args.find((arg) => arg.startsWith(`${scheme}://`));
    if (link) void account.handleDeepLink(link);
    // Whoever has just installed another version wants to see that one.
    else if (shell.isReplaced()) return void shell.startAnew();
    if (mainWindow.current) void mainWindow.current.restoreAndFocus();
    else if (screens.url) void mainWindow.createWindow();
  });

  async function startMcp(): Promise<void> {
    const log = createLog('mcp');
    if (settings.mcpDisabled) return log.info('disabled via HALCYR_MCP_DISABLED');
    try {
      await rooms.mcp.startMcpServer();
    } catch (error) {
      log.error('failed to start:', errorMessage(error));
      log.warn('Halcyr works all the same: only other agents on this computer are kept out.');
    }
  }

  try {
    await opening;
    shell.confirmStart();
    if (account.scope) rooms.agent.connectWS();
    await startMcp();
    if (!isDev) rooms.updates.startTimers();
    keepRemovingLeftRows();
  } catch (error) {
    // Closing the window while its page loads is no failure.
    if (!shutdown.isQuitting) throw error;
  }
}
