import { fetchWithTimeout } from '../base/fetchWithTimeout.ts';
import type { AccountScope } from './session.ts';

/** A cached token is used only while more than this is left of its life. */
const JWT_REFRESH_BUFFER_SEC = 20;

interface CachedToken {
  token: string;
  /** Seconds since the epoch. */
  exp: number;
}

/** Short-lived tokens that the web site mints from the session, by template. */
export interface TokenBroker {
  /**
   * A token that is still good for a while. "convex" is the data service's template, the empty text the
   * session's own token. Fails with "not_signed_in", "session_revoked" or "refresh_failed_" and the status.
   */
  fetchFreshJwt(template: string): Promise<string>;
  seed(template: string, token: string, exp: number): void;
  /** Forgets one cached token that was refused. */
  forget(template: string): void;
  /** Forgets every token, those on their way included. */
  clear(): void;
}

export interface TokenBrokerOptions {
  webUrl: string;
  account(): AccountScope | null;
  /** The web site says that the present account's session is over. */
  onRevoked(): void;
  now?: () => number;
}

export function createTokenBroker(options: TokenBrokerOptions): TokenBroker {
  const { webUrl, account, onRevoked, now = Date.now } = options;
  const cache = new Map<string, CachedToken>();
  const inflight = new Map<string, Promise<CachedToken>>();

  async function mint(template: string, scope: AccountScope): Promise<CachedToken> {
    const response = await fetchWithTimeout(`${webUrl}/api/refresh-token`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${scope.sessionId}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ template })
    });
    if (response.status === 401) {
      // A late refusal of an earlier session must not end the present one.
      if (scope.isCurrent()) onRevoked();
      throw new Error('session_revoked');
    }
    if (!response.ok) throw new Error(`refresh_failed_${response.status}`);
    const { token, exp } = await response.json();
    if (!scope.isCurrent()) throw new Error('not_signed_in');
    if (typeof token !== 'string' || !token) throw new Error('refresh_failed_without_token');
    return { token, exp: Number(exp) || 0 };
  }

  return {
    async fetchFreshJwt(template) {
      const scope = account();
      if (!scope) throw new Error('not_signed_in');
      const cached = cache.get(template);
      if (cached && cached.exp - now() / 1000 > JWT_REFRESH_BUFFER_SEC) return cached.token;
      const running = inflight.get(template);
      if (running) return (await running).token;

      const request = mint(template, scope);
      inflight.set(template, request);
      try {
        const minted = await request;
        if (inflight.get(template) === request) cache.set(template, minted);
        return minted.token;
      } finally {
        if (inflight.get(template) === request) inflight.delete(template);
      }
    },
    seed: (template, token, exp) => void cache.set(template, { token, exp }),
    forget: (template) => void cache.delete(template),
    clear() {
      cache.clear();
      inflight.clear();
    }
  };
}
