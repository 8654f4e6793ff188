import {
  createAnimationState,
  defaultTransformValue,
  Feature,
  getFeatureDefinitions,
  HTMLVisualElement,
  isAnimationControls,
  isControllingVariants,
  isMotionValue,
  isVariantNode,
  resolveMotionValue,
  resolveVariant,
  resolveVariantFromProps,
  scrapeHTMLMotionValuesFromProps,
  scrapeSVGMotionValuesFromProps,
  setFeatureDefinitions,
  SVGVisualElement,
  transformProps,
  type NodePresence,
  type NodeProps,
  type ReducedMotionConfig,
  type ScrapeMotionValuesFromProps,
  type VisualElement
} from '../engine';
import type { Definition, Target, TargetValue } from '../types';

/** The labels that the enclosing motion element passes down. */
export interface InheritedLabels {
  initial?: Definition | false;
  animate?: Definition;
}

export interface CreateMotionVisualElementOptions {
  props: NodeProps;
  parent?: VisualElement | null;
  presenceContext?: NodePresence | null;
  reducedMotionConfig?: ReducedMotionConfig;
  skipAnimations?: boolean;
  isSVG?: boolean;
  blockInitialAnimation?: boolean;
  context?: InheritedLabels;
  seedLatestValues?: boolean;
}

export const ANIMATION_FEATURE_PROPS = [
  ...['animate', 'variants', 'whileHover', 'whileTap', 'exit'],
  ...['whileInView', 'whileFocus', 'whileDrag']
];

const NOT_VALUES = new Set(['transition', 'transitionEnd']);

const isTarget = (definition: unknown): definition is string | Target =>
  typeof definition === 'string' ||
  (typeof definition === 'object' && definition !== null && !Array.isArray(definition));

/** Gives an element its animation state. */
export class AnimationFeature extends Feature {
  constructor(node: VisualElement) {
    super(node);
    node.animationState ??= createAnimationState(node);
  }

  mount() {}

  unmount() {
    this.node.animationState?.reset();
  }
}

let exitFeatureId = 0;

/** Plays the exit of an element that no longer belongs where it is, and reports its end. */
export class ExitAnimationFeature extends Feature {
  private readonly id = exitFeatureId++;
  private isExitComplete = false;
  private exitAnimation: Promise<unknown> | undefined;
  private unregister: (() => void) | undefined;

  mount() {
    this.unregister = this.node.presenceContext?.register?.(this.id);
  }

  unmount() {
    this.unregister?.();
  }

  override update() {
    const { animationState, presenceContext: presence, prevPresenceContext } = this.node;
    const wasPresent = prevPresenceContext?.isPresent;
    if (!presence || !animationState) return;
    const { isPresent, onExitComplete } = presence;
    if (isPresent === wasPresent && (isPresent || this.exitAnimation)) return;

    if (isPresent && wasPresent === false) {
      if (this.isExitComplete) this.enterAgain();
      else void animationState.setActive('exit', false);
      this.isExitComplete = false;
      this.exitAnimation = undefined;
      return;
    }

    const animation = animationState.setActive('exit', !isPresent);
    this.exitAnimation = animation;
    if (isPresent || !onExitComplete) return;
    void animation.then(() => {
      // It may have come back meanwhile, and even be leaving anew.
      if (this.exitAnimation !== animation) return;
      this.isExitComplete = true;
      onExitComplete(this.id);
    });
  }

  private enterAgain() {
    // What only the exit has moved goes back; nothing else would bring it.
    void this.node.animationState?.setActive('exit', false);
    const { initial, custom } = this.node.getProps();
    const start = isTarget(initial) ? resolveVariant(this.node, initial, custom) : undefined;
    for (const [name, value] of Object.entries(start ?? {})) {
      const first = Array.isArray(value) ? value[0] : value;
      if (!NOT_VALUES.has(name) && first !== null && first !== undefined) {
        this.node.getValue(name)?.jump(first);
      }
    }
    this.node.blockInitialAnimation = false;
    this.node.animationState?.reset();
    void this.node.animationState?.animateChanges();
  }
}

class MotionHTMLElement extends HTMLVisualElement {
  /** A scale can't be read from an element that is turned. What the engine hasn't drawn there is none yet. */
  override readValueFromInstance(instance: HTMLElement, name: string) {
    const isDrawn =
      transformProps.has(name) && Object.keys(this.latestValues).some((one) => transformProps.has(one));
    return isDrawn ? defaultTransformValue(name) : super.readValueFromInstance(instance, name);
  }
}

let featuresRegistered = false;

/** The engine's registry is replaced as a whole, so what others registered goes along. */
export function registerMotionFeatures(): void {
  if (featuresRegistered) return;
  featuresRegistered = true;
  setFeatureDefinitions({
    ...getFeatureDefinitions(),
    animation: {
      isEnabled: (props) => ANIMATION_FEATURE_PROPS.some((name) => props[name]),
      Feature: AnimationFeature
    },
    exit: { isEnabled: (props) => Boolean(props.exit), Feature: ExitAnimationFeature }
  });
}

/** The values at which an element starts, on the app server as in the window. */
export function makeLatestValues(
  props: NodeProps,
  labels: InheritedLabels | null | undefined,
  presence: NodePresence | null | undefined,
  scrape: ScrapeMotionValuesFromProps
): Record<string, TargetValue> {
  const values: Record<string, TargetValue> = {};
  for (const [name, value] of Object.entries(scrape(props, {}))) values[name] = resolveMotionValue(value);

  let { initial, animate } = props;
  if (labels && props.inherit !== false && isVariantNode(props) && !isControllingVariants(props)) {
    initial ??= labels.initial;
    animate ??= labels.animate;
  }
  const isBlocked = presence?.initial === false || initial === false;
  const start = isBlocked ? animate : initial;
  if (!start || typeof start === 'boolean' || isAnimationControls(start)) return values;

  for (const definition of [start].flat()) {
    const target = resolveVariantFromProps(props, definition);
    if (!target) continue;
    for (const [name, value] of Object.entries(target)) {
      if (NOT_VALUES.has(name)) continue;
      const chosen = Array.isArray(value) ? value.at(isBlocked ? -1 : 0) : value;
      if (chosen !== null && chosen !== undefined) values[name] = chosen as TargetValue;
    }
    Object.assign(values, target.transitionEnd);
  }
  return values;
}

export function createRenderState(isSVG: boolean) {
  const state = { style: {}, transform: {}, transformOrigin: {}, vars: {} };
  return isSVG ? { ...state, attrs: {} } : state;
}

export function createMotionVisualElement({
  props,
  parent,
  presenceContext = null,
  reducedMotionConfig,
  skipAnimations,
  isSVG = false,
  blockInitialAnimation,
  context = {},
  seedLatestValues = true
}: CreateMotionVisualElementOptions): VisualElement {
  registerMotionFeatures();
  const scrape = isSVG ? scrapeSVGMotionValuesFromProps : scrapeHTMLMotionValuesFromProps;
  const latestValues = seedLatestValues ? makeLatestValues(props, context, presenceContext, scrape) : {};
  const Kind = isSVG ? SVGVisualElement : MotionHTMLElement;
  return new Kind(
    {
      parent: parent ?? undefined,
      props,
      presenceContext,
      reducedMotionConfig,
      skipAnimations,
      blockInitialAnimation,
      visualState: { latestValues, renderState: createRenderState(isSVG) }
    },
    { allowProjection: true }
  );
}

/** The value to which one that a gesture animated returns. */
export function readBaseTarget(node: VisualElement, name: string): any {
  const props = node.getProps();
  if (props.initial && isTarget(props.initial)) {
    const custom = node.presenceContext?.custom;
    const value = (resolveVariant(node, props.initial, custom) as Target | undefined)?.[name];
    if (value !== undefined) return value;
  }
  const fromProps = node.getBaseTargetFromProps(props, name);
  if (fromProps !== undefined && !isMotionValue(fromProps)) return fromProps;
  return node.initialValues[name] === undefined ? node.baseTarget[name] : undefined;
}
