import type { ConversationMessageShare } from '@halcyr/shared/dataService';
import { untrack } from 'svelte';

const RETRY_MS = 30_000;

/** Marks the answer that is shown as read, again and again until that worked. Belongs into a component's set-up. */
export function createReadMarks(
  share: () => Pick<ConversationMessageShare, '_id' | 'readAt'> | null | undefined,
  markRead: (id: string) => Promise<unknown>,
  now: () => number = Date.now
): void {
  let markedId: string | null = null;
  let runningId: string | null = null;
  const failedAt = new Map<string, number>(); // eslint-disable-line svelte/prefer-svelte-reactivity
  let wakeUp = $state(0);

  async function mark(id: string): Promise<void> {
    runningId = id;
    try {
      await markRead(id);
      markedId = id;
    } catch (error) {
      console.warn('[shared-detail] markRead failed', id, error);
      failedAt.set(id, now());
    }
    if (runningId === id) runningId = null;
    wakeUp++;
  }

  $effect(() => {
    void wakeUp;
    const current = share();
    if (!current || current.readAt || [markedId, runningId].includes(current._id)) return;
    const rest = (failedAt.get(current._id) ?? -Infinity) + RETRY_MS - now();
    if (rest > 0) {
      const timer = setTimeout(() => wakeUp++, rest);
      return () => clearTimeout(timer);
    }
    untrack(() => void mark(current._id));
  });
}
