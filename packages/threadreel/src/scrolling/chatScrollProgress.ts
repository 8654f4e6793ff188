import type { ScrollDirection } from './chatScrollIntent';
import { getMaxScroll, type ScrollGeometry } from './chatScrollPolicy';

export const clampProgress = (progress: number) => Math.min(1, Math.max(0, progress));

export const clampScrollTop = (scrollTop: number, maxScroll: number) =>
  Math.min(maxScroll, Math.max(0, scrollTop));

/** From 0 at the top to 1 at the bottom; 1 where there is nothing to scroll. */
export function getScrollProgress(geometry: ScrollGeometry): number {
  const maxScroll = getMaxScroll(geometry);
  return maxScroll === 0 ? 1 : clampProgress(geometry.scrollTop / maxScroll);
}

export function didProgressMoveWithDirection(
  direction: ScrollDirection,
  previous: ScrollGeometry,
  current: ScrollGeometry
): boolean {
  const moved = getScrollProgress(current) - getScrollProgress(previous);
  return direction === 'down' ? moved >= 0 : moved <= 0;
}

/** Where to move so that a change of height hasn't thrown the reader back against the way they scroll. */
export function preserveDirectionalScrollProgressTarget({
  direction,
  previous,
  current,
  minAdjustmentPx = 1
}: {
  direction: ScrollDirection;
  previous: ScrollGeometry;
  current: ScrollGeometry;
  minAdjustmentPx?: number;
}): number | null {
  const maxScroll = getMaxScroll(current);
  if (maxScroll === 0) return null;
  const target = getScrollProgress(previous) * maxScroll;
  const missing = direction === 'down' ? target - current.scrollTop : current.scrollTop - target;
  return missing > minAdjustmentPx ? clampScrollTop(target, maxScroll) : null;
}

interface DirectionalInput {
  direction: ScrollDirection;
  capturedAt: number;
}

type DirectionalScroll = DirectionalInput & ScrollGeometry;

export interface ChatScrollProgressOptions {
  activeWindowMs?: number;
  movementThresholdPx?: number;
  minAdjustmentPx?: number;
}

/** For a moment after each input, keeps the reader's share of the way from moving against their direction. */
export class ChatScrollProgressPreserver {
  private readonly activeWindowMs: number;
  private readonly movementThresholdPx: number;
  private readonly minAdjustmentPx: number;
  private lastDirectionalScroll: DirectionalScroll | null = null;
  private pendingDirection: DirectionalInput | null = null;

  constructor({
    activeWindowMs = 700,
    movementThresholdPx = 1,
    minAdjustmentPx = 1
  }: ChatScrollProgressOptions = {}) {
    this.activeWindowMs = activeWindowMs;
    this.movementThresholdPx = movementThresholdPx;
    this.minAdjustmentPx = minAdjustmentPx;
  }

  recordScrollIntent(direction: ScrollDirection, current: ScrollGeometry, now: number): void {
    const baseline = this.lastDirectionalScroll;
    this.pendingDirection = { direction, capturedAt: now };
    const continues = baseline?.direction === direction && this.isFresh(baseline, now);
    this.lastDirectionalScroll = this.advance(continues ? baseline : null, direction, current, now);
  }

  recordUserScroll(previousScrollTop: number, current: ScrollGeometry, now: number): void {
    const baseline = this.lastDirectionalScroll;
    const direction = this.pendingDirection?.direction ?? baseline?.direction;
    if (!direction) return;
    const moved = (from: number) => {
      const distance = current.scrollTop - from;
      return (direction === 'down' ? distance : -distance) > this.movementThresholdPx;
    };
    if (!moved(previousScrollTop) && !(baseline && moved(baseline.scrollTop))) return;
    const continues = baseline?.direction === direction;
    this.lastDirectionalScroll = this.advance(continues ? baseline : null, direction, current, now);
    this.pendingDirection = { direction, capturedAt: now };
  }

  getPreservationTarget(current: ScrollGeometry, now: number): number | null {
    const previous = this.lastDirectionalScroll;
    if (!previous) return null;
    if (!this.isFresh(previous, now)) {
      this.reset();
      return null;
    }
    const { direction } = previous;
    const { minAdjustmentPx } = this;
    return preserveDirectionalScrollProgressTarget({ direction, previous, current, minAdjustmentPx });
  }

  getActiveDirection(now: number): ScrollDirection | null {
    const records = [this.lastDirectionalScroll, this.pendingDirection];
    return records.find((record) => record && this.isFresh(record, now))?.direction ?? null;
  }

  isActive(now: number): boolean {
    return this.getActiveDirection(now) !== null;
  }

  /**
   * Goes on from where the list moved itself. Only input keeps the preserver active: were a correction to do so,
   * an answer that keeps growing would carry the text away from a reader who stopped scrolling long ago.
   */
  commitAdjustment(current: ScrollGeometry): void {
    const baseline = this.lastDirectionalScroll;
    if (baseline) this.lastDirectionalScroll = { ...baseline, ...current };
  }

  reset(): void {
    this.lastDirectionalScroll = null;
    this.pendingDirection = null;
  }

  /** Growth that threw the reader back leaves the earlier, further place standing as the one to return to. */
  private advance(
    baseline: DirectionalScroll | null,
    direction: ScrollDirection,
    current: ScrollGeometry,
    now: number
  ): DirectionalScroll {
    const wasThrownBack = baseline && !didProgressMoveWithDirection(direction, baseline, current);
    return { ...(wasThrownBack ? baseline : current), direction, capturedAt: now };
  }

  private isFresh({ capturedAt }: DirectionalInput, now: number): boolean {
    return now - capturedAt <= this.activeWindowMs;
  }
}
