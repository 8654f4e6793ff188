import type { Connection } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import type { HostBridge } from '$bridge/channels';
import type { PrimeInputs } from '$lib/data/environmentConnections';
import { desktopBridge } from '$lib/desktopBridge';
import { decryptConnectionUris, isLocal } from './decryptUris';

export { primeInputsFor, selectEnvironmentConnections } from '$lib/data/environmentConnections';

export interface PrimeContext extends Omit<PrimeInputs['context'], 'capabilities'> {
  capabilities: { as400: { available: boolean } };
  /** The host's own request, for the owner "mcp". */
  requestId?: string;
  /** False once another attempt has taken this one's place. */
  isCurrent?: () => boolean;
}

type PrimedConnection = Pick<Connection, '_id' | 'type' | 'runtime' | 'uris'>;

const byText = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** Changes with everything that shapes what the host must hold for the conversation. */
export function conversationPrimeFingerprint(
  clerkOrgId: string,
  conversationId: string,
  connections: PrimedConnection[],
  { organizationId, connectionListId, connectionIds, capabilities }: PrimeContext
): string {
  return JSON.stringify([
    clerkOrgId,
    organizationId,
    conversationId,
    connectionListId,
    [...connectionIds].sort(),
    capabilities.as400.available,
    connections
      .map(({ _id, runtime = 'local', type, uris: [stored] }) => [
        _id,
        runtime,
        type,
        stored?.encryptedUri ?? null,
        stored?.accessLevel ?? null
      ])
      .sort(([a], [b]) => byText(a!, b!))
  ]);
}

/**
 * Hands the host the plain connection strings of a conversation, unless it holds them already. Answers the number
 * of local connections, 0 when the attempt is no longer wanted.
 */
export async function primeConversation(
  client: Pick<ConvexClient, 'action'>,
  clerkOrgId: string,
  conversationId: string,
  connections: PrimedConnection[],
  context: PrimeContext,
  host: Pick<
    HostBridge['connections'],
    'decrypt' | 'prepareConversation' | 'primeConversation'
  > = desktopBridge.connections
): Promise<number> {
  const { owner, requestId, isCurrent = () => true } = context;
  const fingerprint = conversationPrimeFingerprint(clerkOrgId, conversationId, connections, context);

  for (let isRepeated = false; ; isRepeated = true) {
    if (!isCurrent()) return 0;
    const prepared = await host.prepareConversation({ conversationId, fingerprint, owner, requestId });
    if (!isCurrent()) return 0;
    if (!prepared.ok) throw new Error(prepared.error || 'prepare_failed');
    if (prepared.hit) return connections.filter((row) => isLocal(row) && row.uris[0]?.encryptedUri).length;
    if (!prepared.lease) throw new Error('missing_prepare_lease');

    const entries = await decryptConnectionUris(client, clerkOrgId, connections, host);
    if (!isCurrent()) return 0;
    const committed = await host.primeConversation({ lease: prepared.lease, entries });
    if (!isCurrent()) return 0;
    if (committed.ok) return committed.count ?? entries.length;
    if (committed.error !== 'stale_lease' || isRepeated) throw new Error(committed.error || 'prime_failed');
  }
}
