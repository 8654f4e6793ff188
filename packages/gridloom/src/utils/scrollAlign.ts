export type ScrollAlign = 'start' | 'center' | 'end' | 'auto';

/** Where the top of the viewport has to be for a row to stand as asked; null when it need not move. */
export function resolveAlignedOffset(
  align: ScrollAlign,
  rowStart: number,
  rowHeight: number,
  viewportHeight: number,
  currentTop: number
): number | null {
  const alignedToEnd = rowStart + rowHeight - viewportHeight;
  if (align === 'center') return rowStart - (viewportHeight - rowHeight) / 2;
  if (align === 'end') return alignedToEnd;
  if (align === 'auto' && rowStart >= currentTop) return alignedToEnd <= currentTop ? null : alignedToEnd;
  return rowStart;
}
