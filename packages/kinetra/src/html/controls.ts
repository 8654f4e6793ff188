import type { AnimationControls, Target, TargetValue } from '../types';
import { resolveRestingValues, resolveWildcardKeyframes } from '../utils/keyframes';
import { isMotionStyleObject } from '../utils/style';
import { resolveAnimate } from '../utils/variants';
import { readLiveValue } from './liveValues';
import type { MotionElement } from './motionElement.svelte';

/** Lets controls drive an element until the returned function is called. */
export function followControls(host: MotionElement, controls: AnimationControls): (() => void) | undefined {
  const visualElement = host.visualElement!;
  return controls.subscribe?.({
    start(definition, transitionOverride) {
      const target = isMotionStyleObject(definition)
        ? resolveWildcardKeyframes(definition as Target, (name) => readLiveValue(visualElement, name))
        : definition;
      return host.animateTo(target, transitionOverride);
    },
    set(definition) {
      const { variants, custom } = host.now;
      const chosen = typeof definition === 'function' ? definition(custom) : definition;
      const target = resolveAnimate(chosen, variants, custom);
      if (!target) return;
      const { transition: _, transitionEnd, ...values } = target;
      for (const [name, value] of Object.entries({ ...resolveRestingValues(values), ...transitionEnd })) {
        if (value !== undefined && value !== null) host.jumpTo(name, value as TargetValue);
      }
      visualElement.scheduleRenderMicrotask();
    },
    stop: () => visualElement.values.forEach((value) => value.stop())
  });
}
