import type { DataFunctions } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

/** The tables of an environment's databases; null until the agent has looked at them. */
export function getQuery(connectionListId: () => string | null | undefined) {
  return liveQuery(api.erDiagrams.getByConnectionListId, whenKnown('connectionListId', connectionListId));
}

type Args<Name extends keyof DataFunctions> = DataFunctions[Name]['args'];

export const updateNodePosition = (
  client: ConvexClient,
  place: Args<'erDiagrams:updateNodePosition'>
): Promise<unknown> => client.mutation(api.erDiagrams.updateNodePosition, { ...place });

export const addEdge = (client: ConvexClient, edge: Args<'erDiagrams:addEdge'>): Promise<unknown> =>
  client.mutation(api.erDiagrams.addEdge, { ...edge });

export const removeEdge = (
  client: ConvexClient,
  connectionListId: string,
  edgeId: string
): Promise<unknown> => client.mutation(api.erDiagrams.removeEdge, { connectionListId, edgeId });
