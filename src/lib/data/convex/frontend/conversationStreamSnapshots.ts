import { api } from '../api';
import type { StreamSnapshot } from '../documents';
import { liveQuery } from './liveQuery.svelte';

export function getForConversationQuery(conversationId: () => string | null | undefined) {
  return liveQuery<StreamSnapshot | null>(api.conversationStreamSnapshots.getForConversation, () => {
    const id = conversationId();
    return id ? { conversationId: id } : null;
  });
}
