import { startAppServer, type ScreenServer } from './appServer.ts';
import { DEV_PORT, startDevServer, waitForPort } from './devServer.ts';

/** The server of the screens, which the window loads. */
export interface Screens {
  /** The origin that the window loads; null until it answers, and after the end. */
  readonly url: string | null;
  start(): Promise<void>;
  killChildren(): void;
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
      if (!isDev) {
        process.env.HALCYR_WEB_URL = webUrl;
        server = await startAppServer(appFolder);
      } else {
        server = startDevServer(appFolder, { HALCYR_WEB_URL: webUrl });
        await waitForPort(DEV_PORT);
      }
      url = server.url;
    },
    killChildren() {
      server?.stop();
      server = url = null;
    }
  };
}
