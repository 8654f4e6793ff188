import { usePaginatedQuery } from 'convex-svelte';
import { api } from '../api';

export const CALLS_PER_PAGE = 25;

/** What each model call of an answer used; only staff may ask. */
export function callDiagnosticsQuery(messageId: () => string | null | undefined) {
  return usePaginatedQuery(
    api.llmMessageCalls.adminListForTurn,
    () => {
      const id = messageId();
      return id ? { messageId: id } : 'skip';
    },
    { initialNumItems: CALLS_PER_PAGE }
  );
}
