import { EXTRACT_COMPARE_ROW_CAP } from '@halcyr/shared/extracts';
import type { ExtractDiffResult } from '$bridge/types';

/** Two versions by their places in the list of those that can be read; −1 where there is none. */
export interface ComparePair {
  base: number;
  target: number;
}

/** What nobody has chosen yet follows the version in view, which is compared with the one before it. */
export function resolveComparePair({
  versionCount,
  viewingIndex,
  baseIndex,
  targetIndex
}: {
  versionCount: number;
  viewingIndex: number;
  baseIndex?: number | null;
  targetIndex?: number | null;
}): ComparePair {
  // There may be fewer versions by now than when they were chosen.
  const within = (index: number) => Math.min(Math.max(index, 0), versionCount - 1);
  const target = within(targetIndex ?? viewingIndex);
  return { base: within(baseIndex ?? target - 1), target };
}

interface Counted {
  rowCount: number;
}

/** Whether a version is too long for its rows to be compared. */
export const isOverCompareRowCap = (base?: Counted | null, target?: Counted | null): boolean =>
  Boolean(base && target && Math.max(base.rowCount, target.rowCount) > EXTRACT_COMPARE_ROW_CAP);

/** Names a comparison: as long as it stays the same, so does the answer. */
export const compareRequestId = (
  aId: string,
  bId: string,
  keyColumns: readonly string[],
  { aStorageKey, bStorageKey, retryEpoch = 0 }: CompareRequestOptions = {}
): string => JSON.stringify([aId, bId, keyColumns, aStorageKey ?? null, bStorageKey ?? null, retryEpoch]);

export interface CompareRequestOptions {
  aStorageKey?: string;
  bStorageKey?: string;
  /** Counts how often it was tried again. */
  retryEpoch?: number;
}

/** The list of changes may have been cut short; the counts never are. */
export const totalChangeCount = ({ added, removed, changed }: ExtractDiffResult['counts']): number =>
  added + removed + changed;

export interface NumericDelta {
  /** Signed. */
  percent: number;
  direction: 'up' | 'down';
}

/** By how much a figure has moved; null for what is none, and where nothing can be said. */
export function numericDelta(before: unknown, after: unknown): NumericDelta | null {
  if (typeof before !== 'number' || typeof after !== 'number' || before === after) return null;
  // Measured by its size, or a rise from below zero would read as a fall.
  const percent = ((after - before) / Math.abs(before)) * 100;
  return Number.isFinite(percent) ? { percent, direction: percent > 0 ? 'up' : 'down' } : null;
}

export type DeltaEmphasis = 'subtle' | 'normal' | 'strong';

/** Below one percent a change is mostly noise; from ten on it is worth a question. */
export function deltaEmphasis(percent: number): DeltaEmphasis {
  const size = Math.abs(percent);
  if (size < 1) return 'subtle';
  return size < 10 ? 'normal' : 'strong';
}
