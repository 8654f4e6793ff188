import { api } from '../api';
import type { StreamSnapshot } from '../documents';
import { liveQuery } from './liveQuery.svelte';
import { whenKnown } from './whenKnown';

export function getForConversationQuery(conversationId: () => string | null | undefined) {
  return liveQuery<StreamSnapshot | null>(
    api.conversationStreamSnapshots.getForConversation,
    whenKnown('conversationId', conversationId)
  );
}
