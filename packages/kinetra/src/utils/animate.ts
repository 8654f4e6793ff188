import {
  animateMotionValue,
  animateTarget,
  motionValue,
  visualElementStore,
  type VisualElement
} from '../engine';
import type { AnimationOptions, Target } from '../types';
import { isSVGTag } from './svg';
import { createMotionVisualElement } from './visualElement';

export interface AnimationControl {
  /** Settles when the animation ends or is stopped. */
  readonly finished: Promise<void>;
  /** Ends it where it is. */
  stop(): void;
  /** Ends it at its target. */
  complete(): void;
}

type ValueOptions = AnimationOptions & { onUpdate?: (value: number) => void };

function createControl(finished: Promise<unknown>, stop: () => void, complete: () => void): AnimationControl {
  let end!: () => void;
  const stopped = new Promise<void>((resolve) => (end = resolve));
  return {
    finished: Promise.race([finished.then(() => {}), stopped]),
    stop() {
      stop();
      end();
    },
    complete
  };
}

function visualElementOf(element: Element): VisualElement {
  const known = visualElementStore.get(element);
  if (known) return known;
  const visualElement = createMotionVisualElement({
    props: {},
    reducedMotionConfig: 'never',
    isSVG: element.namespaceURI !== document.documentElement.namespaceURI && isSVGTag(element.tagName)
  });
  visualElement.mount(element);
  return visualElement;
}

function animateElement(element: Element, keyframes: Target, transition: AnimationOptions): AnimationControl {
  const visualElement = visualElementOf(element);
  const animations = animateTarget(visualElement, { ...keyframes, transition });
  return createControl(
    Promise.all(animations),
    () => Object.keys(keyframes).forEach((name) => visualElement.getValue(name)?.stop()),
    () => animations.forEach((animation) => animation.complete())
  );
}

function animateNumber(from: number, to: number, options: ValueOptions): AnimationControl {
  const value = motionValue(from);
  const begin = animateMotionValue('', value, [from, to], options);
  let animation: ReturnType<typeof begin>;
  const finished = value.start((complete) => (animation = begin(complete)));
  return createControl(
    finished,
    () => value.stop(),
    () => animation?.complete()
  );
}

/** Animates an element, or a number that `onUpdate` follows. */
export function animate(element: Element, keyframes: Target, options?: AnimationOptions): AnimationControl;
export function animate(from: number, to: number, options?: ValueOptions): AnimationControl;
export function animate(
  subject: Element | number,
  target: Target | number,
  options: ValueOptions = {}
): AnimationControl {
  return typeof subject === 'number'
    ? animateNumber(subject, target as number, options)
    : animateElement(subject, target as Target, options);
}
