import { browser } from '$app/environment';
import { PUBLIC_SENTRY_DSN as dsn } from './settings';

type Client = Pick<typeof import('@sentry/browser'), 'setUser' | 'captureException'>;

let loading: Promise<Client> | null = null;

async function load(dsn: string): Promise<Client> {
  // By name: the whole library would bring its recorder of the screen along.
  const { init, setUser, captureException } = await import('@sentry/browser');
  // The trail before an error would hold what was clicked and logged, and with that questions and rows of customers.
  init({ dsn, maxBreadcrumbs: 0 });
  return { setUser, captureException };
}

function withClient(action: (client: Client) => void): void {
  if (!browser || !dsn) return;
  loading ??= load(dsn);
  loading.then(action).catch(() => {});
}

/** Starts reporting the window's errors; the client, a heavy library, is loaded only where an address is set. */
export function initRendererSentry(): void {
  withClient(() => {});
}

/** Forwards to the error-reporting client once it has loaded. */
export const Sentry: {
  setUser(user: { id: string } | null): void;
  captureException(error: unknown, context?: { tags?: Record<string, string> }): void;
} = {
  setUser: (user) => withClient((client) => client.setUser(user)),
  captureException: (error, context) => withClient((client) => void client.captureException(error, context))
};
