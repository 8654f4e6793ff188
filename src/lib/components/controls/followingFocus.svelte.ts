import { tick, untrack } from 'svelte';

/**
 * Lets the keyboard go on in a list whose rows may go while they have the focus: the last button of the row in their
 * place takes it. Where none is left, or somebody was writing, what `otherwise` gives does. Belongs into a component's
 * set-up.
 */
export function keepFocusInList(
  list: () => HTMLElement | null | undefined,
  rows: () => unknown,
  otherwise: () => HTMLElement | null | undefined
): void {
  $effect.pre(() => {
    void rows();
    const focused = document.activeElement;
    const place = [...(untrack(list)?.children ?? [])].findIndex((row) => row.contains(focused));
    if (place < 0) return;
    void tick().then(() => {
      if (focused!.isConnected) return;
      const left = [...(list()?.children ?? [])];
      const isWriting = focused instanceof HTMLTextAreaElement;
      const row = isWriting ? undefined : left[Math.min(place, left.length - 1)];
      (row ? [...row.querySelectorAll('button')].at(-1) : otherwise())?.focus();
    });
  });
}
