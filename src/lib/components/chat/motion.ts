import type { AnimationOptions, MotionProps } from '@halcyr/kinetra';
import { prefersReducedMotion } from 'svelte/motion';
import type { TransitionConfig } from 'svelte/transition';

const SPRING: AnimationOptions = { type: 'spring', stiffness: 420, damping: 32, mass: 0.75 };

/** How a card rises into a message. */
export const cardEntrance = (distance = 6): MotionProps => ({
  initial: { opacity: 0, y: distance, scale: 0.985 },
  animate: { opacity: 1, y: 0, scale: 1 },
  transition: SPRING
});

/** Its rows follow one after the other. */
export const rowEntrance = (index: number): MotionProps => ({
  initial: { opacity: 0, y: 4 },
  animate: { opacity: 1, y: 0 },
  transition: { ...SPRING, delay: 0.08 + 0.07 * index }
});

/** How a part of a message opens and closes. */
export const unfolding = () => ({ duration: prefersReducedMotion.current ? 0 : 160 });

/**
 * How something comes between parts of a message that one reads: it unfolds, and its gap with it. For `in:` on an
 * element around it. The list measures its messages before a transition of Svelte's would have begun.
 */
export function arrival(element: HTMLElement): TransitionConfig {
  const { rowGap } = getComputedStyle(element.parentElement!);
  element.animate(
    {
      display: ['grid', 'grid'],
      gridTemplateRows: ['minmax(0, 0fr)', 'minmax(0, 1fr)'],
      overflow: ['clip', 'clip'],
      marginTop: [`-${rowGap}`, '0px']
    },
    { ...unfolding(), easing: 'ease-out' }
  );
  return {};
}
