import type { desktopBridge } from '$lib/desktopBridge';
import type { ChatStore } from '$lib/stores/chatStore';
import type { ChatMessage } from '$lib/types/chat';

export interface SessionOptions {
  chat: Pick<
    ChatStore,
    | 'reconcilePersistedConversation'
    | 'syncPersistedAssistantSnapshots'
    | 'detachConversationState'
    | 'setActiveStreamConversation'
  >;
  bridge: Pick<typeof desktopBridge.ai, 'subscribeConversation' | 'unsubscribeConversation'>;
}

interface SessionOwner {
  id: string;
  /** The workspace's when the conversation was activated. */
  epoch: number;
}

export type ConversationSessions = ReturnType<typeof createConversationSessions>;

/** Sees to it that one conversation at most follows the agent's events: the one on screen. */
export function createConversationSessions({ chat, bridge }: SessionOptions) {
  /** A new object for each activation: only the latest one's end counts. */
  let owner: SessionOwner | null = null;

  function end(): void {
    if (!owner) return;
    chat.detachConversationState(owner.id);
    owner = null;
    chat.setActiveStreamConversation(null);
    bridge.unsubscribeConversation();
  }

  return {
    /**
     * Follows the conversation, whose stored rows are given, until the returned function is called. That takes
     * effect at the end of the turn, so that giving it up and taking it again at once changes nothing.
     */
    activate(id: string, epoch: number, rows: ChatMessage[]): () => void {
      chat.reconcilePersistedConversation(id, rows);
      chat.syncPersistedAssistantSnapshots(id, rows);
      const previous = owner;
      const own = (owner = { id, epoch });
      if (previous?.id !== id || previous.epoch !== epoch) {
        if (previous) chat.detachConversationState(previous.id);
        chat.setActiveStreamConversation(id);
        bridge.subscribeConversation(id);
      }
      return () => queueMicrotask(() => owner === own && end());
    },

    /** At once. */
    reset: end
  };
}
