import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

/** Oldest first. */
export function listQuery(conversationId: () => string | null | undefined) {
  return liveQuery(api.conversationMessages.listByConversation, whenKnown('conversationId', conversationId));
}
