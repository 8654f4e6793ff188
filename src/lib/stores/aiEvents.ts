import type { HostBridge } from '$bridge/channels';
import type { AgentEvents, ModelsPayload } from '$bridge/types';
import { ASK_USER_TOOL_NAME } from '$lib/stores/askUser';
import type { MessageBlock, MessageMetadata } from '$lib/types/chat';
import { parseJsonOrNull } from '$lib/utils/json';
import { m } from '$messages';
import { isPlaceholder, toolAnswerKey, type ChatState } from './chatState.svelte';
import type { StreamingAssistant } from './types';

type Events = Omit<
  Pick<HostBridge['ai'], Extract<keyof HostBridge['ai'], `on${string}`>>,
  // The question's own stored row tells the same.
  'onMessageSent'
>;

export type AiEventHandlers = { [Member in keyof Events]: Parameters<Events[Member]>[0] };

const REJECTIONS = new Map([
  ['stale_question', m.chat_ask_user_rejected_stale],
  ['invalid_answers', m.chat_ask_user_rejected_invalid]
]);

const isToolUse = (block: MessageBlock, toolCallId: string): boolean =>
  block.type === 'tool_use' && block.toolCallId === toolCallId;

/** What each event of the agent does to the store, by the bridge's member that brings it. */
export function createAiEventHandlers(state: ChatState): AiEventHandlers {
  let deltaCount = 0;

  function onStart({ requestNonce, nonce, model }: AgentEvents['assistant_start']): void {
    const conversationId = state.userNonceToConversationId.get(requestNonce);
    if (!conversationId || state.pendingOperations.get(conversationId) !== requestNonce) return;
    state.handedOver.delete(requestNonce);

    const entry = state.streamingAssistants.get(conversationId);
    const isSameTurn = entry?.requestNonce === requestNonce;
    // A repetition, or the stored row has named the answer before.
    if (isSameTurn && (entry.nonce === nonce || !isPlaceholder(entry))) return;

    const isDetached = state.isDetachedConversation(conversationId);
    state.assistantNonceToConversationId.set(nonce, conversationId);
    if (isDetached) state.detachedAssistantNonces.set(conversationId, nonce);
    if (isDetached && !entry) return;
    const startedAt = isSameTurn ? entry.startedAt : state.now();
    state.startEntry(conversationId, { nonce, requestNonce, model, startedAt });
  }

  /**
   * Whether the entry takes the next piece of its answer. Those of a paused one are the stored row's, which may have
   * overtaken the events; a piece that it lacks shows that the turn goes on, though nobody said so.
   */
  function takes(entry: StreamingAssistant, isKnown: boolean): boolean {
    if (entry.status !== 'pending' && !isKnown) entry.hasGaps = true;
    return entry.status === 'pending' && !entry.hasGaps;
  }

  function onBlockStart({ nonce, blockType, blockIndex }: AgentEvents['assistant_block_start']): void {
    const entry = state.streamForNonce(nonce);
    if (!entry) return;
    const { length } = entry.blocks;
    if (entry.status === 'pending') {
      // Whoever sees the first block begin has missed nothing; any leap shows a gap.
      if (blockIndex !== length) entry.hasGaps = true;
      else if (blockIndex === 0) entry.hasGaps = false;
    }
    if (takes(entry, blockIndex < length))
      entry.blocks.push({ type: blockType as MessageBlock['type'], text: '' });
  }

  function onBlockDelta({ nonce, blockIndex, delta }: AgentEvents['assistant_block_delta']): void {
    const entry = state.streamForNonce(nonce);
    if (!entry) return;
    const block = entry.blocks[blockIndex];
    if (!block) entry.hasGaps = true;
    if (!block || !takes(entry, true)) return;
    block.text += delta;
    entry.lastDelta = { seq: ++deltaCount, blockIndex, delta };
  }

  function onToolStart({ nonce, toolCallId, toolName }: AgentEvents['tool_call_start']): void {
    const entry = state.streamForNonce(nonce);
    if (!entry) return;
    const isKnown = entry.blocks.some((block) => isToolUse(block, toolCallId));
    if (takes(entry, isKnown) && !isKnown)
      entry.blocks.push({ type: 'tool_use', text: '', toolCallId, toolName });
  }

  function onToolComplete(event: AgentEvents['tool_call_complete']): void {
    const { nonce, toolCallId, toolName, resultText } = event;
    const entry = state.streamForNonce(nonce) ?? takeUpAnswered(event);
    if (!entry) return;
    const isKnown = entry.blocks.some(
      (block) => block.type === 'tool_result' && block.toolCallId === toolCallId
    );
    // The user's answers end the pause, and may come before the turn is resumed.
    const isTaken = toolName === ASK_USER_TOOL_NAME ? !entry.hasGaps : takes(entry, isKnown);
    if (isTaken && !isKnown)
      entry.blocks.push({ type: 'tool_result', text: resultText, toolCallId, toolName });
  }

  /** Any other tool's result belongs to a running turn, of which the window would know only this piece. */
  function takeUpAnswered({ nonce, conversationId, toolName }: AgentEvents['tool_call_complete']) {
    if (toolName !== ASK_USER_TOOL_NAME) return undefined;
    const entry = takeUp(conversationId, nonce);
    if (entry) entry.status = 'awaiting_user';
    return entry;
  }

  function takeUp(conversationId: string, nonce: string, model?: string): StreamingAssistant | undefined {
    const snapshot = state.persistedAssistantSnapshots.get(nonce);
    if (snapshot?.conversationId !== conversationId || state.isDetachedConversation(conversationId))
      return undefined;
    const { blocks } = snapshot;
    const entry = state.hydrateStreamFromPersisted(conversationId, nonce, blocks, model ?? snapshot.model);
    // What came after the question may be stored already, and would come again as events.
    entry.hasGaps = blocks.at(-1)?.toolName !== ASK_USER_TOOL_NAME;
    return entry;
  }

  function onAwaitingInput({
    conversationId,
    nonce,
    toolCallId,
    questionsJson
  }: AgentEvents['assistant_awaiting_input']): void {
    const entry = nonce
      ? state.streamForNonce(nonce)
      : state.isDetachedConversation(conversationId)
        ? undefined
        : state.streamingAssistants.get(conversationId);
    const block = entry?.blocks.find((candidate) => isToolUse(candidate, toolCallId));
    if (!entry || (!nonce && !block)) return;
    // The stored row has shown the questions before, and the user's answers are on their way.
    if (entry.status === 'resuming') return;

    entry.status = 'awaiting_user';
    state.pendingOperations.delete(conversationId);
    if (entry.hasGaps) return;
    const text = toQuestionsText(questionsJson);
    if (!block) entry.blocks.push({ type: 'tool_use', text, toolCallId, toolName: ASK_USER_TOOL_NAME });
    else if (!block.text) block.text = text;
  }

  function onResumed({ conversationId, nonce, model }: AgentEvents['assistant_resumed']): void {
    if (state.isDetachedConversation(conversationId)) return;
    const current = state.streamingAssistants.get(conversationId);
    const entry = current?.nonce === nonce ? current : takeUp(conversationId, nonce, model);
    if (!entry) return;
    state.assistantNonceToConversationId.set(nonce, conversationId);
    entry.status = 'pending';
    state.pendingOperations.set(conversationId, entry.requestNonce || nonce);
  }

  function onAnswerAccepted({ submissionNonce }: AgentEvents['tool_answer_accepted']): void {
    const answer = state.findToolAnswerBySubmissionNonce(submissionNonce);
    if (answer) state.endSubmission(answer);
  }

  function onAnswerRejected(event: AgentEvents['tool_answer_rejected']): void {
    const { submissionNonce, conversationId, toolCallId, reason } = event;
    const answer = submissionNonce
      ? state.findToolAnswerBySubmissionNonce(submissionNonce)
      : state.toolAnswerStates.get(toolAnswerKey(conversationId, toolCallId ?? ''));
    if (!answer) return;
    // An earlier submission is being worked on, so the turn goes on.
    if (reason === 'resume_in_progress') return state.endSubmission(answer);
    state.releaseResumingStream(conversationId);
    state.endSubmission(answer, (REJECTIONS.get(reason) ?? m.chat_ask_user_rejected_none)());
  }

  /** The entry stays until the stored row takes its place. */
  function end(entry: StreamingAssistant, result: Partial<StreamingAssistant>): void {
    Object.assign(entry, result);
    state.pendingOperations.delete(state.assistantNonceToConversationId.get(entry.nonce)!);
    state.userNonceToConversationId.delete(entry.requestNonce);
  }

  function onDone({ nonce, metadata }: AgentEvents['assistant_complete']): void {
    const entry = state.streamForNonce(nonce);
    if (entry) end(entry, { status: 'complete', metadata: metadata as Partial<MessageMetadata> });
  }

  function onError({ nonce, error }: AgentEvents['assistant_error']): void {
    const entry = state.streamForNonce(nonce);
    if (entry) end(entry, { status: 'error', error });
    else failBeforeStart(nonce, error);
  }

  function failBeforeStart(requestNonce: string, error: string): void {
    const conversationId = state.userNonceToConversationId.get(requestNonce);
    if (!conversationId || state.pendingOperations.get(conversationId) !== requestNonce) return;
    const entry = state.streamingAssistants.get(conversationId);
    if (entry?.requestNonce === requestNonce) {
      if (state.isDetachedConversation(conversationId)) state.dropEntry(conversationId);
      else Object.assign(entry, { status: 'error', error });
    }
    state.stopWaiting(conversationId);
    state.userNonceToConversationId.delete(requestNonce);
    state.returnQuestion(conversationId, requestNonce);
  }

  function onModels(payload: ModelsPayload): void {
    state.catalogue.modelsEpoch++;
    state.catalogue.applyModelsPayload(payload);
  }

  return {
    onStart,
    onBlockStart,
    onBlockDelta,
    onToolStart,
    onToolComplete,
    onAwaitingInput,
    onResumed,
    onAnswerAccepted,
    onAnswerRejected,
    onDone,
    onError,
    onModels
  };
}

/** Some backends send the bare list. */
function toQuestionsText(questionsJson: string): string {
  const questions = parseJsonOrNull(questionsJson);
  return Array.isArray(questions) ? JSON.stringify({ questions }) : questionsJson;
}
