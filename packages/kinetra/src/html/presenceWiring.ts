import type { PresenceLayoutRelease } from './layoutWiring';
import { LAYOUT_ATTRIBUTE } from '../layout/sizeCorrection';
import { observeResize } from '../layout/observers';
import { near, toRect } from '../layout/rects';
import type { AnimationOptions, Target, TargetValue } from '../types';
import type { AnimatePresenceContext } from '../utils/presence';
import { filterReducedMotionKeyframes } from '../utils/reducedMotion.svelte';
import { resolveExitDefinition } from '../utils/variants';
import { PRESENCE_HOLD_ATTRIBUTE, PRESENCE_LAYOUT_RELEASE, WAIT_HIDDEN_ATTRIBUTE } from './layoutWiring';
import type { MotionElement } from './motionElement.svelte';

interface ParentHold {
  target: HTMLElement;
  scrollX: number;
  scrollY: number;
}

/** The sizes that held elements had of their own; several may wait in one. */
const heldSizes = new WeakMap<HTMLElement, { width: string; height: string; holders: number }>();

const firstOf = (value: unknown) =>
  (Array.isArray(value) ? value[0] : value) as TargetValue | null | undefined;

/** Lets a motion element directly inside an `AnimatePresence` leave and enter as its controller says. */
export class PresenceWiring {
  /** Whether it waits, unseen, until others have left. */
  isHidden: boolean;
  /** Values to which an interrupted exit must bring the element back, as nothing else animates them. */
  private restore: Target | undefined;
  private hasEntered = false;
  private savedDisplay = '';
  private stopWaiting: (() => void) | undefined;
  private hold: ParentHold | undefined;
  private registered: unknown[] | undefined;
  private stopReporting: (() => void) | undefined;
  private stopWatchingSize: (() => void) | undefined;
  private lastKey: unknown;
  private replay: { cancelled: boolean } | undefined;

  constructor(
    private readonly host: MotionElement,
    private readonly presence: AnimatePresenceContext,
    readonly presenceKey: string
  ) {
    this.isHidden = presence.isEnterBlocked(presenceKey);
  }

  /** Lets the element go on from where the exit of its predecessor stands. */
  seed(): void {
    this.lastKey = this.host.now.own.key;
    const handoff = this.presence.takeExitHandoff(this.presenceKey);
    if (!handoff) return;
    const { initialKeyframes = {}, animateKeyframes = {} } = this.host.now;
    const values: Record<string, unknown> = {};
    for (const name of Object.keys(initialKeyframes)) {
      const target = animateKeyframes[name];
      values[name] = Array.isArray(target) ? target.at(-1) : target;
    }
    Object.assign(values, handoff.from);
    for (const [name, value] of Object.entries(values)) {
      if (value !== undefined && value !== null) this.host.jumpTo(name, value as TargetValue);
    }
    const lost = Object.keys(handoff.from).filter(
      (name) => !(name in animateKeyframes) && handoff.base[name] !== undefined
    );
    if (lost.length > 0) this.restore = Object.fromEntries(lost.map((name) => [name, handoff.base[name]]));
  }

  mount(): void {
    this.register();
    if (this.restore) void this.host.animateTo(this.restore, this.host.now.transition);
    this.restore = undefined;
  }

  private readonly resolveExit = (custom?: unknown): Target | undefined => {
    const { own, variants, custom: ownCustom, reduced } = this.host.now;
    const exit = resolveExitDefinition(own.exit, variants, custom ?? ownCustom);
    return filterReducedMotionKeyframes(exit, reduced);
  };

  /** Anew whenever something changes that its exit depends on. */
  private register() {
    const { own, variants, custom, reduced, transition, presenceCustom, config, configTransition } =
      this.host.now;
    if (!own.exit) return;
    const wish = [
      own.exit,
      variants,
      custom,
      reduced,
      config?.skipAnimations,
      configTransition,
      own.transition
    ];
    if (this.registered && wish.every((one, at) => one === this.registered?.[at])) return;
    this.registered = wish;
    const settings: AnimationOptions = config?.skipAnimations
      ? { ...transition, skipAnimations: true }
      : transition;
    const { presence, presenceKey, resolveExit } = this;
    const element = this.host.element!;
    presence.registerChild(presenceKey, element, resolveExit(presenceCustom), settings, resolveExit);
    this.stopReporting ??= this.reportAnimations(element);
  }

  /** Keeps the controller informed while the element moves: it can't look any more once the element has left. */
  private reportAnimations(element: HTMLElement): () => void {
    let frame: number | undefined;
    const isAnimating = () => element.getAnimations().length > 0 || this.host.isAnimating;
    const report = () => {
      frame = undefined;
      if (!element.isConnected) return;
      const settled = !isAnimating();
      const style = getComputedStyle(element);
      this.presence.updateChildState(this.presenceKey, element.getBoundingClientRect(), style, settled);
      this.presence.updateChildAnimatedStyle(this.presenceKey, style.opacity, style.transform);
      if (!settled) frame = requestAnimationFrame(report);
    };
    const start = () => {
      frame ??= requestAnimationFrame(report);
    };
    const listening = new AbortController();
    for (const name of ['transitionrun', 'animationstart']) {
      element.addEventListener(name, ({ target }) => target === element && start(), {
        signal: listening.signal
      });
    }
    const stopListening = this.host.visualElement!.on('AnimationStart', start);
    start();
    return () => {
      listening.abort();
      stopListening();
      if (frame !== undefined) cancelAnimationFrame(frame);
    };
  }

  ready(): void {
    const element = this.host.element!;
    let last = { width: 0, height: 0 };
    const report = () => {
      const rect = element.getBoundingClientRect();
      if (near(rect.width, last.width) && near(rect.height, last.height)) return;
      last = rect;
      this.presence.updateChildState(this.presenceKey, rect, getComputedStyle(element));
    };
    if (this.registered) this.stopWatchingSize = observeResize(element, report);
  }

  update(): void {
    this.register();
    const { key } = this.host.now.own;
    if (key === this.lastKey) return;
    const before = this.lastKey;
    this.lastKey = key;
    if (this.replay) this.replay.cancelled = true;
    if (before !== undefined && before !== null && this.host.isReady) void this.replayKey();
  }

  /** Another key on the same element: it leaves and enters in place. */
  private async replayKey() {
    const replay = { cancelled: false };
    this.replay = replay;
    const { host } = this;
    const { animationState } = host.visualElement!;
    if (host.now.own.exit) await animationState?.setActive('exit', true);
    if (replay.cancelled || !host.element) return;
    for (const [name, value] of Object.entries(host.rawInitialKeyframes ?? {})) {
      const first = firstOf(value);
      if (name !== 'transition' && name !== 'transitionEnd' && first !== null && first !== undefined) {
        host.jumpTo(name, first);
      }
    }
    host.visualElement!.scheduleRenderMicrotask();
    host.visualElement!.blockInitialAnimation = false;
    await animationState?.setActive('exit', false);
    if (replay.cancelled || !host.element) return;
    animationState?.reset();
    host.requestEnter();
    this.replay = undefined;
  }

  /** Whether the element must wait; it then enters, and is ready, as soon as the controller lets it. */
  holdsEnter(): boolean {
    if (this.stopWaiting) return true;
    // Who is there already doesn't wait for those who come.
    if (this.hasEntered || !this.presence.isEnterBlocked(this.presenceKey)) {
      if (this.isHidden) this.show();
      this.hasEntered = true;
      return false;
    }
    this.hide();
    this.stopWaiting = this.presence.onEnterUnblocked(() => {
      this.stopWaiting = undefined;
      this.hasEntered = true;
      this.show();
      this.host.enterInNextFrame();
    });
    return true;
  }

  private hide() {
    const element = this.host.element!;
    const { display } = element.style;
    this.savedDisplay = display === 'none' ? '' : display;
    this.isHidden = true;
    element.style.display = 'none';
    element.setAttribute(WAIT_HIDDEN_ATTRIBUTE, 'true');
    this.holdParent(element);
  }

  private show() {
    this.isHidden = false;
    const element = this.host.element!;
    element.style.display = this.savedDisplay;
    element.removeAttribute(WAIT_HIDDEN_ATTRIBUTE);
    this.releaseParent();
  }

  /** What stands around a hidden element keeps its size. */
  private holdParent(element: HTMLElement) {
    if (this.hold) return;
    let target =
      element.parentElement?.closest<HTMLElement>(`[${LAYOUT_ATTRIBUTE}]`) ?? element.parentElement;
    while (target && getComputedStyle(target).display === 'contents') target = target.parentElement;
    if (!target) return;
    this.hold = { target, scrollX: window.scrollX, scrollY: window.scrollY };
    const held = heldSizes.get(target);
    if (held) {
      held.holders++;
      return;
    }
    const { width, height } = target.style;
    const rect = target.getBoundingClientRect();
    heldSizes.set(target, { width, height, holders: 1 });
    target.setAttribute(PRESENCE_HOLD_ATTRIBUTE, 'true');
    target.style.width = `${rect.width}px`;
    target.style.height = `${rect.height}px`;
  }

  private releaseParent() {
    if (!this.hold) return;
    const { target, scrollX, scrollY } = this.hold;
    this.hold = undefined;
    const held = heldSizes.get(target);
    if (!held || --held.holders > 0) return;
    heldSizes.delete(target);
    const detail: PresenceLayoutRelease = {
      previousRect: this.host.adapter?.pageRectOf(target) ?? toRect(target.getBoundingClientRect()),
      viewportScrolledDuringHold: window.scrollX !== scrollX || window.scrollY !== scrollY
    };
    target.removeAttribute(PRESENCE_HOLD_ATTRIBUTE);
    Object.assign(target.style, { width: held.width, height: held.height });
    target.dispatchEvent(new CustomEvent(PRESENCE_LAYOUT_RELEASE, { detail }));
  }

  unmount(): void {
    if (this.isHidden) this.show();
    this.stopWaiting?.();
    this.stopReporting?.();
    this.stopWatchingSize?.();
    if (this.replay) this.replay.cancelled = true;
    this.presence.unregisterChild(this.presenceKey);
  }
}
