import type { z } from 'zod';
import { createTokenCache } from '@halcyr/shared/tokenCache';
import { brokerMeSchema, brokerTokenSchema, type BrokerMe, type BrokerToken } from '$lib/schemas/auth';

const AUTH_FETCH_TIMEOUT_MS = 8000;
const ME_CACHE_MS = 30_000;
const TOKEN_TEMPLATES = new Set(['convex']);

/** Its message is safe to log: never what the platform says of a failed request, which may quote its headers. */
export class AuthBrokerError extends Error {
  override name = 'AuthBrokerError';

  constructor(
    code: string,
    readonly status: number
  ) {
    super(code);
  }
}

export function isSessionRevoked(error: unknown): boolean {
  return error instanceof AuthBrokerError && error.status === 401;
}

export interface BrokerOptions {
  getWebBase(): string;
  fetch: typeof fetch;
  /** Milliseconds since the epoch. */
  now(): number;
}

/** Asks the web site about a session. Answers are shared by all requests and kept for a while. */
export interface Broker {
  fetchMeForSession(sessionId: string): Promise<BrokerMe>;
  fetchJwtForSession(sessionId: string, template: string, forceRefreshToken?: boolean): Promise<string>;
  revokeSession(sessionId: string): Promise<void>;
  invalidateSessionCaches(sessionId: string): void;
}

export function createBroker({ getWebBase, fetch, now }: BrokerOptions): Broker {
  const identities = new Map<string, { me: BrokerMe; cachedAt: number }>();
  const identitiesInFlight = new Map<string, Promise<BrokerMe>>();
  const tokens = createTokenCache(now);

  /**
   * The time limit begins anew with the response's head: the window stays empty until its few words have come too. A
   * caller's own signal replaces it.
   */
  async function authFetch(sessionId: string, path: string, init: RequestInit = {}): Promise<Response> {
    const limit = new AbortController();
    const timer = init.signal ? undefined : setTimeout(() => limit.abort(), AUTH_FETCH_TIMEOUT_MS);
    try {
      const response = await fetch(getWebBase() + path, {
        ...init,
        headers: { ...init.headers, Authorization: `Bearer ${sessionId}` },
        signal: init.signal ?? limit.signal
      });
      timer?.refresh().unref();
      return response;
    } catch (error) {
      clearTimeout(timer);
      const { name, cause } = error as Error & { cause?: { code?: string } };
      throw new AuthBrokerError(`request_failed: ${cause?.code ?? name}`, 502);
    }
  }

  async function read<T>(response: Response, schema: z.ZodType<T>, call: 'me' | 'refresh'): Promise<T> {
    if (response.status === 401) throw new AuthBrokerError('session_revoked', 401);
    if (!response.ok) throw new AuthBrokerError(`${call}_failed_${response.status}`, response.status);
    const answer = schema.safeParse(await response.json().catch(() => null));
    if (!answer.success) throw new AuthBrokerError(`${call}_invalid_response`, 502);
    return answer.data;
  }

  async function requestMe(sessionId: string): Promise<BrokerMe> {
    const me = await read(await authFetch(sessionId, '/api/me'), brokerMeSchema, 'me');
    // Whoever belongs to no organization waits for one.
    if (me.organizations.length > 0) identities.set(sessionId, { me, cachedAt: now() });
    return me;
  }

  async function requestJwt(sessionId: string, template: string): Promise<BrokerToken> {
    const response = await authFetch(sessionId, '/api/refresh-token', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ template })
    });
    return read(response, brokerTokenSchema, 'refresh');
  }

  return {
    async fetchMeForSession(sessionId) {
      const cached = identities.get(sessionId);
      if (cached && now() - cached.cachedAt < ME_CACHE_MS) return cached.me;
      const running = identitiesInFlight.get(sessionId);
      if (running) return running;
      const started = requestMe(sessionId).finally(() => identitiesInFlight.delete(sessionId));
      identitiesInFlight.set(sessionId, started);
      return started;
    },

    async fetchJwtForSession(sessionId, template, forceRefreshToken = false) {
      if (!TOKEN_TEMPLATES.has(template)) throw new Error('invalid_template');
      return tokens.get(
        tokenKey(sessionId, template),
        () => requestJwt(sessionId, template),
        forceRefreshToken
      );
    },

    async revokeSession(sessionId) {
      await authFetch(sessionId, '/api/sign-out', { method: 'POST' });
    },

    invalidateSessionCaches(sessionId) {
      identities.delete(sessionId);
      for (const template of TOKEN_TEMPLATES) tokens.forget(tokenKey(sessionId, template));
    }
  };
}

const tokenKey = (sessionId: string, template: string) => `${sessionId}:${template}`;
