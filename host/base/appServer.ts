import { startThread } from './ownThread.ts';

/** What serves the screens to the window. */
export interface ScreenServer {
  readonly url: string;
  /** Ends every connection too, open requests included. */
  stop(): void;
}

/** What happens when another version takes the place of the files that are served. */
export interface Renewal {
  isReplaced(): boolean | Promise<boolean>;
  /** Starts the application anew, with the page of this path. */
  startAnew(path: string): Promise<void>;
}

/** What the thread of the app server tells the host. */
export type ThreadNews =
  | { type: 'serves'; url: string }
  | { type: 'logs'; level: 'log' | 'warn' | 'error'; values: unknown[] }
  | { type: 'fails'; event: 'uncaughtException' | 'unhandledRejection'; reason: unknown }
  | { type: 'asks' }
  | { type: 'startAnew'; path: string };

/** What the host tells the thread: the cookie of who will ask for the first page, and whether the files were replaced. */
export type HostNews = { cookie: string | undefined } | { isReplaced: boolean };

export interface AppServerOptions {
  /** Holds the built screens in `build/`. */
  appFolder: string;
  /** Keeps the compiled code for the next start. */
  codeFile: string;
}

/**
 * Serves the built screens on a free port of this machine. A thread of its own renders them, so that they don't wait
 * for the host nor the host for them. Once `visitor` gives the cookie of who will ask for the first page, it prepares that.
 */
export function startAppServer(
  options: AppServerOptions,
  renewal?: Renewal,
  visitor?: Promise<string | undefined>
): Promise<ScreenServer> {
  const thread = startThread(new URL('./appServerThread.ts', import.meta.url), {
    ...options,
    isRenewable: renewal !== undefined
  });
  const tell = (news: HostNews) => thread.postMessage(news);
  void visitor?.then((cookie) => tell({ cookie }));
  return new Promise((resolve, reject) => {
    thread.on('message', async (news: ThreadNews) => {
      if (news.type === 'serves') resolve({ url: news.url, stop: () => void thread.terminate() });
      else if (news.type === 'logs') console[news.level](...news.values);
      // Failures there are recorded like those of the host itself.
      else if (news.type === 'fails') process.emit(news.event as 'uncaughtException', news.reason as Error);
      else if (news.type === 'asks') tell({ isReplaced: await renewal!.isReplaced() });
      else void renewal!.startAnew(news.path);
    });
    thread.on('error', (error) => {
      console.error('[app-server] has ended:', error);
      reject(error);
    });
    thread.on('exit', () => reject(new Error('The app server has ended.')));
  });
}
