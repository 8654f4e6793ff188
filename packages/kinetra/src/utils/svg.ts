import { camelCaseAttributes, camelToDash, isMotionValue, type MotionValue } from '../engine';

export const SVG_NAMESPACE = 'http://www.w3.org/2000/svg';

/** As they are written; a page may write them in any case. */
const TAG_NAMES = `svg animate animateMotion animateTransform circle clipPath defs desc ellipse feBlend
  feColorMatrix feComponentTransfer feComposite feConvolveMatrix feDiffuseLighting feDisplacementMap
  feDistantLight feDropShadow feFlood feFuncA feFuncB feFuncG feFuncR feGaussianBlur feImage feMerge
  feMergeNode feMorphology feOffset fePointLight feSpecularLighting feSpotLight feTile feTurbulence filter
  foreignObject g image line linearGradient marker mask metadata mpath path pattern polygon polyline
  radialGradient rect set stop switch symbol text textPath title tref tspan use view`.split(/\s+/);

export const SVG_TAGS = new Set(TAG_NAMES.map((tag) => tag.toLowerCase()));

export const SVG_TAG_CASING = new Map(
  TAG_NAMES.filter((tag) => tag !== tag.toLowerCase()).map((tag) => [tag.toLowerCase(), tag])
);

/** Those values of a drawing that are style, not attributes. */
export const SVG_CSS_STYLE_PROPERTIES = new Set([
  ...['transform', 'opacity', 'offsetDistance', 'offsetPath', 'offsetRotate', 'offsetAnchor']
]);

type Bound = Record<string, MotionValue>;

export const isSVGTag = (tag: string): boolean => SVG_TAGS.has(tag.toLowerCase());

export const resolveSVGTagName = (tag: string): string => SVG_TAG_CASING.get(tag.toLowerCase()) ?? tag;

/** "attrX" means the attribute `x`, which would else be a movement. */
export const resolveSVGAttrKey = (name: string): string =>
  name.replace(/^attr([A-Z])/, (_, letter: string) => letter.toLowerCase());

/** Any attribute of a drawing may follow a motion value. */
export const isSVGMotionValueAttribute = (name: string): boolean => name !== '';

export function extractSVGMotionValueAttributes(props: Record<PropertyKey, unknown>): {
  motionValueAttrs: Bound;
  staticAttrs: Record<PropertyKey, unknown>;
} {
  const motionValueAttrs: Bound = {};
  const staticAttrs: Record<PropertyKey, unknown> = {};
  for (const key of Reflect.ownKeys(props)) {
    const value = props[key];
    if (typeof key === 'symbol') staticAttrs[key] = value;
    else if (isMotionValue(value) && isSVGMotionValueAttribute(key)) motionValueAttrs[key] = value;
    else staticAttrs[resolveSVGAttrKey(key)] = value;
  }
  return { motionValueAttrs, staticAttrs };
}

export function toSVGDOMAttrName(name: string): string {
  const attribute = resolveSVGAttrKey(name);
  return camelCaseAttributes.has(attribute) ? attribute : camelToDash(attribute);
}

const presentValues = (bound: Bound): [name: string, value: string | number][] =>
  Object.entries(bound)
    .map(([name, value]): [string, any] => [name, value.get()])
    .filter(([, value]) => value !== null && value !== undefined);

export const computeSSRSVGAttrValues = (bound: Bound): Record<string, string> =>
  Object.fromEntries(
    presentValues(bound)
      .filter(([name]) => !SVG_CSS_STYLE_PROPERTIES.has(name))
      .map(([name, value]) => [toSVGDOMAttrName(name), String(value)])
  );

export const computeSSRSVGStyleValues = (bound: Bound): Record<string, string | number> =>
  Object.fromEntries(presentValues(bound).filter(([name]) => SVG_CSS_STYLE_PROPERTIES.has(name)));

function negate(offset: unknown): string {
  if (typeof offset === 'number') return String(0 - offset);
  const [, pixels] = /^([\d.]+)(?:px)?$/i.exec(String(offset)) ?? [];
  return pixels ? `-${pixels}` : String(offset);
}

/** The dashes that show as much of a path as `initial` asks, counted in parts of its length. */
export function computeNormalizedSVGInitialAttrs(
  initial: Record<string, unknown> | null | undefined
): Record<string, string> | null {
  if (!initial || !['pathLength', 'pathSpacing', 'pathOffset'].some((name) => name in initial)) return null;
  return {
    pathLength: '1',
    'stroke-dasharray': `${initial.pathLength ?? 0} ${initial.pathSpacing ?? 1}`,
    'stroke-dashoffset': negate(initial.pathOffset ?? 0)
  };
}
