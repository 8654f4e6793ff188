import type { LookupIds } from '@halcyr/shared/dataService';
import { ConvexHttpClient } from 'convex/browser';
import { api } from '$lib/data/convex/api';
import type { ShellPrefetch } from '$lib/data/shellPrefetch';
import { PUBLIC_CONVEX_URL } from '$lib/settings';
import type { RequestAuth } from './session';

const PREFETCH_TIMEOUT_MS = 2500;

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
