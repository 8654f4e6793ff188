import { transformProps } from '../engine';
import { parseStyleString, serializeMotionStyle, toKebabCase } from '../utils/style';
import type { ContainerProps } from './motionProps';

/** Draws a new style of the author around what is animated, which would else jump back. */
export function drawStyle(
  { style }: HTMLElement,
  before: ContainerProps['style'],
  { style: next, transformTemplate }: ContainerProps,
  animatedValues: object
): void {
  const old = parseStyleString(serializeMotionStyle(before, transformTemplate));
  const declarations = parseStyleString(serializeMotionStyle(next, transformTemplate));
  const animated = new Set(
    Object.keys(animatedValues).map((name) => (transformProps.has(name) ? 'transform' : toKebabCase(name)))
  );
  for (const name of old.keys()) {
    if (!declarations.has(name) && !animated.has(name)) style.removeProperty(name);
  }
  for (const [name, declared] of declarations) {
    if (animated.has(name) || old.get(name) === declared) continue;
    const [value, important] = declared.split(/\s*!/);
    style.setProperty(name, value, important);
  }
}
