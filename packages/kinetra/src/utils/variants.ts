import type { Definition, Target, Variants } from '../types';

type Labels = string | string[];

const isLabels = (definition: unknown): definition is Labels =>
  typeof definition === 'string' || Array.isArray(definition);

function isPlainRecord(value: unknown): value is Target {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === null || prototype === Object.prototype;
}

export function resolveVariant(
  variants: Variants | undefined,
  label: string | undefined,
  custom?: unknown
): Target | undefined {
  if (!variants || !label || !Object.hasOwn(variants, label)) return undefined;
  const variant = variants[label];
  return typeof variant === 'function' ? variant(custom) : variant;
}

/** Of several labels the later one wins where two set the same value. */
export function resolveVariantList(
  variants: Variants | undefined,
  labels: Labels | undefined,
  custom?: unknown
): Target | undefined {
  if (!Array.isArray(labels)) return resolveVariant(variants, labels, custom);
  const targets = labels.map((label) => resolveVariant(variants, label, custom)).filter(isPlainRecord);
  return targets.length > 0 ? Object.assign({}, ...targets) : undefined;
}

/** The target that a definition stands for. */
export function resolveAnimate(
  definition: Definition | undefined | null,
  variants?: Variants,
  custom?: unknown
): Target | undefined {
  if (definition === undefined || definition === null) return undefined;
  return isLabels(definition) ? resolveVariantList(variants, definition, custom) : definition;
}

export const resolveWhile = resolveAnimate;
export const resolveExitDefinition = resolveAnimate;

export const resolveInitial = (
  initial: Definition | false | undefined | null,
  variants?: Variants,
  custom?: unknown
): Target | false | undefined => (initial === false ? false : resolveAnimate(initial, variants, custom));

export const getInitialKeyframes = (initial: Target | false | undefined): Target | undefined =>
  initial === false ? undefined : initial;
