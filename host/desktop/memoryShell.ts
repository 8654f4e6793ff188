import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type {
  Cookie,
  DesktopShell,
  SaveDialogOptions,
  SaveDialogResult,
  ShellEvents,
  ShellWindow,
  UpdateNotice,
  WindowOptions
} from './types.ts';

/** A shell without a screen or a system, for tests of the host: what happens to it can be read off and played. */
export interface MemoryShell extends DesktopShell {
  isPackaged: boolean;
  /** Names and arguments of what the host asked of the system, in order. */
  readonly asked: [call: string, ...args: unknown[]][];
  readonly windows: MemoryWindow[];
  /** False plays another instance that already runs. */
  isFirstInstance: boolean;
  hasKeychain: boolean;
  /** What the user answers to the next save dialogs. */
  saveAnswer: SaveDialogResult;
  /** Fails the opening of addresses. */
  openError: Error | null;
  /** Plays what the updater tells. */
  tellOfUpdate(notice: UpdateNotice): void;
  emit<E extends keyof ShellEvents>(event: E, ...args: Parameters<ShellEvents[E]>): void;
  /** Calls a channel as the page does. */
  invoke(channel: string, ...args: unknown[]): Promise<any>;
}

export interface MemoryWindow extends ShellWindow {
  readonly options: WindowOptions;
  readonly loaded: string[];
  readonly sent: [channel: string, ...payload: unknown[]][];
  /** By address and name. */
  readonly cookieJar: Map<string, Cookie>;
  isFocused: boolean;
  isClosed: boolean;
}

export function createMemoryShell(): MemoryShell {
  const events = new EventEmitter();
  const handlers = new Map<string, (...args: any[]) => unknown>();

  const shell: MemoryShell = {
    isPackaged: true,
    version: '1.0.0',
    dataDirectory: join(tmpdir(), `halcyr-${randomUUID()}`),
    asked: [],
    windows: [],
    isFirstInstance: true,
    hasKeychain: true,
    saveAnswer: { canceled: true, filePath: '' },
    openError: null,
    setName: (name) => void shell.asked.push(['setName', name]),
    setDesktopFileName: (name) => void shell.asked.push(['setDesktopFileName', name]),
    requestSingleInstanceLock: async () => shell.isFirstInstance,
    releaseSingleInstanceLock: async () => void shell.asked.push(['releaseSingleInstanceLock']),
    registerUrlScheme: async (...args) => void shell.asked.push(['registerUrlScheme', ...args]),
    quit() {
      shell.asked.push(['quit']);
      shell.emit('before-quit');
    },
    tellFailure: (message) => void shell.asked.push(['tellFailure', message]),
    tellOfUpdate: (notice) => void events.emit('update', notice),
    updater: {
      isAvailable: true,
      setFeed: (address) => void shell.asked.push(['setFeed', address]),
      onNotice(listener) {
        events.on('update', listener);
        return () => events.off('update', listener);
      },
      check: async () => void shell.asked.push(['check']),
      download: async () => void shell.asked.push(['download']),
      quitAndInstall: async () => void shell.asked.push(['quitAndInstall'])
    },
    isReplaced: () => false,
    startAnew: async (...args) => void shell.asked.push(['startAnew', ...args]),
    confirmStart: () => void shell.asked.push(['confirmStart']),
    exit: (...args) => void shell.asked.push(['exit', ...args]),
    on(event, listener) {
      events.on(event, listener);
      return () => events.off(event, listener);
    },
    emit: (event, ...args) => void events.emit(event, ...args),
    async openExternal(url) {
      shell.asked.push(['openExternal', url]);
      if (shell.openError) throw shell.openError;
    },
    handle: (channel, handler) => void handlers.set(channel, handler),
    async invoke(channel, ...args) {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`No handler for ${channel}`);
      return structuredClone(await handler(...structuredClone(args)));
    },
    async createWindow(options) {
      const window = createMemoryWindow(options, async (dialog) => {
        shell.asked.push(['showSaveDialog', dialog]);
        return shell.saveAnswer;
      });
      shell.windows.push(window);
      window.onClosed(() => shell.emit('window-all-closed'));
      return window;
    },
    secrets: {
      isAvailable: async () => shell.hasKeychain,
      encrypt: async (text) => Buffer.from(`encrypted ${Buffer.from(text).toString('base64')}`),
      async decrypt(bytes) {
        const [, text] = /^encrypted (.*)$/.exec(bytes.toString()) ?? [];
        if (text === undefined) throw new Error('These bytes were not encrypted here.');
        return Buffer.from(text, 'base64').toString();
      }
    }
  };
  return shell;
}

function createMemoryWindow(
  options: WindowOptions,
  showSaveDialog: (dialog: SaveDialogOptions) => Promise<SaveDialogResult>
): MemoryWindow {
  const closed = new EventEmitter();
  const window: MemoryWindow = {
    options,
    loaded: [],
    sent: [],
    cookieJar: new Map(),
    isFocused: false,
    isClosed: false,
    cookies: {
      set: async (cookie) => void window.cookieJar.set(`${cookie.url} ${cookie.name}`, cookie),
      remove: async (url, name) => void window.cookieJar.delete(`${url} ${name}`)
    },
    async load(url, settled) {
      await settled;
      window.loaded.push(url);
    },
    send: (...event) => void window.sent.push(structuredClone(event)),
    restoreAndFocus: async () => void (window.isFocused = true),
    openDevTools() {},
    async close() {
      if (window.isClosed) return;
      window.isClosed = true;
      closed.emit('closed');
    },
    showSaveDialog,
    onClosed(listener) {
      closed.on('closed', listener);
      return () => closed.off('closed', listener);
    }
  };
  return window;
}
