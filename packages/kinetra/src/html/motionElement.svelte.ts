import {
  animateVisualElement,
  isControllingVariants,
  optimizedAppearDataAttribute,
  scrapeHTMLMotionValuesFromProps,
  scrapeSVGMotionValuesFromProps,
  transformProps,
  type MotionValue,
  type VisualElement
} from 'motion-dom';
import { untrack } from 'svelte';
import type { HTMLAttributes } from 'svelte/elements';
import {
  getAnimatePresenceContext,
  getCustomContext,
  getInitialFalseContext,
  getInitialVariantContext,
  getLayoutGroupContext,
  getLazyMotionContext,
  getMotionConfig,
  getMotionDomProjectionParent,
  getPresenceChildContext,
  getPresenceDepth,
  getVariantContext,
  getVisualElementParent,
  scopeLayoutId,
  setCustomContext,
  setInitialFalseContext,
  setInitialVariantContext,
  setMotionDomProjectionParent,
  setPresenceDepth,
  setVariantContext,
  setVisualElementParent,
  type Followed,
  type MotionConfigProps
} from '../components/contexts';
import { domMax, type FeatureBundle } from '../features';
import { readComputedTransform } from '../layout/observers';
import { MotionDomProjectionAdapter } from '../layout/projectionAdapter';
import { trackResizing } from '../layout/resizing';
import { LAYOUT_ATTRIBUTE } from '../layout/sizeCorrection';
import type {
  AnimationControls,
  AnimationOptions,
  Definition,
  Rect,
  Target,
  TargetValue,
  Variants
} from '../types';
import {
  createOptimizedAppearData,
  createOptimizedAppearScript,
  hasOptimizedAppearAnimation,
  installOptimizedAppearHandoff,
  markMotionMounted,
  markOptimizedAppearComplete
} from '../utils/appear';
import { isPlaywrightEnv } from '../utils/diagnostics';
import { nextFrame } from '../utils/frames';
import { isAnimationControls, isNativelyFocusable, isNotEmpty } from '../utils/guards';
import { isRelativeKeyframe, resolveRestingValues, resolveWildcardKeyframes } from '../utils/keyframes';
import { filterReducedMotionKeyframes, useReducedMotionConfig } from '../utils/reducedMotion.svelte';
import {
  extractTransform,
  isMotionStyleObject,
  mergeInlineStyles,
  parseStyleString,
  serializeMotionStyle,
  toKebabCase
} from '../utils/style';
import {
  computeNormalizedSVGInitialAttrs,
  computeSSRSVGAttrValues,
  computeSSRSVGStyleValues,
  extractSVGMotionValueAttributes,
  isSVGTag,
  resolveSVGTagName,
  SVG_CSS_STYLE_PROPERTIES
} from '../utils/svg';
import { mergeTransitions } from '../utils/transitions';
import { getInitialKeyframes, resolveAnimate, resolveInitial, resolveWhile } from '../utils/variants';
import {
  createMotionVisualElement,
  makeLatestValues,
  type NodePresence,
  type NodeProps
} from '../utils/visualElement';
import { GestureWiring } from './gestureWiring';
import { LayoutWiring, WAIT_HIDDEN_ATTRIBUTE } from './layoutWiring';
import { splitProps, type Attributes, type ContainerProps } from './motionProps';
import { PresenceWiring } from './presenceWiring';

const DIAGNOSTIC_DELAY_MS = 10;
const IS_IN_WINDOW = typeof window !== 'undefined';

let keyCounter = 0;

/** What the props, and everything around the element, come to at one moment. */
interface Described {
  own: ContainerProps;
  /** What is written on the element as it is. */
  attributes: Attributes;
  /** What follows motion values. */
  bound: Record<string, MotionValue>;
  features: FeatureBundle;
  config: MotionConfigProps | undefined;
  configTransition: AnimationOptions | undefined;
  transition: AnimationOptions;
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
}

const labelOf = (definition: unknown) => (typeof definition === 'string' ? definition : undefined);

/** Tells its readers only when the value itself has changed. */
function followed<T>(read: () => T): Followed<T> {
  const value = $derived.by(read);
  return {
    get current() {
      return value;
    }
  };
}

/** One motion element. The app server only describes it; in the window it also lives here. */
export class MotionElement {
  readonly tagName: string;
  readonly isSVG: boolean;
  readonly appearScript: string;
  readonly visualElement: VisualElement<any> | undefined;
  readonly adapter: MotionDomProjectionAdapter | undefined;
  element: HTMLElement | null = null;
  /** It stands: from now on it may glide and answer the pointer. */
  isReady = false;
  /** Where it lay when its layout was last watched. */
  rememberedRect: Rect | null = null;
  /** As of the last update. */
  now: Described;

  private readonly config = getMotionConfig();
  private readonly lazyMotion = getLazyMotionContext();
  private readonly reducedMotion = useReducedMotionConfig();
  private readonly presenceContext = getAnimatePresenceContext();
  private readonly presenceChild = getPresenceChildContext();
  private readonly layoutGroup = getLayoutGroupContext();
  private readonly ancestorCustom = getCustomContext();
  private readonly inheritsInitialFalse = getInitialFalseContext();
  private readonly ancestorVariants: Followed<string | undefined> | undefined;
  private readonly inheritedLabel: string | undefined;
  private readonly inheritedInitial: string | string[] | undefined;
  private readonly skipsEntrance: boolean;
  private readonly appearId: string | undefined;
  private readonly isDiagnostic = isPlaywrightEnv();
  private readonly initialStyle: string;
  private readonly described: Described = $derived.by(() => this.describe());

  private mountPath = -1;
  private enterRequested = false;
  private cancelFrame: (() => void) | undefined;
  private stopControls: (() => void) | undefined;
  private stopTracking: (() => void) | undefined;
  private followedControls: AnimationControls | undefined;
  private drawnStyle: ContainerProps['style'];
  private relativeMemo: { raw: string; resolved: Target } | undefined;
  private presence: PresenceWiring | undefined;
  private layout: LayoutWiring | undefined;
  private gestures: GestureWiring | undefined;

  constructor(
    tag: string,
    private readonly props: ContainerProps,
    private readonly id: string,
    private readonly publish: (element: HTMLElement | null, previous: HTMLElement | null) => void
  ) {
    const { key, inherit, initial } = props;
    this.isSVG = isSVGTag(tag);
    this.tagName = this.isSVG ? resolveSVGTagName(tag) : tag;

    const depth = getPresenceDepth();
    if (this.presenceContext && depth === 0 && (key === undefined || key === null)) {
      throw new Error(
        'motion elements that are direct children of AnimatePresence must have a `key` prop. Example: <motion.div key="unique-id" />'
      );
    }
    if (depth !== undefined) setPresenceDepth(depth + 1);
    const isPresenceRoot = this.presenceContext !== undefined && depth === 0 && !this.presenceChild;
    const presenceKey = key === undefined || key === null ? `motion-${++keyCounter}` : String(key);
    this.skipsEntrance = this.presenceContext?.shouldAnimateEnter(presenceKey) === false;

    if (inherit !== false) {
      this.ancestorVariants = getVariantContext();
      this.inheritedLabel = this.ancestorVariants?.current;
      this.inheritedInitial = getInitialVariantContext();
    }
    this.now = this.described;
    this.publishVariants(initial);

    const parentAdapter = IS_IN_WINDOW ? getMotionDomProjectionParent() : undefined;
    const { appearId, script } = this.describeAppearance();
    this.appearId = appearId;
    this.appearScript = script;
    if (IS_IN_WINDOW) {
      this.visualElement = createMotionVisualElement({
        props: this.nodeProps(),
        parent: getVisualElementParent(),
        presenceContext: this.presenceRecord(),
        // Followed here, also when the system's setting changes.
        reducedMotionConfig: 'never',
        skipAnimations: this.config?.skipAnimations,
        isSVG: this.isSVG,
        context: this.labels
      });
      this.visualElement.blockInitialAnimation = this.now.initial === false;
      setVisualElementParent(this.visualElement);
      this.adapter = new MotionDomProjectionAdapter({
        parent: parentAdapter,
        group: this.layoutGroup?.group,
        getBaseTransform: () => extractTransform(this.now.own.style),
        visualElement: this.visualElement
      });
      setMotionDomProjectionParent(this.adapter);
    }
    if (isPresenceRoot) {
      this.presence = new PresenceWiring(this, this.presenceContext!, presenceKey);
      if (IS_IN_WINDOW) this.presence.seed();
    }
    this.initialStyle = this.drawInitialStyle();
  }

  private get labels() {
    return { initial: this.inheritedInitial, animate: this.now.effectiveAnimate };
  }

  get scopedLayoutId(): string | undefined {
    const { layoutId } = this.now.own;
    return layoutId ? scopeLayoutId(this.layoutGroup?.id, layoutId) : undefined;
  }

  private describe(): Described {
    const { own, attributes: rest } = splitProps(this.props);
    const { motionValueAttrs: bound, staticAttrs: attributes } = this.isSVG
      ? extractSVGMotionValueAttributes(rest)
      : { motionValueAttrs: {}, staticAttrs: rest };
    const reduced = this.reducedMotion.current;
    const controls = isAnimationControls(own.animate) ? own.animate : undefined;
    const animate = controls ? undefined : (own.animate as Definition | undefined);
    const inheritedLabel = own.variants && (this.ancestorVariants?.current ?? this.inheritedLabel);
    const effectiveAnimate = animate ?? inheritedLabel;
    const inheritedInitial = this.inheritsInitialFalse && own.variants ? false : undefined;
    const initial = this.skipsEntrance ? false : (own.initial ?? inheritedInitial);
    const custom = own.custom ?? this.ancestorCustom?.current;
    const configTransition = this.config?.transition;
    const hold = (target: Target | undefined) => filterReducedMotionKeyframes(target, reduced);
    return {
      own,
      attributes,
      bound,
      features: this.lazyMotion?.getFeatures() ?? domMax,
      config: this.config,
      configTransition,
      transition: mergeTransitions(configTransition, own.transition),
      reduced,
      variants: own.variants,
      controls,
      animate,
      effectiveAnimate,
      initial,
      custom,
      presenceCustom: this.presenceContext?.custom ?? custom,
      isPresent: this.presenceChild?.isPresent ?? true,
      initialKeyframes: hold(getInitialKeyframes(resolveInitial(initial, own.variants, custom))),
      animateKeyframes: hold(resolveAnimate(effectiveAnimate, own.variants, custom))
    };
  }

  /** What the element would start at if it were to enter now, whatever it does at the moment. */
  get rawInitialKeyframes(): Target | undefined {
    const { own, custom, reduced } = this.now;
    const initial = resolveInitial(own.initial, own.variants, custom);
    return filterReducedMotionKeyframes(getInitialKeyframes(initial), reduced);
  }

  /** Hands on what the motion elements inside may follow; one that has nothing to say lets others speak. */
  private publishVariants(initial: ContainerProps['initial']) {
    const { own } = this.now;
    if (initial === false) setInitialFalseContext(true);
    if (own.variants || labelOf(own.animate) || this.ancestorVariants) {
      setVariantContext(followed(() => this.publishedLabel));
    }
    const { whileHover, whileTap, whileFocus, whileInView, whileDrag, animate } = own;
    const isControlling = isControllingVariants({
      ...{ animate, initial, whileHover, whileTap, whileFocus, whileInView, whileDrag }
    } as never);
    const label = typeof initial === 'string' || Array.isArray(initial) ? initial : undefined;
    const published = isControlling ? label : this.inheritedInitial;
    if (published !== getInitialVariantContext()) setInitialVariantContext(published);
    if ('custom' in this.props) setCustomContext(followed(() => this.described.custom));
  }

  private get publishedLabel(): string | undefined {
    const { variants, animate, effectiveAnimate } = this.described;
    if (this.element) return variants && (labelOf(animate) ?? labelOf(effectiveAnimate));
    return labelOf(animate) ?? (variants && this.inheritedLabel);
  }

  /** The beginning of the entrance that the page itself can play. Once the engine runs, nobody needs it. */
  private describeAppearance(): { appearId?: string; script: string } {
    const { initial, initialKeyframes, animateKeyframes, transition, own, config } = this.now;
    const isWanted =
      !(IS_IN_WINDOW && window.MotionIsMounted) &&
      initial !== false &&
      isNotEmpty(initialKeyframes) &&
      isNotEmpty(animateKeyframes) &&
      !config?.skipAnimations;
    if (!isWanted) return { script: '' };
    const entries = createOptimizedAppearData(initialKeyframes, animateKeyframes, transition);
    if (own.transformTemplate && entries.some(({ name }) => name === 'transform')) return { script: '' };
    const appearId = `kinetra-${this.id}`;
    const asksSystem = config?.reducedMotion === 'user';
    return { appearId, script: createOptimizedAppearScript(appearId, entries, asksSystem) };
  }

  /** The props of the engine's element. Its `style` comes only once it stands in the page. */
  private nodeProps({ withStyle = false } = {}): NodeProps {
    const { own, bound, initial, animate, variants, custom, transition, reduced, config } = this.now;
    const hold = <T>(definition: T) =>
      reduced && isMotionStyleObject(definition)
        ? filterReducedMotionKeyframes(definition as Target, true)
        : definition;
    return {
      // The engine looks for motion values, of which a text has none.
      ...(withStyle && isMotionStyleObject(own.style) && { style: own.style }),
      ...bound,
      initial: hold(initial),
      [optimizedAppearDataAttribute]: this.appearId,
      animate: hold(this.resolveRelativeAnimate(animate)),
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
      layoutId: this.scopedLayoutId
    };
  }

  /** Anew each time: the exit feature sees a change between two records. */
  private presenceRecord(): NodePresence | null {
    if (!this.presenceChild) return null;
    const { register, onExitComplete } = this.presenceChild;
    const { isPresent, presenceCustom: custom } = this.now;
    const initial = this.skipsEntrance ? false : undefined;
    return { id: this.id, isPresent, register, onExitComplete, initial, custom };
  }

  /** "+=20" counts from where the value is when the target is new, and only once. */
  private resolveRelativeAnimate(animate: Definition | undefined): Definition | undefined {
    if (!isMotionStyleObject(animate) || !Object.values(animate).flat().some(isRelativeKeyframe))
      return animate;
    const target = animate as Target;
    const raw = JSON.stringify(target);
    if (this.relativeMemo?.raw === raw) return this.relativeMemo.resolved;
    let isLive = false;
    const resolved = resolveWildcardKeyframes(target, (name) => {
      const live = this.readLive(name);
      isLive ||= live !== undefined;
      return live;
    });
    if (!isLive) return animate;
    this.relativeMemo = { raw, resolved };
    return resolved;
  }

  private readLive(name: string): number | undefined {
    const latest = parseFloat(String(this.visualElement?.latestValues[name]));
    if (Number.isFinite(latest)) return latest;
    if (!this.element) return undefined;
    if (name === 'x' || name === 'y' || name === 'scale' || name === 'rotate') {
      return readComputedTransform(this.element)?.[name];
    }
    const computed = parseFloat(getComputedStyle(this.element).getPropertyValue(toKebabCase(name)));
    return Number.isFinite(computed) ? computed : undefined;
  }

  private drawInitialStyle(): string {
    const { own, initialKeyframes, bound } = this.now;
    const { style, transformTemplate } = own;
    this.drawnStyle = style;
    let base = serializeMotionStyle(style, transformTemplate);
    if (initialKeyframes && 'pathLength' in initialKeyframes) base += ';visibility:hidden';
    if (this.presence?.isHidden) base += ';display:none';
    return mergeInlineStyles(
      base,
      this.visualElement ? this.readAnimationStateStyleSlot() : this.startingValues(),
      this.isSVG ? computeSSRSVGStyleValues(bound) : undefined,
      transformTemplate
    );
  }

  private startingValues() {
    const scrape = this.isSVG ? scrapeSVGMotionValuesFromProps : scrapeHTMLMotionValuesFromProps;
    return makeLatestValues(this.nodeProps(), this.labels, this.presenceRecord(), scrape);
  }

  private readAnimationStateStyleSlot() {
    const values = { ...this.visualElement!.latestValues };
    if (!this.isSVG || this.tagName === 'svg') return values;
    const isStyle = (name: string) =>
      transformProps.has(name) || SVG_CSS_STYLE_PROPERTIES.has(name) || name.startsWith('origin');
    return Object.fromEntries(Object.entries(values).filter(([name]) => isStyle(name)));
  }

  /** What the framework writes on the element. */
  attributes(): HTMLAttributes<HTMLElement> {
    const described = this.described;
    const isAnew = this.element !== null;
    this.now = described;
    if (isAnew) this.layout?.beforeUpdate();

    const { own, attributes, bound, features, initialKeyframes, custom, variants, isPresent } = described;
    const isFocusable =
      isNativelyFocusable(this.tagName, attributes) || 'tabindex' in attributes || 'tabIndex' in attributes;
    const isPressed =
      features.gestures && own.whileTap && isNotEmpty(resolveWhile(own.whileTap, variants, custom));
    return {
      ...attributes,
      ...(this.isSVG && computeSSRSVGAttrValues(bound)),
      ...(isPressed && !isFocusable && { tabindex: 0 }),
      ...(this.isDiagnostic && this.diagnostics()),
      ...(this.appearScript && { [optimizedAppearDataAttribute]: this.appearId }),
      ...(own.layout && { 'data-layout': String(own.layout), [LAYOUT_ATTRIBUTE]: '' }),
      ...(own.layoutId && { 'data-layout-id': this.scopedLayoutId }),
      ...(this.presence?.isHidden && { [WAIT_HIDDEN_ATTRIBUTE]: 'true' }),
      ...computeNormalizedSVGInitialAttrs(initialKeyframes),
      // What leaves is only a picture: a click goes to what stands below.
      ...(!isPresent && { inert: true }),
      // Later changes of the author's style go around what is animated.
      style: this.initialStyle || undefined,
      class: own.class
    } as HTMLAttributes<HTMLElement>;
  }

  private diagnostics() {
    const state = this.isReady ? 'ready' : this.mountPath === -1 ? 'mounting' : 'initial';
    return { 'data-playwright': 'true', 'data-is-loaded': state, 'data-path': String(this.mountPath) };
  }

  private showDiagnostics() {
    if (!this.isDiagnostic) return;
    for (const [name, value] of Object.entries(this.diagnostics())) this.element?.setAttribute(name, value);
  }

  /** Given to the element as an attachment. */
  readonly attach = (element: Element): (() => void) => {
    this.element = element as HTMLElement;
    untrack(() => this.publish(this.element, null));
    return () => this.unmount(element as HTMLElement);
  };

  /** Runs when the element has been drawn, and again whenever something has changed. */
  follow(): void {
    this.now = this.described;
    untrack(() => (this.visualElement!.current === this.element ? this.update() : this.mount()));
  }

  private mount() {
    const { visualElement, adapter, element, now } = this;
    if (!element || !visualElement || !adapter) return;
    const { layout, layoutId, onLayoutMeasure } = now.own;
    adapter.updateOptions(this.layoutOptions());
    adapter.mount(element);
    visualElement.shouldReduceMotion = now.reduced;
    if (isMotionStyleObject(now.own.style)) {
      visualElement.update(this.nodeProps({ withStyle: true }), this.presenceRecord() as never);
    }
    visualElement.updateFeatures();
    // The markup shows everything else already.
    if (this.isSVG || isMotionStyleObject(now.own.style)) visualElement.scheduleRenderMicrotask();
    this.presence?.mount();
    const { initialKeyframes, animateKeyframes } = now;
    const exit = resolveAnimate(now.own.exit, now.variants, now.custom);
    this.stopTracking = trackResizing(element, visualElement, [initialKeyframes, animateKeyframes, exit]);
    if (layout || layoutId || onLayoutMeasure) {
      this.layout = new LayoutWiring(this);
      this.layout.mount();
    }
    this.followControls();
    this.enter();
  }

  private layoutOptions() {
    const { layout, layoutScroll, style } = this.now.own;
    return { layout, layoutId: this.scopedLayoutId, layoutScroll, transition: this.now.transition, style };
  }

  private enter() {
    const { effectiveAnimate, initial, initialKeyframes, animateKeyframes } = this.now;
    const hasStart = isNotEmpty(initialKeyframes);
    markMotionMounted();
    if (initialKeyframes && 'pathLength' in initialKeyframes) this.element!.style.visibility = '';
    if (!effectiveAnimate) {
      this.mountPath = hasStart ? 3 : 4;
      this.requestEnter();
      if (hasStart) this.inNextFrame(() => this.ready());
      else this.ready();
    } else if (initial === false && animateKeyframes) {
      this.mountPath = 5;
      this.ready();
      this.requestEnter();
    } else if (hasStart && hasOptimizedAppearAnimation(this.appearId)) {
      this.mountPath = 6;
      installOptimizedAppearHandoff();
      this.requestEnter();
      queueMicrotask(() => markOptimizedAppearComplete(this.appearId));
      this.ready();
    } else if (hasStart) {
      this.mountPath = 1;
      this.inNextFrame(() => this.start());
    } else {
      this.mountPath = 2;
      this.ready();
      this.requestEnter();
    }
    this.showDiagnostics();
  }

  private start() {
    if (!this.now.isPresent) {
      this.enterRequested = true;
      this.ready();
    } else if (!this.requestEnter()) {
      this.cancelFrame = nextFrame(() => this.ready());
    }
  }

  /** Those who watch the element need a moment to see it. */
  private inNextFrame(run: () => void) {
    this.cancelFrame = nextFrame(() => {
      if (!this.isDiagnostic) return run();
      const timer = setTimeout(run, DIAGNOSTIC_DELAY_MS);
      this.cancelFrame = () => clearTimeout(timer);
    });
  }

  /** Lets the element animate to what its props ask for; answers whether it must wait for others to leave. */
  requestEnter(): boolean {
    this.enterRequested = true;
    const { animationState } = this.visualElement!;
    if (!this.element || !animationState) return false;
    if (this.presence?.holdsEnter()) return true;
    void animationState.animateChanges();
    return false;
  }

  /** Others have left. */
  enterInNextFrame(): void {
    this.cancelFrame = nextFrame(() => {
      void this.visualElement!.animationState?.animateChanges();
      this.cancelFrame = nextFrame(() => this.ready());
    });
  }

  private ready() {
    this.isReady = true;
    this.showDiagnostics();
    this.presence?.ready();
    this.layout?.ready();
    this.syncGestures();
  }

  private syncGestures() {
    const { own } = this.now;
    const isWanted =
      own.drag || Object.keys(own).some((name) => /^(while|on(Hover|Tap|Focus|InView|Pan))/.test(name));
    if (isWanted) this.gestures ??= new GestureWiring(this);
    this.gestures?.sync();
  }

  get drag() {
    return this.gestures?.drag;
  }

  private update() {
    const visualElement = this.visualElement!;
    const adapter = this.adapter!;
    const { config, reduced, controls, own } = this.now;
    this.drawStyle();
    visualElement.shouldSkipAnimations = config?.skipAnimations ?? false;
    visualElement.shouldReduceMotion = reduced;
    adapter.updateOptions(this.layoutOptions());
    visualElement.update(this.nodeProps({ withStyle: true }), this.presenceRecord() as never);
    visualElement.updateFeatures();
    visualElement.scheduleRenderMicrotask();
    this.presence?.update();
    if (!this.layout && (own.layout || own.layoutId || own.onLayoutMeasure)) {
      this.layout = new LayoutWiring(this);
      this.layout.mount();
      if (this.isReady) this.layout.ready();
    }
    this.layout?.sync();
    if (this.isReady) this.syncGestures();
    this.followControls();
    if (this.enterRequested && !controls) this.requestEnter();
    this.layout?.afterUpdate();
  }

  /** Draws a new style of the author around what is animated, which would else jump back. */
  private drawStyle() {
    const { style, transformTemplate } = this.now.own;
    if (style === this.drawnStyle) return;
    const before = parseStyleString(serializeMotionStyle(this.drawnStyle, transformTemplate));
    const next = parseStyleString(serializeMotionStyle(style, transformTemplate));
    this.drawnStyle = style;
    const animated = Object.keys(this.visualElement!.latestValues).map((name) =>
      transformProps.has(name) ? 'transform' : toKebabCase(name)
    );
    const drawn = this.element!.style;
    for (const name of before.keys()) {
      if (!next.has(name) && !animated.includes(name)) drawn.removeProperty(name);
    }
    for (const [name, declared] of next) {
      if (animated.includes(name) || before.get(name) === declared) continue;
      const [value, important] = declared.split(/\s*!/);
      drawn.setProperty(name, value, important);
    }
  }

  get isAnimating(): boolean {
    return [...this.visualElement!['values'].values()].some((value) => value.isAnimating());
  }

  jumpTo(name: string, value: TargetValue): void {
    this.visualElement!.getValue(name)?.jump(value);
    this.visualElement!.setStaticValue(name, value);
  }

  animateTo(definition: Definition, transitionOverride?: AnimationOptions): Promise<unknown> {
    const { custom } = this.now;
    return animateVisualElement(
      this.visualElement!,
      definition as never,
      { transitionOverride, custom } as never
    );
  }

  private followControls() {
    const { controls } = this.now;
    if (controls === this.followedControls) return;
    this.stopControls?.();
    this.stopTracking?.();
    this.followedControls = controls;
    this.stopControls = controls?.subscribe?.({
      start: (definition, transitionOverride) =>
        this.animateTo(
          isMotionStyleObject(definition)
            ? resolveWildcardKeyframes(definition as Target, (name) => this.readLive(name))
            : definition,
          transitionOverride
        ),
      set: (definition) => {
        const { variants, custom } = this.now;
        const chosen = typeof definition === 'function' ? definition(custom) : definition;
        const target = resolveAnimate(chosen, variants, custom);
        if (!target) return;
        const { transition: _, transitionEnd, ...values } = target;
        const resting = { ...resolveRestingValues(values as Target), ...transitionEnd };
        for (const [name, value] of Object.entries(resting)) {
          if (value !== undefined && value !== null) this.jumpTo(name, value as TargetValue);
        }
        this.visualElement!.scheduleRenderMicrotask();
      },
      stop: () => this.visualElement!['values'].forEach((value) => value.stop())
    });
  }

  private unmount(element: HTMLElement) {
    this.cancelFrame?.();
    this.presence?.unmount();
    this.gestures?.unmount();
    this.layout?.unmount();
    this.stopControls?.();
    this.stopTracking?.();
    this.followedControls = this.gestures = this.layout = undefined;
    this.adapter?.unmount();
    this.element = null;
    this.isReady = false;
    this.publish(null, element);
  }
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
