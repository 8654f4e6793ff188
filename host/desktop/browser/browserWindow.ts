import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type { SaveDialogOptions, SaveDialogResult, ShellWindow, WindowOptions } from '../types.ts';
import { findBrowsers } from './findBrowser.ts';
import { browserFlags, keepsProfile } from './flags.ts';
import { HostTransport, type Handlers } from './hostTransport.ts';
import { KeptStorage } from './keptStorage.ts';
import { launchBrowser } from './launchBrowser.ts';
import { closeNewWindows, keepPage } from './navigation.ts';
import { followLocalStorage, keepCookies, setCookie } from './pageStorage.ts';
import { documentScript, loadWindowScript, restoreScript } from './pageScript.ts';
import { ignoreClosing, type Session } from './pipeClient.ts';
import { announceSavedFiles } from './savedFiles.ts';

const CRASH_PAUSE = 10_000;
const MOST_CONSOLE_ENTRIES = 100;

/** Where the user was in an earlier window, and what its page kept for the next one. */
export interface WindowSession {
  path: string;
  entries: [string, string][];
}

export interface BrowserWindow extends ShellWindow {
  /** What the next window can go on from. */
  readSession(): Promise<WindowSession>;
}

export interface WindowContext {
  dataDirectory: string;
  /** The earlier window's, where another version goes on from it. */
  session?: WindowSession | null;
  hasKeychain: boolean;
  handlers: Handlers;
  openExternal(url: string): Promise<void>;
  showSaveDialog(options: SaveDialogOptions): Promise<SaveDialogResult>;
}

/** Starts a browser that shows the application's one page and nothing else. */
export async function openBrowserWindow(
  options: WindowOptions,
  context: WindowContext
): Promise<BrowserWindow> {
  const surroundings = {
    platform: process.platform,
    env: process.env,
    userId: process.getuid?.(),
    hasKeychain: context.hasKeychain
  };
  const [browser, windowScript] = await Promise.all([
    launchBrowser({
      browsers: findBrowsers(),
      profiles: join(context.dataDirectory, 'window'),
      flags: browserFlags(options, surroundings)
    }),
    loadWindowScript()
  ]);
  const { client, page, pageId } = browser;
  const binding = `_${randomUUID().replaceAll('-', '')}`;
  const storage = new KeptStorage(join(context.dataDirectory, 'window-storage.json'));
  /** Cookies that the host sets at each start; they never reach the disk from here. */
  const hostCookies = new Set<string>();
  const closedListeners = new Set<() => void>();
  let isClosed = false;
  let isFirstLoad = true;
  let restoring: string | undefined;
  let onLoaded = () => {};
  let settingCookies: Promise<unknown> = Promise.resolve();

  const transport = new HostTransport({
    session: page,
    binding,
    handlers: context.handlers,
    mainFrame: pageId,
    onMessage(message) {
      if (message.type === 'ready') stopRestoring();
      else if (message.type === 'loaded') onLoaded();
      else if (message.type === 'open') openAddress(message.url);
      else if (!keepsProfile(surroundings))
        keepCookies(page, storage, transport.origin, hostCookies).catch(ignoreClosing);
    }
  });

  const isOwn = (url: string) => url.startsWith(`${transport.origin}/`);

  function openAddress(url: string): void {
    const opening = isOwn(url) ? page.send('Page.navigate', { url }) : context.openExternal(url);
    opening.catch((error) => console.warn('[window] a link was not opened:', error.message));
  }

  function stopRestoring(): void {
    if (!restoring) return;
    page.send('Page.removeScriptToEvaluateOnNewDocument', { identifier: restoring }).catch(ignoreClosing);
    restoring = undefined;
  }

  /** Everything that has to stand before the first document of `origin` is asked for. */
  async function prepareFor(origin: string): Promise<void> {
    if (transport.origin === origin) return;
    transport.origin = origin;
    const pageOptions = { binding, origin, platform: process.platform };
    const [{ identifier }] = await Promise.all([
      page.send('Page.addScriptToEvaluateOnNewDocument', {
        source: restoreScript(origin, storage.entries, context.session?.entries)
      }),
      page.send('Page.addScriptToEvaluateOnNewDocument', {
        source: documentScript(windowScript, pageOptions, options.bridgeScript)
      }),
      followLocalStorage(page, storage, origin)
    ]);
    restoring = identifier;
  }

  /** Gives a browser that has kept none the cookies of earlier windows. */
  async function restoreCookies(origin: string): Promise<void> {
    if (keepsProfile(surroundings)) return;
    await Promise.all(storage.cookies.map((cookie) => setCookie(page, { ...cookie, url: origin })));
  }

  function finish(): void {
    if (isClosed) return;
    isClosed = true;
    storage.flush();
    // The browser may outlive its window, on macOS always.
    void browser.close();
    for (const listener of closedListeners) listener();
  }

  void browser.ended.then(finish);
  client.browser.on('Target.detachedFromTarget', ({ sessionId }) => {
    if (sessionId === browser.pageSession) finish();
  });
  closeNewWindows(client, openAddress);
  recoverFromCrashes(page);
  dropConsoleEntries(page);
  announceSavedFiles(client, page);
  const prepared = Promise.all([
    page.send('Page.enable'),
    furnishStartPage(page, options),
    page.send('Inspector.enable'),
    page.send('Runtime.enable'),
    page.send('Runtime.addBinding', { name: binding }),
    keepPage(client, page, {
      mainFrame: pageId,
      isOwn,
      cookiesSet: () => settingCookies,
      services: options.services ?? []
    }),
    paintBackground(page, options.background)
  ]);
  // A failure shows when the page is loaded.
  prepared.catch(() => {});

  return {
    cookies: {
      set(cookie) {
        hostCookies.add(cookie.name);
        return setCookie(page, cookie);
      },
      remove(url, name) {
        hostCookies.add(name);
        return page.send('Network.deleteCookies', { url, name });
      }
    },
    async load(address, settled) {
      // A path that begins with two strokes would name another host, which then had all of the bridge.
      const url = isFirstLoad && context.session ? new URL(address).origin + context.session.path : address;
      isFirstLoad = false;
      const { origin } = new URL(url);
      // That takes a while in a browser that has just started; it begins to navigate meanwhile.
      settingCookies = Promise.all([settled, restoreCookies(origin)]);
      settingCookies.catch(() => {});
      await Promise.all([prepared, prepareFor(origin)]);
      const loaded = new Promise<void>((resolve) => (onLoaded = resolve));
      const [{ errorText }] = await Promise.all([page.send('Page.navigate', { url }), settingCookies]);
      if (errorText) throw new Error(`${url} did not load: ${errorText}`);
      await Promise.race([loaded, browser.ended]);
      if (isClosed) throw new Error(`The window closed before ${url} had loaded.`);
      // Going back must not lead to the start page.
      await page.send('Page.resetNavigationHistory');
    },
    send: (channel, ...payload) => transport.send(channel, payload),
    async restoreAndFocus() {
      const { windowId, bounds } = await client.browser.send('Browser.getWindowForTarget', {
        targetId: pageId
      });
      if (bounds.windowState === 'minimized')
        await client.browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
      await page.send('Page.bringToFront');
    },
    openDevTools() {
      client.browser.send('Target.openDevTools', { targetId: pageId }).catch(ignoreClosing);
    },
    close: () => browser.close(),
    async readSession() {
      // A page keeps the most when it hears that it goes.
      const { result } = await page.send('Runtime.evaluate', {
        expression: `dispatchEvent(new PageTransitionEvent('pagehide'));
          ({ path: location.pathname + location.search, entries: Object.entries(sessionStorage) })`,
        returnByValue: true
      });
      return result.value;
    },
    showSaveDialog: context.showSaveDialog,
    onClosed(listener) {
      closedListeners.add(listener);
      return () => closedListeners.delete(listener);
    }
  };
}

function recoverFromCrashes(page: Session): void {
  let lastCrash = -Infinity;
  page.on('Inspector.targetCrashed', () => {
    const sinceLast = performance.now() - lastCrash;
    lastCrash = performance.now();
    if (sinceLast > CRASH_PAUSE) page.send('Page.reload').catch(ignoreClosing);
  });
}

/** While we listen to a page, the browser keeps every object that the page logs. */
function dropConsoleEntries(page: Session): void {
  let entries = 0;
  page.on('Runtime.consoleAPICalled', () => {
    if (++entries % MOST_CONSOLE_ENTRIES === 0)
      page.send('Runtime.discardConsoleEntries').catch(ignoreClosing);
  });
}

/** The page that the browser starts with is empty: its address has room for neither title nor colour. */
async function furnishStartPage(page: Session, { title, background }: WindowOptions): Promise<void> {
  await page.send('Page.addScriptToEvaluateOnNewDocument', {
    // The page may be there already, or still come.
    runImmediately: true,
    source: `{
      const furnish = () => {
        if (location.protocol !== 'data:') return;
        document.title = ${JSON.stringify(title)};
        const isDark = matchMedia('(prefers-color-scheme: dark)').matches;
        document.documentElement.style.background = isDark ? '${background.dark}' : '${background.light}';
      };
      if (document.body) furnish();
      else addEventListener('DOMContentLoaded', furnish);
    }`
  });
}

/** The colour between the start page and the first paint of the application's own. */
async function paintBackground(page: Session, background: WindowOptions['background']): Promise<void> {
  const { result } = await page.send('Runtime.evaluate', {
    expression: `matchMedia('(prefers-color-scheme: dark)').matches`
  });
  const colour = result.value ? background.dark : background.light;
  const [r, g, b] = [1, 3, 5].map((start) => parseInt(colour.slice(start, start + 2), 16));
  // The page needn't wait for it.
  page.send('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b } }).catch(ignoreClosing);
}
