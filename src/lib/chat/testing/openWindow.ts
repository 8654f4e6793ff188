import type { StreamSnapshot } from '@halcyr/shared/dataService';
import { createHostBridge } from '$bridge/hostBridge';
import {
  isLiveEntryStored,
  mergeConversationMessages,
  needsStreamSnapshot
} from '$lib/chat/conversationMessages';
import { createConversationWorkspace } from '$lib/chat/conversationWorkspace.svelte';
import type { ChatMessage } from '$lib/types/chat';
import { createChatStore } from '$lib/stores/createChatStore';

/** What the data service holds of a conversation. */
export interface StoredConversation {
  rows: ChatMessage[];
  snapshot?: StreamSnapshot | null;
}

const NOTHING: StoredConversation = { rows: [] };

/** A window without screens: the store, the workspace, and what the chat page does with both. */
export function openWindow(answerOf: (channel: string, payload: any) => unknown = () => ({ ok: true })) {
  const listeners = new Map<string, (payload: unknown) => void>();
  const calls: [channel: string, payload?: any][] = [];
  const stored = new Map<string, StoredConversation>();
  let nonces = 0;
  let release = () => {};

  const host = createHostBridge({
    async invoke(channel, payload) {
      if (channel === 'ai:get-models')
        return { models: [{ id: 'openai-gpt-5.5', displayName: 'GPT-5.5', provider: 'openai' }] };
      calls.push([channel, payload]);
      return answerOf(channel, payload);
    },
    subscribe(channel, listener) {
      listeners.set(channel, listener);
      return () => void listeners.delete(channel);
    },
    platform: 'linux'
  });
  const chat = createChatStore({ host: () => host, now: Date.now, newNonce: () => `request-${++nonces}` });
  const workspace = createConversationWorkspace({
    chat,
    bridge: {
      subscribeConversation: (id) => void host.ai.subscribeConversation(id),
      unsubscribeConversation: () => void host.ai.unsubscribeConversation()
    }
  });
  workspace.onEvict(chat.evictDormantConversationState);
  chat.subscribeAiEvents();
  chat.keepDrafts(workspace.viewState);
  workspace.resetScope('user', 'organization');

  function follow(id: string): void {
    const { rows } = stored.get(id) ?? NOTHING;
    if (id !== workspace.activeId && !workspace.isVisited(id)) return;
    chat.clearConfirmedOptimisticMessages(id, rows);
    if (id === workspace.activeId) {
      release();
      release = workspace.sessions.activate(id, workspace.epoch, rows);
    } else chat.reconcilePersistedConversation(id, rows);
    dropSettled(id);
  }

  function dropSettled(id: string): void {
    const live = chat.getChatState(id).streamingAssistant;
    if (live && isLiveEntryStored(stored.get(id)?.rows ?? [], live)) chat.clearSettledStream(id, live.nonce);
  }

  return {
    chat,
    workspace,
    calls,
    emit: (channel: string, payload: unknown) => listeners.get(channel)?.(payload),
    /** Opens a conversation's page, or with null another one. */
    show(id: string | null): void {
      release();
      release = () => {};
      workspace.setActive(id);
      if (id) follow(id);
    },
    /** The live queries deliver. */
    store(id: string, conversation: StoredConversation): void {
      stored.set(id, conversation);
      follow(id);
    },
    /** The messages on a conversation's page. */
    messages(id: string): ChatMessage[] {
      const { rows, snapshot } = stored.get(id) ?? NOTHING;
      const view = chat.getChatState(id);
      const sources = {
        conversationId: id,
        stored: rows,
        optimistic: view.optimisticMessages,
        finished: view.finishedAnswers,
        live: view.streamingAssistant
      };
      return mergeConversationMessages({
        ...sources,
        snapshot: needsStreamSnapshot(sources) ? snapshot : null
      });
    },
    draft: (id: string): string => workspace.viewState.draft(id).text
  };
}

/** Lets what the host has answered reach the store, also while the clock is a fake one. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 10; turn++) await Promise.resolve();
}
