import { cancelFrame, frame } from '../engine';
import { trackLayoutId, getLayoutIdRegistry } from '../layout/handover';
import { observeLayoutChanges, observeMutations } from '../layout/observers';
import {
  boxFromRect,
  isOffScreen,
  layoutChangeBetween,
  layoutDeltaBetween,
  rectsMatch
} from '../layout/rects';
import { resizesInside } from '../layout/resizing';
import {
  finishSizeCorrections,
  LAYOUT_ATTRIBUTE,
  SIZE_ANIMATION_ATTRIBUTE,
  SIZE_CORRECTION_END,
  SIZE_CORRECTION_SEED,
  startSizeCorrection
} from '../layout/sizeCorrection';
import type { Rect } from '../types';
import { PLACEHOLDER_ATTRIBUTE } from '../utils/exitClone';
import { nextFrame } from '../utils/frames';
import type { MotionElement } from './motionElement.svelte';

export const PRESENCE_HOLD_ATTRIBUTE = 'data-presence-layout-hold';
export const WAIT_HIDDEN_ATTRIBUTE = 'data-presence-wait-hidden';
export const PRESENCE_LAYOUT_RELEASE = 'kinetra:presence-layout-release';

/** Tells an element that held its size while another one waited to enter. */
export interface PresenceLayoutRelease {
  previousRect: Rect;
  viewportScrolledDuringHold: boolean;
}

const containsLayout = (element: Element) => element.querySelector(`[${LAYOUT_ATTRIBUTE}]`) !== null;

/** Lets one motion element glide when its layout changes: by its own doing, or by anything around it. */
export class LayoutWiring {
  private committed: { rect: Rect | null; surroundings: Rect | null } = { rect: null, surroundings: null };
  /** Of the commits that the observation made: what it has animated must not be animated again. */
  private layoutCommitCount = 0;
  private snapshot: Rect | null = null;
  private isCommitPending = false;
  private pending: { snapshot: Rect; commitCount: number } | undefined;
  private ownSubtreeChanged = false;
  private triggers: unknown[] | undefined;
  private stopObserving: (() => void) | undefined;
  private stopMeasuring: (() => void) | undefined;
  private stopTracking: (() => void) | undefined;
  private layoutId: string | undefined;
  private throttle: number | undefined;

  constructor(private readonly host: MotionElement) {}

  private get adapter() {
    return this.host.adapter!;
  }

  private get element() {
    return this.host.element!;
  }

  private get options() {
    return this.host.now.own;
  }

  /** Where the element was committed last. */
  private get lastLayoutRect(): Rect | null {
    return this.committed.rect;
  }

  private set lastLayoutRect(rect: Rect | null) {
    this.committed = { rect, surroundings: this.adapter.surroundings };
  }

  /** Less motion is wanted: the element is simply where it belongs. */
  private get isStill() {
    return this.host.now.reduced;
  }

  private get isDragging() {
    return this.element.dataset.kinetraDragActive === 'true' && this.host.drag !== undefined;
  }

  mount(): void {
    const { onLayoutMeasure } = this.options;
    this.follow();
    if (!onLayoutMeasure) return;
    const rect = this.adapter.lastMeasuredRect ?? this.adapter.measurePageRect();
    const tell = (rect: Rect) => this.options.onLayoutMeasure?.(boxFromRect(rect));
    if (rect) tell(rect);
    this.stopMeasuring = this.adapter.onMeasure(tell);
  }

  /** The element is where it belongs: from now on it may glide. */
  ready(): void {
    this.triggers = this.readTriggers();
    this.sync();
    this.arrive();
  }

  /** Starts and ends what the present props ask for. */
  sync(): void {
    if (this.host.now.layoutId !== this.layoutId) {
      this.follow();
      if (this.host.isReady) this.arrive();
    }
    const isObserved = Boolean(this.options.layout && this.host.isReady && this.host.now.features.layout);
    if (isObserved && !this.stopObserving) this.observe();
    else if (!isObserved) this.endObservation();
  }

  private endObservation() {
    this.stopObserving?.();
    this.stopObserving = undefined;
  }

  private follow() {
    this.stopTracking?.();
    this.layoutId = this.host.now.layoutId;
    this.stopTracking = this.layoutId
      ? trackLayoutId(this.element, this.adapter, () => this.host.now.layoutId)
      : undefined;
  }

  private arrive() {
    if (!this.layoutId || !this.host.now.features.layout) return;
    const entry = getLayoutIdRegistry().consume(this.layoutId);
    if (entry && !this.options.layout && !this.isStill) this.adapter.commitObservedLayoutChange(entry.rect);
  }

  unmount(): void {
    this.endObservation();
    this.stopMeasuring?.();
    this.stopTracking?.();
    cancelFrame(this.commitRender);
  }

  /** What of the element's own props may change its layout. */
  private readTriggers(): unknown[] {
    const { own, isPresent, configTransition } = this.host.now;
    const { layoutDependency, drag } = own;
    return layoutDependency !== undefined && !drag
      ? [isPresent, layoutDependency]
      : [isPresent, own.class, own.style, this.host.now.layoutId, configTransition, own.transition];
  }

  /** Before the framework draws the element anew. */
  beforeUpdate(): void {
    const triggers = this.readTriggers();
    const before = this.triggers;
    this.triggers = triggers;
    const hasChanged = before?.length !== triggers.length || triggers.some((one, at) => one !== before[at]);
    if (!hasChanged || !this.host.isReady || !this.host.now.features.layout || this.isCommitPending) return;
    if (this.isStill && !this.isDragging) return;
    const isGroupMember = this.host.now.layoutId && this.adapter.group;
    if (!this.options.layout && !isGroupMember) return;
    this.snapshot = this.options.layout ? this.adapter.measurePageRect('snapshot') : null;
    this.adapter.willUpdate();
    this.isCommitPending = true;
  }

  afterUpdate(): void {
    if (!this.isCommitPending) return;
    this.isCommitPending = false;
    if (!this.snapshot) return this.adapter.didUpdate();
    this.pending ??= { snapshot: this.snapshot, commitCount: this.layoutCommitCount };
    frame.postRender(this.commitRender);
  }

  private readonly commitRender = (): void => {
    const { pending } = this;
    this.pending = undefined;
    if (!pending || !this.host.element) return;
    if (this.element.parentElement?.closest(`[${SIZE_ANIMATION_ATTRIBUTE}]`)) return;
    const { snapshot, commitCount } = pending;
    const next = this.adapter.measurePageRect();
    if (!next) return;
    const isCommitted =
      commitCount !== this.layoutCommitCount &&
      this.lastLayoutRect !== null &&
      rectsMatch(this.lastLayoutRect, next);
    if (isCommitted) return;
    this.reportProjectionUpdate(snapshot, next);
    if (rectsMatch(snapshot, next)) return this.adapter.didUpdate();
    this.lastLayoutRect = next;
    this.commit(snapshot, true);
  };

  private commit(previous: Rect, ownSubtreeChanged: boolean) {
    if (this.isDragging) {
      this.adapter.commitDraggedLayoutChange(previous, (dx, dy) => this.host.drag?.adjustOrigin(dx, dy));
    } else if (this.isStill) {
      this.adapter.seedLayout();
    } else {
      this.adapter.commitObservedLayoutChange(previous, { ownSubtreeChanged });
    }
  }

  private reportProjectionUpdate(previous: Rect, next: Rect) {
    this.options.onProjectionUpdate?.(layoutChangeBetween(previous, next));
  }

  /** Sees what the framework doesn't tell: a sibling grows, text streams in, a class changes further up. */
  private observe() {
    const { adapter, element, host } = this;
    const { group } = adapter;
    const remembered = host.rememberedRect;
    host.rememberedRect = null;
    if (remembered) this.resumeFrom(remembered);
    element.style.willChange = 'transform';
    element.style.transformOrigin = '0 0';

    const listening = new AbortController();
    const listen = (name: string, listener: (event: CustomEvent) => void) =>
      element.addEventListener(name, listener as EventListener, { signal: listening.signal });
    listen(SIZE_CORRECTION_SEED, () => {
      this.lastLayoutRect = adapter.measurePageRect();
      adapter.blockLayoutAnimation();
    });
    listen(SIZE_CORRECTION_END, () => {
      this.lastLayoutRect = adapter.measurePageRect();
      adapter.unblockLayoutAnimation();
      // The correction took away every transform, also what the element is moved by itself.
      host.visualElement!.scheduleRender();
    });
    listen(PRESENCE_LAYOUT_RELEASE, ({ detail }) => this.releaseHold(detail));

    const stops: (() => void)[] = [];
    const watch = () => {
      this.lastLayoutRect ??= adapter.refreshLayout();
      stops.push(observeLayoutChanges(element, this.throttledCheck));
    };
    if (remembered) watch();
    // Nobody has seen it anywhere before it is drawn, and to measure it among others that are still being made would
    // lay the whole page out each time.
    else stops.push(nextFrame(watch, 'read'));
    if (group) {
      const contents = { childList: true, subtree: true, characterData: true };
      stops.push(
        observeMutations(element, contents, () => (this.ownSubtreeChanged = true)),
        adapter.onProjectionCommit((rect) => {
          this.lastLayoutRect = rect;
          this.layoutCommitCount++;
        })
      );
    }
    const surroundings = element.parentElement?.parentElement;
    if (this.options.drag && surroundings) {
      const styles = { attributes: true, attributeFilter: ['class', 'style'], subtree: true };
      stops.push(
        observeMutations(surroundings, styles, (records) => {
          const isOutside = records.some(({ target }) => !element.contains(target));
          if (this.isDragging && isOutside) this.throttledCheck();
        })
      );
    }

    this.stopObserving = () => {
      listening.abort();
      for (const stop of stops) stop();
      host.rememberedRect = this.lastLayoutRect;
      this.lastLayoutRect = null;
      Object.assign(element.style, { willChange: '', transformOrigin: '', transform: '' });
      if (this.throttle !== undefined) cancelAnimationFrame(this.throttle);
      this.throttle = undefined;
    };
  }

  /** It was watched before, and may have moved since. */
  private resumeFrom(remembered: Rect) {
    const rect = this.adapter.refreshLayout();
    this.lastLayoutRect = rect;
    if (!rect || rectsMatch(remembered, rect) || this.isBlocked() || this.isSuppressed) return;
    this.layoutCommitCount++;
    this.reportProjectionUpdate(remembered, rect);
    this.commit(remembered, false);
  }

  /** Once a frame; under a drag each time, or the element would lag behind the pointer. */
  private readonly throttledCheck = (): void => {
    if (this.throttle !== undefined && !this.isDragging) return;
    this.check();
    this.throttle ??= requestAnimationFrame(() => (this.throttle = undefined));
  };

  private check() {
    if (this.isBlocked()) return;
    const { adapter } = this;
    if (this.isSuppressed || resizesInside(this.element)) {
      this.lastLayoutRect = adapter.refreshLayout({ silent: true });
      return;
    }
    const next = adapter.measurePageRect();
    if (!next) return;
    const previous = this.isDragging ? this.lastLayoutRect : this.followSurroundings();
    this.lastLayoutRect = next;
    const { ownSubtreeChanged } = this;
    this.ownSubtreeChanged = false;
    if (!previous || rectsMatch(previous, next)) return;
    if (adapter.group && adapter.isFollowingAncestorUpdate(previous, next)) {
      adapter.refreshLayout({ silent: true });
      return;
    }
    this.layoutCommitCount++;
    this.reportProjectionUpdate(previous, next);
    if (this.isDragging || !this.correctSize(previous, next)) this.commit(previous, ownSubtreeChanged);
  }

  /**
   * Where the element was last, seen from its parent. Something further away, say a text above, may have moved both
   * long ago, and nobody watches that.
   */
  private followSurroundings(): Rect | null {
    const { rect: last, surroundings: before } = this.committed;
    const now = this.adapter.surroundings;
    if (!last || !before || !now) return last;
    const [dx, dy] = [now.left - before.left, now.top - before.top];
    this.adapter.followSurroundings(dx, dy);
    return { ...last, left: last.left + dx, top: last.top + dy };
  }

  /** What has elements with `layout` in it grows by its real size, which doesn't stretch them. */
  private correctSize(previous: Rect, next: Rect): boolean {
    const delta = layoutDeltaBetween(previous, next, this.options.layout);
    if (this.isStill || !delta.shouldScale || !containsLayout(this.element)) return false;
    finishSizeCorrections(this.element);
    if (this.adapter.isAnimating()) {
      // The correction gives the element back the transform that it found.
      this.adapter.finishAnimation();
      this.host.visualElement!.render();
    }
    startSizeCorrection(this.element, delta, this.host.now.transition);
    return true;
  }

  private releaseHold({ previousRect, viewportScrolledDuringHold }: PresenceLayoutRelease) {
    if (this.isSuppressed) {
      this.lastLayoutRect = this.adapter.refreshLayout({ silent: true });
      return;
    }
    const next = this.adapter.measurePageRect();
    if (!next) return;
    this.lastLayoutRect = next;
    if (this.isStill || viewportScrolledDuringHold || isOffScreen(this.element.getBoundingClientRect())) {
      this.adapter.finishAnimation();
    } else if (!this.correctSize(previousRect, next) && !rectsMatch(previousRect, next)) {
      this.adapter.commitObservedLayoutChange(previousRect);
    }
  }

  /** With a `layoutDependency` only its changes count. */
  private get isSuppressed(): boolean {
    const { layoutDependency, drag } = this.options;
    return layoutDependency !== undefined && !drag && !this.pending;
  }

  private isBlocked(): boolean {
    const { adapter, element } = this;
    if (element.hasAttribute(SIZE_ANIMATION_ATTRIBUTE)) return true;
    const hasPlaceholder = () =>
      (element.parentElement ?? element).querySelector(`[${PLACEHOLDER_ATTRIBUTE}="true"]`) !== null;
    if (element.closest(`[${SIZE_ANIMATION_ATTRIBUTE}]`) || (hasPlaceholder() && !containsLayout(element))) {
      finishSizeCorrections(element);
      this.lastLayoutRect = adapter.measurePageRect();
      adapter.seedLayout();
      adapter.finishAnimation();
      return true;
    }
    return (
      element.hasAttribute(PRESENCE_HOLD_ATTRIBUTE) ||
      element.querySelector(`[${WAIT_HIDDEN_ATTRIBUTE}="true"]`) !== null
    );
  }
}
