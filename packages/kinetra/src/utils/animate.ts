import type { AnimationOptions, Target } from '../types';
import { restingValues, toDeclarations } from './resting';

export interface AnimationControl {
  /** Settles when the animation ends. */
  readonly finished: Promise<void>;
  stop(): void;
  complete(): void;
}

type ValueOptions = AnimationOptions & { onUpdate?: (value: number) => void };

/** Brings an element, or a number that `onUpdate` follows, to its target. */
export function animate(element: Element, keyframes: Target, options?: AnimationOptions): AnimationControl;
export function animate(from: number, to: number, options?: ValueOptions): AnimationControl;
export function animate(
  subject: Element | number,
  target: Target | number,
  options?: ValueOptions
): AnimationControl {
  if (typeof target === 'number') {
    options?.onUpdate?.(target);
  } else {
    const { style } = subject as HTMLElement | SVGElement;
    for (const [property, value] of toDeclarations(restingValues(target))) style.setProperty(property, value);
  }
  return { finished: Promise.resolve(), stop() {}, complete() {} };
}
