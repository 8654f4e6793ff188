import { APP_SESSION_COOKIE } from '@halcyr/shared/sessionCookie';
import type { Cookies } from '@sveltejs/kit';
import type { AuthSnapshot, BrokerMe, SwitchOrgResult } from '$lib/schemas/auth';
import { createBroker, isSessionRevoked, type Broker } from './broker';

const APP_ACTIVE_ORG_COOKIE = 'halcyr_active_org_id';
const AUTH_COOKIE_OPTIONS = { path: '/' } as const;
const ACTIVE_ORG_COOKIE_OPTIONS = {
  path: '/',
  httpOnly: true,
  sameSite: 'lax',
  secure: true,
  maxAge: 31_536_000
} as const;
const PRODUCTION_WEB_BASE = 'https://www.halcyr.example';

/** Who makes a request. */
export interface RequestAuth extends AuthSnapshot {
  sessionId: string | null;
  /** Opens the data service; absent when none could be had. */
  convexToken?: string;
}

const SIGNED_OUT: RequestAuth = { sessionId: null, signedIn: false, me: null };

/** The session that a request's cookies name, and what can be done with it. */
export interface AppSession {
  getRequestAuth(cookies: Cookies): Promise<RequestAuth>;
  /** Null when nobody is signed in; fails when the web site can't tell. */
  getConvexTokenFromCookies(cookies: Cookies, forceRefreshToken?: boolean): Promise<string | null>;
  switchOrgFromCookies(cookies: Cookies, orgId: string): Promise<SwitchOrgResult>;
  signOutFromCookies(cookies: Cookies): Promise<void>;
}

export function createAppSession(broker: Broker): AppSession {
  function clearSessionCookie(cookies: Cookies, sessionId = getSessionId(cookies)): void {
    if (sessionId) broker.invalidateSessionCaches(sessionId);
    cookies.delete(APP_SESSION_COOKIE, AUTH_COOKIE_OPTIONS);
  }

  return {
    async getRequestAuth(cookies) {
      const sessionId = getSessionId(cookies);
      if (!sessionId) return SIGNED_OUT;
      const [identity, token] = await Promise.allSettled([
        broker.fetchMeForSession(sessionId),
        broker.fetchJwtForSession(sessionId, 'convex')
      ]);
      if ([identity, token].some((call) => call.status === 'rejected' && isSessionRevoked(call.reason))) {
        clearSessionCookie(cookies, sessionId);
        return SIGNED_OUT;
      }
      if (identity.status === 'rejected')
        console.warn('[auth] failed to fetch /api/me during SSR:', identity.reason.message);
      if (token.status === 'rejected')
        console.warn('[auth] failed to mint Convex token during SSR:', token.reason.message);

      const me =
        identity.status === 'fulfilled' ? reconcileActiveOrganization(cookies, identity.value) : null;
      return {
        sessionId,
        // Trouble at the web site signs nobody out; a user without any organization isn't ready to sign in.
        signedIn: identity.status === 'rejected' || me !== null,
        needsOrganization: identity.status === 'fulfilled' && me === null,
        me,
        ...(token.status === 'fulfilled' && { convexToken: token.value })
      };
    },

    async getConvexTokenFromCookies(cookies, forceRefreshToken = false) {
      const sessionId = getSessionId(cookies);
      if (!sessionId) return null;
      try {
        return await broker.fetchJwtForSession(sessionId, 'convex', forceRefreshToken);
      } catch (error) {
        if (!isSessionRevoked(error)) throw error;
        clearSessionCookie(cookies, sessionId);
        return null;
      }
    },

    async switchOrgFromCookies(cookies, orgId) {
      const sessionId = getSessionId(cookies);
      if (!sessionId) return { ok: false, error: 'not_signed_in', status: 401 };
      if (!orgId) return { ok: false, error: 'invalid_org_id', status: 400 };
      broker.invalidateSessionCaches(sessionId);
      try {
        const { organizations } = await broker.fetchMeForSession(sessionId);
        if (!organizations.some(({ id }) => id === orgId))
          return { ok: false, error: 'not_org_member', status: 403 };
      } catch (error) {
        if (isSessionRevoked(error)) {
          clearSessionCookie(cookies, sessionId);
          return { ok: false, error: 'session_revoked', status: 401 };
        }
        console.warn('[auth] org switch failed:', (error as Error).message);
        return { ok: false, error: 'request_failed', status: 502 };
      }
      setStoredActiveOrgId(cookies, orgId);
      return { ok: true };
    },

    async signOutFromCookies(cookies) {
      const sessionId = getSessionId(cookies);
      clearSessionCookie(cookies, sessionId);
      if (!sessionId) return;
      try {
        await broker.revokeSession(sessionId);
      } catch (error) {
        console.warn('[auth] remote sign-out failed:', (error as Error).message);
      }
    }
  };
}

function getSessionId(cookies: Cookies): string | null {
  return cookies.get(APP_SESSION_COOKIE) || null;
}

function setStoredActiveOrgId(cookies: Cookies, orgId: string): void {
  cookies.set(APP_ACTIVE_ORG_COOKIE, orgId, ACTIVE_ORG_COOKIE_OPTIONS);
}

/**
 * The identity with the organization that this device has chosen, else the first. The web site's own idea of
 * the active one doesn't count. Null for a user without any.
 */
function reconcileActiveOrganization(cookies: Cookies, me: BrokerMe): BrokerMe | null {
  const storedId = cookies.get(APP_ACTIVE_ORG_COOKIE);
  const selected = me.organizations.find(({ id }) => id === storedId) ?? me.organizations[0];
  if (!selected) {
    cookies.delete(APP_ACTIVE_ORG_COOKIE, AUTH_COOKIE_OPTIONS);
    return null;
  }
  if (selected.id !== storedId) setStoredActiveOrgId(cookies, selected.id);
  return withSelectedOrganization(me, selected.id);
}

function withSelectedOrganization(me: BrokerMe, orgId: string): BrokerMe {
  const organizations = me.organizations.map((org) => ({ ...org, isActive: org.id === orgId }));
  return { ...me, organizations, activeOrganization: organizations.find((org) => org.isActive) ?? null };
}

/** The web site's address; the host hands it over in the environment where it isn't the public one. */
function getWebBase(): string {
  return process.env.HALCYR_WEB_URL || PRODUCTION_WEB_BASE;
}

/** What the window may know of who makes a request. */
export const snapshotOf = ({ signedIn, me, needsOrganization }: RequestAuth): AuthSnapshot => ({
  signedIn,
  me,
  ...(needsOrganization && { needsOrganization })
});

/** The one session state of this process. */
export const appSession = createAppSession(
  createBroker({ getWebBase, fetch: (...request) => fetch(...request), now: Date.now })
);
