import type { HeightManager, RowRange } from '../../utils/HeightManager';
import type { Getter } from '../../utils/reactivity.svelte';
import { EMPTY_RANGE } from './options';

/** The part of the rows' own space that the viewport shows; `top` is negative above the first row. */
export interface RowBand {
  top: number;
  height: number;
}

/** Where rows lie. Ranges are indices of the dataset. */
export interface Geometry {
  rowCount(): number;
  /** The rows in view. */
  viewportRange(): RowRange;
  /** With the buffer around them. */
  visibleRange(): RowRange;
  /** As far as the table holds them. */
  renderRange(): RowRange;
  totalHeight(): number;
  topSpacerHeight(): number;
  bottomSpacerHeight(): number;
  /** A row's place, and the top of the viewport in the same pixels. */
  locate(index: number): { start: number; height: number; currentTop: number };
  /** How far among the rows the viewport is from where it would be without a held height. */
  displacement(): number;
  /** The returned function tells how far the first row in view has moved since, by the heights that are known. */
  follow(): () => number;
  /** From those pixels to those that the container scrolls in. */
  toRowSpace(offset: number): number;
}

export interface GeometrySource {
  heights: HeightManager;
  band: Getter<RowBand>;
  bufferSize: number;
}

/** Keeps the object while the range stays the same, so that nothing that depends on it runs again. */
function deduplicated(read: Getter<RowRange>): Getter<RowRange> {
  let last = EMPTY_RANGE;
  const range = $derived.by(() => {
    const next = read();
    if (next.start !== last.start || next.end !== last.end) last = next;
    return last;
  });
  return () => range;
}

export interface DenseSource extends GeometrySource {
  rowIds: Getter<readonly string[]>;
  /** The whole height at which the rows are held while it may not change, else null. */
  heldHeight: Getter<number | null>;
}

/** Every row is in the table and has a height of its own. */
export function createDenseGeometry({
  heights,
  band,
  bufferSize,
  rowIds,
  heldHeight
}: DenseSource): Geometry {
  const startOf = (index: number) => heights.getOffsetForIndex(rowIds(), index);
  const measuredHeight = $derived(heights.getTotalHeight(rowIds()));
  const totalHeight = $derived(heldHeight() ?? measuredHeight);
  /** Where the viewport begins among the rows. At a held height its place is a share of the way. */
  const top = $derived.by(() => {
    const { top, height } = band();
    const way = totalHeight - height;
    if (heldHeight() === null || way <= 0) return top;
    return (Math.min(way, Math.max(0, top)) / way) * Math.max(0, measuredHeight - height);
  });
  /** From a place among the rows to where it is drawn. */
  const drawnAt = (offset: number) => offset - top + band().top;

  const viewportRange = deduplicated(() => heights.getViewportRange(rowIds(), top, band().height));
  const visibleRange = deduplicated(() => {
    const inView = viewportRange();
    const range = heights.bufferRange(inView, rowIds().length, bufferSize);
    if (heldHeight() === null) return range;
    // Only as many as fit between the ends.
    while (range.start < inView.start && drawnAt(startOf(range.start)) < 0) range.start++;
    while (range.end > inView.end && drawnAt(startOf(range.end)) > totalHeight) range.end--;
    return range;
  });
  const topSpacerHeight = $derived(Math.max(0, drawnAt(startOf(visibleRange().start))));
  const bottomSpacerHeight = $derived(Math.max(0, totalHeight - drawnAt(startOf(visibleRange().end))));
  return {
    rowCount: () => rowIds().length,
    viewportRange,
    visibleRange,
    renderRange: visibleRange,
    totalHeight: () => totalHeight,
    topSpacerHeight: () => topSpacerHeight,
    bottomSpacerHeight: () => bottomSpacerHeight,
    locate: (index) => ({
      start: startOf(index),
      height: heights.getHeight(rowIds()[index]),
      currentTop: top
    }),
    displacement: () => top - band().top,
    follow() {
      const first = viewportRange().start;
      const start = startOf(first);
      return () => startOf(first) - start;
    },
    toRowSpace: (offset) => offset
  };
}

export interface SparseSource extends GeometrySource {
  /** Runs again whoever reads it when a height changes. */
  trackHeights: () => void;
  totalRows: Getter<number>;
  dataOffset: Getter<number>;
  residentRows: Getter<number>;
  maxScrollHeight: Getter<number>;
}

/** The table holds a window of a dataset whose rows all count at one height. */
export function createSparseGeometry({
  heights,
  band,
  bufferSize,
  trackHeights,
  totalRows,
  dataOffset,
  residentRows,
  maxScrollHeight
}: SparseSource): Geometry {
  const layout = $derived.by(() => {
    trackHeights();
    return heights.getSparseLayout(totalRows(), band().top, band().height, bufferSize, maxScrollHeight());
  });
  const viewportRange = deduplicated(() => layout.viewport);
  const visibleRange = deduplicated(() => ({ start: layout.start, end: layout.end }));
  const renderRange = deduplicated(() => {
    const visible = visibleRange();
    const windowStart = dataOffset();
    const windowEnd = windowStart + residentRows();
    const start = Math.min(Math.max(visible.start, windowStart), windowEnd);
    const end = Math.min(visible.end, windowEnd);
    return end > start ? { start, end } : { start: visible.start, end: visible.start };
  });
  const topSpacerHeight = $derived(
    Math.round(
      Math.max(0, layout.anchorOffset + (renderRange().start - layout.anchorIndex) * layout.rowHeight)
    )
  );
  const bottomSpacerHeight = $derived.by(() => {
    const { start, end } = renderRange();
    return Math.max(0, layout.totalHeight - topSpacerHeight - (end - start) * layout.rowHeight);
  });
  return {
    rowCount: totalRows,
    viewportRange,
    visibleRange,
    renderRange,
    totalHeight: () => layout.totalHeight,
    topSpacerHeight: () => topSpacerHeight,
    bottomSpacerHeight: () => bottomSpacerHeight,
    locate(index) {
      const height = heights.getAverageHeight();
      const { top, height: viewport } = band();
      return {
        start: index * height,
        height,
        currentTop: heights.getSparseNaturalScrollTop(totalRows(), top, viewport, maxScrollHeight())
      };
    },
    displacement: () => 0,
    // Rows are drawn around the one at the top of the viewport, which stays where it is.
    follow: () => () => 0,
    toRowSpace: (offset) =>
      heights.getSparseScrollTopForOffset(totalRows(), offset, band().height, maxScrollHeight())
  };
}
