import { getNodeSourceLength } from './nodeWalk';
import type { Token } from './token';

/** How many characters of the source one segment covers. */
export const ROOT_SEGMENT_SPAN = 4096;

/** A run of neighbouring roots that is rendered as one keyed entry. */
export interface RootSegment {
  id: number;
  tokens: Token[];
}

interface Position {
  index: number;
  offset: number;
}

interface Segmentation {
  roots: Token[];
  segments: RootSegment[];
  /** Where each segment begins. */
  starts: Position[];
  end: Position;
}

/**
 * Groups the roots of a document, so that a flush of a stream compares a few segments and not every root.
 * A segment whose roots didn't change stays the same object.
 */
export class RootSegments {
  private current: Segmentation | undefined;

  get(roots: readonly Token[]): RootSegment[] | undefined {
    return this.current?.roots === roots ? this.current.segments : undefined;
  }

  clear(): void {
    this.current = undefined;
  }

  /** Rebuilds from the segment that holds root `startIndex`; the roots before it are the previous ones. */
  prepare(roots: Token[], startIndex: number, startOffset: number): void {
    const previous = this.current;
    const kept = previous ? countKeptSegments(previous, roots, startIndex, startOffset) : 0;
    const segments = previous?.segments.slice(0, kept) ?? [];
    const starts = previous?.starts.slice(0, kept) ?? [];
    let { index, offset } = previous && kept > 0 ? startAfter(previous, kept) : { index: 0, offset: 0 };
    let candidate = kept;

    while (index < roots.length) {
      const id = bucketOf(offset);
      const start = { index, offset };
      while (index < roots.length && bucketOf(offset) === id) offset += getNodeSourceLength(roots[index++]);

      while (previous && candidate < previous.segments.length && previous.segments[candidate].id < id)
        candidate++;
      const before = previous?.segments[candidate];
      const isUnchanged = before?.id === id && segmentHoldsTokens(before, roots, start.index, index);
      segments.push(isUnchanged ? before : { id, tokens: roots.slice(start.index, index) });
      starts.push(start);
    }
    this.current = { roots, segments, starts, end: { index, offset } };
  }
}

const bucketOf = (offset: number): number => Math.floor(offset / ROOT_SEGMENT_SPAN);

const startAfter = (segmentation: Segmentation, kept: number): Position =>
  segmentation.starts[kept] ?? segmentation.end;

function countKeptSegments(
  previous: Segmentation,
  roots: readonly Token[],
  startIndex: number,
  startOffset: number
): number {
  if (startIndex === 0 || startIndex > previous.end.index || startIndex > roots.length) return 0;
  let kept = previous.segments.length;
  while (kept > 0 && startAfter(previous, kept).index > startIndex) kept--;
  // The next root may still belong to the last kept segment, which then has to take it in.
  if (kept > 0 && bucketOf(startAfter(previous, kept).offset) === previous.segments[kept - 1].id) kept--;
  const rebuildStart = startAfter(previous, kept);
  const isTrusted = rebuildStart.index !== startIndex || rebuildStart.offset === startOffset;
  return isTrusted ? kept : 0;
}

function segmentHoldsTokens(
  segment: RootSegment,
  roots: readonly Token[],
  start: number,
  end: number
): boolean {
  return (
    segment.tokens.length === end - start && segment.tokens.every((token, i) => token === roots[start + i])
  );
}
