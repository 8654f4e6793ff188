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
  MotionValue,
  resolveMotionValue,
  resolveVariant,
  resolveVariantFromProps,
  scrapeHTMLMotionValuesFromProps,
  scrapeSVGMotionValuesFromProps,
  setFeatureDefinitions,
  SVGVisualElement,
  transformProps,
  type MotionNodeOptions,
  type PresenceContextProps,
  type ReducedMotionConfig,
  type ScrapeMotionValuesFromProps,
  type VisualElement
} from 'motion-dom';
import type { Definition, Target, TargetValue } from '../types';

/** The props that the engine gets of a motion element. */
export type NodeProps = Record<string, any>;

/** Tells an element inside a held presence child whether it still belongs there. */
export interface NodePresence {
  id: string;
  isPresent: boolean;
  register?: (id: unknown) => () => void;
  onExitComplete?: (id: unknown) => void;
  initial?: false;
  custom?: unknown;
}

/** The labels that the enclosing motion element passes down. */
export interface InheritedLabels {
  initial?: Definition | false;
  animate?: Definition;
}

export interface CreateMotionVisualElementOptions {
  props: NodeProps;
  parent?: VisualElement<any> | null;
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
export class AnimationFeature extends Feature<any> {
  constructor(node: VisualElement<any>) {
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
export class ExitAnimationFeature extends Feature<any> {
  private readonly id = exitFeatureId++;
  private isExitComplete = false;
  private exitAnimation: Promise<unknown> | undefined;
  private unregister: (() => void) | undefined;

  mount() {
    this.unregister = (this.node.presenceContext as NodePresence | null)?.register?.(this.id);
  }

  unmount() {
    this.unregister?.();
  }

  override update() {
    const { animationState } = this.node;
    const presence = this.node.presenceContext as NodePresence | null;
    const wasPresent = (this.node.prevPresenceContext as NodePresence | null | undefined)?.isPresent;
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
    const { initial, custom } = this.node.getProps() as NodeProps;
    const start = isTarget(initial) ? resolveVariant(this.node, initial as never, custom) : undefined;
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

/**
 * An animation that ends in the moment in which another one replaces it would make the engine lose hold of the new
 * one, which nothing could stop any more: the value would end where that one goes. The end of a replaced one is no news.
 */
function holdOnToLatestAnimations() {
  const latest = new WeakMap<MotionValue, object>();
  const { start } = MotionValue.prototype;
  MotionValue.prototype.start = function (begin) {
    latest.set(this, begin);
    return start.call(this, (complete) =>
      begin(() => {
        if (latest.get(this) === begin) complete();
      })
    );
  };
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
  holdOnToLatestAnimations();
  setFeatureDefinitions({
    ...getFeatureDefinitions(),
    animation: {
      isEnabled: (props) => ANIMATION_FEATURE_PROPS.some((name) => props[name as keyof MotionNodeOptions]),
      Feature: AnimationFeature as never
    },
    exit: { isEnabled: (props) => Boolean(props.exit), Feature: ExitAnimationFeature as never }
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
    const target = resolveVariantFromProps(props, definition) as Target | undefined;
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
}: CreateMotionVisualElementOptions): VisualElement<any> {
  registerMotionFeatures();
  const scrape = isSVG ? scrapeSVGMotionValuesFromProps : scrapeHTMLMotionValuesFromProps;
  const latestValues = seedLatestValues ? makeLatestValues(props, context, presenceContext, scrape) : {};
  const Kind = isSVG ? SVGVisualElement : MotionHTMLElement;
  return new Kind(
    {
      parent: parent ?? undefined,
      props,
      presenceContext: presenceContext as PresenceContextProps | null,
      reducedMotionConfig,
      skipAnimations,
      blockInitialAnimation,
      visualState: { latestValues, renderState: createRenderState(isSVG) as never }
    },
    { allowProjection: true }
  );
}

/** The value to which one that a gesture animated returns. */
export function readBaseTarget(node: VisualElement<any>, name: string): any {
  const props = node.getProps() as NodeProps;
  if (props.initial && isTarget(props.initial)) {
    const custom = (node.presenceContext as NodePresence | null)?.custom;
    const value = (resolveVariant(node, props.initial as never, custom) as Target | undefined)?.[name];
    if (value !== undefined) return value;
  }
  const fromProps = node.getBaseTargetFromProps(props, name);
  if (fromProps !== undefined && !isMotionValue(fromProps)) return fromProps;
  return node['initialValues'][name] === undefined ? node['baseTarget'][name] : undefined;
}
