import type { ConversationDigest } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

type Id = () => string | null | undefined;

/** The sidebar's list, which stays small: neither archived rows nor recaps. */
export function listQuery(isReady: () => boolean, initialData?: ConversationDigest[]) {
  return liveQuery(api.conversations.list, () => (isReady() ? {} : null), {
    initialData
  });
}

/** Recaps are long; subscribe to them only while somebody searches. */
export function listWithRecapsQuery(isReady: () => boolean) {
  return liveQuery(api.conversations.list, () => (isReady() ? { includeRecap: true } : null));
}

export function listArchivedQuery(isReady: () => boolean) {
  return liveQuery(api.conversations.list, () => (isReady() ? { archived: true } : null));
}

/** Unlike the whole conversation, it isn't pushed again with every step of a running answer. */
export function getRecapQuery(id: Id) {
  return liveQuery(api.conversations.getRecap, whenKnown('id', id));
}

export function getQuery(id: Id) {
  return liveQuery(api.conversations.get, whenKnown('id', id));
}

export const create = (
  client: ConvexClient,
  conversation: { connectionListId: string; model?: string }
): Promise<string> => client.mutation(api.conversations.create, conversation);

export const rename = (client: ConvexClient, id: string, name: string): Promise<unknown> =>
  client.mutation(api.conversations.rename, { id, name });

export const updateModel = (client: ConvexClient, id: string, model: string): Promise<unknown> =>
  client.mutation(api.conversations.updateModel, { id, model });

export const setPinned = (client: ConvexClient, id: string, pinned: boolean): Promise<unknown> =>
  client.mutation(api.conversations.setPinned, { id, pinned });

const change =
  (name: 'archive' | 'unarchive' | 'settle' | 'unsettle') =>
  (client: ConvexClient, id: string): Promise<unknown> =>
    client.mutation(api.conversations[name], { id });

export const archive = change('archive');
export const unarchive = change('unarchive');
/** Files the conversation among the settled ones. */
export const settle = change('settle');
export const unsettle = change('unsettle');
