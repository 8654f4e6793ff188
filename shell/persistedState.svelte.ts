import { PersistedState } from 'runed';
import { onMount } from 'svelte';

/**
 * A value that outlives the window, for the component that is being created. What other windows store under the
 * same key is not followed.
 */
export function createPersistedState<Value>(key: string, initial: Value): { value: Value | undefined } {
  let value = $state.raw<Value | undefined>(initial);
  let entry: PersistedState<Value> | undefined;

  onMount(() => {
    entry = new PersistedState(key, initial, { syncTabs: false });
    value = entry.current;
  });

  return {
    get value() {
      return value;
    },
    set value(next) {
      value = next;
      if (entry && next !== undefined) entry.current = next;
    }
  };
}
