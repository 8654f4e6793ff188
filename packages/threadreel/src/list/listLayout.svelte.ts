import { untrack } from 'svelte';
import {
  calculateOffsetForIndex,
  calculateTotalHeight,
  calculateVisibleRange,
  ChatHeightCache
} from '../measurement/chatMeasurement';
import type { AnchorLayout } from '../scrolling/chatScrollAnchor';
import type { ThreadreelProps } from '../types';
import { MessageShapes } from './messageShape';

/** An element that holds messages one below the other. */
interface Slice<Message> {
  id: number;
  /** What it goes on holding after the view has leapt away from it. */
  left?: { messages: readonly Message[]; start: number };
}

/** Where everything in the list lies, and which messages are drawn. */
export class ListLayout<Message> {
  readonly heightCache = new ChatHeightCache();
  private readonly shapes = new MessageShapes();

  /** The scroll position as last recorded. */
  scrollTop = $state(0);
  viewportHeight = $state(0);
  headerHeight = $state(0);
  footerHeight = $state(0);
  /** Free space above a short conversation that stays while its messages grow, as the reader is busy in one of them. */
  roomAbove = $state(0);
  /** Room kept below the messages for some that left the end, until others take their place. */
  tailRemovalReserve = $state(0);
  /** The messages' whole height while the scrollbar is held: browsers lose the pointer's way when it changes. */
  heldHeight = $state<number | null>(null);
  /** How much further the view has to be, as messages were measured since the scrollbar moved, to show the same text. */
  drift = $state(0);
  /** The messages that stand on the page, by their indexes. */
  private drawn = $state.raw({ start: 0, end: -1 });
  /** The view has leapt to where nothing stood, and isn't filled yet. */
  isFilling = $state(false);
  private hasLeapt = false;
  /** The one in view, and those that the view has left: taking their messages off the page can wait. */
  slices = $state.raw<Slice<Message>[]>([{ id: 0 }]);

  constructor(
    private readonly props: ThreadreelProps<Message>,
    private readonly isFollowingBottom: () => boolean
  ) {}

  /** Of all that scrolls along above the messages. */
  private get heightAbove(): number {
    return this.headerHeight + this.roomAbove;
  }

  get estimatedHeight(): number {
    return this.props.estimatedMessageHeight ?? 72;
  }

  readonly messageShape = $derived.by(() =>
    this.shapes.shapeOf(this.props.messages, this.props.getMessageId)
  );

  /** The messages as they are now: a new array when one of them changes, and only then. */
  readonly messages: readonly Message[] = $derived.by(() => {
    void this.messageShape;
    return untrack(() => [...this.props.messages]);
  });

  private readonly totalHeight = $derived.by(() => {
    void this.heightCache.version;
    const { messages, heightCache, estimatedHeight } = this;
    return calculateTotalHeight(messages, this.props.getMessageId, heightCache, estimatedHeight);
  });

  readonly layoutTotalHeight = $derived.by(
    () => this.heldHeight ?? this.totalHeight + this.tailRemovalReserve
  );

  /** How far among the messages the view is from where it stands: at a held height its place is a share of the way. */
  readonly displacement = $derived.by(() => {
    if (this.heldHeight === null) return 0;
    const around = this.heightAbove + this.footerHeight - this.viewportHeight;
    const way = this.heldHeight + around;
    if (way <= 0) return 0;
    const share = Math.min(1, Math.max(0, this.scrollTop / way));
    return share * Math.max(0, this.totalHeight + around) - this.scrollTop + this.drift;
  });

  /** Free space above a conversation that doesn't fill the viewport. */
  readonly topGap = $derived.by(() =>
    Math.max(0, this.viewportHeight - this.layoutTotalHeight - this.heightAbove - this.footerHeight)
  );

  readonly visibleRange = $derived.by(() => {
    void this.heightCache.version;
    return calculateVisibleRange({
      messages: this.messages,
      getMessageId: this.props.getMessageId,
      heightCache: this.heightCache,
      estimatedHeight: this.estimatedHeight,
      totalHeight: this.layoutTotalHeight,
      scrollTop: this.scrollTop + this.displacement,
      viewportHeight: this.viewportHeight,
      headerHeight: this.heightAbove,
      footerHeight: this.footerHeight,
      overscan: this.props.overscan ?? 6
    });
  });

  /**
   * What is to be drawn now: the visible messages, and those around them that stand already. The others around them
   * follow by `drawFurther`, as nobody should wait for what can't be seen. So do, after a leap, the visible ones but
   * the first two: together they may take too long.
   */
  private readonly range = $derived.by(() => {
    const { drawn } = this;
    const { start, end, visibleStart, visibleEnd } = this.visibleRange;
    if (this.isElsewhere)
      // Of the first message there may be but a line in view.
      return {
        start: visibleStart,
        end: this.isFollowingBottom() ? visibleEnd : Math.min(visibleStart + 1, visibleEnd)
      };
    return {
      start: Math.max(start, Math.min(visibleStart, drawn.start)),
      end: Math.min(end, Math.max(this.isFilling ? visibleStart : visibleEnd, drawn.end))
    };
  });

  readonly start = $derived.by(() => this.range.start);
  readonly end = $derived.by(() => this.range.end);
  readonly startOffset = $derived.by(() => {
    void this.heightCache.version;
    return this.offsetOf(this.start) - this.displacement;
  });
  readonly renderedMessages = $derived.by(() => this.messages.slice(this.start, this.end + 1));
  readonly rendersLast = $derived.by(() => this.messages.length > 0 && this.end === this.messages.length - 1);

  /** Whether nothing that is drawn stands in the view or right beside it. */
  private get isElsewhere(): boolean {
    const { visibleStart, visibleEnd } = this.visibleRange;
    return this.drawn.start > visibleEnd + 1 || this.drawn.end < visibleStart - 1;
  }

  /** Whether all messages around the visible ones are drawn too, and no others. */
  get isDrawnWhole(): boolean {
    const { start, end } = this.visibleRange;
    return this.start === start && this.end === end && this.slices.length === 1;
  }

  /** Answers once after each leap, when the first messages stand. */
  takeLeap(): boolean {
    const { hasLeapt } = this;
    this.hasLeapt = false;
    return hasLeapt;
  }

  /** To be called before the page shows other messages than `shown`. */
  leave(shown: readonly Message[]): void {
    if (!this.isElsewhere || this.isFollowingBottom()) return;
    const [{ id }, ...others] = this.slices;
    this.slices = [{ id: id + 1 }, { id, left: { messages: shown, start: this.drawn.start } }, ...others];
  }

  /** Takes off the page what the view has left; answers whether there was anything. */
  clearLeft(): boolean {
    const hasLeft = this.slices.length > 1;
    if (hasLeft) this.slices = this.slices.slice(0, 1);
    return hasLeft;
  }

  /** To be called whenever `start` or `end` have changed. */
  noteDrawn(): void {
    const { start, end, drawn } = this;
    this.drawn = { start, end };
    this.isFilling = end < this.visibleRange.visibleEnd;
    this.hasLeapt = this.isFilling && (start > drawn.end || end < drawn.start);
  }

  /** Draws one more message, on the side where fewer are ready. */
  drawFurther(): void {
    const { start, end, visibleRange } = this;
    const isBelow =
      end < visibleRange.end &&
      (start === visibleRange.start || end - visibleRange.visibleEnd <= visibleRange.visibleStart - start);
    this.drawn = isBelow ? { start, end: end + 1 } : { start: start - 1, end };
  }

  /** Takes up new heights through `store` while the scrollbar is held, and leaves the text in view where it is. */
  storeHeld(store: () => void): void {
    const { messages, heightCache, visibleRange } = this;
    const first = messages[visibleRange.visibleStart];
    // One that was never drawn may take any height, and most of it may lie above the view.
    const isKnown = first !== undefined && heightCache.has(this.props.getMessageId(first));
    const index = visibleRange.visibleStart + (isKnown ? 0 : 1);
    const place = () => this.offsetOf(index) - this.displacement;
    const before = place();
    store();
    heightCache.flushPendingBump();
    this.drift += place() - before;
  }

  /** What scroll anchors are placed by. */
  get placement(): AnchorLayout<Message> {
    return {
      messages: this.messages,
      getMessageId: this.props.getMessageId,
      heightCache: this.heightCache,
      estimatedHeight: this.estimatedHeight,
      topGap: this.topGap,
      headerHeight: this.heightAbove
    };
  }

  /** From the top of the scrolled content down to message `index`. */
  topOf(index: number): number {
    return this.topGap + this.heightAbove + this.offsetOf(index);
  }

  /** Whether all messages from the visible ones to message `index` have been drawn before. */
  isMeasuredTo(index: number): boolean {
    const { visibleStart, visibleEnd } = this.visibleRange;
    return this.messages
      .slice(Math.min(index, visibleStart), Math.max(index, visibleEnd) + 1)
      .every((message) => this.heightCache.has(this.props.getMessageId(message)));
  }

  /**
   * Moves the recorded position along with the messages that `count` new ones push down, so that the same ones stay
   * drawn while the real position waits for the taller content.
   */
  makeRoomAbove(count: number): void {
    const contentHeight = this.heightAbove + this.layoutTotalHeight + this.footerHeight;
    const maxScroll = Math.max(0, contentHeight - this.viewportHeight);
    this.scrollTop = Math.min(maxScroll, this.scrollTop + this.offsetOf(count));
    this.drawn = { start: this.drawn.start + count, end: this.drawn.end + count };
  }

  private offsetOf(index: number): number {
    const { getMessageId } = this.props;
    return calculateOffsetForIndex(
      this.messages,
      index,
      getMessageId,
      this.heightCache,
      this.estimatedHeight
    );
  }
}
