/*
 * Works out the values an animation leaves an element with and writes them as inline CSS. A
 * definition, given directly or through variant labels, is first reduced to one string or number
 * per name. That record then gets its units, with the transform names gathered into a single
 * transform, and is joined into a style text.
 */
import type { Definition, Target, TargetValue, Variants } from '../types';

const PIXELS = new Set([
  ...['width', 'height', 'minWidth', 'minHeight', 'maxWidth', 'maxHeight', 'top', 'right', 'bottom', 'left'],
  ...['borderRadius', 'borderWidth', 'fontSize', 'gap'],
  ...['padding', 'paddingTop', 'paddingRight', 'paddingBottom', 'paddingLeft'],
  ...['margin', 'marginTop', 'marginRight', 'marginBottom', 'marginLeft']
]);

/** The order in which transforms apply, each with its CSS function and unit. */
const TRANSFORMS: [name: string, css: string, unit: string][] = [
  ['transformPerspective', 'perspective', 'px'],
  ['x', 'translateX', 'px'],
  ['y', 'translateY', 'px'],
  ['z', 'translateZ', 'px'],
  ['scale', 'scale', ''],
  ['scaleX', 'scaleX', ''],
  ['scaleY', 'scaleY', ''],
  ['rotate', 'rotate', 'deg'],
  ['rotateX', 'rotateX', 'deg'],
  ['rotateY', 'rotateY', 'deg'],
  ['rotateZ', 'rotateZ', 'deg'],
  ['skewX', 'skewX', 'deg'],
  ['skewY', 'skewY', 'deg']
];
/**
 * Taken from the table, so that the names kept out of the plain declarations are exactly those the
 * transform can write.
 */
const TRANSFORM_NAMES = new Set(TRANSFORMS.map(([name]) => name));

/**
 * Only numbers other than zero get the unit: 20 becomes 20px, while 0 and '50%' stay as they are.
 */
const withUnit = (value: TargetValue, unit: string) =>
  typeof value === 'number' && value !== 0 ? `${value}${unit}` : String(value);

const cssName = (name: string) =>
  name.startsWith('--') ? name : name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

function resolve(definition: Definition, variants: Variants | undefined, custom: unknown): Target {
  if (typeof definition !== 'string' && !Array.isArray(definition)) return definition;
  const targets = [definition].flat().map((label) => {
    const variant = variants?.[label];
    return typeof variant === 'function' ? variant(custom) : variant;
  });
  // Later labels win on shared names; a label without a variant gives undefined, which
  // Object.assign skips.
  return Object.assign({}, ...targets);
}

/** The values at which an element rests once it has animated to the definition. */
export function restingValues(
  definition: Definition | undefined,
  variants?: Variants,
  custom?: unknown
): Record<string, TargetValue> {
  if (!definition) return {};
  const { transition: _, transitionEnd, ...target } = resolve(definition, variants, custom);
  const resting: Record<string, TargetValue> = {};
  // Spread last, transitionEnd replaces a keyframe value of the same name.
  for (const [name, value] of Object.entries({ ...target, ...transitionEnd })) {
    // Of [0, 100, 50] the 50 remains; an empty list or a closing null leaves the name out.
    const last = Array.isArray(value) ? value.at(-1) : value;
    if (typeof last === 'string' || typeof last === 'number') resting[name] = last;
  }
  return resting;
}

/** Writes values as CSS declarations, the transform ones as one `transform`. */
export function toDeclarations(values: Record<string, TargetValue>): [property: string, value: string][] {
  const declarations = Object.entries(values)
    .filter(([name]) => !TRANSFORM_NAMES.has(name))
    .map(([name, value]): [string, string] => [cssName(name), withUnit(value, PIXELS.has(name) ? 'px' : '')]);
  // Follows the table, not the record, since the order of transform functions changes the result:
  // { y: 10, x: 5 } gives translateX(5px) translateY(10px).
  const transform = TRANSFORMS.filter(([name]) => name in values)
    .map(([name, css, unit]) => `${css}(${withUnit(values[name], unit)})`)
    .join(' ');
  return transform ? [...declarations, ['transform', transform]] : declarations;
}

export const toStyleText = (values: Record<string, TargetValue>) =>
  toDeclarations(values)
    .map(([property, value]) => `${property}: ${value}`)
    .join('; ');
