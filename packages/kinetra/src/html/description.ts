import { scopeLayoutId, type MotionConfigProps } from '../components/contexts';
import { optimizedAppearDataAttribute, type MotionValue, type NodePresence, type NodeProps } from '../engine';
import { domMax, type FeatureBundle } from '../features';
import type { AnimationControls, AnimationOptions, Definition, Target, Variants } from '../types';
import { createOptimizedAppearData, createOptimizedAppearScript } from '../utils/appear';
import { isAnimationControls, isNotEmpty } from '../utils/guards';
import { filterReducedMotionKeyframes } from '../utils/reducedMotion.svelte';
import { isMotionStyleObject } from '../utils/style';
import { extractSVGMotionValueAttributes } from '../utils/svg';
import { mergeTransitions } from '../utils/transitions';
import { getInitialKeyframes, resolveAnimate, resolveInitial } from '../utils/variants';
import { splitProps, type Attributes, type ContainerProps } from './motionProps';
import type { Surroundings } from './surroundings.svelte';

/** What the props of a motion element, and everything around it, come to at one moment. */
export interface Description {
  own: ContainerProps;
  /** What is written on the element as it is. */
  attributes: Attributes;
  /** What follows motion values. */
  bound: Record<string, MotionValue>;
  features: FeatureBundle;
  config: MotionConfigProps | undefined;
  configTransition: AnimationOptions | undefined;
  transition: AnimationOptions;
  /** Less motion is wanted. */
  reduced: boolean;
  variants: Variants | undefined;
  controls: AnimationControls | undefined;
  animate: Definition | undefined;
  /** Its own, or the label that an element around it has. */
  effectiveAnimate: Definition | undefined;
  initial: Definition | false | undefined;
  custom: unknown;
  presenceCustom: unknown;
  isPresent: boolean;
  initialKeyframes: Target | undefined;
  animateKeyframes: Target | undefined;
  /** Its name in the window. */
  layoutId: string | undefined;
}

export function describe(props: ContainerProps, isSVG: boolean, around: Surroundings): Description {
  const { own, attributes: rest } = splitProps(props);
  const { motionValueAttrs: bound, staticAttrs: attributes } = isSVG
    ? extractSVGMotionValueAttributes(rest)
    : { motionValueAttrs: {}, staticAttrs: rest };
  const { config } = around;
  const { variants, layoutId } = own;
  const reduced = around.reducedMotion.current;
  const controls = isAnimationControls(own.animate) ? own.animate : undefined;
  const animate = controls ? undefined : (own.animate as Definition | undefined);
  const effectiveAnimate = animate ?? (variants && around.label);
  const inheritedInitial = around.hasInitialFalse && variants ? false : undefined;
  const initial = around.skipsEntrance ? false : (own.initial ?? inheritedInitial);
  const custom = own.custom ?? around.custom;
  const configTransition = config?.transition;
  const hold = (target: Target | undefined) => filterReducedMotionKeyframes(target, reduced);
  return {
    own,
    attributes,
    bound,
    features: around.lazyMotion?.getFeatures() ?? domMax,
    config,
    configTransition,
    transition: mergeTransitions(configTransition, own.transition),
    reduced,
    variants,
    controls,
    animate,
    effectiveAnimate,
    initial,
    custom,
    presenceCustom: around.presence?.custom ?? custom,
    isPresent: around.presenceChild?.isPresent ?? true,
    initialKeyframes: hold(getInitialKeyframes(resolveInitial(initial, variants, custom))),
    animateKeyframes: hold(resolveAnimate(effectiveAnimate, variants, custom)),
    layoutId: layoutId ? scopeLayoutId(around.layoutGroup?.id, layoutId) : undefined
  };
}

function holdVariants(variants: Variants | undefined): Variants | undefined {
  if (!variants) return undefined;
  const held = Object.entries(variants).map(([label, variant]): [string, Variants[string]] => [
    label,
    typeof variant === 'function'
      ? (custom) => filterReducedMotionKeyframes(variant(custom), true)
      : filterReducedMotionKeyframes(variant, true)
  ]);
  return Object.fromEntries(held);
}

/** The props of the engine's element. */
export function buildMotionNodeProps(
  { own, bound, initial, variants, custom, transition, reduced, config, layoutId }: Description,
  animate: Definition | undefined,
  appearId: string | undefined
): NodeProps {
  const hold = <T>(definition: T) =>
    reduced && isMotionStyleObject(definition)
      ? filterReducedMotionKeyframes(definition as Target, true)
      : definition;
  return {
    ...bound,
    initial: hold(initial),
    [optimizedAppearDataAttribute]: appearId,
    animate: hold(animate),
    variants: reduced ? holdVariants(variants) : variants,
    inherit: own.inherit,
    custom,
    transition,
    whileHover: hold(own.whileHover),
    whileTap: hold(own.whileTap),
    whileFocus: hold(own.whileFocus),
    whileInView: hold(own.whileInView),
    whileDrag: hold(own.whileDrag),
    onAnimationStart: own.onAnimationStart,
    onAnimationComplete: own.onAnimationComplete,
    onDragStart: own.onDragStart,
    onDrag: own.onDrag,
    onDragEnd: own.onDragEnd,
    transformTemplate: own.transformTemplate,
    transformPagePoint: config?.transformPagePoint,
    exit: hold(own.exit),
    layoutId
  };
}

/** Anew each time: the exit feature sees a change between two records. */
export function buildPresenceContext(
  { isPresent, presenceCustom: custom }: Description,
  { presenceChild, skipsEntrance }: Surroundings,
  id: string
): NodePresence | null {
  if (!presenceChild) return null;
  const { register, onExitComplete } = presenceChild;
  return { id, isPresent, register, onExitComplete, initial: skipsEntrance ? false : undefined, custom };
}

/** The beginning of an entrance that the page can play by itself. Once the engine runs, nobody needs it. */
export function describeAppearance(
  { initial, initialKeyframes, animateKeyframes, transition, own, config }: Description,
  id: string
): { appearId?: string; appearScript: string } {
  const isWanted =
    !(typeof window !== 'undefined' && window.MotionIsMounted) &&
    initial !== false &&
    isNotEmpty(initialKeyframes) &&
    isNotEmpty(animateKeyframes) &&
    !config?.skipAnimations;
  if (!isWanted) return { appearScript: '' };
  const entries = createOptimizedAppearData(initialKeyframes, animateKeyframes, transition);
  if (own.transformTemplate && entries.some(({ name }) => name === 'transform')) return { appearScript: '' };
  const appearId = `kinetra-${id}`;
  const asksSystem = config?.reducedMotion === 'user';
  return { appearId, appearScript: createOptimizedAppearScript(appearId, entries, asksSystem) };
}
