import type { AuthSnapshot, BrokerMe, BrokerMeOrg, SwitchOrgResult } from '$lib/schemas/auth';
import { createSupersede } from '$lib/utils/supersede';

export const ORG_ADMIN_ROLE = 'org:admin';
const EMPTY_ORGS: readonly BrokerMeOrg[] = Object.freeze([]);
const AUTH_REFRESH_AWAY_MS = 15_000;
const AUTH_REFRESH_MIN_INTERVAL_MS = 10_000;

export interface AuthStoreOptions {
  fetch: typeof fetch;
  now(): number;
  host: {
    readonly available: boolean;
    auth: { signOut(): Promise<{ ok: boolean }>; onSignedIn(listener: () => void): () => void };
  };
  stopAnalytics(): void;
  /** In the window a repeated seed never overwrites newer state; the server has none. */
  isWindow: boolean;
}

/** Who is signed in, as every screen reads it. */
export function createAuthStore({ fetch, now, host, stopAnalytics, isWindow }: AuthStoreOptions) {
  let me = $state.raw<BrokerMe | null>(null);
  let signedIn = $state(false);
  let needsOrganization = $state(false);
  let isLoaded = $state(false);
  let convexAuthRevision = $state(0);

  /** Only the newest of all operations that change the user may still apply its answer. */
  const supersede = createSupersede();
  let refreshing: { isLatest(): boolean; done: Promise<void> } | null = null;
  let mustReauthenticate = false;
  let hydratedFrom = '';

  function apply(snapshot: AuthSnapshot): void {
    signedIn = snapshot.signedIn;
    me = snapshot.me;
    needsOrganization = snapshot.needsOrganization ?? false;
  }

  const request = (path: string, init?: RequestInit) =>
    fetch(`/api/auth/${path}`, { credentials: 'same-origin', ...init });

  async function requestMe(isLatest: () => boolean): Promise<void> {
    try {
      const response = await request('me');
      if (!response.ok) throw new Error(`auth_me_failed_${response.status}`);
      const snapshot = (await response.json()) as AuthSnapshot;
      if (!isLatest()) return;
      apply(snapshot);
      if (mustReauthenticate) convexAuthRevision++;
      mustReauthenticate = false;
    } catch (error) {
      if (!isLatest()) return;
      console.warn('[auth] refresh failed:', error instanceof Error ? error.name : 'unknown');
    }
    isLoaded = true;
  }

  function startRefresh(): Promise<void> {
    const isLatest = supersede();
    const done = requestMe(isLatest).finally(() => {
      if (refreshing?.done === done) refreshing = null;
    });
    refreshing = { isLatest, done };
    return done;
  }

  /**
   * Never rejects. Calls that come while one runs share it, unless its answer is no longer wanted or the session
   * may have changed since it was asked.
   */
  function refresh({ reauthenticateConvex = false } = {}): Promise<void> {
    if (reauthenticateConvex) mustReauthenticate = true;
    else if (refreshing?.isLatest()) return refreshing.done;
    return startRefresh();
  }

  async function signOutAtHost(): Promise<boolean> {
    if (!host.available) return false;
    try {
      return (await host.auth.signOut()).ok === true;
    } catch (error) {
      console.warn('[auth] host sign-out failed:', error);
      return false;
    }
  }

  return {
    get me() {
      return me;
    },
    get signedIn() {
      return signedIn;
    },
    /** Known to the web site, but a member of no organization; counts as signed out. */
    get needsOrganization() {
      return needsOrganization;
    },
    /** Whether the store knows if somebody is signed in. */
    get isLoaded() {
      return isLoaded;
    },
    /** Grows whenever the data service must be given a new token, even for the same user. */
    get convexAuthRevision() {
      return convexAuthRevision;
    },
    get user() {
      return me?.user ?? null;
    },
    /** The active one. */
    get organization() {
      return me?.activeOrganization ?? null;
    },
    get organizations(): readonly BrokerMeOrg[] {
      return me?.organizations ?? EMPTY_ORGS;
    },
    get isOrgAdmin() {
      return me?.activeOrganization?.role === ORG_ADMIN_ROLE;
    },

    refresh,

    /** Takes over what the server rendered the page with; the same again changes nothing. */
    hydrateFromServer(snapshot: AuthSnapshot | null | undefined): void {
      if (!snapshot) return;
      const { signedIn, me } = snapshot;
      const key = JSON.stringify([signedIn, me?.user.id ?? null, me?.activeOrganization?.id ?? null]);
      if (isWindow && key === hydratedFrom) return;
      hydratedFrom = key;
      // Somebody may have signed in between the page's rendering and its start.
      if (convexAuthRevision > 0) return;
      if (!mustReauthenticate) supersede();
      apply(snapshot);
      isLoaded = true;
    },

    /** Never rejects; whatever fails, the user is signed out here. */
    async signOut(): Promise<void> {
      supersede();
      stopAnalytics();
      if (!(await signOutAtHost())) {
        await request('sign-out', { method: 'POST' }).catch((error) =>
          console.warn('[auth] sign-out request failed:', error)
        );
      }
      // A refresh that began meanwhile may still carry the old session.
      supersede();
      apply({ signedIn: false, me: null });
      isLoaded = true;
    },

    async switchOrg(orgId: string): Promise<SwitchOrgResult> {
      supersede();
      try {
        const response = await request('switch-org', {
          method: 'POST',
          headers: { 'Content-Type': 'application/json' },
          body: JSON.stringify({ orgId })
        });
        const result: SwitchOrgResult = await response
          .json()
          .catch(() => ({ ok: false, error: `switch_failed_${response.status}` }));
        // Never the refresh that runs: it may have begun before the switch.
        if (result.ok) await startRefresh();
        return result;
      } catch (error) {
        console.warn('[auth] switch org request failed:', error);
        return { ok: false, error: 'network_error' };
      }
    },

    /** Keeps the store up to date with the host and with a window that comes back after a while. */
    watch(window: Window): void {
      let awaySince: number | null = null;
      let lastReturnRefresh = 0;

      const leave = () => (awaySince ??= now());
      const comeBack = () => {
        const away = awaySince === null ? 0 : now() - awaySince;
        awaySince = null;
        if (away < AUTH_REFRESH_AWAY_MS || now() - lastReturnRefresh < AUTH_REFRESH_MIN_INTERVAL_MS) return;
        lastReturnRefresh = now();
        void refresh();
      };

      void refresh();
      host.auth.onSignedIn(() => void refresh({ reauthenticateConvex: true }));
      const { document } = window;
      window.addEventListener('blur', leave);
      window.addEventListener('focus', () => {
        if (!document.hidden) comeBack();
      });
      document.addEventListener('visibilitychange', () => (document.hidden ? leave() : comeBack()));
    }
  };
}
