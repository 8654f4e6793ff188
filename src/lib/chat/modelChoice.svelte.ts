import type { Conversation } from '@halcyr/shared/dataService';
import type { ModelSummary } from '$bridge/types';
import type { ChatMessage } from '$lib/types/chat';
import { canonicalModelId, pickAvailableModel, resolveModelSelection } from '../stores/models';

const RECENT_ROWS = 16;
const RECENT_ANSWERS = 8;

export interface ConversationModelSources {
  conversationId: string | null | undefined;
  conversation: Pick<Conversation, '_id' | 'model'> | null | undefined;
  /** Oldest first; absent until they have been read. */
  messages: ChatMessage[] | undefined;
  /** Null until it has been loaded. */
  catalog: ModelSummary[] | null;
}

/** The model for the conversation's next turn; null while that can't be told, or when there is none. */
export function resolveConversationModel({
  conversationId,
  conversation,
  messages,
  catalog
}: ConversationModelSources): string | null {
  if (!conversation || conversation._id !== conversationId) return null;
  if (conversation.model) return canonicalModelId(conversation.model);
  if (!messages || !catalog) return null;
  const history = messages
    .filter((message) => message.conversationId === conversationId)
    .slice(-RECENT_ROWS)
    .filter(({ status }) => status === 'complete')
    .slice(-RECENT_ANSWERS);
  return resolveModelSelection({ history, catalog, defaultModelId: pickAvailableModel(catalog) }).modelId;
}

export interface ModelSeed {
  conversationId: string;
  savedModel: string | undefined;
  /** From `resolveConversationModel`. */
  resolved: string | null;
  saving: boolean;
}

/** Selects a conversation's model once, and again when another one has been saved. */
export function createModelSeedTracker() {
  let last = { conversationId: '', savedModel: '' };
  return {
    /** The model to select now, or null. */
    next({ conversationId, savedModel = '', resolved, saving }: ModelSeed): string | null {
      if (!resolved || saving) return null;
      if (last.conversationId === conversationId && last.savedModel === savedModel) return null;
      last = { conversationId, savedModel };
      return resolved;
    },
    seededFor: (conversationId: string): boolean =>
      conversationId !== '' && last.conversationId === conversationId
  };
}

export interface ModelSaveOptions {
  conversationId(): string | null | undefined;
  available(model: string): boolean;
  save(conversationId: string, model: string): Promise<unknown>;
  select(model: string): void;
  errorMessage(): string;
}

/** Stores a chosen model with its conversation before it is used. Belongs into a component's set-up. */
export function createModelSave({ conversationId, available, save, select, errorMessage }: ModelSaveOptions) {
  let request = $state.raw<{ id: string } | null>(null);
  let failure = $state.raw<{ id: string; message: string } | null>(null);

  $effect.pre(() => {
    conversationId();
    request = failure = null;
  });

  return {
    get saving() {
      return request !== null && request.id === conversationId();
    },
    /** Empty without one. */
    get error() {
      return failure?.id === conversationId() ? failure!.message : '';
    },
    /** Never rejects; ignored while another model is being saved. */
    async change(model: string): Promise<void> {
      const id = conversationId();
      if (!id || request?.id === id || !available(model)) return;
      const own = { id };
      request = own;
      failure = null;
      const isCurrent = () => request === own && conversationId() === id;
      try {
        await save(id, model);
        if (isCurrent()) select(model);
      } catch {
        if (isCurrent()) failure = { id, message: errorMessage() };
      } finally {
        if (request === own) request = null;
      }
    }
  };
}
