import { createSubscriber } from 'svelte/reactivity';
import { isMotionValue, type MotionValue } from '../engine';

export const isMotionValueChild = (child: unknown): child is MotionValue => isMotionValue(child);

export const renderMotionValueChild = (child: MotionValue): string => String(child.get());

/** The text of a child that is a motion value; undefined while it is anything else. Reactive. */
export function followMotionValueChild(child: () => unknown): { readonly text: string | undefined } {
  let followed: MotionValue | undefined;
  let subscribe: (() => void) | undefined;
  return {
    get text() {
      const value = child();
      if (!isMotionValueChild(value)) return undefined;
      if (value !== followed) {
        followed = value;
        subscribe = createSubscriber((update) => value.on('change', update));
      }
      subscribe?.();
      return renderMotionValueChild(value);
    }
  };
}
