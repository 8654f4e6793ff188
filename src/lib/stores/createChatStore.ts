import type { HostBridge } from '$bridge/channels';
import type { ModelsStatus, ModelSummary } from '$bridge/types';
import { quietly } from '$lib/utils/quietly';
import { createAiEventHandlers, type AiEventHandlers } from './aiEvents';
import { createArrivalCheck } from './arrivals';
import { ChatState, isLiveTurn, toolAnswerKey } from './chatState.svelte';
import { createRowReconciler } from './persistedRows';
import { createSending } from './sending';
import type { OptimisticMessage, QuestionDrafts, StreamingAssistant, ToolAnswerState } from './types';

export interface ChatStoreOptions {
  /** Outside the desktop application, the harmless stand-in. */
  host(): Pick<HostBridge, 'ai' | 'ws'>;
  now(): number;
  /** A random UUID. */
  newNonce(): string;
}

/** One conversation as the screens read it; each member reads the store anew. */
export interface ChatView {
  readonly optimisticMessages: OptimisticMessage[];
  readonly streamingAssistant: StreamingAssistant | null;
  /** Earlier answers that stand in for their rows, which lack their ends. */
  readonly finishedAnswers: StreamingAssistant[];
  /** Nothing can be asked until the conversation's turn, question or answer has been dealt with. */
  readonly streaming: boolean;
  getToolAnswerState(toolCallId: string): ToolAnswerState | null;

  readonly selectedModel: string;
  readonly modelsStatus: ModelsStatus;
  /** Without the retired ones. */
  readonly models: ModelSummary[];
  /** The id of the model for a new conversation; null while there is none. */
  readonly availableModel: string | null;
  /** Why nothing can be asked with the selected model, or null. */
  readonly modelAccessReason: string | null;
  getModelDisplayName(modelId: string): string;
}

/** What goes on in the window's conversations beyond their stored rows. Screens only read it. */
export function createChatStore({ host, now, newNonce }: ChatStoreOptions) {
  const state = new ChatState(now);
  const { catalogue } = state;
  const rows = createRowReconciler(state);
  const sending = createSending(state, {
    chat: (message) => host().ai.chat(message),
    answer: (answer) => host().ai.answer(answer),
    newNonce
  });
  const noteConnection = createArrivalCheck(state, (nonce) => {
    sending.undoSend(nonce);
    sending.failToolAnswerSubmission(nonce);
  });

  function loadModels(): void {
    const epoch = catalogue.modelsEpoch;
    const unlessStale = (apply: () => void) => epoch === catalogue.modelsEpoch && apply();
    host()
      .ai.getModels()
      .then(
        (payload) => unlessStale(() => catalogue.applyModelsPayload(payload)),
        () => unlessStale(() => catalogue.applyModelsPayload({ models: [], status: 'error' }))
      );
  }

  /** Follows the agent's events until the returned function is called. There must be only one at a time. */
  function subscribeAiEvents(): () => void {
    const { ai, ws } = host();
    const handlers = createAiEventHandlers(state);
    const register = <Member extends keyof AiEventHandlers>(member: Member) =>
      (ai[member] as (listener: AiEventHandlers[Member]) => () => void)(handlers[member]);
    const ends = [
      ...(Object.keys(handlers) as (keyof AiEventHandlers)[]).map(register),
      ws.onStatus((status) => noteConnection('agent', status === 'connected'))
    ];
    loadModels();
    return () => ends.forEach((end) => end());
  }

  function getChatState(conversationId?: string | null): ChatView {
    const id = conversationId ?? '';
    return {
      get optimisticMessages() {
        return state.optimisticUserMessages.get(id) ?? [];
      },
      get streamingAssistant() {
        return state.streamingAssistants.get(id) ?? null;
      },
      get finishedAnswers() {
        return state.finishedAnswers.get(id) ?? [];
      },
      get streaming() {
        return isLiveTurn(state.streamingAssistants.get(id)) || state.pendingOperations.has(id);
      },
      getToolAnswerState: (toolCallId) => state.toolAnswerStates.get(toolAnswerKey(id, toolCallId)) ?? null,
      get selectedModel() {
        return catalogue.selectedModel;
      },
      get modelsStatus() {
        return catalogue.modelsStatus;
      },
      get models() {
        return catalogue.offeredModels;
      },
      get availableModel() {
        return catalogue.availableModel;
      },
      get modelAccessReason() {
        return catalogue.modelAccessReason;
      },
      getModelDisplayName: (modelId) => catalogue.getModelDisplayName(modelId)
    };
  }

  return {
    getChatState,
    subscribeAiEvents,

    sendMessage: quietly(sending.sendMessage),
    submitToolAnswer: sending.submitToolAnswer,

    setModel: quietly((modelId: string) => catalogue.setModel(modelId)),
    resetModels: quietly((status?: ModelsStatus) => catalogue.resetModels(status)),
    setLanguage: quietly((language: string) => void (state.language = language)),

    reconcilePersistedConversation: quietly(rows.reconcilePersistedConversation),
    syncPersistedAssistantSnapshots: quietly(rows.syncPersistedAssistantSnapshots),
    clearConfirmedOptimisticMessages: quietly(rows.clearConfirmedOptimisticMessages),
    clearSettledStream: quietly(rows.clearSettledStream),

    setActiveStreamConversation: quietly(rows.setActiveStreamConversation),
    detachConversationState: quietly((id: string) => state.detachConversationState(id)),
    evictDormantConversationState: quietly((id: string) => state.evictDormantConversationState(id)),
    clearAllConversationState: quietly(() => state.clearAllConversationState()),

    /** Whether the stored rows are up to date; the window's data client knows. */
    noteDataConnection: quietly((connected: boolean) => noteConnection('data', connected)),
    /** Gives the texts of questions that weren't taken a place to go, until the returned function is called. */
    keepDrafts(drafts: QuestionDrafts): () => void {
      state.drafts = drafts;
      return () => {
        if (state.drafts === drafts) state.drafts = null;
      };
    }
  };
}

export type ChatStore = ReturnType<typeof createChatStore>;
