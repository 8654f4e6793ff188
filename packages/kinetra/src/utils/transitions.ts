import type { AnimationOptions } from '../types';

/** Later settings win; those of a single value replace earlier ones whole. */
export const mergeTransitions = (...transitions: (AnimationOptions | undefined)[]): AnimationOptions =>
  Object.assign({}, ...transitions);

/** The settings that govern one value. Its own replace the common ones, unless they `inherit` them. */
export function getValueTransition(
  transition: AnimationOptions | undefined,
  name: string
): AnimationOptions | undefined {
  const own: AnimationOptions | undefined = transition?.[name] ?? transition?.default ?? transition;
  if (own === transition || !own?.inherit) return own;
  const { inherit: _, ...merged } = { ...transition, ...own };
  return merged;
}
