import type { Connection, LookupIds, NewConnection } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

/** The data service's ids of a user's organization; the given ids are the sign-in service's. */
export function lookupIdsQuery(
  userId: () => string,
  organizationId: () => string | undefined,
  initialData?: LookupIds
) {
  return liveQuery(
    api.connections.lookupIds,
    () => {
      const clerkOrgId = organizationId();
      return userId() ? { clerkUserId: userId(), ...(clerkOrgId && { clerkOrgId }) } : null;
    },
    { initialData }
  );
}

export function listQuery(ids: () => LookupIds | undefined, initialData?: Connection[]) {
  return liveQuery(
    api.connections.list,
    whenKnown('organizationId', () => ids()?.organizationId),
    { initialData }
  );
}

export const create = (client: ConvexClient, connection: NewConnection): Promise<string> =>
  client.mutation(api.connections.create, connection);

export const update = (client: ConvexClient, connectionId: string, name: string): Promise<unknown> =>
  client.mutation(api.connections.update, { connectionId, name });

/** Hands a connector connection to another worker of the organization. */
export const rebindWorker = (
  client: ConvexClient,
  connectionId: string,
  connectorWorkerId: string
): Promise<unknown> => client.mutation(api.connections.update, { connectionId, connectorWorkerId });
