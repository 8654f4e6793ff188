import type { BackendUser } from '@halcyr/shared/dataService';
import { ConvexHttpClient, type ConvexClient } from 'convex/browser';
import { api } from '$lib/data/convex/api';
import { authJwtResponseSchema } from '$lib/schemas/auth';
import { createSupersede } from '$lib/utils/supersede';

export interface UsageDiagnosticsScope {
  clerkUserId: string;
  clerkOrgId: string;
}

export interface UsageDiagnosticsOptions {
  /** The data service's; absent, the shared client's own. */
  url?: string;
  fetch?: typeof fetch;
}

/** Asks the backend with a token of its own whether this user may see usage diagnostics. Never fails. */
export async function verifyUsageDiagnosticsCapability(
  url: string,
  clerkUserId: string,
  fetch: typeof globalThis.fetch
): Promise<boolean> {
  try {
    const response = await fetch('/api/auth/jwt?template=convex', {
      credentials: 'same-origin',
      cache: 'no-store'
    });
    const answer = authJwtResponseSchema.parse(response.ok ? await response.json() : null);
    if (!answer.ok) return false;
    const client = new ConvexHttpClient(url, {
      auth: answer.token,
      fetch,
      logger: false,
      skipConvexDeploymentUrlCheck: true
    });
    const [user, isCapable] = await Promise.all([
      client.query(api.users.getCurrent, {}) as Promise<BackendUser | null>,
      client.query(api.users.getUsageDiagnosticsCapability, {})
    ]);
    return isCapable === true && user?.clerkUserId === clerkUserId;
  } catch {
    return false;
  }
}

/**
 * Whether the user may see usage diagnostics. The shared client may still answer for the previous user or
 * organization, so its "yes" only starts a check for the present ones; anything else counts at once.
 */
export function createUsageDiagnosticsCapability(
  client: ConvexClient,
  getScope: () => UsageDiagnosticsScope,
  options: UsageDiagnosticsOptions = {}
): { readonly current: boolean } {
  let confirmedKey = $state<string | null>(null);

  const key = $derived.by(() => {
    const { clerkUserId, clerkOrgId } = getScope();
    return clerkUserId && clerkOrgId ? `${clerkUserId}|${clerkOrgId}` : null;
  });

  $effect(() => {
    const scopeKey = key;
    confirmedKey = null;
    if (!scopeKey) return;
    const [clerkUserId] = scopeKey.split('|');
    const url = options.url ?? client.client.url;
    const request = options.fetch ?? ((...args) => fetch(...args));
    const supersede = createSupersede();

    const demote = () => {
      supersede();
      confirmedKey = null;
    };
    const check = async () => {
      const isLatest = supersede();
      const isCapable = await verifyUsageDiagnosticsCapability(url, clerkUserId, request);
      if (isLatest()) confirmedKey = isCapable ? scopeKey : null;
    };
    const unsubscribe = client.onUpdate(
      api.users.getUsageDiagnosticsCapability,
      {},
      (value) => void (value === true ? check() : demote()),
      demote
    );
    return () => {
      unsubscribe();
      demote();
    };
  });

  return {
    get current() {
      return key !== null && confirmedKey === key;
    }
  };
}
