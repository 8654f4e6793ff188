import { getHostBridge } from '$lib/desktopBridge';
import { createChatStore } from './createChatStore';

export type { ChatStore, ChatView } from './createChatStore';
export type { OptimisticMessage, StreamingAssistant, ToolAnswerState } from './types';

/** The window's one chat store, which outlives its screens. The app server never writes to its own copy. */
export const chatStore = createChatStore({
  host: getHostBridge,
  now: Date.now,
  newNonce: () => crypto.randomUUID()
});

export const {
  getChatState,
  subscribeAiEvents,
  sendMessage,
  submitToolAnswer,
  setModel,
  resetModels,
  setLanguage,
  clearConfirmedOptimisticMessages,
  clearSettledStream
} = chatStore;
