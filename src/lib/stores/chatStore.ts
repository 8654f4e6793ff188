import { createFallbackBridge } from '$bridge/hostBridge';
import { createChatStore } from './createChatStore';

export type { ChatStore, ChatView } from './createChatStore';
export type { OptimisticMessage, StreamingAssistant, ToolAnswerState } from './types';

const outside = createFallbackBridge();

/** The window's one chat store, which outlives its screens. The app server never writes to its own copy. */
export const chatStore = createChatStore({
  host: () => (typeof window === 'undefined' ? outside : (window.hostBridge ?? outside)),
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
