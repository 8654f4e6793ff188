import type { Connection, ConnectionList, Conversation } from '@halcyr/shared/dataService';
import type { desktopBridge } from '$lib/desktopBridge';
import { conversationPrimeFingerprint, primeInputsFor } from '$lib/connections/primeConversation';
import type { CapabilityStore } from '$lib/data/environmentConnections';

interface Read<Result> {
  readonly data: Result | undefined;
  readonly error: Error | undefined;
}

/** What decides which connections a conversation may use. */
export interface PrimeSources {
  conversation: Read<Conversation | null>;
  environment: Read<ConnectionList | null>;
  connections: Read<Connection[]>;
  clerkOrgId: string | null;
}

/** Null when the host must not hold any; undefined while that can't be told. */
function fingerprintOf(
  id: string,
  { conversation, environment, connections, clerkOrgId }: PrimeSources,
  capabilities: CapabilityStore
): string | null | undefined {
  const isGone = conversation.data === null || environment.data === null;
  const isOther = conversation.data && conversation.data._id !== id;
  if (isGone || isOther || conversation.error || environment.error || connections.error) return null;
  if (!conversation.data || !environment.data || !connections.data || !clerkOrgId) return undefined;
  const inputs = primeInputsFor(conversation.data, environment.data, connections.data, capabilities, 'ui');
  if (inputs.missingReason) return null;
  return conversationPrimeFingerprint(clerkOrgId, id, inputs.connections, inputs.context);
}

/** Has the host drop the connection strings of a conversation as soon as they no longer fit it. */
export function createPrimeWatch(
  host: Pick<typeof desktopBridge.connections, 'clearConversation'>,
  capabilities: CapabilityStore
) {
  const fingerprints = new Map<string, string>();

  return {
    note(id: string, sources: PrimeSources): void {
      const fingerprint = fingerprintOf(id, sources, capabilities);
      if (fingerprint === undefined) return;
      const isNew = fingerprint !== null && !fingerprints.has(id);
      if (!isNew && fingerprint !== fingerprints.get(id))
        host.clearConversation({ conversationId: id }).catch(() => {});
      if (fingerprint === null) fingerprints.delete(id);
      else fingerprints.set(id, fingerprint);
    },
    forget: (id: string): void => void fingerprints.delete(id)
  };
}

export type PrimeWatch = ReturnType<typeof createPrimeWatch>;
