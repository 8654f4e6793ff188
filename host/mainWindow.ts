import type { DesktopShell, ShellWindow, WindowOptions } from './desktop/types.ts';

/** The one window of the application, which may be closed and opened again. */
export interface MainWindow {
  readonly current: ShellWindow | null;
  /** Opens the window unless it is open or opening; resolves when its page has loaded. */
  createWindow(): Promise<void>;
}

export interface MainWindowOptions extends Pick<
  WindowOptions,
  'bridgeScript' | 'services' | 'hasDevTools' | 'debuggingPort'
> {
  /** Settles when the screens answer. */
  appUrl(): Promise<string>;
  /** Runs before the page loads, so that its first request carries the session. */
  syncAppSessionCookie(): Promise<void>;
}

export function createMainWindow(
  shell: Pick<DesktopShell, 'createWindow'>,
  options: MainWindowOptions
): MainWindow {
  const { appUrl, syncAppSessionCookie, ...page } = options;
  let current: ShellWindow | null = null;
  let opening: Promise<void> | null = null;

  async function open(): Promise<void> {
    const window = await shell.createWindow({
      title: 'Halcyr',
      width: 1280,
      height: 820,
      background: { light: '#ffffff', dark: '#231f24' },
      ...page
    });
    current = window;
    window.onClosed(() => {
      if (current === window) current = null;
    });
    const url = await appUrl();
    await window.load(url, syncAppSessionCookie());
    if (page.hasDevTools) window.openDevTools();
  }

  return {
    get current() {
      return current;
    },
    createWindow() {
      if (current && !opening) return Promise.resolve();
      opening ??= open().finally(() => (opening = null));
      return opening;
    }
  };
}
