import type { EnvironmentMemory } from '@halcyr/shared/dataService';
import { backendMessage } from '$lib/data/backendMessage';
import type { MemoryScope } from '$lib/data/convex/frontend/memories';
import { cutText } from '$lib/utils/cutText';
import { m } from '$messages';

export const MEMORY_LENGTH = 500;
export const MEMORIES_PER_SCOPE = 50;

/** As much of a text as a memory has room for. */
export const cutMemory = (text: string): string => cutText(text, MEMORY_LENGTH);

export interface MemoryService {
  create(scope: MemoryScope, content: string): Promise<unknown>;
  update(id: string, content: string): Promise<unknown>;
  remove(id: string): Promise<unknown>;
}

type Memory = Pick<EnvironmentMemory, '_id' | 'content'>;

export type MemoryEditing = ReturnType<typeof createMemoryEditing>;

/** What a user writes into an environment's memories; the lists themselves follow the backend. */
export function createMemoryEditing(service: MemoryService) {
  const drafts = $state<Record<MemoryScope, string>>({ shared: '', user: '' });
  const isAdding = $state<Record<MemoryScope, boolean>>({ shared: false, user: false });
  const isSaving = $state<Record<MemoryScope, boolean>>({ shared: false, user: false });
  /** One memory at a time, of both scopes together. */
  let edited = $state.raw<{ id: string; text: string } | null>(null);
  let error = $state.raw<{ scope: MemoryScope; text: string } | null>(null);

  function fail(scope: MemoryScope, reason: unknown): void {
    const text = backendMessage(reason);
    const isLimit = /Memory too long|Memory limit reached/.test(text);
    error = { scope, text: isLimit ? text : m.environments_memories_error() };
  }

  return {
    drafts,
    isAdding,
    isSaving,
    get edited() {
      return edited;
    },
    errorOf: (scope: MemoryScope): string | null => (error?.scope === scope ? error.text : null),

    canAdd: (scope: MemoryScope, count: number): boolean =>
      drafts[scope].trim() !== '' &&
      drafts[scope].length <= MEMORY_LENGTH &&
      !isAdding[scope] &&
      count < MEMORIES_PER_SCOPE,

    /** Tells whether the memory was added. */
    async add(scope: MemoryScope): Promise<boolean> {
      const sent = drafts[scope];
      isAdding[scope] = true;
      error = null;
      try {
        await service.create(scope, sent.trim());
        // What was typed since is another memory.
        if (drafts[scope] === sent) drafts[scope] = '';
        return true;
      } catch (reason) {
        fail(scope, reason);
        return false;
      } finally {
        isAdding[scope] = false;
      }
    },

    edit({ _id, content }: Memory): void {
      error = null;
      edited = { id: _id, text: cutMemory(content) };
    },
    write(text: string): void {
      if (edited) edited = { ...edited, text: cutMemory(text) };
    },
    cancel(): void {
      edited = null;
    },
    /** A memory has gone, maybe by another's hand: what was written into it may become a new one. */
    rescue(scope: MemoryScope, { _id, content }: Memory): void {
      if (edited?.id !== _id) return;
      const { text } = edited;
      edited = null;
      if (text !== content) drafts[scope] = [drafts[scope], text].filter(Boolean).join('\n');
    },

    async save(scope: MemoryScope, { _id, content }: Memory): Promise<void> {
      const sent = edited;
      const text = sent?.text.trim();
      if (!text || isSaving[scope]) return;
      if (text === content.trim()) {
        edited = null;
        return;
      }
      isSaving[scope] = true;
      error = null;
      try {
        await service.update(_id, text);
        // Another memory may be open by now, or this one may have been written on.
        if (edited === sent) edited = null;
      } catch (reason) {
        fail(scope, reason);
      } finally {
        isSaving[scope] = false;
      }
    },

    async remove(scope: MemoryScope, id: string): Promise<void> {
      error = null;
      try {
        await service.remove(id);
      } catch (reason) {
        fail(scope, reason);
      }
    }
  };
}
