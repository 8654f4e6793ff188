import { calcBoxDelta, createDelta, isDeltaZero } from '../engine';
import type { Box, LayoutAnimation, LayoutChange, Rect } from '../types';

const TOLERANCE = 0.5;
const SCALE_TOLERANCE = 0.01;

/** Whether two positions look the same. */
export const near = (a: number, b: number): boolean => Math.abs(a - b) <= TOLERANCE;

export const sameSize = (a: Rect, b: Rect): boolean => near(a.width, b.width) && near(a.height, b.height);

export const rectsMatch = (a: Rect, b: Rect): boolean =>
  near(a.left, b.left) && near(a.top, b.top) && sameSize(a, b);

export const boxFromRect = ({ left, top, width, height }: Rect): Box => ({
  x: { min: left, max: left + width },
  y: { min: top, max: top + height }
});

export const rectFromBox = ({ x, y }: Box): Rect => ({
  left: x.min,
  top: y.min,
  width: x.max - x.min,
  height: y.max - y.min
});

export const toRect = ({ left, top, width, height }: Rect): Rect => ({ left, top, width, height });

export interface LayoutDelta {
  dx: number;
  dy: number;
  sx: number;
  sy: number;
  shouldTranslate: boolean;
  shouldScale: boolean;
}

const ratio = (previous: number, next: number) => (next > 0 ? previous / next : 1);

/** What brings an element from its new place back to the one before. */
export function layoutDeltaBetween(
  previous: Rect,
  next: Rect,
  layout: LayoutAnimation | undefined
): LayoutDelta {
  const dx = previous.left - next.left;
  const dy = previous.top - next.top;
  const sx = ratio(previous.width, next.width);
  const sy = ratio(previous.height, next.height);
  return {
    dx,
    dy,
    sx,
    sy,
    shouldTranslate: !near(dx, 0) || !near(dy, 0),
    shouldScale: layout !== 'position' && [sx, sy].some((scale) => Math.abs(1 - scale) > SCALE_TOLERANCE)
  };
}

export function layoutChangeBetween(previous: Rect, next: Rect): LayoutChange {
  const snapshot = boxFromRect(previous);
  const layout = boxFromRect(next);
  const delta = createDelta();
  calcBoxDelta(delta, snapshot, layout);
  return { layout, snapshot, delta, hasLayoutChanged: !isDeltaZero(delta) };
}

/** Whether an element, by its place in the window, is out of sight. */
export const isOffScreen = ({ left, right, top, bottom }: DOMRect): boolean =>
  bottom <= 0 || right <= 0 || top >= window.innerHeight || left >= window.innerWidth;
