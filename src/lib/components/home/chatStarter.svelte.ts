export interface ChatStarterOptions {
  createConversation(conversation: { connectionListId: string; model: string }): Promise<string>;
  setModel(modelId: string): void;
  /** Where it can't send the text, it leaves it in the conversation's draft. */
  sendMessage(conversationId: string, text: string): void;
  /** The question comes as it was written. */
  openConversation(id: string, question: string): Promise<void>;
}

/** Turns a question into a new conversation that begins with it. */
export function createChatStarter(options: ChatStarterOptions) {
  let isBusy = $state(false);
  let isFailed = $state(false);

  return {
    /** Stays set after a start that went well: the page is being left. */
    get isBusy() {
      return isBusy;
    },
    get isFailed() {
      return isFailed;
    },
    async start(question: string, about: { connectionListId: string; model: string }): Promise<void> {
      const text = question.trim();
      if (!text || isBusy) return;
      isBusy = true;
      isFailed = false;
      try {
        const id = await options.createConversation(about);
        // The store sends nothing with a model that isn't the selected one.
        options.setModel(about.model);
        options.sendMessage(id, text);
        await options.openConversation(id, question);
      } catch (error) {
        console.error('[home] failed to start chat', error);
        isFailed = true;
        isBusy = false;
      }
    }
  };
}
