import { backendMessage } from '$lib/data/backendMessage';
import { m } from '$messages';

interface Shown {
  workerId: string;
  /** Absent while it is fetched, and when it can't be. */
  key?: string;
  error?: string;
}

/** The key of one worker at a time, fetched when it is asked for and forgotten when it is put away. */
export function createWorkerKey(getKey: (workerId: string) => Promise<string | null>) {
  let shown = $state.raw<Shown | null>(null);
  let isRevealing = $state(false);

  return {
    get shown() {
      return shown;
    },
    get isRevealing() {
      return isRevealing;
    },
    /** Shows the worker's key in place of any other, or puts it away. */
    async toggle(workerId: string): Promise<void> {
      if (isRevealing) return;
      if (shown?.workerId === workerId) {
        shown = null;
        return;
      }
      shown = { workerId };
      isRevealing = true;
      try {
        const key = await getKey(workerId);
        shown = key ? { workerId, key } : { workerId, error: m.workers_reveal_unavailable() };
      } catch (error) {
        shown = { workerId, error: backendMessage(error) };
      } finally {
        isRevealing = false;
      }
    }
  };
}
