import { onDestroy } from 'svelte';
import { goto } from '$app/navigation';

/** `goto` for the component that is being created. Whoever has left it meanwhile stays where they went. */
export function gotoFromHere(): (path: string) => Promise<void> {
  let isHere = true;
  onDestroy(() => (isHere = false));
  return async (path) => {
    if (isHere) await goto(path);
  };
}
