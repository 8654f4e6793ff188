import { existsSync, readFileSync } from 'node:fs';
import { parseEnv, type DotEnv } from '@halcyr/shared/dotEnv';
import { isThisComputer } from '@halcyr/shared/thisComputer';

export interface Settings {
  /** The agent backend's socket, without the organization. */
  wsBaseUrl: string;
  extractsBaseUrl: string;
  /** Endings of the host names from which reports may be fetched, each beginning with a dot. */
  storageHosts: string[];
  convexUrl: string;
  /** The web site's device sign-in page. */
  authUrl: string;
  webUrl: string;
  mcpPort: number;
  mcpDisabled: boolean;
  /** The feed of newer versions. */
  updateUrl: string;
  /** Origins of the services that run on this computer; the window may ask no other program here. */
  localServices: string[];
}

const STORAGE_HOSTS = ['.r2.cloudflarestorage.com', '.r2.dev'];

type Defaults = Omit<Settings, 'updateUrl' | 'localServices'>;

const PACKAGED: Defaults = {
  wsBaseUrl: 'wss://agent.halcyr.example/ws',
  extractsBaseUrl: 'https://extracts.halcyr.example',
  storageHosts: STORAGE_HOSTS,
  convexUrl: 'https://data.halcyr.example',
  authUrl: 'https://www.halcyr.example/auth/device',
  webUrl: 'https://www.halcyr.example',
  mcpPort: 9008,
  mcpDisabled: false
};

const DEVELOPMENT: Defaults = {
  wsBaseUrl: 'ws://localhost:9002/ws',
  extractsBaseUrl: 'http://localhost:9003',
  storageHosts: STORAGE_HOSTS,
  convexUrl: 'http://localhost:9004',
  authUrl: 'http://localhost:9001/auth/device',
  webUrl: 'http://localhost:9001',
  mcpPort: 9009,
  mcpDisabled: false
};

/** Settings of a `.env` file; none when there is no file. They never reach the process environment. */
export function loadEnvFile(path: string): DotEnv {
  return existsSync(path) ? parseEnv(readFileSync(path, 'utf8')) : new Map();
}

export function readSettings(dotEnv: DotEnv, isDev: boolean): Settings {
  const defaults = isDev ? DEVELOPMENT : PACKAGED;
  const settings: Defaults = {
    wsBaseUrl: dotEnv.get('HALCYR_WSS_URL') || defaults.wsBaseUrl,
    extractsBaseUrl: dotEnv.get('HALCYR_EXTRACTS_URL') || defaults.extractsBaseUrl,
    storageHosts:
      dotEnv
        .get('HALCYR_STORAGE_HOSTS')
        ?.split(/[\s,]+/)
        .filter((ending) => ending.startsWith('.')) ?? defaults.storageHosts,
    convexUrl: dotEnv.get('HALCYR_CONVEX_URL') || dotEnv.get('PUBLIC_CONVEX_URL') || defaults.convexUrl,
    authUrl: dotEnv.get('HALCYR_AUTH_URL') || defaults.authUrl,
    webUrl: dotEnv.get('HALCYR_WEB_URL') || defaults.webUrl,
    mcpPort: Number(dotEnv.get('HALCYR_MCP_PORT')) || defaults.mcpPort,
    mcpDisabled: ['1', 'true'].includes(dotEnv.get('HALCYR_MCP_DISABLED') ?? '')
  };
  // The last three were fixed in the screens when they were built.
  const services = [
    settings.webUrl,
    settings.extractsBaseUrl,
    settings.convexUrl,
    ...['PUBLIC_CONVEX_URL', 'PUBLIC_SENTRY_DSN', 'PUBLIC_ANALYTICS_URL'].map(
      (name) => dotEnv.get(name) ?? ''
    )
  ];
  return {
    ...settings,
    // From the environment, so that a packaged application can be tried with another feed.
    updateUrl: (!isDev && process.env.HALCYR_UPDATE_URL) || `${settings.webUrl}/releases`,
    localServices: services.flatMap(localOrigin)
  };
}

function localOrigin(address: string): string[] {
  if (!URL.canParse(address)) return [];
  const { hostname, origin } = new URL(address);
  return isThisComputer(hostname) ? [origin] : [];
}
