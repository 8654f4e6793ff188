import { randomUUID } from 'node:crypto';
import type { SignInOptions } from '../bridge/types.ts';

const DEEP_LINK_STATE_TTL_MS = 10 * 60 * 1000;

export interface SignInCallback {
  sessionId: string;
  /** A token of the data service, to spare the window's first request a round trip. */
  token: string | null;
  /** Seconds since the epoch. */
  exp: number;
  state: string | null;
}

/** The address of the sign-in page in the browser. */
export function signInUrl(
  authUrl: string,
  scheme: string,
  state: string,
  options: Partial<SignInOptions> = {}
): string {
  const url = new URL(authUrl);
  const query = url.searchParams;
  if (options.mode === 'sign-up') query.set('mode', options.mode);
  if (options.locale) query.set('locale', options.locale);
  if (options.theme) query.set('theme', options.theme);
  query.set('state', state);
  query.set('scheme', scheme);
  return url.href;
}

/** Reads the address with which the browser returns; null for any other address. Throws when it is none. */
export function parseCallback(url: string, scheme: string): SignInCallback | null {
  if (!url.startsWith(`${scheme}://`)) return null;
  const { host, pathname, searchParams } = new URL(url);
  const sessionId = searchParams.get('sessionId');
  if (host !== 'auth' || pathname !== '/callback' || !sessionId) return null;
  return {
    sessionId,
    token: searchParams.get('token'),
    exp: Number(searchParams.get('exp')) || 0,
    state: searchParams.get('state')
  };
}

/** The state that ties a callback to the latest attempt to sign in; it is good for one callback. */
export function createSignInState(now: () => number = Date.now) {
  let pending: { state: string; expires: number } | null = null;
  return {
    begin(): string {
      pending = { state: randomUUID(), expires: now() + DEEP_LINK_STATE_TTL_MS };
      return pending.state;
    },
    consume(state: string | null): boolean {
      const expected = pending;
      pending = null;
      return expected !== null && now() <= expected.expires && state === expected.state;
    }
  };
}
