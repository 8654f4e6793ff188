import type { LookupIds } from '@halcyr/shared/dataService';
import { ConvexHttpClient } from 'convex/browser';
import { api } from '$lib/data/convex/api';
import type { ShellPrefetch } from '$lib/data/shellPrefetch';
import { PUBLIC_CONVEX_URL } from '$lib/settings';
import type { RequestAuth } from './session';

const PREFETCH_TIMEOUT_MS = 2500;
/** Later, what was read ahead may be out of date. */
const AHEAD_MS = 10_000;

/** Fails with "prefetch timeout" when `work` takes longer; no timer outlives the call. */
async function withTimeout<T>(work: Promise<T>, limitMs: number): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('prefetch timeout')), limitMs);
  });
  return Promise.race([work, timeout]).finally(() => clearTimeout(timer));
}

async function query(client: ConvexHttpClient, { me }: RequestAuth): Promise<ShellPrefetch> {
  const clerkOrgId = me!.activeOrganization?.id;
  const [ids, subscriptions, conversations] = await Promise.all([
    client.query(api.connections.lookupIds, {
      clerkUserId: me!.user.id,
      ...(clerkOrgId && { clerkOrgId })
    }) as Promise<LookupIds | null>,
    client.query(api.connectionListSubscriptions.list, {}),
    client.query(api.conversations.list, {})
  ]);
  const organizationId = ids?.organizationId;
  if (!organizationId) return { ids, subscriptions, conversations };
  const [environments, connections] = await Promise.all([
    client.query(api.connectionLists.list, { organizationId }),
    client.query(api.connections.list, { organizationId })
  ]);
  return { ids, subscriptions, conversations, environments, connections };
}

/** What the shell shows first, so that it is painted with it. Null when that can't be had in time. */
export async function prefetchShellData(
  auth: RequestAuth,
  url = PUBLIC_CONVEX_URL
): Promise<ShellPrefetch | null> {
  if (!auth.convexToken || !auth.me || !url) return null;
  try {
    const client = new ConvexHttpClient(url, {
      auth: auth.convexToken,
      logger: false,
      skipConvexDeploymentUrlCheck: true
    });
    return await withTimeout(query(client, auth), PREFETCH_TIMEOUT_MS);
  } catch (error) {
    console.warn(
      '[ssr-prefetch] shell prefetch failed; falling back to client load:',
      error instanceof Error ? error.message : 'unknown'
    );
    return null;
  }
}

let ahead: { reader: string; readAt: number; data: Promise<ShellPrefetch | null> } | undefined;

/** The same for a page: one that is only prepared leaves its data to the next one of the same user and organization. */
export async function readShellData(
  auth: RequestAuth,
  isAhead: boolean,
  url?: string
): Promise<ShellPrefetch | null> {
  const reader = `${auth.convexToken} ${auth.me?.activeOrganization?.id}`;
  const kept = ahead;
  ahead = undefined;
  if (kept?.reader === reader && Date.now() - kept.readAt < AHEAD_MS) {
    const data = await kept.data;
    if (data) return data;
  }
  const data = prefetchShellData(auth, url);
  if (isAhead) ahead = { reader, readAt: Date.now(), data };
  return data;
}
