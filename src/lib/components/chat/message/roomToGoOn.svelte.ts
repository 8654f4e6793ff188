import { untrack } from 'svelte';
import { unfolding } from '../motion';

/**
 * Keeps an answer that is gone on with as high as it was: what folds up in it leaves its room to what comes, and
 * nothing above it moves. Room that is left over in the end closes. Belongs into the set-up of the answer's component.
 */
export function keepRoomToGoOn(answer: () => HTMLElement | undefined, isWritten: () => boolean): void {
  const isGoingOn = $derived(isWritten());

  // The page still shows the answer as it was; one that only begins isn't there yet.
  $effect.pre(() => {
    const element = isGoingOn && untrack(answer);
    if (!element) return;
    const height = `${element.offsetHeight}px`;
    element.style.minHeight = height;
    // What comes next is there before the rest has folded up.
    element.animate({ height: [height, height], overflowY: ['clip', 'clip'] }, unfolding());
  });

  $effect(() => {
    const element = isGoingOn && untrack(answer);
    if (!element) return;
    return () => {
      const height = element.offsetHeight;
      element.style.minHeight = '';
      const minHeight = [`${height}px`, `${element.offsetHeight}px`];
      element.animate({ minHeight }, { ...unfolding(), easing: 'ease-out' });
    };
  });
}
