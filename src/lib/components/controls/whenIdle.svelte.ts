import { onMount } from 'svelte';

/**
 * For what nobody looks at first: `isDue` once the window has time for it. Its place must be kept free until then.
 * Belongs into a component's set-up.
 */
export function whenIdle(): { readonly isDue: boolean } {
  let isDue = $state(false);
  onMount(() => {
    const waiting = requestIdleCallback(() => (isDue = true), { timeout: 1_000 });
    return () => cancelIdleCallback(waiting);
  });
  return {
    get isDue() {
      return isDue;
    }
  };
}
