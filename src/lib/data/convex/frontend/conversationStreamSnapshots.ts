import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

export function getForConversationQuery(conversationId: () => string | null | undefined) {
  return liveQuery(
    api.conversationStreamSnapshots.getForConversation,
    whenKnown('conversationId', conversationId)
  );
}
