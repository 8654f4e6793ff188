import { untrack } from 'svelte';
import { unfolding } from '../motion';

/**
 * Keeps an answer that is gone on with as high as it was: what folds up in it leaves its room to what comes, and
 * nothing above it moves. Room that is left over in the end closes. Belongs into the set-up of the answer's component.
 */
export function keepRoomToGoOn(answer: () => HTMLElement | undefined, isWritten: () => boolean): void {
  const isGoingOn = $derived(isWritten());
  let height = 0;

  // The page still shows the answer as it was; one that only begins isn't there yet.
  $effect.pre(() => {
    const goesOn = isGoingOn;
    const element = untrack(answer);
    if (!element) return;
    height = element.offsetHeight;
    if (!goesOn) return;
    element.style.minHeight = `${height}px`;
    // What comes next is there before the rest has folded up.
    const kept = [`${height}px`, `${height}px`];
    element.animate({ height: kept, overflowY: ['clip', 'clip'] }, unfolding());
  });

  $effect(() => {
    const element = isGoingOn && untrack(answer);
    if (!element) return;
    return () => {
      element.style.minHeight = '';
      const room = `${Math.max(0, height - element.offsetHeight)}px`;
      // The footer stays at the end, and what comes above it takes the room's place.
      element.lastElementChild?.animate({ marginTop: [room, '0px'] }, { ...unfolding(), easing: 'ease-out' });
    };
  });
}
