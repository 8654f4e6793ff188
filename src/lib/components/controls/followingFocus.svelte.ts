import { tick, untrack } from 'svelte';

const controlsOf = (row: Element | undefined): HTMLElement[] =>
  row ? [...row.querySelectorAll<HTMLElement>('a, button')] : [];

/**
 * Lets the keyboard go on in a list whose rows may move or go while they have the focus. The same control of the row in
 * the place of one that has gone takes it. Where none is left, or somebody was writing, what `otherwise` gives does.
 * Belongs into a component's set-up.
 */
export function keepFocusInList(
  list: () => HTMLElement | null | undefined,
  rows: () => unknown,
  otherwise: () => HTMLElement | null | undefined
): void {
  $effect.pre(() => {
    void rows();
    const focused = document.activeElement as HTMLElement;
    const before = [...(untrack(list)?.children ?? [])];
    const place = before.findIndex((row) => row.contains(focused));
    if (place < 0) return;
    const control = controlsOf(before[place]).indexOf(focused);
    const isWriting = focused instanceof HTMLTextAreaElement;
    void tick().then(() => {
      // A row that moves loses the focus on its way. The list stays where the eye is.
      if (focused.isConnected) {
        if (document.activeElement === document.body) focused.focus({ preventScroll: true });
        return;
      }
      const left = [...(list()?.children ?? [])];
      const controls = isWriting ? [] : controlsOf(left[Math.min(place, left.length - 1)]);
      (controls[control] ?? controls.at(-1) ?? otherwise())?.focus();
    });
  });
}
