import { ChatLayoutPreservation } from '../scrolling/chatLayoutPreservation';
import { ChatScrollIntent, type ScrollDirection } from '../scrolling/chatScrollIntent';
import { isNearBottom, type ScrollGeometry } from '../scrolling/chatScrollPolicy';
import { ChatScrollProgressPreserver } from '../scrolling/chatScrollProgress';
import { FrameTask, type ListClock } from '../scrolling/listClock';

export interface ScrollerHooks {
  onIntentEnd(): void;
  /** Takes up heights that the page has already changed; what they do to the scroll range is then no news. */
  measure(): void;
}

export interface FollowInputs {
  followBottomThresholdPx?: number;
  onFollowBottomChange?: (isFollowing: boolean) => void;
}

/** The scroll position, whether it follows the bottom, and whether the user is moving it. */
export class Scroller {
  /** The element that scrolls; none before the list stands and after it is gone. */
  viewport = $state.raw<HTMLElement | null>(null);
  private follows = $state(true);
  private isPaused = false;

  readonly layoutPreservation: ChatLayoutPreservation;
  readonly intent: ChatScrollIntent;
  readonly progress = new ChatScrollProgressPreserver();

  private readonly preservationFrame: FrameTask;
  private mutationWatcher: MutationObserver | null = null;

  constructor(
    private readonly inputs: FollowInputs,
    private readonly recorded: { scrollTop: number },
    private readonly clock: ListClock,
    private readonly hooks: ScrollerHooks
  ) {
    this.layoutPreservation = new ChatLayoutPreservation(120, clock);
    const onIntentStart = () => this.layoutPreservation.end();
    const onIntentEnd = () => hooks.onIntentEnd();
    this.intent = new ChatScrollIntent({ onIntentStart, onIntentEnd }, clock);
    this.preservationFrame = new FrameTask(clock, () => this.continuePreservation());
  }

  get isFollowingBottom(): boolean {
    return this.follows;
  }

  /** The reader is busy with something inside a message, until they scroll the list again. */
  pauseFollowing(): void {
    this.setFollowingBottom(false);
    this.isPaused = true;
  }

  allowFollowing(): void {
    this.isPaused = false;
  }

  setFollowingBottom(next: boolean): void {
    if (next && this.isPaused) return;
    const changed = next !== this.follows;
    this.follows = next;
    if (next) {
      this.progress.reset();
      this.stopWatching();
    }
    if (changed) this.inputs.onFollowBottomChange?.(next);
  }

  get followBottomThresholdPx(): number {
    return this.inputs.followBottomThresholdPx ?? 48;
  }

  /** During the user's input and for the moment after it in which their progress is kept. */
  get isUserScrolling(): boolean {
    return this.intent.isActive || this.progress.isActive(this.clock.now());
  }

  get geometry(): ScrollGeometry | null {
    if (!this.viewport) return null;
    const { scrollTop, scrollHeight, clientHeight } = this.viewport;
    return { scrollTop, scrollHeight, clientHeight };
  }

  isAtBottom(geometry = this.geometry): boolean {
    return !geometry || isNearBottom(geometry, this.followBottomThresholdPx);
  }

  moveTo(scrollTop: number): void {
    if (!this.viewport) return;
    this.viewport.scrollTop = scrollTop;
    this.recordPosition();
  }

  recordPosition(): void {
    if (this.viewport) this.recorded.scrollTop = this.viewport.scrollTop;
  }

  reportScrollIntent(direction: ScrollDirection | null): void {
    this.allowFollowing();
    this.intent.mark();
    const { geometry } = this;
    if (!direction || !geometry) return;
    this.progress.recordScrollIntent(direction, geometry, this.clock.now());
    this.schedulePreservationFrame();
  }

  /** The new geometry when the position had to be moved. */
  applyProgressPreservation(): ScrollGeometry | null {
    const before = this.geometry;
    const target = before && this.progress.getPreservationTarget(before, this.clock.now());
    if (target === null) return null;
    this.moveTo(target);
    const after = this.geometry;
    if (after) this.progress.commitAdjustment(after);
    return after;
  }

  applyProgressPreservationAndFollow(): void {
    const moved = this.applyProgressPreservation();
    if (moved) this.setFollowingBottom(this.isAtBottom(moved));
  }

  /** Looks after the user's progress once a frame, and whenever content arrives in between, while they scroll. */
  schedulePreservationFrame(): void {
    if (!this.viewport || !this.isUserScrolling) return;
    if (!this.mutationWatcher) {
      this.mutationWatcher = new MutationObserver(() => this.handleMutation());
      this.mutationWatcher.observe(this.viewport, { childList: true, subtree: true });
    }
    this.preservationFrame.request();
  }

  destroy(): void {
    this.intent.destroy();
    this.layoutPreservation.destroy();
    this.stopWatching();
    this.preservationFrame.cancel();
    this.viewport = null;
  }

  private continuePreservation(): void {
    if (!this.isUserScrolling) return this.stopWatching();
    this.hooks.measure();
    this.applyProgressPreservationAndFollow();
    if (this.progress.isActive(this.clock.now())) this.schedulePreservationFrame();
    else this.stopWatching();
  }

  private handleMutation(): void {
    if (!this.isUserScrolling) return this.stopWatching();
    this.hooks.measure();
    this.applyProgressPreservationAndFollow();
    this.schedulePreservationFrame();
  }

  private stopWatching(): void {
    this.mutationWatcher?.disconnect();
    this.mutationWatcher = null;
  }
}
