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

/** Every row is in the table and has a height of its own. */
export function createDenseGeometry({
  heights,
  band,
  bufferSize,
  rowIds
}: GeometrySource & { rowIds: Getter<readonly string[]> }): Geometry {
  const viewportRange = deduplicated(() => heights.getViewportRange(rowIds(), band().top, band().height));
  const visibleRange = deduplicated(() => heights.bufferRange(viewportRange(), rowIds().length, bufferSize));
  const totalHeight = $derived(heights.getTotalHeight(rowIds()));
  const startOf = (index: number) => heights.getOffsetForIndex(rowIds(), index);
  const topSpacerHeight = $derived(startOf(visibleRange().start));
  const bottomSpacerHeight = $derived(Math.max(0, totalHeight - startOf(visibleRange().end)));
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
      currentTop: band().top
    }),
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
  maxScrollHeight: number;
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
    return heights.getSparseLayout(totalRows(), band().top, band().height, bufferSize, maxScrollHeight);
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
    Math.max(0, layout.anchorOffset + (renderRange().start - layout.anchorIndex) * layout.rowHeight)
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
        currentTop: heights.getSparseNaturalScrollTop(totalRows(), top, viewport, maxScrollHeight)
      };
    },
    // Rows are drawn around the one at the top of the viewport, which stays where it is.
    follow: () => () => 0,
    toRowSpace: (offset) =>
      heights.getSparseScrollTopForOffset(totalRows(), offset, band().height, maxScrollHeight)
  };
}
