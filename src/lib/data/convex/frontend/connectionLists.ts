import type { ConnectionList, LookupIds } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

/** The organization's environments. */
export function listQuery(ids: () => LookupIds | undefined, initialData?: ConnectionList[]) {
  return liveQuery(
    api.connectionLists.list,
    whenKnown('organizationId', () => ids()?.organizationId),
    { initialData }
  );
}

export function getQuery(id: () => string | null | undefined) {
  return liveQuery(api.connectionLists.get, whenKnown('id', id));
}

export const create = (
  client: ConvexClient,
  environment: { name: string; connectionIds: string[]; organizationId: string }
): Promise<string> => client.mutation(api.connectionLists.create, environment);

/** The backend refuses a blank name. */
export const rename = (client: ConvexClient, id: string, name: string): Promise<unknown> =>
  client.mutation(api.connectionLists.rename, { id, name });
