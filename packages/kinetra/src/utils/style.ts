import { buildHTMLStyles, isMotionValue, type HTMLRenderState, type MotionValue } from '../engine';
import type { MotionStyle, TargetValue, TransformTemplate } from '../types';
import { isNotEmpty } from './guards';

/** Declarations by their names, in order. */
export type Declarations = Map<string, string>;

/** These are drawn as attributes of a path. */
const PATH_DRAWING = new Set([
  ...['pathLength', 'pathOffset', 'pathSpacing', 'strokeDasharray', 'stroke-dasharray'],
  ...['strokeDashoffset', 'stroke-dashoffset']
]);

export function parseStyleString(text: string): Declarations {
  const declarations: Declarations = new Map();
  for (const declaration of text.split(';')) {
    const colon = declaration.indexOf(':');
    const name = declaration.slice(0, Math.max(colon, 0)).trim();
    if (name) declarations.set(name, declaration.slice(colon + 1).trim());
  }
  return declarations;
}

export const stringifyStyleObject = (declarations: Declarations): string =>
  Array.from(declarations, ([name, value]) => `${name}: ${value}`).join('; ');

export const toKebabCase = (name: string): string =>
  name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

export const isMotionStyleObject = (style: unknown): style is MotionStyle =>
  typeof style === 'object' && style !== null && !Array.isArray(style);

export const isMotionStyleMotionValue = (value: unknown): value is Pick<MotionValue, 'get'> =>
  typeof value === 'object' && value !== null && typeof (value as MotionValue).get === 'function';

export const resolveStyleValue = (value: unknown): unknown =>
  isMotionStyleMotionValue(value) ? value.get() : value;

export const resolveMotionStyle = (style: MotionStyle): Record<string, unknown> =>
  Object.fromEntries(Object.entries(style).map(([name, value]) => [name, resolveStyleValue(value)]));

export const shouldSkipInlineStyleKey = (name: string): boolean => PATH_DRAWING.has(name);

/** What an element shows before its animation starts: of a list, the first keyframe. */
export function resolveLatestStyleValues(values: object): Record<string, TargetValue> {
  const latest: Record<string, TargetValue> = {};
  for (const [name, value] of Object.entries(values)) {
    const first = Array.isArray(value) ? value[0] : value;
    const isDrawn = typeof first === 'string' || typeof first === 'number';
    if (isDrawn && !shouldSkipInlineStyleKey(name)) latest[name] = first;
  }
  return latest;
}

export function buildMotionHTMLRenderState(values: object, template?: TransformTemplate): HTMLRenderState {
  const state: HTMLRenderState = { style: {}, transform: {}, transformOrigin: {}, vars: {} };
  buildHTMLStyles(state, resolveLatestStyleValues(values), template);
  return state;
}

export function mergeRenderStateIntoStyle(
  declarations: Declarations,
  { style, vars }: Pick<HTMLRenderState, 'style' | 'vars'>
): void {
  for (const [name, value] of Object.entries(style)) {
    if (value === undefined || value === null) continue;
    if (name === 'transform' && value === '') declarations.delete(name);
    else declarations.set(toKebabCase(name), String(value));
  }
  for (const [name, value] of Object.entries(vars)) {
    if (value !== undefined && value !== null) declarations.set(name, String(value));
  }
}

/** Lays animated values, `initial` if there are any, over the author's declarations. */
export function mergeInlineStyles(
  existing: unknown,
  initial?: object | null,
  fallback?: object | null,
  template?: TransformTemplate
): string {
  const declarations = parseStyleString(typeof existing === 'string' ? existing : '');
  const values = [initial, fallback].find((record) => isNotEmpty(record));
  if (values) {
    mergeRenderStateIntoStyle(declarations, buildMotionHTMLRenderState(values, template));
  } else if (template && !declarations.get('transform')) {
    const transform = template({}, '');
    if (transform) declarations.set('transform', transform);
  }
  return stringifyStyleObject(declarations);
}

export function serializeMotionStyle(style: unknown, template?: TransformTemplate): string {
  if (typeof style === 'string') return style;
  return mergeInlineStyles('', isMotionStyleObject(style) ? resolveMotionStyle(style) : null, null, template);
}

/** The transform that the author wrote, without any that is animated. */
export function extractTransform(style: unknown): string {
  if (typeof style === 'string') return parseStyleString(style).get('transform') ?? '';
  return isMotionStyleObject(style) ? String(resolveStyleValue(style.transform) ?? '') : '';
}

export function getStyleMotionValues(style: unknown): Record<string, MotionValue> | undefined {
  if (!isMotionStyleObject(style)) return undefined;
  const values = Object.entries(style).filter((entry): entry is [string, MotionValue] =>
    isMotionValue(entry[1])
  );
  return values.length > 0 ? Object.fromEntries(values) : undefined;
}
