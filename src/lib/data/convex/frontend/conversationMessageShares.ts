import type { ConvexClient } from 'convex/browser';
import type { ShareResponse } from '$bridge/types';
import { desktopBridge } from '$lib/desktopBridge';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

type Id = () => string | null | undefined;

const { queries, mutations } = api.src.routes.conversationMessageShares;

const list =
  (name: 'listSavedByMe' | 'listSharedWithMe') =>
  (organizationId: Id, includeArchived = false) =>
    liveQuery(queries[name], () => {
      const id = organizationId();
      return id ? { organizationId: id, includeArchived } : null;
    });

export const listSavedByMe = list('listSavedByMe');
export const listSharedWithMe = list('listSharedWithMe');

export function listMySavesForConversation(conversationId: Id) {
  return liveQuery(queries.listMySavesForConversation, whenKnown('conversationId', conversationId));
}

export function getShare(shareId: Id) {
  return liveQuery(queries.get, whenKnown('id', shareId));
}

/** For the user alone; other recipients keep theirs. */
export const archive = (client: ConvexClient, id: string): Promise<unknown> =>
  client.mutation(mutations.archive, { id });

/** The title that the recipient sees. */
export const updateTitle = (client: ConvexClient, id: string, title: string): Promise<unknown> =>
  client.mutation(mutations.updateTitle, { id, title });

export const markRead = (client: ConvexClient, ids: string[]): Promise<unknown> =>
  client.mutation(mutations.markRead, { ids });

/** Shares an answer with members of the organization through the host. */
export const shareResponse = (
  conversationId: string,
  messageId: string,
  recipientIds: string[],
  note?: ShareResponse['note']
) => desktopBridge.extracts.shareResponse({ conversationId, messageId, recipientIds, note });
