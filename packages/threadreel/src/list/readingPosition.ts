import { flushSync } from 'svelte';
import {
  captureAnchorAtIndex,
  captureDomScrollAnchor,
  resolveAnchorScrollTop,
  type ChatScrollAnchor
} from '../scrolling/chatScrollAnchor';
import { MESSAGE_ID_ATTRIBUTE } from '../measurement/chatMeasurement';
import { eyelineShift, findEyeline, type Eyeline } from '../scrolling/eyeline';
import { getMaxScroll } from '../scrolling/chatScrollPolicy';
import type { ListClock } from '../scrolling/listClock';
import type { BottomFollower } from './bottomFollower';
import type { ListLayout } from './listLayout.svelte';
import type { Scroller } from './scroller.svelte';

/** What the reader has before them at one scroll position. */
interface Place {
  scrollTop: number;
  anchor: ChatScrollAnchor;
  eyeline: Eyeline | null;
}

/** Keeps the text under the reader's eyes where it is while messages around it change their height. */
export class ReadingPosition<Message> {
  /** The element that holds the drawn messages. */
  slice: HTMLElement | null = null;

  private place: Place | null = null;
  private prependAnchor: ChatScrollAnchor | null = null;

  constructor(
    private readonly layout: ListLayout<Message>,
    private readonly scroller: Scroller,
    private readonly follower: BottomFollower,
    private readonly clock: ListClock
  ) {}

  /**
   * Takes up new heights through `store`, and puts the view back to where they moved it from. Unseen changes, those
   * above the view and those that only replace estimates, are no growth: the user's scrolling must not feel them.
   */
  measureWithAnchor(store: () => void, { isUnseen = false } = {}): void {
    const { scroller, follower } = this;
    if (this.layout.heldHeight !== null) return this.layout.storeHeld(store);
    const { isUserScrolling } = scroller;
    if (scroller.isFollowingBottom && !isUserScrolling) {
      store();
      return follower.followBottomNow();
    }
    const anchor = this.captureMeasurementAnchor(isUnseen);
    store();
    if (isUserScrolling && !isUnseen) scroller.applyProgressPreservationAndFollow();
    if (anchor) this.restoreScrollAnchor(anchor, { isUnseen });
    scroller.schedulePreservationFrame();
  }

  /** To be called whenever the view may have moved. */
  followReader(): void {
    const { isFollowingBottom, viewport } = this.scroller;
    if (isFollowingBottom) this.place = null;
    else if (this.place?.scrollTop !== viewport?.scrollTop) this.rememberPlace(this.captureVisibleAnchor());
  }

  /** To be called while the page still shows the list without the `count` older messages. */
  beforePrepend(count: number): void {
    const { scroller, slice } = this;
    if (!scroller.viewport || !slice) return;
    this.prependAnchor = scroller.isFollowingBottom ? null : captureDomScrollAnchor(scroller.viewport, slice);
    scroller.layoutPreservation.begin();
    this.layout.makeRoomAbove(count);
  }

  finishPrependRestore(): void {
    const { scroller, follower, prependAnchor } = this;
    this.prependAnchor = null;
    if (scroller.isFollowingBottom) {
      if (scroller.isUserScrolling) return scroller.schedulePreservationFrame();
      scroller.layoutPreservation.begin();
      follower.jumpToBottom();
    } else if (prependAnchor) {
      this.applyScrollAnchor(prependAnchor);
    }
  }

  private rememberPlace(anchor: ChatScrollAnchor | null): void {
    const { viewport } = this.scroller;
    const { slice } = this;
    this.place = null;
    if (!viewport || !slice || !anchor) return;
    const eyeline = findEyeline(viewport, slice);
    const messageId = eyeline?.item.getAttribute(MESSAGE_ID_ATTRIBUTE);
    // Who scrolled up was held by the message below the text; from now on it is the text's own that counts.
    if (eyeline && messageId && messageId !== anchor.messageId)
      anchor = {
        messageId,
        offsetFromViewportTop: eyeline.item.getBoundingClientRect().top - viewport.getBoundingClientRect().top
      };
    this.place = { scrollTop: viewport.scrollTop, anchor, eyeline };
  }

  private captureMeasurementAnchor(isUnseen: boolean): ChatScrollAnchor | null {
    const { scroller } = this;
    if (!scroller.isUserScrolling) return this.captureRememberedAnchor() ?? this.captureVisibleAnchor();
    const isScrollingUp = scroller.progress.getActiveDirection(this.clock.now()) === 'up';
    if (isUnseen) return this.captureVisibleAnchor(isScrollingUp);
    return isScrollingUp && !scroller.isFollowingBottom ? this.captureVisibleAnchor(true) : null;
  }

  /**
   * As long as nobody has moved the view, the anchor it was left with still holds: taking a new one each time would
   * add up the pixel fractions that a scroll position can't have.
   */
  private captureRememberedAnchor(): ChatScrollAnchor | null {
    const { place } = this;
    if (!place || place.scrollTop !== this.scroller.viewport?.scrollTop) return null;
    const { messageId, offsetFromViewportTop } = place.anchor;
    const shift = place.eyeline ? eyelineShift(place.eyeline) : 0;
    return { messageId, offsetFromViewportTop: offsetFromViewportTop - shift };
  }

  /**
   * The message to hold on to: the first in view. Where that begins further up and is about to change above the text
   * in view, it is the next; and none that was never drawn, which may take any height.
   */
  private captureVisibleAnchor(isScrollingUp = false): ChatScrollAnchor | null {
    const { messages, getMessageId, heightCache } = this.layout.placement;
    const { visibleStart, visibleEnd } = this.layout.visibleRange;
    const isKnown = (index: number) => heightCache.has(getMessageId(messages[index]));
    let known = visibleStart;
    while (known <= visibleEnd && known < messages.length && !isKnown(known)) known++;
    if (known > visibleStart && known <= visibleEnd) return this.captureAnchor(known);

    const first = this.captureAnchor(visibleStart);
    if (!first || first.offsetFromViewportTop >= -1) return first;
    const next = this.captureAnchor(visibleStart + 1);
    const isHardlySeen = next && next.offsetFromViewportTop <= 1;
    return isScrollingUp || known > visibleStart || isHardlySeen ? next : first;
  }

  /** An index past the end means the last message. */
  private captureAnchor(visibleStart: number): ChatScrollAnchor | null {
    const { viewport } = this.scroller;
    if (!viewport) return null;
    return captureAnchorAtIndex({ ...this.layout.placement, visibleStart, scrollTop: viewport.scrollTop });
  }

  private restoreScrollAnchor(anchor: ChatScrollAnchor, { isUnseen }: { isUnseen: boolean }): void {
    const { scroller, layout } = this;
    const target = this.resolve(anchor);
    if (target === null || !scroller.geometry) return;
    if (scroller.isUserScrolling || target > getMaxScroll(scroller.geometry) + 0.5) {
      // The page must have its new height first: the position may lie beyond the old one, and so may the progress.
      layout.scrollTop = target;
      layout.heightCache.flushPendingBump();
      flushSync();
    }
    this.applyScrollAnchor(anchor, { isUnseen });
  }

  private applyScrollAnchor(anchor: ChatScrollAnchor, { isUnseen = false } = {}): void {
    const { scroller } = this;
    const target = this.resolve(anchor);
    if (target === null) return;
    scroller.layoutPreservation.begin();
    // Setting even the same position would stop a smooth way through the list.
    if (Math.abs(target - (scroller.viewport?.scrollTop ?? target)) >= 0.5) scroller.moveTo(target);
    else scroller.recordPosition();
    // Who has just left the bottom by a line isn't taken back to it by what they can't see.
    const mayFollow = !isUnseen || scroller.isFollowingBottom;
    scroller.setFollowingBottom(mayFollow && scroller.isAtBottom());
    if (scroller.geometry) scroller.progress.commitAdjustment(scroller.geometry);
    this.rememberPlace(anchor);
  }

  private resolve(anchor: ChatScrollAnchor): number | null {
    return resolveAnchorScrollTop({ ...this.layout.placement, anchor });
  }
}
