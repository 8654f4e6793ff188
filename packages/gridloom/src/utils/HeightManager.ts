/** A half-open interval of row indices. */
export interface RowRange {
  start: number;
  end: number;
}

export interface SparseMetrics {
  total: number;
  rowHeight: number;
  viewport: number;
  /** The height given to the container, capped. */
  totalHeight: number;
  /** How far one can scroll in the dataset's pixels and in the container's. */
  scrollableNatural: number;
  scrollableDisplay: number;
  /** Dataset pixels for each pixel of the container. */
  ratio: number;
}

export interface SparseLayout {
  totalHeight: number;
  /** The rows to render, buffer included. */
  start: number;
  end: number;
  viewport: RowRange;
  /** The row at the top of the viewport, and where its top is drawn. */
  anchorIndex: number;
  anchorOffset: number;
  rowHeight: number;
  ratio: number;
}

const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

/**
 * The measured heights of rows, and the geometry that follows from them. Rows that were not measured
 * count at the average. The `Sparse` methods take one height for all rows of a dataset that may be
 * taller than any element can be.
 */
export class HeightManager {
  readonly heightCache = new Map<string, number>();
  totalMeasuredHeight = 0;
  measuredCount = 0;

  constructor(public estimatedRowHeight = 40) {}

  /** Whether the height is new. */
  setHeight(rowId: string, height: number): boolean {
    const known = this.heightCache.get(rowId);
    if (known === height) return false;
    if (known === undefined) this.measuredCount += 1;
    this.totalMeasuredHeight += height - (known ?? 0);
    this.heightCache.set(rowId, height);
    return true;
  }

  getHeight(rowId: string): number {
    return this.heightCache.get(rowId) ?? this.getAverageHeight();
  }
  hasMeasurement(rowId: string): boolean {
    return this.heightCache.has(rowId);
  }
  getAverageHeight(): number {
    return this.measuredCount > 0 ? this.totalMeasuredHeight / this.measuredCount : this.estimatedRowHeight;
  }
  getTotalHeight(rowIds: readonly string[]): number {
    return this.getOffsetForIndex(rowIds, rowIds.length);
  }

  getOffsetForIndex(rowIds: readonly string[], index: number): number {
    const average = this.getAverageHeight();
    const end = Math.min(index, rowIds.length);
    let offset = 0;
    for (let at = 0; at < end; at++) offset += this.heightCache.get(rowIds[at]) ?? average;
    return offset;
  }

  bufferRange({ start, end }: RowRange, rowCount: number, bufferSize: number): RowRange {
    return { start: Math.max(0, start - bufferSize), end: Math.min(rowCount, end + bufferSize) };
  }

  getViewportRange(rowIds: readonly string[], scrollTop: number, viewportHeight: number): RowRange {
    const average = this.getAverageHeight();
    const topEdge = Math.max(0, scrollTop);
    const bottomEdge = topEdge + Math.max(0, viewportHeight);
    let [start, end, offset] = [0, 0, 0];
    while (end < rowIds.length && offset < bottomEdge) {
      offset += this.heightCache.get(rowIds[end]) ?? average;
      end += 1;
      if (offset <= topEdge) start = end;
    }
    return { start, end };
  }

  getSparseMetrics(totalRows: number, viewportHeight: number, maxScrollHeight: number): SparseMetrics {
    const total = Math.max(0, totalRows);
    const rowHeight = this.getAverageHeight();
    const viewport = Math.max(0, viewportHeight);
    const totalHeight = Math.min(total * rowHeight, Math.max(viewport, maxScrollHeight));
    const scrollableNatural = Math.max(0, total * rowHeight - viewport);
    const scrollableDisplay = Math.max(0, totalHeight - viewport);
    const ratio = scrollableDisplay > 0 ? scrollableNatural / scrollableDisplay : 1;
    return { total, rowHeight, viewport, totalHeight, scrollableNatural, scrollableDisplay, ratio };
  }

  getSparseLayout(
    totalRows: number,
    scrollTop: number,
    viewportHeight: number,
    bufferSize: number,
    maxScrollHeight: number
  ): SparseLayout {
    const metrics = this.getSparseMetrics(totalRows, viewportHeight, maxScrollHeight);
    const { total, rowHeight, viewport, scrollableDisplay, ratio } = metrics;
    if (total === 0 || rowHeight <= 0) {
      return {
        totalHeight: total === 0 ? 0 : Math.max(0, maxScrollHeight),
        start: 0,
        end: total,
        viewport: { start: 0, end: 0 },
        anchorIndex: 0,
        anchorOffset: 0,
        rowHeight,
        ratio
      };
    }
    const clamped = clamp(scrollTop, 0, scrollableDisplay);
    const natural = clamped * ratio;
    const anchorIndex = Math.min(total - 1, Math.floor(natural / rowHeight));
    // Only the choice of the anchor is compressed: around it rows lie at their natural height.
    const anchorOffset = Math.max(0, clamped - (natural - anchorIndex * rowHeight));
    const rowsAbove = Math.min(bufferSize, anchorIndex, Math.floor(anchorOffset / rowHeight));
    const rowsBelow = Math.ceil(Math.max(0, clamped + viewport - anchorOffset) / rowHeight);
    const inView = { start: anchorIndex, end: Math.min(total, anchorIndex + rowsBelow) };
    return {
      totalHeight: metrics.totalHeight,
      start: anchorIndex - rowsAbove,
      end: this.bufferRange(inView, total, bufferSize).end,
      viewport: inView,
      anchorIndex,
      anchorOffset,
      rowHeight,
      ratio
    };
  }

  /** From a position of the container to the dataset's pixels. */
  getSparseNaturalScrollTop(
    totalRows: number,
    scrollTop: number,
    viewportHeight: number,
    maxScrollHeight: number
  ): number {
    const { scrollableDisplay, ratio } = this.getSparseMetrics(totalRows, viewportHeight, maxScrollHeight);
    return clamp(scrollTop, 0, scrollableDisplay) * ratio;
  }

  /** From the dataset's pixels to a position of the container. */
  getSparseScrollTopForOffset(
    totalRows: number,
    naturalOffset: number,
    viewportHeight: number,
    maxScrollHeight: number
  ): number {
    const metrics = this.getSparseMetrics(totalRows, viewportHeight, maxScrollHeight);
    if (metrics.total === 0 || metrics.rowHeight <= 0 || metrics.scrollableNatural <= 0) return 0;
    return Math.min(metrics.scrollableDisplay, Math.max(0, naturalOffset) / metrics.ratio);
  }

  getSparseScrollTopForIndex(
    totalRows: number,
    index: number,
    viewportHeight: number,
    maxScrollHeight: number
  ): number {
    const offset = Math.max(0, index) * this.getAverageHeight();
    return this.getSparseScrollTopForOffset(totalRows, offset, viewportHeight, maxScrollHeight);
  }

  clear(): void {
    this.heightCache.clear();
    this.totalMeasuredHeight = 0;
    this.measuredCount = 0;
  }

  remove(rowId: string): void {
    const height = this.heightCache.get(rowId);
    if (height === undefined) return;
    this.heightCache.delete(rowId);
    this.totalMeasuredHeight -= height;
    this.measuredCount -= 1;
  }

  get size(): number {
    return this.measuredCount;
  }

  setEstimatedRowHeight(height: number): void {
    this.estimatedRowHeight = height;
  }
}
