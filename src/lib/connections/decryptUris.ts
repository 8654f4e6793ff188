import type { Connection } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import type { HostBridge } from '$bridge/channels';
import type { PrimeEntry } from '$bridge/types';
import { api } from '$lib/data/convex/api';
import { desktopBridge } from '$lib/desktopBridge';
import { errorMessage } from '$lib/utils/errorMessage';

/** The link to the data service dropped for a moment; anything else is a lasting failure. */
export function isTransientConvexDrop(error: unknown): boolean {
  const text = errorMessage(error);
  return text.includes('Connection lost while action was in flight') || text.includes('WebSocket');
}

export const isLocal = ({ runtime }: Pick<Connection, 'runtime'>): boolean => runtime !== 'connector';

/** The plain text of what was encrypted with the organization's key. */
export async function decryptSecret(
  client: Pick<ConvexClient, 'action'>,
  clerkOrgId: string,
  ciphertext: string,
  host: Pick<HostBridge['connections'], 'decrypt'> = desktopBridge.connections
): Promise<string> {
  const key = await client.action(api.connectionActions.getOrgEncryptionKey, { clerkOrgId });
  return host.decrypt({ ciphertext, key });
}

/** The connections that this computer reaches by itself, with their plain connection strings. */
export async function decryptConnectionUris(
  client: Pick<ConvexClient, 'action'>,
  clerkOrgId: string,
  connections: Pick<Connection, '_id' | 'type' | 'runtime' | 'uris'>[],
  host: Pick<HostBridge['connections'], 'decrypt'> = desktopBridge.connections
): Promise<PrimeEntry[]> {
  const local = connections.filter(isLocal);
  if (local.length === 0) return [];
  const key: string = await client.action(api.connectionActions.getOrgEncryptionKey, { clerkOrgId });
  const entries = local.map(async ({ _id, type, uris }): Promise<PrimeEntry[]> => {
    const [stored] = uris;
    if (!stored?.encryptedUri) return [];
    const uri = await host.decrypt({ ciphertext: stored.encryptedUri, key });
    return [{ connectionId: _id, uri, accessLevel: stored.accessLevel, type }];
  });
  return (await Promise.all(entries)).flat();
}
