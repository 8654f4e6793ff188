import type { AnimationControls } from '../types';

export const VOID_TAGS = new Set(
  'area base br col embed hr img input link meta param source track wbr'.split(' ')
);

/** What moves, turns or resizes an element. */
export const TRANSFORM_KEYS = new Set([
  ...['x', 'y', 'z', 'translate', 'translateX', 'translateY', 'translateZ'],
  ...['scale', 'scaleX', 'scaleY', 'scaleZ', 'rotate', 'rotateX', 'rotateY', 'rotateZ'],
  ...['skew', 'skewX', 'skewY', 'transform', 'transformPerspective', 'perspective']
]);

export const isEmpty = (record: object | null | undefined): boolean =>
  !record || Object.keys(record).length === 0;

export const isNotEmpty = <T extends object>(record: T | null | undefined | false): record is T =>
  !!record && !isEmpty(record);

export const isAnimationControls = (value: unknown): value is AnimationControls =>
  typeof value === 'object' && value !== null && typeof (value as AnimationControls).start === 'function';

/** Whether a keyboard reaches an element of this kind by itself. */
export function isNativelyFocusable(tag: string, attributes: Record<PropertyKey, unknown> = {}): boolean {
  const isGiven = (name: string) => attributes[name] !== undefined && attributes[name] !== null;
  if (isGiven('tabindex') || isGiven('tabIndex') || isGiven('contenteditable')) return true;
  if (tag === 'a') return !!attributes.href;
  return ['button', 'input', 'select', 'textarea', 'summary'].includes(tag);
}
