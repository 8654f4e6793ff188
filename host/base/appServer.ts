import { startThread } from './ownThread.ts';
import { unpack, type Packed } from './packedValues.ts';

/** What serves the screens to the window. */
export interface ScreenServer {
  readonly url: string;
  /** Ends every connection too, open requests included. */
  stop(): void;
}

/** What happens when another version takes the place of the files that are served. */
export interface Renewal {
  isReplaced(): boolean | Promise<boolean>;
  /** Starts the application anew, with the page of this path or else the present one. */
  startAnew(path?: string): Promise<void>;
}

/** What the thread of the app server tells the host. */
export type ThreadNews =
  | { type: 'serves'; url: string }
  | { type: 'logs'; level: 'log' | 'warn' | 'error'; values: Packed[] }
  | { type: 'fails'; event: 'uncaughtException' | 'unhandledRejection'; reason: Packed }
  | { type: 'asks' }
  | { type: 'startAnew'; path?: string };

/**
 * What the host tells the thread: first what to serve, then the cookie of who will ask for the first page, and whether
 * the files were replaced.
 */
export type HostNews = Serving | { cookie: string | undefined } | { isReplaced: boolean };

export interface AppServerOptions {
  /** Holds the built screens in `build/`. */
  appFolder: string;
  /** Keeps the compiled code for the next start. */
  codeFile: string;
  /** The web site that the session comes from. */
  webUrl: string;
}

export interface Serving extends AppServerOptions {
  isRenewable: boolean;
  /** 0 for any free one. */
  port: number;
}

/** Runs the thread; `url` settles when it serves, or can't. */
function runThread(serving: Serving, renewal?: Renewal) {
  const thread = startThread(new URL('./appServerThread.ts', import.meta.url));
  const tell = (news: HostNews) => thread.postMessage(news);
  tell(serving);
  // Failures there are recorded like those of the host itself.
  const announce = (event: string, reason: unknown) =>
    process.emit(event as 'uncaughtException', reason as Error);
  const url = new Promise<string>((resolve, reject) => {
    thread.on('message', async (news: ThreadNews) => {
      if (news.type === 'serves') {
        thread.off('error', reject).on('error', (error) => announce('uncaughtException', error));
        resolve(news.url);
      } else if (news.type === 'logs') console[news.level](...news.values.map(unpack));
      else if (news.type === 'fails') announce(news.event, unpack(news.reason));
      else if (news.type === 'asks') tell({ isReplaced: await renewal!.isReplaced() });
      else void renewal!.startAnew(news.path);
    });
    thread.on('error', reject);
    thread.on('exit', () => reject(new Error('The app server has ended.')));
  });
  return { thread, tell, url };
}

/**
 * Serves the built screens on a free port of this machine. A thread of its own renders them, so that they don't wait
 * for the host nor the host for them. Once `visitor` gives the cookie of who will ask for the first page, it prepares that.
 */
export async function startAppServer(
  options: AppServerOptions,
  renewal?: Renewal,
  visitor?: Promise<string | undefined>
): Promise<ScreenServer> {
  const run = (port: number) => runThread({ ...options, isRenewable: renewal !== undefined, port }, renewal);
  let running = run(0);
  void visitor?.then((cookie) => running.tell({ cookie }));
  const url = await running.url;
  let isStopped = false;

  /** The window knows no other address, so another thread takes the place of one that has ended. */
  function replaceWhenEnded(): void {
    running.thread.once('exit', () => {
      if (isStopped) return;
      console.error('[app-server] has ended, and starts again.');
      running = run(Number(new URL(url).port));
      running.url.then(replaceWhenEnded, (error) => {
        if (isStopped) return;
        console.error('[app-server] did not start again:', error);
        // A program that has taken the address meanwhile would get the window, and the host with it.
        void renewal?.startAnew();
      });
    });
  }

  replaceWhenEnded();
  return {
    url,
    stop() {
      isStopped = true;
      void running.thread.terminate();
    }
  };
}
