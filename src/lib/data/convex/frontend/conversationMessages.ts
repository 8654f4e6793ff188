import type { ChatMessage } from '$lib/types/chat';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';

/** Oldest first. */
export function listQuery(conversationId: () => string | null | undefined) {
  return liveQuery<ChatMessage[]>(api.conversationMessages.listByConversation, () => {
    const id = conversationId();
    return id ? { conversationId: id } : null;
  });
}
