import type { AnimationOptions } from '../types';
import { animate, type AnimationControl } from '../utils/animate';
import { isOffScreen, near, type LayoutDelta } from './rects';

/** Marks elements with `layout`. */
export const LAYOUT_ATTRIBUTE = 'data-kinetra-layout';
export const SIZE_ANIMATION_ATTRIBUTE = 'data-layout-size-animation';
export const SIZE_CORRECTION_SEED = 'kinetra:size-correction-seed';
export const SIZE_CORRECTION_END = 'kinetra:size-correction-end';

interface SizeCorrection {
  animation: AnimationControl;
  cleanup: () => void;
}

const running = new WeakMap<Element, Set<SizeCorrection>>();

export function clearTransform({ style }: HTMLElement): void {
  style.transform = '';
  style.transformOrigin = '';
  if (style.willChange === 'transform') style.willChange = '';
}

const px = (value: number) => `${Math.max(0, Math.round(value))}px`;

/**
 * Animates the real width and height from the size before to the present one. A scale would stretch the elements with
 * `layout` inside; these hold their own animations meanwhile.
 */
export function startSizeCorrection(
  element: HTMLElement,
  { dx, dy, sx, sy }: Pick<LayoutDelta, 'dx' | 'dy' | 'sx' | 'sy'>,
  transition: AnimationOptions
): void {
  const { style } = element;
  const { width, height, transform, transformOrigin } = style;
  const next = element.getBoundingClientRect();
  const from = { width: next.width * sx, height: next.height * sy };
  const inside = [...element.querySelectorAll<HTMLElement>(`[${LAYOUT_ATTRIBUTE}]`)];
  const tellInside = (name: string) => inside.forEach((one) => one.dispatchEvent(new CustomEvent(name)));

  element.setAttribute(SIZE_ANIMATION_ATTRIBUTE, 'true');
  inside.forEach(clearTransform);
  tellInside(SIZE_CORRECTION_SEED);

  style.width = px(from.width);
  style.height = px(from.height);
  const placed = element.getBoundingClientRect();
  const offset = { x: next.left + dx - placed.left, y: next.top + dy - placed.top };
  const isMoved = !near(offset.x, 0) || !near(offset.y, 0);
  const moveBy = (share: number) => {
    const x = Math.round(offset.x * share);
    const y = Math.round(offset.y * share);
    style.transform = x || y ? `translate(${x}px, ${y}px)` : '';
  };
  if (isMoved) {
    style.transformOrigin = '0 0';
    moveBy(1);
  }

  /** The size that it would have by itself: what is in it may go on growing. */
  const measureTarget = () => {
    Object.assign(style, { width, height });
    return element.getBoundingClientRect();
  };

  let frame: number | undefined;
  let isOver = false;
  const correction: SizeCorrection = {
    animation: animate(0, 1, {
      ...transition,
      onUpdate(progress) {
        if (isOver) return;
        const target = measureTarget();
        style.width = px(from.width + (target.width - from.width) * progress);
        style.height = px(from.height + (target.height - from.height) * progress);
        if (isMoved) moveBy(1 - progress);
      }
    }),
    cleanup() {
      if (isOver) return;
      isOver = true;
      window.removeEventListener('scroll', checkWithFollowUp);
      if (frame !== undefined) cancelAnimationFrame(frame);
      Object.assign(style, { width, height, transform, transformOrigin });
      element.removeAttribute(SIZE_ANIMATION_ATTRIBUTE);
      running.get(element)?.delete(correction);
      tellInside(SIZE_CORRECTION_END);
      element.dispatchEvent(new CustomEvent(SIZE_CORRECTION_END));
    }
  };
  running.set(element, (running.get(element) ?? new Set()).add(correction));
  correction.animation.finished.then(correction.cleanup, correction.cleanup);

  /** Nobody sees it: it needn't be animated to the end. */
  function check() {
    if (isOver || !isOffScreen(element.getBoundingClientRect())) return;
    correction.animation.complete();
    correction.cleanup();
  }
  function checkWithFollowUp() {
    check();
    if (isOver) return;
    if (frame !== undefined) cancelAnimationFrame(frame);
    frame = requestAnimationFrame(check);
  }
  window.addEventListener('scroll', checkWithFollowUp, { passive: true });
  checkWithFollowUp();
}

export function finishSizeCorrections(element: HTMLElement): void {
  const corrections = running.get(element);
  if (!corrections?.size) return;
  for (const { animation, cleanup } of [...corrections]) {
    animation.complete();
    cleanup();
  }
  running.delete(element);
  element.style.transform = '';
}
