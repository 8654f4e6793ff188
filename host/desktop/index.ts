import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { findAppFolder } from './appFolder.ts';
import { openBrowserWindow } from './browser/browserWindow.ts';
import { openExternal } from './system/openExternal.ts';
import { showSaveDialog } from './system/saveDialog.ts';
import { createSecretStore, keychainEntry } from './system/secretStore.ts';
import { acquireInstanceLock, type InstanceLock } from './system/singleInstance.ts';
import { makeDefault, registerUrlScheme } from './system/urlScheme.ts';
import type { DesktopShell, ShellEvents, ShellWindow } from './types.ts';

export type * from './types.ts';

/** The desktop shell over an installed browser, which shows the window, and the tools of the system. */
export function createDesktopShell(): DesktopShell {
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
  let lock: InstanceLock | null = null;
  let window: ShellWindow | undefined;
  let isQuitting = false;

  async function endProcess(): Promise<void> {
    lock?.retire();
    await window?.close();
    await shell.releaseSingleInstanceLock();
    shell.exit();
  }

  const shell: DesktopShell = {
    // The packaged application is one bundle of JavaScript.
    isPackaged: !import.meta.url.endsWith('.ts'),
    version: JSON.parse(readFileSync(join(findAppFolder(), 'package.json'), 'utf8')).version,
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
      lock ??= await acquireInstanceLock(shell.dataDirectory, process.argv.slice(2), (args) => {
        if (!emit('second-instance', args)) earlyLaunches.push(args);
      });
      return lock !== null;
    },
    async releaseSingleInstanceLock() {
      await lock?.release();
      lock = null;
    },
    registerUrlScheme(scheme, command = ownCommand(givenDirectory())) {
      // A single-file package writes a desktop entry of its own.
      if (process.env.APPIMAGE && desktopFileName) return makeDefault(desktopFileName, scheme);
      return registerUrlScheme({ name, scheme, command });
    },
    whenReady: async () => {},
    exit(code) {
      // An orderly exit would wait until the user has answered the keychain's question.
      if (secrets.isAsking) process.kill(process.pid, 'SIGKILL');
      process.exit(code);
    },
    quit() {
      if (isQuitting) return;
      isQuitting = true;
      emit('before-quit');
      void endProcess();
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
        handlers,
        openExternal,
        showSaveDialog
      });
      window = opened;
      opened.onClosed(() => emit('window-all-closed'));
      return opened;
    },
    secrets
  };
  return shell;
}

const DATA_DIRECTORY = '--data-dir=';

function givenDataDirectory(): string | undefined {
  const argument = process.argv.findLast((text) => text.startsWith(DATA_DIRECTORY));
  const given = argument?.slice(DATA_DIRECTORY.length) || process.env.HALCYR_DATA_DIR;
  return given && resolve(given);
}

/**
 * What starts this application again from any folder. A browser that was open before us has another environment, so
 * the command itself says where the data are: else its answer would reach another instance.
 */
function ownCommand(directory: string): string[] {
  // While developing, a loader reads the sources; it is found from our folder alone.
  const loader = process.execArgv[process.execArgv.indexOf('--import') + 1];
  const options = process.execArgv.includes('--import') ? ['--import', import.meta.resolve(loader)] : [];
  return [process.execPath, ...options, resolve(process.argv[1]), `${DATA_DIRECTORY}${directory}`];
}

/** Where this system keeps the data of a user's applications. */
function applicationData(): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
}
