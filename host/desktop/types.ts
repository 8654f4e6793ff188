/** The desktop shell as the host sees it. `browser/` and `system/` stand behind it; tests use `memoryShell`. */

export interface DesktopShell {
  /** True when the application runs from its packaged folder. */
  readonly isPackaged: boolean;
  readonly version: string;
  /** The per-user folder of everything the application keeps; follows `setName` unless set by hand. */
  dataDirectory: string;
  /** Names the application; call it before anything touches the secrets. */
  setName(name: string): void;
  setDesktopFileName(name: string): void;
  /** False when another instance runs: it has then been handed this launch's arguments. */
  requestSingleInstanceLock(): Promise<boolean>;
  releaseSingleInstanceLock(): Promise<void>;
  /**
   * Makes the application the handler of `scheme` addresses. `command` is what starts it, the address comes last;
   * without one it is the command of this process.
   */
  registerUrlScheme(scheme: string, command?: string[]): Promise<void>;
  /** Ends the window and the process in an orderly way, after `before-quit`. */
  quit(): void;
  /** Shows why the application can't start to a user who sees no terminal. */
  tellFailure(message: string): void;
  /** Ends the process at once, even while the keychain asks the user something. */
  exit(code?: number): void;
  on<E extends keyof ShellEvents>(event: E, listener: ShellEvents[E]): () => void;
  /** Opens an address in the default browser; rejects when nothing opened. */
  openExternal(url: string): Promise<void>;
  /** Answers the page's calls on `channel`; a channel without a handler rejects. */
  handle(channel: string, handler: (...args: any[]) => unknown): void;
  createWindow(options: WindowOptions): Promise<ShellWindow>;
  readonly secrets: SecretStore;
  readonly updater: Updater;
  /**
   * Whether another version has been installed in this one's place, as the system does while the application runs, or
   * the user has started a newer one.
   */
  isReplaced(): boolean;
  /** Ends the application and starts what is installed now, with the page of this path. */
  startAnew(path?: string): Promise<void>;
  /** Tells that everything runs: what an update has kept of the earlier version may go. */
  confirmStart(): void;
}

export interface ShellEvents {
  /** Another launch handed over its arguments; those from before the first listener wait for it. */
  'second-instance': (args: string[]) => void;
  'window-all-closed': () => void;
  'before-quit': () => void;
}

export interface WindowOptions {
  title: string;
  width: number;
  height: number;
  /** Shown before the page's first paint. */
  background: { light: string; dark: string };
  /** JavaScript text of a function that takes the page's end of the transport and returns `hostBridge`. */
  bridgeScript: string;
  /** Origins on this computer that the page may ask besides its own; other programs here stay out of its reach. */
  services?: string[];
  /** In development builds only. */
  hasDevTools?: boolean;
  /** Port for a debugger, in development builds only. */
  debuggingPort?: number;
}

export interface ShellWindow {
  readonly cookies: CookieStore;
  /** Loads an address of the application, not before `settled`; rejects when that or the page fails. */
  load(url: string, settled?: Promise<unknown>): Promise<void>;
  /** Pushes one event to the page; dropped when no page listens. */
  send(channel: string, payload?: unknown): void;
  restoreAndFocus(): Promise<void>;
  openDevTools(): void;
  close(): Promise<void>;
  showSaveDialog(options: SaveDialogOptions): Promise<SaveDialogResult>;
  onClosed(listener: () => void): () => void;
}

export interface CookieStore {
  set(cookie: Cookie): Promise<void>;
  remove(url: string, name: string): Promise<void>;
}

export interface Cookie {
  url: string;
  name: string;
  value: string;
  httpOnly?: boolean;
  secure?: boolean;
  sameSite?: 'lax' | 'strict' | 'none';
  path?: string;
  /** Seconds since the epoch; absent for a cookie that ends with the run. */
  expirationDate?: number;
}

export interface SaveDialogOptions {
  title?: string;
  defaultPath?: string;
  filters?: { name: string; extensions: string[] }[];
}

export interface SaveDialogResult {
  canceled: boolean;
  filePath: string;
}

/** Encryption with a key that only this user's keychain holds; ask it once the application has its name. */
export interface SecretStore {
  isAvailable(): Promise<boolean>;
  encrypt(text: string): Promise<Buffer>;
  /** Rejects on bytes that this keychain did not encrypt. */
  decrypt(bytes: Buffer): Promise<string>;
}

/** Renews the application from a signed feed, never unasked; each step is told to the listeners of `onNotice`. */
export interface Updater {
  /** False for a copy that can't tell a genuine version from another. */
  readonly isAvailable: boolean;
  /** Names the address of the feed. */
  setFeed(address: string): void;
  onNotice(listener: (notice: UpdateNotice) => void): () => void;
  /** Looks for a newer version; rejects, like all of these, with a sentence for the user. */
  check(): Promise<void>;
  /** Loads what the last check found. */
  download(): Promise<void>;
  /** Puts the loaded version in place, ends this one and starts the new one. It goes on when that can't be. */
  quitAndInstall(): Promise<void>;
}

export type UpdateNotice =
  | { type: 'checking' }
  | { type: 'available'; version: string }
  | { type: 'none' }
  | { type: 'progress'; percent: number }
  | { type: 'downloaded'; version: string }
  | { type: 'error'; message: string };
