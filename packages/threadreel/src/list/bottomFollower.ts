import { getMaxScroll } from '../scrolling/chatScrollPolicy';
import { FrameTask, type ListClock } from '../scrolling/listClock';
import type { Scroller } from './scroller.svelte';

/** Nearer than this to the bottom, the list glides no further but lands. */
const LANDING_PX = 6;
const GLIDE_SHARE = 0.25;
const SHORTEST_GLIDE_PX = 80;
const LONGEST_GLIDE_PX = 1200;

export const prefersReducedMotion = () =>
  window.matchMedia?.('(prefers-reduced-motion: reduce)').matches ?? false;

/** Takes the list to the bottom and keeps it there: at once, or gliding after what was appended. */
export class BottomFollower {
  /** How far the user has moved up since the list last stood at the bottom, in px. */
  upwardTravel = 0;

  private readonly snapFrame: FrameTask;
  private readonly glideFrame: FrameTask;
  private isSmoothRequested = false;
  private hasJumped = false;

  constructor(
    private readonly scroller: Scroller,
    clock: ListClock
  ) {
    this.snapFrame = new FrameTask(clock, () => this.takeSnap());
    this.glideFrame = new FrameTask(clock, () => this.glide());
  }

  get isGliding(): boolean {
    return this.glideFrame.isPending;
  }

  /** Whether the list stands at the bottom with nobody moving it. */
  get canSnap(): boolean {
    const { isFollowingBottom, viewport, isUserScrolling } = this.scroller;
    return isFollowingBottom && viewport !== null && !isUserScrolling;
  }

  /** Snaps at the next frame; all requests until then make one snap, smooth when any of them was. */
  requestSnapToBottom({ smooth = false } = {}): void {
    if (!this.canSnap) return;
    this.isSmoothRequested ||= smooth;
    this.snapFrame.request();
  }

  /** A snap to what the view is only about to take up. */
  snapAfterLayout(options?: { smooth: boolean }): void {
    if (!this.canSnap) return;
    this.scroller.layoutPreservation.begin();
    this.requestSnapToBottom(options);
  }

  snapToBottom({ smooth = false } = {}): void {
    const { geometry } = this.scroller;
    if (!geometry) return;
    this.scroller.setFollowingBottom(true);
    if (this.isGliding) return;

    const distance = getMaxScroll(geometry) - geometry.scrollTop;
    const isWorthGliding =
      distance >= SHORTEST_GLIDE_PX && distance <= Math.max(LONGEST_GLIDE_PX, 3 * geometry.clientHeight);
    if (smooth && this.hasJumped && isWorthGliding && !prefersReducedMotion())
      return this.glideFrame.request();
    this.hasJumped = true;
    this.jumpToBottom();
  }

  jumpToBottom(): void {
    const { geometry } = this.scroller;
    if (!geometry) return;
    const bottom = getMaxScroll(geometry);
    if (bottom - geometry.scrollTop > 0.5) this.scroller.moveTo(bottom);
    else this.scroller.recordPosition();
    this.upwardTravel = 0;
  }

  /** Before this frame is painted, and once more when the view has taken up the new heights. */
  followBottomNow(): void {
    this.scroller.layoutPreservation.begin();
    // The browser may have moved the list along with its content, and will tell of it as of the user's own way up.
    if (this.isGliding || this.isSmoothRequested) this.scroller.recordPosition();
    else this.snapToBottom();
    this.requestSnapToBottom();
  }

  stopGliding(): void {
    this.glideFrame.cancel();
  }

  destroy(): void {
    this.stopGliding();
    this.snapFrame.cancel();
  }

  private takeSnap(): void {
    const smooth = this.isSmoothRequested;
    this.isSmoothRequested = false;
    this.scroller.layoutPreservation.end();
    if (this.canSnap) this.snapToBottom({ smooth });
  }

  private glide(): void {
    const { geometry } = this.scroller;
    if (!geometry || !this.canSnap) return;
    const remaining = getMaxScroll(geometry) - geometry.scrollTop;
    if (remaining <= LANDING_PX) return this.jumpToBottom();
    this.scroller.moveTo(geometry.scrollTop + remaining * GLIDE_SHARE);
    this.glideFrame.request();
  }
}
