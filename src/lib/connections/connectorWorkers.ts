import type { ConnectorWorker, LookupIds } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import type { HostBridge } from '$bridge/channels';
import { api } from '$lib/data/convex/api';
import { liveQuery } from '$lib/data/convex/frontend/liveQuery.svelte';
import { whenKnown } from '$lib/data/convex/frontend/whenKnown';
import { decryptSecret } from './decryptUris';

const ONLINE_WINDOW_MS = 90_000;

export function isWorkerOnline(
  { status, lastSeenAt }: Pick<ConnectorWorker, 'status' | 'lastSeenAt'>,
  now: number
): boolean {
  return status === 'active' && lastSeenAt !== null && now - lastSeenAt < ONLINE_WINDOW_MS;
}

/** The organization's workers, revoked ones too. */
export function listWorkersQuery(ids: () => LookupIds | undefined) {
  return liveQuery(
    api.connectorWorkers.list,
    whenKnown('organizationId', () => ids()?.organizationId)
  );
}

/** The answer's `key` is shown to the user once. */
export const registerWorker = (
  client: Pick<ConvexClient, 'action'>,
  organizationId: string,
  name: string
): Promise<{ key: string }> => client.action(api.connectorActions.registerWorker, { organizationId, name });

/** The worker's key in plain text; null when it was registered before keys were kept. */
export async function getWorkerKey(
  client: Pick<ConvexClient, 'action' | 'query'>,
  clerkOrgId: string,
  workerId: string,
  host?: Pick<HostBridge['connections'], 'decrypt'>
): Promise<string | null> {
  const ciphertext = await client.query(api.connectorWorkers.getEncryptedKey, { workerId });
  return ciphertext ? decryptSecret(client, clerkOrgId, ciphertext, host) : null;
}

/** The worker's key stops working at once. */
export const revokeWorker = (client: Pick<ConvexClient, 'mutation'>, workerId: string): Promise<unknown> =>
  client.mutation(api.connectorWorkers.revoke, { workerId });

/** Refused with "worker_has_connections" in the message while connections still use the worker. */
export const deleteWorker = (client: Pick<ConvexClient, 'mutation'>, workerId: string): Promise<unknown> =>
  client.mutation(api.connectorWorkers.remove, { workerId });

export const renameWorker = (
  client: Pick<ConvexClient, 'mutation'>,
  workerId: string,
  name: string
): Promise<unknown> => client.mutation(api.connectorWorkers.rename, { workerId, name });
