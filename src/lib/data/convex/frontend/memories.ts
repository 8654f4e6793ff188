import type { EnvironmentMemory } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

export type MemoryScope = EnvironmentMemory['scope'];

/** What the assistant remembers of an environment: for everyone, and for the user alone. */
export function listQuery(connectionListId: () => string | null | undefined) {
  return liveQuery(api.memories.list, whenKnown('connectionListId', connectionListId));
}

/** Refused with "Memory too long" or "Memory limit reached" in the message. */
export const create = (
  client: ConvexClient,
  memory: { connectionListId: string; scope: MemoryScope; content: string }
): Promise<string> => client.mutation(api.memories.create, memory);

export const update = (client: ConvexClient, id: string, content: string): Promise<unknown> =>
  client.mutation(api.memories.update, { id, content });

export const remove = (client: ConvexClient, id: string): Promise<unknown> =>
  client.mutation(api.memories.remove, { id });
