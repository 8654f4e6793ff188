import { flushSync, untrack } from 'svelte';
import { measureMessagePitches, MESSAGE_ID_ATTRIBUTE } from '../measurement/chatMeasurement';
import { TailRemovalHeightCarry } from '../measurement/tailRemovalHeightCarry';
import { attachScrollIntentListeners } from '../scrolling/chatScrollIntent';
import { getMaxScroll, nextUpwardTravel, resolveFollowBottom } from '../scrolling/chatScrollPolicy';
import { Countdown, FrameTask, windowClock, type ListClock } from '../scrolling/listClock';
import { scrollForKey } from '../scrolling/scrollKeys';
import type { ChatDebugInfo, ScrollOptions, ThreadreelProps } from '../types';
import { BottomFollower, prefersReducedMotion } from './bottomFollower';
import { ListLayout } from './listLayout.svelte';
import { ReadingPosition } from './readingPosition';
import { Scroller } from './scroller.svelte';

/** An append this soon after a removal replaces what went, and doesn't glide into view. */
const SWAP_MS = 250;
/** For how long messages out of sight may keep the window from answering, if more than one. */
const DRAWING_MS = 4;
/** The same for messages that a leap brought into view. */
const FILLING_MS = 12;

/** A message that unfolds or folds has come to rest once it has kept its height for so many. */
const UNFOLDED_FRAMES = 3;

/** Joins a list's layout, its scrolling and its page elements. Made while its component is set up. */
export class ListController<Message> {
  /** The height of the element at the end of the messages that the browser's own scroll anchoring holds on to. */
  anchorSentinelHeight = $state(1);

  readonly layout: ListLayout<Message>;
  readonly reading: ReadingPosition<Message>;
  private readonly scroller: Scroller;
  private readonly follower: BottomFollower;

  private readonly tailCarry = new TailRemovalHeightCarry();
  private readonly reserveCountdown: Countdown;
  private readonly drawing: Countdown;
  private itemSizes: ResizeObserver | null = null;

  private knownIds: string[] = [];
  private lastChange = { isPrepend: false, isAppend: false };
  private lastShrinkAt = -Infinity;
  private viewportWidth = 0;

  constructor(
    private readonly props: ThreadreelProps<Message>,
    private readonly clock: ListClock = windowClock
  ) {
    this.layout = new ListLayout(props, () => this.scroller.isFollowingBottom);
    this.scroller = new Scroller(props, this.layout, clock, {
      onIntentEnd: () => this.handleIntentEnd(),
      measure: () => this.measureRenderedMessages()
    });
    this.follower = new BottomFollower(this.scroller, clock);
    this.reading = new ReadingPosition(this.layout, this.scroller, this.follower, clock);
    this.reserveCountdown = new Countdown(clock, SWAP_MS, () => this.clearTailRemovalReserve({ snap: true }));
    this.drawing = new Countdown(clock, 0, () => this.drawFurther());
    this.react();
  }

  scrollToBottom({ smooth = false }: ScrollOptions = {}): void {
    this.follower.stopGliding();
    this.scroller.allowFollowing();
    this.follower.snapToBottom({ smooth });
  }

  scrollToMessage(id: string, { smooth = false }: ScrollOptions = {}): void {
    const { layout, scroller } = this;
    const index = layout.messages.findIndex((message) => this.props.getMessageId(message) === id);
    if (index === -1) return;
    scroller.progress.reset();
    scroller.setFollowingBottom(false);
    // Heights that are first measured on the way would stop the browser's animation there.
    const isMeasured = layout.isDrawnWhole && layout.isMeasuredTo(index);
    const glides = smooth && isMeasured && !prefersReducedMotion();
    scroller.viewport?.scrollTo({ top: layout.topOf(index), behavior: glides ? 'smooth' : 'instant' });
  }

  isAtBottom(): boolean {
    return this.scroller.isFollowingBottom;
  }

  getDebugInfo(): ChatDebugInfo {
    const { layout } = this;
    const totalMessages = layout.messages.length;
    const measuredCount = layout.heightCache.size;
    return {
      totalMessages,
      renderedCount: layout.renderedMessages.length,
      measuredCount,
      startIndex: layout.start,
      endIndex: layout.end,
      totalHeight: layout.layoutTotalHeight,
      scrollTop: layout.scrollTop,
      viewportHeight: layout.viewportHeight,
      isFollowingBottom: this.scroller.isFollowingBottom,
      averageHeight:
        measuredCount > 0 && totalMessages > 0
          ? Math.round(layout.layoutTotalHeight / totalMessages)
          : layout.estimatedHeight,
      heightCacheVersion: layout.heightCache.version
    };
  }

  /** Runs the list on `viewport` until the returned function is called. */
  attachViewport = (viewport: HTMLElement) => untrack(() => this.run(viewport));

  attachSlice = (slice: HTMLElement) => {
    this.reading.slice = slice;
  };

  attachItem = (item: HTMLElement) => {
    this.itemSizes ??= new ResizeObserver((entries) => {
      if (entries.some((entry) => blockSizeOf(entry) > 0)) this.measureRenderedMessages();
    });
    this.itemSizes.observe(item);
    return () => this.itemSizes?.unobserve(item);
  };

  attachHeader = (header: HTMLElement) => this.followEdge(header, 'headerHeight');
  attachFooter = (footer: HTMLElement) => this.followEdge(footer, 'footerHeight');

  private react(): void {
    const { layout, scroller } = this;
    $effect.pre(() => {
      void layout.messageShape;
      untrack(() => this.beforeMessagesChange());
    });
    $effect(() => {
      void layout.messageShape;
      untrack(() => this.afterMessagesChange());
    });
    $effect(() => {
      void [layout.layoutTotalHeight, scroller.isFollowingBottom, scroller.viewport];
      untrack(() => this.follower.requestSnapToBottom());
    });
    $effect(() => {
      if (scroller.isFollowingBottom) layout.roomAbove = 0;
    });
    $effect(() => {
      void [layout.start, layout.end, layout.isDrawnWhole];
      untrack(() => {
        layout.noteDrawn();
        if (!layout.isDrawnWhole) this.drawing.start();
      });
    });
    let shown: readonly Message[] = [];
    $effect.pre(() => {
      const { renderedMessages } = layout;
      untrack(() => {
        layout.leave(shown);
        this.keepFocus();
      });
      shown = renderedMessages;
      const start = this.clock.now();
      // Messages that come into view are measured before they are painted, and before anyone hears of them.
      queueMicrotask(() => {
        if (layout.takeLeap()) this.drawWithin(FILLING_MS, start);
        this.measureRenderedMessages();
      });
    });
    $effect(() => {
      const { onDebugInfo } = this.props;
      void [
        layout.messageShape,
        layout.start,
        layout.end,
        layout.heightCache.version,
        scroller.isFollowingBottom
      ];
      untrack(() => onDebugInfo?.(this.getDebugInfo()));
    });
  }

  /** Gets on with what could wait: the rest of the view, what it has left behind, and the messages around it. */
  private drawFurther(): void {
    const { layout } = this;
    if (!layout.isFilling && layout.clearLeft()) return this.drawing.start();
    if (layout.isDrawnWhole) return;
    // One message at least, so that a slow computer gets on too.
    const start = this.clock.now();
    layout.drawFurther();
    flushSync();
    this.drawWithin(layout.isFilling ? FILLING_MS : DRAWING_MS, start);
  }

  /** Draws more after a message that was begun at `start`, but none that would likely take too long. */
  private drawWithin(limit: number, start: number): void {
    const { layout } = this;
    const { isFilling } = layout;
    let spent = this.clock.now() - start;
    for (let count = 1; spent + spent / count < limit; count++) {
      if (layout.isDrawnWhole || layout.isFilling !== isFilling) return;
      layout.drawFurther();
      flushSync();
      spent = this.clock.now() - start;
    }
  }

  private run(viewport: HTMLElement): () => void {
    const { scroller } = this;
    const listeners = new AbortController();
    const { signal } = listeners;
    // First among the listeners: the keys it handles are none of the others' business.
    viewport.addEventListener('keydown', (event) => this.handleKey(viewport, event), { signal });
    const intents = attachScrollIntentListeners(
      viewport,
      ({ direction }) => scroller.reportScrollIntent(direction),
      () => this.standStill()
    );
    viewport.addEventListener('scroll', () => this.handleScroll(), { signal, passive: true });
    viewport.addEventListener('click', (event) => this.handleClick(viewport, event), {
      signal,
      capture: true
    });
    // The scrollbar is the only part of it that isn't its content.
    viewport.addEventListener('pointerdown', ({ target }) => target === viewport && this.holdHeight(), {
      signal
    });
    const size = new ResizeObserver(() => this.measureViewport(viewport));

    scroller.viewport = viewport;
    this.measureViewport(viewport);
    size.observe(viewport);
    return () => {
      listeners.abort();
      intents.destroy();
      size.disconnect();
      this.destroy();
    };
  }

  private destroy(): void {
    this.clearTailRemovalReserve({ snap: false });
    this.drawing.cancel();
    this.scroller.destroy();
    this.follower.destroy();
    this.itemSizes?.disconnect();
    this.itemSizes = null;
  }

  /** Until the pointer lets go of the scrollbar. */
  private holdHeight(): void {
    const { layout, scroller, follower } = this;
    const drag = new AbortController();
    const release = () => {
      drag.abort();
      // Whatever has arrived below meanwhile, the reader has gone as far as there was a way.
      const isAtEnd = scroller.isAtBottom();
      layout.scrollTop += layout.displacement;
      layout.heldHeight = null;
      // The page must have its new height before the view can stand there.
      layout.heightCache.flushPendingBump();
      flushSync();
      scroller.moveTo(layout.scrollTop);
      if (isAtEnd) follower.snapToBottom();
      else scroller.setFollowingBottom(scroller.isAtBottom());
      this.reading.followReader();
    };
    follower.stopGliding();
    scroller.allowFollowing();
    scroller.setFollowingBottom(false);
    scroller.progress.reset();
    layout.drift = 0;
    layout.heldHeight = layout.layoutTotalHeight;
    for (const type of ['pointerup', 'pointercancel'])
      window.addEventListener(type, release, { signal: drag.signal, capture: true });
  }

  private measureViewport(viewport: HTMLElement): void {
    const border = parseFloat(getComputedStyle(viewport).borderTopWidth);
    this.anchorSentinelHeight = Math.ceil((Number.isFinite(border) ? border : 0) + 1);
    this.layout.viewportHeight = viewport.clientHeight;
    this.viewportWidth = viewport.clientWidth;
    if (this.scroller.isFollowingBottom) this.follower.followBottomNow();
  }

  private isViewportResized(): boolean {
    const { viewport } = this.scroller;
    return (
      viewport?.clientHeight !== this.layout.viewportHeight || viewport.clientWidth !== this.viewportWidth
    );
  }

  /**
   * Whether the last message ends in the view where it does at the bottom. It does when the browser took the list along
   * with it, and not when the reader turned the wheel, which a busy computer may follow only long afterwards.
   */
  private isEndInPlace(): boolean {
    const { layout, scroller, reading } = this;
    if (!reading.slice || !scroller.viewport) return false;
    const end =
      reading.slice.getBoundingClientRect().bottom + layout.tailRemovalReserve + layout.footerHeight;
    return end - scroller.viewport.getBoundingClientRect().bottom <= scroller.followBottomThresholdPx;
  }

  /** Whether any of them has another height than was known. */
  private measureRenderedMessages(): boolean {
    const { reading, layout, scroller } = this;
    const { heightCache } = layout;
    if (!reading.slice || !scroller.viewport) return false;
    const pitches = measureMessagePitches(reading.slice, heightCache);
    if (pitches.length === 0) return false;
    const { visibleStart } = layout.visibleRange;
    const isUnseen = pitches.some(
      ({ id }) => !heightCache.has(id) || heightCache.getIndexForId(id) < visibleStart
    );
    reading.measureWithAnchor(
      () => {
        for (const { id, pitch } of pitches) heightCache.set(id, pitch);
      },
      { isUnseen }
    );
    return true;
  }

  /** What is no longer drawn can't have it, and without any the keys would scroll nothing. */
  private keepFocus(): void {
    const { activeElement } = document;
    const id = this.reading.slice?.contains(activeElement)
      ? activeElement?.closest(`[${MESSAGE_ID_ATTRIBUTE}]`)?.getAttribute(MESSAGE_ID_ATTRIBUTE)
      : null;
    if (id && !this.layout.renderedMessages.some((message) => this.props.getMessageId(message) === id))
      this.scroller.viewport?.focus({ preventScroll: true });
  }

  private followEdge(element: HTMLElement, edge: 'headerHeight' | 'footerHeight'): () => void {
    const { layout, reading } = this;
    const observer = new ResizeObserver(([entry]) => {
      const height = blockSizeOf(entry);
      if (height !== layout[edge]) reading.measureWithAnchor(() => (layout[edge] = height));
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      layout[edge] = 0;
    };
  }

  /** The page still shows the messages as they were. */
  private beforeMessagesChange(): void {
    const { layout, knownIds } = this;
    const ids = layout.messages.map(this.props.getMessageId);
    this.knownIds = ids;
    this.carryTailRemoval(ids);

    const added = ids.length - knownIds.length;
    const isGrowth = added > 0 && knownIds.length > 0;
    const isPrepend = isGrowth && ids[added] === knownIds[0] && ids.at(-1) === knownIds.at(-1);
    const now = this.clock.now();
    if (added < 0) this.lastShrinkAt = now;
    this.lastChange = { isPrepend, isAppend: isGrowth && !isPrepend && now - this.lastShrinkAt > SWAP_MS };
    if (isPrepend) this.reading.beforePrepend(added);
  }

  private afterMessagesChange(): void {
    const { isPrepend, isAppend } = this.lastChange;
    if (isPrepend) this.reading.finishPrependRestore();
    this.follower.snapAfterLayout({ smooth: isAppend });
  }

  private carryTailRemoval(currentIds: string[]): void {
    const { layout, follower } = this;
    const { heightCache } = layout;
    const carry = this.tailCarry.observe({
      currentIds,
      getHeight: (id) => heightCache.get(id),
      estimatedHeight: layout.estimatedHeight,
      canCarryTailRemoval: follower.canSnap
    });
    for (const { id, height } of carry.carriedHeights) heightCache.set(id, height);
    if (carry.shouldClearReserve) this.clearTailRemovalReserve({ snap: carry.shouldSnapAfterClear });
    if (carry.reserveHeight > 0) {
      layout.tailRemovalReserve = carry.reserveHeight;
      this.reserveCountdown.start();
    }
  }

  private clearTailRemovalReserve({ snap }: { snap: boolean }): void {
    this.reserveCountdown.cancel();
    this.tailCarry.clear();
    this.layout.tailRemovalReserve = 0;
    if (snap) this.follower.snapAfterLayout();
  }

  private handleIntentEnd(): void {
    if (!this.scroller.isFollowingBottom) return;
    this.scroller.progress.reset();
    this.follower.requestSnapToBottom();
  }

  /** The reader is busy with something inside a message, and growing messages don't move it. */
  private standStill(): void {
    this.layout.roomAbove += this.layout.topGap;
    this.scroller.pauseFollowing();
  }

  /**
   * What the user opens unfolds below its button, which stays in its place. The bottom that comes up while they close
   * something is followed only once it has come to rest.
   */
  private handleClick(viewport: HTMLElement, { target }: MouseEvent): void {
    const { scroller, follower } = this;
    // What floats above the list changes nothing in it.
    const toggle =
      target instanceof Element ? target.closest('[aria-expanded]:not([aria-haspopup]), summary') : null;
    const message = toggle?.closest(`[${MESSAGE_ID_ATTRIBUTE}]`);
    const isOpening = toggle?.matches('[aria-expanded="false"], details:not([open]) > summary');
    const wasFollowing = scroller.isFollowingBottom;
    if (!toggle || !message || (!isOpening && wasFollowing)) return;
    this.standStill();
    const measure = () =>
      Math.round(message.getBoundingClientRect().bottom - toggle.getBoundingClientRect().bottom);
    const before = measure();
    let below = NaN;
    let framesAtRest = 0;
    const unfolding = new FrameTask(this.clock, () => {
      const { geometry } = scroller;
      if (!geometry || scroller.isUserScrolling) return scroller.allowFollowing();
      const previous = below;
      below = measure();
      framesAtRest = below === previous ? framesAtRest + 1 : 0;
      if (framesAtRest < UNFOLDED_FRAMES) return unfolding.request();
      if (isOpening && below > before) return this.reveal(viewport, toggle, below - before);
      scroller.allowFollowing();
      if (isOpening ? wasFollowing : scroller.isAtBottom(geometry)) follower.snapToBottom({ smooth: true });
    });
    unfolding.request();
  }

  /** Brings what has unfolded below `toggle` into view, as long as that doesn't push the toggle out. */
  private reveal(viewport: HTMLElement, toggle: Element, height: number): void {
    const { scroller } = this;
    const view = viewport.getBoundingClientRect();
    const { top, bottom } = toggle.getBoundingClientRect();
    const missing = bottom + height - view.bottom;
    if (missing <= 0 || missing > top - view.top) return scroller.allowFollowing();
    // The bottom may be near there, and would end the way with a jump.
    viewport.addEventListener('scrollend', () => scroller.allowFollowing(), { once: true });
    viewport.scrollBy({ top: missing, behavior: prefersReducedMotion() ? 'instant' : 'smooth' });
  }

  private handleKey(viewport: HTMLElement, event: KeyboardEvent): void {
    const { scroller, follower } = this;
    if (event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return;
    // A key typed into something inside a message belongs to that.
    if (event.target !== viewport) return;
    const scroll = scrollForKey(event, viewport.clientHeight);
    if (!scroll) return;
    event.preventDefault();
    event.stopImmediatePropagation();

    if (scroll.kind === 'end') {
      scroller.layoutPreservation.begin();
      scroller.reportScrollIntent('down');
      follower.stopGliding();
      follower.snapToBottom();
    } else if (scroll.kind === 'home') {
      scroller.reportScrollIntent('up');
      viewport.scrollTop = 0;
      scroller.setFollowingBottom(false);
      scroller.schedulePreservationFrame();
    } else {
      scroller.reportScrollIntent(scroll.direction);
      const canScroll = viewport.scrollHeight > viewport.clientHeight;
      if (scroll.direction === 'up' && canScroll) scroller.setFollowingBottom(false);
      viewport.scrollTop += scroll.distance;
    }
  }

  private handleScroll(): void {
    const { layout, scroller, follower } = this;
    const { intent, progress, layoutPreservation } = scroller;
    if (follower.isGliding && !intent.isActive) return scroller.recordPosition();

    const previousScrollTop = layout.scrollTop;
    scroller.recordPosition();
    if (layout.heldHeight !== null) {
      layout.drift = 0;
      return;
    }
    const arrived = scroller.geometry;
    if (!arrived) return;
    // A new size of the window moves the list, and its observer, which brings it back to the bottom, runs only later.
    if (scroller.isFollowingBottom && this.isViewportResized()) return;
    // So does a last message that became shorter, whose end the browser holds on to.
    const hasMovedUp = layout.scrollTop < previousScrollTop && !scroller.isUserScrolling;
    const isTakenAlong = scroller.isFollowingBottom && hasMovedUp && this.isEndInPlace();
    if (isTakenAlong && this.measureRenderedMessages()) return;
    follower.stopGliding();
    if (intent.isActive) progress.recordUserScroll(previousScrollTop, arrived, this.clock.now());
    const settled = scroller.applyProgressPreservation() ?? arrived;

    const event = {
      userScrolling: intent.isActive,
      preservingLayout: layoutPreservation.isActive,
      landedOnClampBoundary: settled.scrollTop <= 0 || settled.scrollTop >= getMaxScroll(settled) - 1,
      previousScrollTop,
      scrollTop: layout.scrollTop,
      atBottom: scroller.isAtBottom(settled),
      wasFollowingBottom: scroller.isFollowingBottom,
      movedUp: layout.scrollTop < previousScrollTop,
      followBottomThresholdPx: scroller.followBottomThresholdPx,
      upwardTravelPx: follower.upwardTravel
    };
    follower.upwardTravel = nextUpwardTravel(event);
    const decision = resolveFollowBottom({ ...event, upwardTravelPx: follower.upwardTravel });
    if (decision.shouldEndLayoutPreservation) layoutPreservation.end();
    scroller.setFollowingBottom(decision.nextFollowingBottom);
    if (decision.shouldScheduleSnapToBottom) follower.requestSnapToBottom();
    scroller.schedulePreservationFrame();
    this.reading.followReader();

    const isNearTop = layout.scrollTop - layout.topGap < 0.5 * layout.viewportHeight;
    if (isNearTop) this.props.onNeedHistory?.();
  }
}

const blockSizeOf = (entry: ResizeObserverEntry) =>
  entry.borderBoxSize?.[0]?.blockSize ?? entry.contentRect.height;
