import { untrack } from 'svelte';
import type { HTMLAttributes } from 'svelte/elements';
import { setMotionDomProjectionParent, setVisualElementParent } from '../components/contexts';
import {
  animateVisualElement,
  optimizedAppearDataAttribute,
  scrapeHTMLMotionValuesFromProps,
  scrapeSVGMotionValuesFromProps,
  transformProps,
  type VisualElement
} from '../engine';
import { MotionDomProjectionAdapter } from '../layout/projectionAdapter';
import { trackResizing } from '../layout/resizing';
import { finishSizeCorrections, LAYOUT_ATTRIBUTE } from '../layout/sizeCorrection';
import type { AnimationControls, AnimationOptions, Definition, Rect, Target, TargetValue } from '../types';
import {
  hasOptimizedAppearAnimation,
  installOptimizedAppearHandoff,
  markMotionMounted,
  markOptimizedAppearComplete
} from '../utils/appear';
import { isPlaywrightEnv } from '../utils/diagnostics';
import { nextFrame } from '../utils/frames';
import { isNativelyFocusable, isNotEmpty, TRANSFORM_KEYS } from '../utils/guards';
import { resolveRestingValues } from '../utils/keyframes';
import { filterReducedMotionKeyframes } from '../utils/reducedMotion.svelte';
import {
  extractTransform,
  isMotionStyleObject,
  mergeInlineStyles,
  serializeMotionStyle
} from '../utils/style';
import {
  computeNormalizedSVGInitialAttrs,
  computeSSRSVGAttrValues,
  computeSSRSVGStyleValues,
  isSVGTag,
  resolveSVGTagName,
  SVG_CSS_STYLE_PROPERTIES
} from '../utils/svg';
import { getInitialKeyframes, resolveAnimate, resolveInitial, resolveWhile } from '../utils/variants';
import { createMotionVisualElement, makeLatestValues } from '../utils/visualElement';
import { followControls } from './controls';
import {
  buildMotionNodeProps,
  buildPresenceContext,
  describe,
  describeAppearance,
  type Description
} from './description';
import { GestureWiring } from './gestureWiring';
import { drawStyle } from './inlineStyle';
import { LayoutWiring, WAIT_HIDDEN_ATTRIBUTE } from './layoutWiring';
import { createRelativeResolver, readLiveValue } from './liveValues';
import type { ContainerProps } from './motionProps';
import { PresenceWiring } from './presenceWiring';
import { Surroundings } from './surroundings.svelte';

const DIAGNOSTIC_DELAY_MS = 10;

/** One motion element. The app server only describes it; in the window it also lives here. */
export class MotionElement {
  readonly tagName: string;
  readonly isSVG: boolean;
  /** Starts the entrance while the page is read; empty where there is nothing to start. */
  readonly appearScript: string;
  readonly visualElement: VisualElement | undefined;
  readonly adapter: MotionDomProjectionAdapter | undefined;
  element: HTMLElement | null = null;
  /** It stands: from now on it may glide and answer the pointer. */
  isReady = false;
  /** Where it lay when its layout was last watched. */
  rememberedRect: Rect | null = null;
  /** As of the last update. */
  now: Description;

  private readonly around: Surroundings;
  private readonly described: Description = $derived.by(() => describe(this.props, this.isSVG, this.around));
  private readonly appearId: string | undefined;
  private readonly initialStyle: string;
  private readonly isDiagnostic = isPlaywrightEnv();
  private readonly resolveRelativeAnimate = createRelativeResolver(
    (name) => this.visualElement && readLiveValue(this.visualElement, name)
  );

  /** What the engine knows of it until it is mounted. */
  private created: Description | undefined;
  private mountPath = -1;
  private enterRequested = false;
  private drawnStyle: ContainerProps['style'];
  private presence: PresenceWiring | undefined;
  private layout: LayoutWiring | undefined;
  private gestures: GestureWiring | undefined;
  private cancelFrame: (() => void) | undefined;
  private stopTracking: (() => void) | undefined;
  private controls: AnimationControls | undefined;
  private stopControls: (() => void) | undefined;

  constructor(
    tag: string,
    private readonly props: ContainerProps,
    private readonly id: string,
    private readonly publish: (element: HTMLElement | null, previous: HTMLElement | null) => void
  ) {
    this.isSVG = isSVGTag(tag);
    this.tagName = this.isSVG ? resolveSVGTagName(tag) : tag;
    const around = new Surroundings(props);
    this.around = around;
    this.created = this.now = this.described;
    around.publish(
      props,
      () => this.described,
      () => this.element !== null
    );
    const { appearId, appearScript } = describeAppearance(this.now, id);
    this.appearId = appearId;
    this.appearScript = appearScript;

    if (typeof window !== 'undefined') {
      const { config, layoutGroup } = around;
      this.visualElement = createMotionVisualElement({
        props: this.nodeProps(),
        parent: around.visualElement,
        presenceContext: this.presenceContext(),
        // Followed here, also when the system's setting changes.
        reducedMotionConfig: 'never',
        skipAnimations: config?.skipAnimations,
        isSVG: this.isSVG,
        blockInitialAnimation: this.now.initial === false,
        context: this.labels
      });
      this.adapter = new MotionDomProjectionAdapter({
        parent: around.adapter,
        group: layoutGroup?.group,
        getBaseTransform: () => extractTransform(this.now.own.style),
        visualElement: this.visualElement
      });
      setVisualElementParent(this.visualElement);
      setMotionDomProjectionParent(this.adapter);
    }
    if (around.isPresenceRoot) {
      this.presence = new PresenceWiring(this, around.presence!, around.presenceKey);
      if (this.visualElement) this.presence.seed();
    }
    this.initialStyle = this.drawInitialStyle();
  }

  private get labels() {
    return { initial: this.around.initialLabel, animate: this.now.effectiveAnimate };
  }

  /** The engine looks in a `style` for motion values, of which a text has none, once the element is in the page. */
  private nodeProps({ withStyle = false } = {}) {
    const { animate, own } = this.now;
    const props = buildMotionNodeProps(this.now, this.resolveRelativeAnimate(animate), this.appearId);
    return withStyle && isMotionStyleObject(own.style) ? { style: own.style, ...props } : props;
  }

  private presenceContext() {
    return buildPresenceContext(this.now, this.around, this.id);
  }

  /** Where the element would start if it were to enter now, whatever it does at the moment. */
  get rawInitialKeyframes(): Target | undefined {
    const { own, variants, custom, reduced } = this.now;
    const initial = getInitialKeyframes(resolveInitial(own.initial, variants, custom));
    return filterReducedMotionKeyframes(initial, reduced);
  }

  private get drawsPath() {
    return this.now.initialKeyframes !== undefined && 'pathLength' in this.now.initialKeyframes;
  }

  private drawInitialStyle(): string {
    const { own, bound } = this.now;
    const { style, transformTemplate } = own;
    this.drawnStyle = style;
    const base = [
      serializeMotionStyle(style, transformTemplate),
      this.drawsPath && 'visibility:hidden',
      this.presence?.isHidden && 'display:none'
    ];
    return mergeInlineStyles(
      base.filter(Boolean).join(';'),
      this.visualElement ? this.readAnimationStateStyleSlot(this.visualElement) : this.startingValues(),
      this.isSVG ? computeSSRSVGStyleValues(bound) : undefined,
      transformTemplate
    );
  }

  private startingValues() {
    const scrape = this.isSVG ? scrapeSVGMotionValuesFromProps : scrapeHTMLMotionValuesFromProps;
    return makeLatestValues(this.nodeProps(), this.labels, this.presenceContext(), scrape);
  }

  private readAnimationStateStyleSlot({ latestValues }: VisualElement) {
    if (!this.isSVG || this.tagName === 'svg') return latestValues;
    const isStyle = (name: string) =>
      transformProps.has(name) || SVG_CSS_STYLE_PROPERTIES.has(name) || name.startsWith('origin');
    return Object.fromEntries(Object.entries(latestValues).filter(([name]) => isStyle(name)));
  }

  /** What the framework writes on the element. */
  attributes(): HTMLAttributes<HTMLElement> {
    this.now = this.described;
    if (this.element) this.layout?.beforeUpdate();

    const { own, attributes, bound, initialKeyframes, isPresent, layoutId } = this.now;
    return {
      ...attributes,
      ...(this.isSVG && computeSSRSVGAttrValues(bound)),
      ...(this.needsTabStop && { tabindex: 0 }),
      ...(this.isDiagnostic && this.diagnostics()),
      ...(this.appearScript && { [optimizedAppearDataAttribute]: this.appearId }),
      ...(own.layout && { 'data-layout': String(own.layout), [LAYOUT_ATTRIBUTE]: '' }),
      ...(layoutId && { 'data-layout-id': layoutId }),
      ...(this.presence?.isHidden && { [WAIT_HIDDEN_ATTRIBUTE]: 'true' }),
      ...computeNormalizedSVGInitialAttrs(initialKeyframes),
      // What leaves is only a picture: a click goes to what stands below.
      ...(!isPresent && { inert: true }),
      // Later changes of the author's style are drawn around what is animated.
      style: this.initialStyle || undefined,
      class: own.class
    } as HTMLAttributes<HTMLElement>;
  }

  /** What answers a press must be within reach of the keyboard. */
  private get needsTabStop(): boolean {
    const { own, attributes, features, variants, custom } = this.now;
    return (
      features.gestures &&
      isNotEmpty(resolveWhile(own.whileTap, variants, custom)) &&
      !isNativelyFocusable(this.tagName, attributes) &&
      !('tabindex' in attributes || 'tabIndex' in attributes)
    );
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
    const { adapter, element, now } = this;
    const visualElement = this.visualElement!;
    if (!element || !adapter) return;
    const { own, initialKeyframes, animateKeyframes } = now;
    adapter.updateOptions(this.layoutOptions());
    adapter.mount(element);
    visualElement.shouldReduceMotion = now.reduced;
    const hasStyleValues = isMotionStyleObject(own.style);
    if (hasStyleValues) {
      visualElement.update(this.nodeProps({ withStyle: true }), this.presenceContext());
    }
    visualElement.updateFeatures();
    // The markup shows everything else already, and thousands of letters needn't be drawn twice.
    if (this.isSVG || hasStyleValues) visualElement.scheduleRenderMicrotask();
    this.presence?.mount();
    const exit = resolveAnimate(own.exit, now.variants, now.custom);
    this.stopTracking = trackResizing(element, visualElement, [initialKeyframes, animateKeyframes, exit]);
    this.syncLayout();
    this.syncControls();
    this.enter();
    // Something in it may have been measured meanwhile, and have changed its target.
    // And what comes while everything around it leaves has to leave, too.
    if (now !== this.created || !now.isPresent) this.update();
    this.created = undefined;
  }

  private update() {
    const visualElement = this.visualElement!;
    const { config, reduced, controls, own } = this.now;
    if (own.style !== this.drawnStyle) {
      // It would give the element back the size that it had before.
      finishSizeCorrections(this.element!);
      drawStyle(this.element!, this.drawnStyle, own, visualElement.latestValues);
      this.drawnStyle = own.style;
    }
    if (reduced && !visualElement.shouldReduceMotion) this.arrive();
    visualElement.shouldSkipAnimations = config?.skipAnimations ?? false;
    visualElement.shouldReduceMotion = reduced;
    this.adapter!.updateOptions(this.layoutOptions());
    visualElement.update(this.nodeProps({ withStyle: true }), this.presenceContext());
    visualElement.updateFeatures();
    visualElement.scheduleRenderMicrotask();
    this.presence?.update();
    this.syncLayout();
    if (this.isReady) this.syncGestures();
    this.syncControls();
    if (this.enterRequested && !controls) this.requestEnter();
    this.layout?.afterUpdate();
  }

  /** Less motion is wanted in the middle of one. Only stopped, the element would stay off its place. */
  private arrive() {
    const visualElement = this.visualElement!;
    const { animate = this.now.effectiveAnimate, variants, custom } = visualElement.getProps();
    const target = resolveRestingValues(resolveAnimate(animate, variants, custom));
    for (const [name, value] of Object.entries(target ?? {})) {
      if (!TRANSFORM_KEYS.has(name)) continue;
      this.jumpTo(name, value as TargetValue);
      // The engine brings a value that is no longer animated back to where it began.
      visualElement.setBaseTarget(name, value as TargetValue);
    }
  }

  private unmount(element: HTMLElement) {
    this.cancelFrame?.();
    this.presence?.unmount();
    this.gestures?.unmount();
    this.layout?.unmount();
    this.stopControls?.();
    this.stopTracking?.();
    this.adapter?.unmount();
    this.gestures = this.layout = this.controls = undefined;
    this.element = null;
    this.isReady = false;
    this.publish(null, element);
  }

  private layoutOptions() {
    const { own, layoutId, transition } = this.now;
    const { layout, layoutScroll, style } = own;
    return { layout, layoutId, layoutScroll, transition, style };
  }

  /** Most elements never need to be measured. */
  private syncLayout() {
    const { layout, layoutId, onLayoutMeasure } = this.now.own;
    if (this.layout) return this.layout.sync();
    if (!layout && !layoutId && !onLayoutMeasure) return;
    this.layout = new LayoutWiring(this);
    this.layout.mount();
    if (this.isReady) this.layout.ready();
  }

  private syncGestures() {
    const isGesture = (name: string) => /^(drag$|while|on(Hover|Tap|Focus|InView|Pan))/.test(name);
    if (Object.keys(this.now.own).some(isGesture)) this.gestures ??= new GestureWiring(this);
    this.gestures?.sync();
  }

  private syncControls() {
    const { controls } = this.now;
    if (controls === this.controls) return;
    this.stopControls?.();
    this.controls = controls;
    this.stopControls = controls && followControls(this, controls);
  }

  get drag() {
    return this.gestures?.drag;
  }

  private enter() {
    const { effectiveAnimate, initial, initialKeyframes, animateKeyframes } = this.now;
    const hasStart = isNotEmpty(initialKeyframes);
    markMotionMounted();
    if (this.drawsPath) this.element!.style.visibility = '';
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
    if (!this.element) return;
    if (!this.now.isPresent) {
      this.enterRequested = true;
      this.ready();
    } else if (!this.requestEnter()) {
      this.cancelFrame = nextFrame(() => this.ready());
    }
  }

  /** A test that asks to see the states gets a moment to do so. */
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
    // It may have gone since it asked to be called.
    if (!this.element) return;
    this.isReady = true;
    this.showDiagnostics();
    this.presence?.ready();
    this.layout?.ready();
    this.syncGestures();
  }

  get isAnimating(): boolean {
    return [...this.visualElement!.values.values()].some((value) => value.isAnimating());
  }

  jumpTo(name: string, value: TargetValue): void {
    this.visualElement!.getValue(name)?.jump(value);
    this.visualElement!.setStaticValue(name, value);
  }

  animateTo(definition: Definition, transitionOverride?: AnimationOptions): Promise<unknown> {
    const options = { transitionOverride, custom: this.now.custom };
    return animateVisualElement(this.visualElement!, definition, options);
  }
}
