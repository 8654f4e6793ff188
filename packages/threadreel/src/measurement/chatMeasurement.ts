import { Counter } from './counter.svelte';

export type GetMessageId<Message> = (message: Message) => string;

/**
 * The heights of a list's messages by id, and where each message begins. What was never measured counts with
 * an estimate. Heights outlive their messages, so that one that comes back needs no new measuring.
 */
export class ChatHeightCache {
  private readonly changes = new Counter();
  private isBumpPending = false;

  private readonly heights = new Map<string, number>();
  private syncedMessages: readonly unknown[] | null = null;
  private orderedIds: string[] = [];
  private readonly idToIndex = new Map<string, number>();
  private estimatedHeight = 0;

  /** `prefixSum[i]` is where message i begins. It holds up to `dirtyFromIndex`; what follows must be added up anew. */
  private prefixSum = [0];
  private dirtyFromIndex = Infinity;

  /** Grows with each change of heights; who reads it is told of the next. */
  get version(): number {
    return this.changes.value;
  }

  get size(): number {
    void this.version;
    return this.heights.size;
  }

  get(id: string): number | undefined {
    return this.heights.get(id);
  }

  has(id: string): boolean {
    return this.heights.has(id);
  }

  /** Counts at once; those who read `version` hear of it once for all changes of this turn. */
  set(id: string, height: number): boolean {
    if (this.heights.get(id) === height) return false;
    this.heights.set(id, height);
    this.markDirty(id);
    if (!this.isBumpPending) {
      this.isBumpPending = true;
      queueMicrotask(() => this.flushPendingBump());
    }
    return true;
  }

  delete(id: string): void {
    if (!this.heights.delete(id)) return;
    this.markDirty(id);
    this.bump();
  }

  clear(): void {
    this.heights.clear();
    this.syncedMessages = null;
    this.order([]);
    this.bump();
  }

  flushPendingBump(): void {
    if (this.isBumpPending) this.bump();
  }

  getIndexForId(id: string): number {
    return this.idToIndex.get(id) ?? -1;
  }

  /**
   * Takes up the list's present messages; every question below is answered for them. The array it saw last counts as
   * unchanged, since that is what it gets for every scroll event.
   */
  sync<Message>(
    messages: readonly Message[],
    getMessageId: GetMessageId<Message>,
    estimatedHeight: number
  ): void {
    if (estimatedHeight !== this.estimatedHeight) {
      this.estimatedHeight = estimatedHeight;
      this.dirtyFromIndex = 0;
    }
    if (messages === this.syncedMessages) return;
    this.syncedMessages = messages;
    const { orderedIds } = this;
    const known = orderedIds.length;
    const isAppend =
      known > 0 &&
      messages.length > known &&
      getMessageId(messages[0]) === orderedIds[0] &&
      getMessageId(messages[known - 1]) === orderedIds[known - 1];
    if (isAppend) {
      for (let index = known; index < messages.length; index++) this.append(getMessageId(messages[index]));
      return;
    }

    const ids = messages.map(getMessageId);
    if (ids.length === known) {
      const changed = [...ids.keys()].filter((index) => ids[index] !== orderedIds[index]);
      if (changed.length === 0) return;
      this.carryHeights(ids, changed);
    }
    this.order(ids);
  }

  getTotalHeight(): number {
    this.flush();
    return this.prefixSum[this.orderedIds.length];
  }

  getOffsetForIndex(index: number): number {
    if (index <= 0) return 0;
    this.flush();
    return this.prefixSum[Math.min(index, this.orderedIds.length)];
  }

  /** The first message that ends below `viewTop`, or -1. */
  findVisibleStart(viewTop: number): number {
    const count = this.orderedIds.length;
    if (count === 0 || this.getTotalHeight() <= viewTop) return -1;
    return firstIndex(count, (index) => this.prefixSum[index + 1] > viewTop);
  }

  /** The last message that begins above `viewBottom`, or -1. */
  findVisibleEnd(viewBottom: number): number {
    this.flush();
    return firstIndex(this.orderedIds.length, (index) => this.prefixSum[index] >= viewBottom) - 1;
  }

  private append(id: string): void {
    const index = this.orderedIds.push(id) - 1;
    this.idToIndex.set(id, index);
    this.prefixSum[index + 1] = this.prefixSum[index] + this.heightOf(id);
  }

  private order(ids: string[]): void {
    this.orderedIds = ids;
    this.idToIndex.clear();
    ids.forEach((id, index) => this.idToIndex.set(id, index));
    this.prefixSum = [0];
    this.dirtyFromIndex = ids.length > 0 ? 0 : Infinity;
  }

  /** A message that took another's place, as a stored row does a streamed one's, keeps its height. */
  private carryHeights(ids: string[], changed: number[]): void {
    const present = new Set(ids);
    if (changed.some((index) => present.has(this.orderedIds[index]))) return;
    for (const index of changed) {
      const height = this.heights.get(this.orderedIds[index]);
      if (height === undefined) continue;
      this.heights.delete(this.orderedIds[index]);
      if (!this.heights.has(ids[index])) this.heights.set(ids[index], height);
    }
  }

  private heightOf(id: string): number {
    return this.heights.get(id) ?? this.estimatedHeight;
  }

  private markDirty(id: string): void {
    const index = this.idToIndex.get(id);
    if (index !== undefined) this.dirtyFromIndex = Math.min(this.dirtyFromIndex, index);
  }

  private flush(): void {
    for (let index = this.dirtyFromIndex; index < this.orderedIds.length; index++) {
      this.prefixSum[index + 1] = this.prefixSum[index] + this.heightOf(this.orderedIds[index]);
    }
    this.dirtyFromIndex = Infinity;
  }

  private bump(): void {
    this.isBumpPending = false;
    this.changes.value += 1;
  }
}

/** The first of `count` indexes that `holds`, given that all after it do too; `count` when none does. */
function firstIndex(count: number, holds: (index: number) => boolean): number {
  let low = 0;
  let high = count;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (holds(middle)) high = middle;
    else low = middle + 1;
  }
  return low;
}

export function calculateTotalHeight<Message>(
  messages: readonly Message[],
  getMessageId: GetMessageId<Message>,
  heightCache: ChatHeightCache,
  estimatedHeight: number
): number {
  heightCache.sync(messages, getMessageId, estimatedHeight);
  return heightCache.getTotalHeight();
}

export function calculateOffsetForIndex<Message>(
  messages: readonly Message[],
  index: number,
  getMessageId: GetMessageId<Message>,
  heightCache: ChatHeightCache,
  estimatedHeight: number
): number {
  heightCache.sync(messages, getMessageId, estimatedHeight);
  return heightCache.getOffsetForIndex(index);
}

/** Indexes of the first and last message to draw, and of the first and last that the viewport shows. */
export interface VisibleRange {
  start: number;
  end: number;
  visibleStart: number;
  visibleEnd: number;
}

export interface VisibleRangeInputs<Message> {
  messages: readonly Message[];
  getMessageId: GetMessageId<Message>;
  heightCache: ChatHeightCache;
  estimatedHeight: number;
  totalHeight: number;
  scrollTop: number;
  viewportHeight: number;
  headerHeight: number;
  footerHeight: number;
  overscan: number;
}

export function calculateVisibleRange<Message>(inputs: VisibleRangeInputs<Message>): VisibleRange {
  const { messages, heightCache, viewportHeight, headerHeight, overscan } = inputs;
  if (messages.length === 0 || viewportHeight === 0)
    return { start: 0, end: 0, visibleStart: 0, visibleEnd: 0 };
  heightCache.sync(messages, inputs.getMessageId, inputs.estimatedHeight);

  const topGap = Math.max(0, viewportHeight - inputs.totalHeight - headerHeight - inputs.footerHeight);
  const viewTop = inputs.scrollTop - topGap - headerHeight;
  const last = messages.length - 1;
  const firstShown = heightCache.findVisibleStart(viewTop);
  const visibleStart = firstShown === -1 ? last : firstShown;
  const visibleEnd = Math.max(0, heightCache.findVisibleEnd(viewTop + viewportHeight));
  return {
    start: Math.max(0, visibleStart - overscan),
    end: Math.min(last, visibleEnd + overscan),
    visibleStart,
    visibleEnd
  };
}

export const MESSAGE_ID_ATTRIBUTE = 'data-message-id';

/** Layout works in fractions of a pixel, and reading it back rounds; less than this is no change. */
const PITCH_TOLERANCE = 0.05;

/**
 * How far the top of each drawn message lies from the top of the next, gap included, where that is not what the
 * cache holds.
 */
export function measureMessagePitches(
  slice: Element,
  heightCache: ChatHeightCache
): { id: string; pitch: number }[] {
  const items = [...slice.children].filter((child) => child.hasAttribute(MESSAGE_ID_ATTRIBUTE));
  const edges = items.map((item) => item.getBoundingClientRect().top);
  edges.push(slice.getBoundingClientRect().bottom);
  return items
    .map((item, index) => ({
      id: item.getAttribute(MESSAGE_ID_ATTRIBUTE) ?? '',
      pitch: edges[index + 1] - edges[index]
    }))
    .filter(({ id, pitch }) => {
      const known = heightCache.get(id) ?? -Infinity;
      return id !== '' && pitch > 0 && Math.abs(pitch - known) > PITCH_TOLERANCE;
    });
}
