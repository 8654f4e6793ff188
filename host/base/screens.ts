import { startAppServer, type ScreenServer } from './appServer.ts';
import { DEV_PORT, expectFreePort, startDevServer } from './devServer.ts';

/** The server of the screens, which the window loads. */
export interface Screens {
  /** The origin that the window loads; null until it answers, and after the end. */
  readonly url: string | null;
  start(): Promise<void>;
  stop(): void;
}

export interface ScreensOptions {
  appFolder: string;
  /** Starts the development server in place of the built screens. */
  isDev: boolean;
  /** The web site that the session comes from. The screens read its address from their environment. */
  webUrl: string;
}

export function createScreens({ appFolder, isDev, webUrl }: ScreensOptions): Screens {
  let server: ScreenServer | null = null;
  let url: string | null = null;
  return {
    get url() {
      return url;
    },
    async start() {
      if (isDev) {
        await expectFreePort(DEV_PORT);
        const devServer = startDevServer(appFolder, { HALCYR_WEB_URL: webUrl });
        server = devServer;
        await devServer.ready;
      } else {
        process.env.HALCYR_WEB_URL = webUrl;
        server = await startAppServer(appFolder);
      }
      url = server?.url ?? null;
    },
    stop() {
      server?.stop();
      server = url = null;
    }
  };
}
