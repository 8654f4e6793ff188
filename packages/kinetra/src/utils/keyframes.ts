import type { Keyframe, Target } from '../types';

/** "+=20" or "-=1.5": so much more or less than the value is now. */
export const RELATIVE_KEYFRAME = /^([+-])=(-?\d*\.?\d+)$/;

/** Gives the present number of a value, where it has one. */
export type ReadValue = (name: string) => number | undefined;

export const isWildcardKeyframe = (keyframe: unknown): keyframe is null | undefined =>
  keyframe === null || keyframe === undefined;

export const isRelativeKeyframe = (keyframe: unknown): keyframe is string =>
  typeof keyframe === 'string' && RELATIVE_KEYFRAME.test(keyframe);

const isUnresolved = (keyframe: unknown) => isWildcardKeyframe(keyframe) || isRelativeKeyframe(keyframe);

export function resolveKeyframeElement(keyframe: Keyframe, live: number | undefined): Keyframe {
  if (live === undefined) return keyframe;
  if (isWildcardKeyframe(keyframe)) return live;
  const [, sign, amount] = RELATIVE_KEYFRAME.exec(String(keyframe)) ?? [];
  if (!sign) return keyframe;
  return sign === '+' ? live + Number(amount) : live - Number(amount);
}

/** Reads a value only where a wildcard or a relative keyframe asks for it. */
export function resolveWildcardKeyframes<T extends Target | undefined>(target: T, read: ReadValue): T {
  if (!target) return target;
  const resolved: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(target)) {
    if (!Array.isArray(value)) {
      resolved[name] = isUnresolved(value) ? resolveKeyframeElement(value as Keyframe, read(name)) : value;
    } else if (!value.some(isUnresolved)) {
      resolved[name] = value;
    } else {
      const live = read(name);
      const list: Keyframe[] = [];
      for (const [index, keyframe] of value.entries()) {
        const isRepeated = index > 0 && isWildcardKeyframe(keyframe);
        list.push(isRepeated ? list[index - 1] : resolveKeyframeElement(keyframe, live));
      }
      resolved[name] = list;
    }
  }
  return resolved as T;
}

/** Where the values of a target come to rest. */
export function resolveRestingValues(target: Target | undefined): Target | undefined {
  if (!target) return undefined;
  const resting: Target = {};
  for (const [name, value] of Object.entries(target)) {
    const last = Array.isArray(value) ? value.findLast((keyframe) => !isUnresolved(keyframe)) : value;
    if (!isUnresolved(last)) resting[name] = last;
  }
  return resting;
}
