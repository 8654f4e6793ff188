import type { HostBridge } from '$bridge/channels';
import type { AskUserSubmission } from '$bridge/types';
import { m } from '$messages';
import { isLiveTurn, placeholderNonce, type ChatState } from './chatState.svelte';

export interface SendingOptions {
  chat: HostBridge['ai']['chat'];
  answer: HostBridge['ai']['answer'];
  newNonce(): string;
}

/** Whether the host took it; it never rejects. */
async function isTaken(request: () => Promise<{ ok: boolean }>): Promise<boolean> {
  try {
    return (await request()).ok;
  } catch {
    return false;
  }
}

export function createSending(state: ChatState, { chat, answer, newNonce }: SendingOptions) {
  function canSend(conversationId: string): boolean {
    return (
      state.catalogue.modelsStatus === 'ready' &&
      state.catalogue.isSelectedOffered &&
      !isLiveTurn(state.streamingAssistants.get(conversationId)) &&
      !state.pendingOperations.has(conversationId)
    );
  }

  /** Shows the question at once. Where it can't be asked, its text goes back into the conversation's draft. */
  function sendMessage(conversationId: string, content: string): void {
    const text = content.trim();
    if (!text) return;
    if (!canSend(conversationId)) {
      // The composer empties the draft as soon as this has returned.
      queueMicrotask(() => state.drafts?.giveBack(conversationId, text));
      return;
    }
    const nonce = newNonce();
    const timestamp = state.now();
    const messages = state.optimisticUserMessages.get(conversationId) ?? [];
    state.detachedAssistantNonces.delete(conversationId);
    state.userNonceToConversationId.set(nonce, conversationId);
    state.optimisticUserMessages.set(conversationId, [...messages, { nonce, content: text, timestamp }]);
    state.startEntry(conversationId, {
      nonce: placeholderNonce(nonce),
      requestNonce: nonce,
      model: state.catalogue.selectedModel,
      startedAt: timestamp
    });
    state.pendingOperations.set(conversationId, nonce);
    state.handedOver.add(nonce);
    void isTaken(() => chat({ conversationId, content: text, nonce })).then((taken) => {
      if (!taken) undoSend(nonce);
    });
  }

  /** Takes back what still belongs to the question; a newer turn stays. */
  function undoSend(nonce: string): void {
    const conversationId = state.userNonceToConversationId.get(nonce);
    if (!conversationId) return;
    if (state.streamingAssistants.get(conversationId)?.requestNonce === nonce)
      state.dropEntry(conversationId);
    if (state.pendingOperations.get(conversationId) === nonce) state.pendingOperations.delete(conversationId);
    state.userNonceToConversationId.delete(nonce);
    state.returnQuestion(conversationId, nonce);
  }

  function beginToolAnswerSubmission(
    conversationId: string,
    toolCallId: string,
    submissionNonce: string
  ): void {
    state.setToolAnswer({ conversationId, toolCallId, submissionNonce, submitting: true });
    const entry = state.streamingAssistants.get(conversationId);
    if (entry?.status === 'awaiting_user') entry.status = 'resuming';
    const asking = [...state.persistedAssistantSnapshots.values()].find(
      (snapshot) =>
        snapshot.conversationId === conversationId &&
        snapshot.blocks.some((block) => block.type === 'tool_use' && block.toolCallId === toolCallId)
    );
    const turn = entry ?? asking;
    if (turn) state.detachedAssistantNonces.set(conversationId, turn.nonce);
    state.pendingOperations.set(conversationId, submissionNonce);
    state.handedOver.add(submissionNonce);
  }

  function failToolAnswerSubmission(submissionNonce: string): void {
    const submission = state.findToolAnswerBySubmissionNonce(submissionNonce);
    if (!submission) return;
    state.releaseResumingStream(submission.conversationId);
    state.endSubmission(submission, m.chat_ask_user_rejected_none());
  }

  /** Answers the agent's clarifying questions; how it went shows in `getToolAnswerState`. */
  async function submitToolAnswer(
    conversationId: string,
    toolCallId: string,
    answers: AskUserSubmission[]
  ): Promise<void> {
    const submissionNonce = newNonce();
    beginToolAnswerSubmission(conversationId, toolCallId, submissionNonce);
    const taken = await isTaken(() => answer({ conversationId, toolCallId, submissionNonce, answers }));
    if (!taken) failToolAnswerSubmission(submissionNonce);
  }

  return { sendMessage, undoSend, submitToolAnswer, failToolAnswerSubmission };
}
