import type {
  Connection,
  ConnectionList,
  ConnectionListSubscription,
  Conversation
} from '@halcyr/shared/dataService';
import type { ConnectionCapabilities } from '$bridge/types';

/** What this computer can connect to by itself. */
export interface CapabilityStore {
  readonly capabilities: ConnectionCapabilities;
  missingReasonForConnections(connections: Pick<Connection, 'type' | 'runtime'>[]): string | null;
}

/** Whose connections the host keeps ready: the window's screens', or a local agent's question's. */
export type PrimeOwner = 'ui' | 'mcp';

export interface PrimeInputs {
  connections: Connection[];
  /** Why a local driver for one of them is missing. */
  missingReason: string | null;
  context: {
    organizationId: string;
    connectionListId: string;
    connectionIds: string[];
    capabilities: ConnectionCapabilities;
    owner: PrimeOwner;
  };
}

/** The environments that the user has chosen to see; none while either list still loads. */
export function selectFollowedEnvironments<E extends Pick<ConnectionList, '_id'>>(
  environments: E[] = [],
  subscriptions: ConnectionListSubscription[] = []
): E[] {
  const ids = new Set(subscriptions.map(({ connectionListId }) => connectionListId));
  return environments.filter(({ _id }) => ids.has(_id));
}

/** The environment's connections, in the organization's order. */
export function selectEnvironmentConnections<C extends Pick<Connection, '_id'>>(
  environment: Pick<ConnectionList, 'connectionIds'>,
  connections: C[]
): C[] {
  const ids = new Set(environment.connectionIds);
  return connections.filter(({ _id }) => ids.has(_id));
}

/** What it takes to get a conversation's connections ready in the host. */
export function primeInputsFor(
  { organizationId, connectionListId }: Pick<Conversation, 'organizationId' | 'connectionListId'>,
  environment: Pick<ConnectionList, 'connectionIds'>,
  organizationConnections: Connection[],
  capabilityStore: CapabilityStore,
  owner: PrimeOwner
): PrimeInputs {
  const connections = selectEnvironmentConnections(environment, organizationConnections);
  return {
    connections,
    missingReason: capabilityStore.missingReasonForConnections(connections),
    context: {
      organizationId,
      connectionListId,
      connectionIds: environment.connectionIds,
      capabilities: capabilityStore.capabilities,
      owner
    }
  };
}
