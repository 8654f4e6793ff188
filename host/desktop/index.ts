import { EventEmitter } from 'node:events';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { developmentUpdates, findAppFolder, readPackageInfo, SYSTEM_ENTRY } from './appFolder.ts';
import { openBrowserWindow, type BrowserWindow } from './browser/browserWindow.ts';
import {
  failedVersion,
  keepSession,
  reportStart,
  startDetached,
  startNext,
  takeSession
} from './handOver.ts';
import { applicationData, givenDataDirectory, launchedVersion, newerVersion, ownCommand } from './launch.ts';
import { openExternal } from './system/openExternal.ts';
import { showSaveDialog } from './system/saveDialog.ts';
import { showFailure } from './system/showFailure.ts';
import { createSecretStore, keychainEntry } from './system/secretStore.ts';
import { acquireInstanceLock, type InstanceLock } from './system/singleInstance.ts';
import { createUpdater } from './system/updater/index.ts';
import { removeLeftovers } from './system/updater/singleFile.ts';
import { makeDefault, registerUrlScheme, runsQuotedCommands } from './system/urlScheme.ts';
import type { DesktopShell, ShellEvents } from './types.ts';

export type * from './types.ts';

/** Until then the version that started us has gone. */
const TIDY_DELAY = 10_000;

/** How long a busy window may take to tell what the user was at. */
const SESSION_LIMIT = 10_000;

/** The desktop shell over an installed browser, which shows the window, and the tools of the system. */
export function createDesktopShell(): DesktopShell {
  const appFolder = findAppFolder();
  const { version, updateKey, installedAs } = readPackageInfo(appFolder);
  // Another application's, which has started us.
  if (installedAs !== 'file') delete process.env.APPIMAGE;
  const file = process.env.APPIMAGE;
  // The packaged application is one bundle of JavaScript.
  const isPackaged = !import.meta.url.endsWith('.ts');

  const events = new EventEmitter();
  const emit = <E extends keyof ShellEvents>(event: E, ...args: Parameters<ShellEvents[E]>) =>
    events.emit(event, ...args);
  const handlers = new Map<string, (...args: any[]) => unknown>();
  const secrets = createSecretStore(() => keychainEntry(name));
  // Launches that came before anyone listened.
  const earlyLaunches: string[][] = [];
  let name = 'Halcyr';
  let desktopFileName: string | undefined;
  /** Where this launch was told to keep the data, before the host moves it. */
  const givenDirectory = () => givenDataDirectory() ?? join(applicationData(), name);
  let dataDirectory: string | undefined;
  const sessionFile = () => join(shell.dataDirectory, 'window-session.bin');
  let lock: InstanceLock | null = null;
  let window: BrowserWindow | undefined;
  let isQuitting = false;
  /** Starts a newer version that the user has started by hand, beside this one. */
  let successor: string[] | undefined;

  /** Ends everything but the process, and keeps for the next one what the user was at. */
  async function leave(path?: string): Promise<void> {
    // A window that is gone or hangs has nothing to tell.
    const session = await Promise.race([
      window?.readSession().catch(() => null),
      delay(SESSION_LIMIT, null, { ref: false })
    ]);
    try {
      if (session) await keepSession(sessionFile(), { ...session, ...(path && { path }) }, secrets);
    } catch (error) {
      console.warn('[window] the next one begins anew:', (error as Error).message);
    }
    await quit();
  }

  async function quit(): Promise<void> {
    isQuitting = true;
    emit('before-quit');
    lock?.retire();
    await window?.close();
    await shell.releaseSingleInstanceLock();
  }

  const shell: DesktopShell = {
    isPackaged,
    version,
    get dataDirectory() {
      return dataDirectory ?? givenDirectory();
    },
    set dataDirectory(folder) {
      dataDirectory = folder;
    },
    setName(newName) {
      name = newName;
    },
    setDesktopFileName(newName) {
      desktopFileName = newName;
    },
    async requestSingleInstanceLock() {
      const launch = [...process.argv.slice(2), launchedVersion(version, ownCommand(givenDirectory()))];
      lock ??= await acquireInstanceLock(shell.dataDirectory, launch, (args) => {
        successor = newerVersion(args, version) ?? successor;
        if (!emit('second-instance', args)) earlyLaunches.push(args);
      });
      return lock !== null;
    },
    async releaseSingleInstanceLock() {
      await lock?.release();
      lock = null;
    },
    async registerUrlScheme(scheme, command = ownCommand(givenDirectory())) {
      // A package has a desktop entry of its own, which serves the usual data folder. That of a single file quotes it.
      const isUsual = givenDirectory() === join(applicationData({}), name);
      const entry = file ? desktopFileName : SYSTEM_ENTRY;
      if (installedAs && isUsual && entry && (!file || runsQuotedCommands()))
        return makeDefault(entry, scheme);
      return registerUrlScheme({ name, scheme, command });
    },
    exit(code) {
      // An orderly exit would wait until the user has answered the keychain's question.
      if (secrets.isAsking) process.kill(process.pid, 'SIGKILL');
      // An absent code must not turn a failure into a success.
      process.exit(code ?? process.exitCode);
    },
    tellFailure(message) {
      // An update that fails is taken back by the version that started it, which tells of it.
      if (!process.stderr.isTTY && !process.connected) showFailure(name, message);
    },
    quit() {
      if (!isQuitting) void quit().then(() => shell.exit());
    },
    on(event, listener) {
      events.on(event, listener);
      if (event === 'second-instance')
        for (const args of earlyLaunches.splice(0)) emit('second-instance', args);
      return () => events.off(event, listener);
    },
    openExternal,
    handle(channel, handler) {
      handlers.set(channel, handler);
    },
    async createWindow(options) {
      // Two browsers can't share the profile.
      await window?.close();
      const opened = await openBrowserWindow(options, {
        dataDirectory: shell.dataDirectory,
        hasKeychain: await secrets.isAvailable(),
        session: await takeSession(sessionFile(), secrets),
        handlers,
        openExternal,
        showSaveDialog
      });
      window = opened;
      opened.onClosed(() => emit('window-all-closed'));
      return opened;
    },
    secrets,
    updater: createUpdater({
      version,
      ...(isPackaged ? { publicKey: updateKey, file } : developmentUpdates(appFolder)),
      obstacle:
        installedAs === 'debian'
          ? "Halcyr was installed as a Debian package, so it can't update itself."
          : undefined,
      failedVersion,
      async restart(next) {
        await leave();
        await startNext(file!, ownCommand(givenDirectory()).slice(1), next);
        shell.exit(0);
      }
    }),
    isReplaced() {
      if (successor) return true;
      try {
        return readPackageInfo(appFolder).version !== version;
      } catch {
        // Removed, or just being replaced.
        return false;
      }
    },
    async startAnew(path) {
      if (isQuitting) return;
      await leave(path);
      startDetached(successor ?? ownCommand(givenDirectory()));
      shell.exit(0);
    },
    confirmStart() {
      reportStart();
      if (file) setTimeout(removeLeftovers(file, appFolder), TIDY_DELAY).unref();
    }
  };
  return shell;
}
