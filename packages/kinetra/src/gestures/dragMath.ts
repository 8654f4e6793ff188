import { buildTransform } from '../engine';
import type { DragProps, DragTransition, Point, Sides, TargetValue, TransformTemplate } from '../types';

export type Axis = 'x' | 'y';
export type PerAxis<T> = Record<Axis, T>;
export interface Range {
  min: number;
  max: number;
}

export const AXES: Axis[] = ['x', 'y'];
export const DEFAULT_DRAG_ELASTIC = 0.35;

export const perAxis = <T>(of: (axis: Axis) => T): PerAxis<T> => ({ x: of('x'), y: of('y') });

const clamp = (value: number, { min, max }: Range) => Math.min(Math.max(value, min), max);

/** How much the element gives on each side, from 0 to 1. */
export function splitDragElastic(elastic: DragProps['dragElastic'] = DEFAULT_DRAG_ELASTIC): PerAxis<Range> {
  const side = (name: keyof Sides) => {
    const value = typeof elastic === 'object' ? (elastic[name] ?? 0) : elastic;
    return clamp(value === true ? DEFAULT_DRAG_ELASTIC : Number(value), { min: 0, max: 1 });
  };
  return { x: { min: side('left'), max: side('right') }, y: { min: side('top'), max: side('bottom') } };
}

export const dragInertiaDefaults = (
  largestElastic: number
): Required<Omit<DragTransition, 'min' | 'max' | 'modifyTarget'>> => ({
  power: 0.8,
  timeConstant: 750,
  bounceStiffness: largestElastic > 0 ? 200 : 1_000_000,
  bounceDamping: largestElastic > 0 ? 40 : 10_000_000,
  restDelta: 1,
  restSpeed: 10
});

/** Beyond the bounds, only a part of the way counts; without `elastic` none of it. */
export function constrainWithElastic(value: number, bounds: Range, elastic?: Range): number {
  const inside = clamp(value, bounds);
  if (value === inside) return value;
  return inside + (value - inside) * (elastic?.[value < inside ? 'min' : 'max'] ?? 0);
}

/** What starts out of bounds isn't pulled back at once: it gives from where it is, and follows freely inwards. */
export function constrainFromStart(value: number, start: number, bounds: Range, elastic: Range): number {
  for (const [side, outwards] of [
    ['max', 1],
    ['min', -1]
  ] as const) {
    const bound = bounds[side];
    if (!Number.isFinite(bound) || (start - bound) * outwards <= 0) continue;
    if ((value - start) * outwards >= 0) return start + (value - start) * elastic[side];
    const isWithin = side === 'max' ? value >= bounds.min : value <= bounds.max;
    if (isWithin) return value;
  }
  return constrainWithElastic(value, bounds, elastic);
}

export const isElementConstraint = (constraints: unknown): constraints is Element =>
  typeof (constraints as Element | undefined)?.getBoundingClientRect === 'function';

function measure(element: Element, transform: (point: Point) => Point): PerAxis<Range> {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  const start = transform({ x: left, y: top });
  const end = transform({ x: right, y: bottom });
  return perAxis((axis) => ({ min: start[axis], max: end[axis] }));
}

/** How far the element may go: from its undragged place, or, inside another element, from where it is now. */
export function measureDragConstraints(
  element: Element,
  constraints: DragProps['dragConstraints'],
  transform: (point: Point) => Point = (point) => point
): PerAxis<Range> | undefined {
  if (!constraints) return undefined;
  if (!isElementConstraint(constraints)) {
    const { left = -Infinity, right = Infinity, top = -Infinity, bottom = Infinity } = constraints;
    return { x: { min: left, max: right }, y: { min: top, max: bottom } };
  }
  const own = measure(element, transform);
  const frame = measure(constraints, transform);
  return perAxis((axis) => {
    const distances = [frame[axis].min - own[axis].min, frame[axis].max - own[axis].max];
    // One that is larger than its frame may show each of its ends.
    return { min: Math.min(...distances), max: Math.max(...distances) };
  });
}

/** The amount of a value in plain pixels, or nothing for any other unit. */
export function pixelsOf(value: unknown): number | undefined {
  if (typeof value === 'number') return value;
  if (value === undefined || value === null || value === '' || value === '0') return 0;
  const amount = /^(-?\d*\.?\d+)px$/.exec(String(value).trim())?.[1];
  return amount === undefined ? undefined : Number(amount);
}

export function addPixelOffset(base: TargetValue | undefined, offset: number): TargetValue {
  const pixels = pixelsOf(base);
  if (pixels === undefined) return `calc(${base} + ${offset}px)`;
  return typeof base === 'string' && pixels !== 0 ? `${pixels + offset}px` : pixels + offset;
}

/** The composed transform, with the author's own after it; a perspective must come first. */
export function composeDragTransform(
  values: Record<string, TargetValue>,
  authored: string,
  template?: TransformTemplate
): string {
  const built = buildTransform(values, {}, template);
  const perspectives = authored.match(/perspective\([^)]*\)/g) ?? [];
  const rest =
    perspectives.length > 0
      ? authored
          .replace(/perspective\([^)]*\)/g, ' ')
          .replace(/\s+/g, ' ')
          .trim()
      : authored;
  return [...perspectives, built === 'none' ? '' : built, rest === 'none' ? '' : rest]
    .filter(Boolean)
    .join(' ');
}
