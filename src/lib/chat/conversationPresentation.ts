export interface PresentationInputs {
  /** The conversation has been read, even if there is none. */
  conversationReady: boolean;
  /** What was read is the conversation on screen. */
  conversationAvailable: boolean;
  conversationError: unknown;
  messagesReady: boolean;
  messagesError: unknown;
  hasContent: boolean;
}

export type ConversationPresentation = { kind: 'unavailable' | 'loading' | 'content' | 'empty' };

/** A history that is still on its way never shows as an empty conversation. */
export function conversationPresentation(inputs: PresentationInputs): ConversationPresentation {
  const { conversationReady, conversationAvailable, hasContent, messagesReady } = inputs;
  const isRefused = conversationReady && !conversationAvailable;
  if (inputs.conversationError || inputs.messagesError || isRefused) return { kind: 'unavailable' };
  if (!conversationReady) return { kind: 'loading' };
  if (hasContent) return { kind: 'content' };
  return { kind: messagesReady ? 'empty' : 'loading' };
}
