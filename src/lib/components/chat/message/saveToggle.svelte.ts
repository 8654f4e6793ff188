import type { ShareResponseResult, WorkerFailure } from '$bridge/types';
import { m } from '$messages';

export interface SaveToggleOptions {
  /** The user's save of this answer, as the live list of saves tells it. */
  storedId(): string | undefined;
  save(): Promise<ShareResponseResult | WorkerFailure>;
  archive(shareId: string): Promise<unknown>;
}

/** Keeps an answer among the user's saved ones, or takes it out. Shows at once what was asked for. */
export function createSaveToggle({ storedId, save, archive }: SaveToggleOptions) {
  let wanted = $state<boolean | null>(null);
  let error = $state('');
  /** What the last save returned, until the list tells it too. */
  let newId = $state<string>();
  /** Taken out here, though the list may still hold it. */
  let archivedId = $state<string>();

  const listedId = $derived(storedId() === archivedId ? undefined : storedId());
  const savedId = $derived(listedId || newId);

  // Either may come first: the list's news of a save, or the answer to it.
  $effect(() => {
    if (listedId && newId) newId = undefined;
  });

  async function apply(isSaving: boolean): Promise<void> {
    if (!isSaving) {
      const id = savedId!;
      await archive(id);
      archivedId = id;
      newId = undefined;
      return;
    }
    const result = await save();
    if (!result.ok || result.sharedCount !== 1) throw new Error('save_failed');
    archivedId = undefined;
    newId = result.shareIds[0];
  }

  return {
    get isSaved() {
      return wanted ?? !!savedId;
    },
    get saving() {
      return wanted !== null;
    },
    /** Why the last click changed nothing; empty when it did. */
    get error() {
      return error;
    },
    async toggle(): Promise<void> {
      if (wanted !== null) return;
      wanted = !savedId;
      error = '';
      try {
        await apply(wanted);
      } catch (failure) {
        console.error('[ConversationMessage] save toggle failed', failure);
        error = m.chat_save_failed();
      } finally {
        wanted = null;
      }
    }
  };
}
