import type { ConnectionListSubscription } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';

/** The environments that the user has chosen to see. */
export function listQuery(isReady: () => boolean, initialData?: ConnectionListSubscription[]) {
  return liveQuery(api.connectionListSubscriptions.list, () => (isReady() ? {} : null), { initialData });
}

export const subscribe = (client: ConvexClient, connectionListId: string): Promise<unknown> =>
  client.mutation(api.connectionListSubscriptions.subscribe, { connectionListId });

export const unsubscribe = (client: ConvexClient, connectionListId: string): Promise<unknown> =>
  client.mutation(api.connectionListSubscriptions.unsubscribe, { connectionListId });
