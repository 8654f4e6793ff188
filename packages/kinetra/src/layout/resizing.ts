import type { VisualElement } from '../engine';
import type { Target } from '../types';
import { nextFrame } from '../utils/frames';

/** In how many frames an element has begun its entrance, or what it leaves behind has settled. */
const FRAMES = 3;

const resizing = new Set<Element>();

const hasSize = (target: unknown) =>
  typeof target === 'string' ||
  (typeof target === 'object' && target !== null && ('width' in target || 'height' in target));

/** Whether something inside an element animates its own size; the element then only follows. */
export const resizesInside = (element: Element): boolean =>
  [...resizing].some((one) => one !== element && element.contains(one));

/** Notes when an element with a size among its targets animates it. */
export function trackResizing(
  element: Element,
  visualElement: VisualElement,
  targets: (Target | undefined)[]
): (() => void) | undefined {
  if (!targets.some(hasSize)) return undefined;
  let isAnimating = false;
  const settle = (frames = FRAMES) => {
    if (frames > 0) nextFrame(() => settle(frames - 1));
    else if (!isAnimating) resizing.delete(element);
  };
  const start = (target: unknown) => {
    if (!hasSize(target)) return;
    isAnimating = true;
    resizing.add(element);
  };
  const end = () => {
    isAnimating = false;
    settle();
  };
  const stops = [visualElement.on('AnimationStart', start), visualElement.on('AnimationComplete', end)];
  resizing.add(element);
  settle();
  return () => {
    for (const stop of stops) stop();
    end();
  };
}
