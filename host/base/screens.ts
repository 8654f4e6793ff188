import { startAppServer, type AppServerOptions, type Renewal, type ScreenServer } from './appServer.ts';
import { DEV_PORT, DEV_URL, expectFreePort, startDevServer, waitForPort } from './devServer.ts';

/** The server of the screens, which the window loads. */
export interface Screens {
  /** The origin that the window loads; null until it answers, and after the end. */
  readonly url: string | null;
  /** The same, as soon as it answers; fails when it can't start. */
  readonly ready: Promise<string>;
  /** `visitor` gives the cookie that the window will ask for its first page with. */
  start(visitor?: Promise<string | undefined>): Promise<void>;
  stop(): void;
}

export interface ScreensOptions extends AppServerOptions {
  /** Starts the development server in place of the built screens. */
  isDev: boolean;
  renewal: Renewal;
}

export function createScreens({ isDev, renewal, ...options }: ScreensOptions): Screens {
  const { appFolder, webUrl } = options;
  let server: ScreenServer | null = null;
  let url: string | null = null;
  let settle: { resolve(url: string): void; reject(error: unknown): void };
  const ready = new Promise<string>((resolve, reject) => (settle = { resolve, reject }));
  // Whoever starts the screens hears of the failure first.
  ready.catch(() => {});

  async function serve(visitor?: Promise<string | undefined>): Promise<ScreenServer> {
    if (!isDev) return startAppServer(options, renewal, visitor);
    if (process.env.HALCYR_KEPT_SCREENS) {
      await waitForPort(DEV_PORT);
      return { url: DEV_URL, stop() {} };
    }
    await expectFreePort(DEV_PORT);
    const devServer = startDevServer(appFolder, { HALCYR_WEB_URL: webUrl });
    server = devServer;
    await devServer.ready;
    return devServer;
  }

  return {
    get url() {
      return url;
    },
    ready,
    async start(visitor) {
      try {
        server = await serve(visitor);
        url = server.url;
        settle.resolve(url);
      } catch (error) {
        settle.reject(error);
        throw error;
      }
    },
    stop() {
      server?.stop();
      server = url = null;
    }
  };
}
