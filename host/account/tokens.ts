import { createTokenCache, type ExpiringToken } from '@halcyr/shared/tokenCache';
import type { AccountScope } from './session.ts';

const MINT_TIMEOUT_MS = 30_000;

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
  const { webUrl, account, onRevoked, now } = options;
  const cache = createTokenCache(now);

  async function mint(template: string, scope: AccountScope): Promise<ExpiringToken> {
    const response = await fetch(`${webUrl}/api/refresh-token`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${scope.sessionId}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ template }),
      // Until the last word: whoever needs a token waits for the one that is on its way.
      signal: AbortSignal.timeout(MINT_TIMEOUT_MS)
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
      return cache.get(template, () => mint(template, scope));
    },
    seed: (template, token, exp) => cache.set(template, { token, exp }),
    forget: cache.forget,
    clear: cache.clear
  };
}
