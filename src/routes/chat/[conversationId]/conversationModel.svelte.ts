import {
  createModelSave,
  createModelSeedTracker,
  resolveConversationModel
} from '$lib/chat/modelChoice.svelte';
import * as conversations from '$lib/data/convex/frontend/conversations';
import { getConvexClientContext } from '$lib/data/convex/frontend/setup';
import { getChatState, setModel } from '$lib/stores/chatStore';
import { m } from '$messages';
import type { OpenConversation } from './openConversation.svelte';

/** Selects the model that the open conversation goes on with. Belongs into a component's set-up. */
export function followConversationModel(id: () => string, open: OpenConversation) {
  const client = getConvexClientContext();
  const chat = getChatState();
  const seeds = createModelSeedTracker();
  let seededId = $state('');

  const save = createModelSave({
    conversationId: id,
    available: (model) => chat.models.some((row) => row.id === model),
    save: (conversationId, model) => conversations.updateModel(client, conversationId, model),
    select: setModel,
    errorMessage: m.models_save_error
  });

  $effect(() => {
    const conversationId = id();
    const { conversation, stored } = open;
    const resolved = resolveConversationModel({
      conversationId,
      conversation,
      messages: stored,
      catalog: chat.modelsStatus === 'ready' ? chat.models : null
    });
    const savedModel = conversation?.model;
    const model = seeds.next({ conversationId, savedModel, resolved, saving: save.saving });
    if (model) setModel(model);
    if (seeds.seededFor(conversationId)) seededId = conversationId;
  });

  const isSeeded = $derived(seededId === id());
  /** Until the conversation is known, the store may hold a model that is offered nowhere, and that nobody has chosen. */
  const isUnchosen = $derived(!isSeeded && chat.modelAccessReason === m.models_unavailable());

  return {
    change: save.change,
    /** The model's id; empty while it isn't known. */
    get selected(): string {
      return chat.modelsStatus === 'ready' && !isUnchosen ? chat.selectedModel : '';
    },
    /** Why the next question has to wait for its model, or null. */
    get unavailableReason(): string | null {
      if (save.saving) return m.models_saving();
      const reason = isUnchosen ? null : chat.modelAccessReason;
      return save.error || reason || (isSeeded ? null : m.models_loading());
    }
  };
}
