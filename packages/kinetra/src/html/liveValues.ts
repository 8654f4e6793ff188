import type { VisualElement } from '../engine';
import { readComputedTransform } from '../layout/observers';
import type { Definition, Target } from '../types';
import { isRelativeKeyframe, resolveWildcardKeyframes, type ReadValue } from '../utils/keyframes';
import { isMotionStyleObject, toKebabCase } from '../utils/style';

/** The number that a value of an element has now, if it has one. */
export function readLiveValue(visualElement: VisualElement, name: string): number | undefined {
  const latest = parseFloat(String(visualElement.latestValues[name]));
  if (Number.isFinite(latest)) return latest;
  const element = visualElement.current as Element | null;
  if (!element) return undefined;
  if (name === 'x' || name === 'y' || name === 'scale' || name === 'rotate') {
    return readComputedTransform(element)?.[name];
  }
  const computed = parseFloat(getComputedStyle(element).getPropertyValue(toKebabCase(name)));
  return Number.isFinite(computed) ? computed : undefined;
}

/** "+=20" counts from where the value is when the target is new, and only once. */
export function createRelativeResolver(read: ReadValue) {
  let last: { raw: string; resolved: Target } | undefined;
  return (animate: Definition | undefined): Definition | undefined => {
    const isRelative = isMotionStyleObject(animate) && Object.values(animate).flat().some(isRelativeKeyframe);
    if (!isRelative) return animate;
    const raw = JSON.stringify(animate);
    if (last?.raw === raw) return last.resolved;
    let isLive = false;
    const resolved = resolveWildcardKeyframes(animate as Target, (name) => {
      const live = read(name);
      isLive ||= live !== undefined;
      return live;
    });
    if (!isLive) return animate;
    last = { raw, resolved };
    return resolved;
  };
}
