import { createContext } from 'svelte';
import { authJwtResponseSchema } from '$lib/schemas/auth';
import { createSupersede } from '$lib/utils/supersede';

const RETRY_MS = 5000;

export interface TokenSourceOptions {
  /** Came with the page and serves the first fetch. */
  seedToken: string | null;
  fetch: typeof fetch;
  /** Whether anybody is still signed in. */
  isWanted(): boolean;
}

export interface TokenSource {
  /** Whether the last attempt failed for no fault of the session; it is being repeated. */
  readonly isWaiting: boolean;
  retryNow(): void;
  /** Null when the session has no token any more. */
  fetchConvexToken(options: { forceRefreshToken: boolean }): Promise<string | null>;
}

export const [useTokenSource, provideTokenSource] = createContext<TokenSource>();

/**
 * Fetches the data service's tokens. The client takes a missing token for the end of the session and would show
 * the login screen, so trouble on the way is waited out: meanwhile everything stays as it is on the screen.
 */
export function createTokenSource({ seedToken, fetch, isWanted }: TokenSourceOptions): TokenSource {
  let isWaiting = $state(false);
  let retryNow = () => {};
  const supersede = createSupersede();

  /** Undefined when nobody could tell. */
  async function request(forceRefreshToken: boolean): Promise<string | null | undefined> {
    const force = forceRefreshToken ? '&forceRefreshToken=true' : '';
    const response = await fetch(`/api/auth/jwt?template=convex${force}`, {
      credentials: 'same-origin'
    }).catch(() => null);
    if (!response || response.status >= 500) return undefined;
    if (!response.ok) return null;
    const answer = authJwtResponseSchema.safeParse(await response.json().catch(() => null));
    return answer.success && answer.data.ok ? answer.data.token : null;
  }

  const pause = () =>
    new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, RETRY_MS);
      retryNow = () => {
        clearTimeout(timer);
        resolve();
      };
    });

  return {
    get isWaiting() {
      return isWaiting;
    },
    retryNow: () => retryNow(),
    async fetchConvexToken({ forceRefreshToken }) {
      if (!forceRefreshToken && seedToken) {
        const token = seedToken;
        seedToken = null;
        return token;
      }
      const isLatest = supersede();
      for (;;) {
        const token = await request(forceRefreshToken);
        // The client has long asked again and ignores this answer.
        if (!isLatest()) return null;
        isWaiting = token === undefined && isWanted();
        if (!isWaiting) return token ?? null;
        await pause();
      }
    }
  };
}
