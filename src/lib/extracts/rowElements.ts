import type { BodyRow, DataBodyRow } from '@halcyr/gridloom';
import type { Slot } from './extractRows.svelte';

/** The rows that are drawn. The element of each is known by its place counted from `origin`. */
export interface DrawnRows {
  rows: DataBodyRow<Slot>[];
  start: number;
  end: number;
  origin: number;
}

export const NO_ROWS: DrawnRows = { rows: [], start: 0, end: 0, origin: 0 };

/**
 * Rows that stay in view keep their elements. Those of another place take over the elements of the ones before:
 * while one drags through a million rows, making them anew for each frame would take longer than the frame.
 */
export function drawRows(before: DrawnRows, pageRows: readonly BodyRow<Slot>[]): DrawnRows {
  const rows = pageRows.filter((row) => row.isData());
  const start = rows[0]?.original.index ?? 0;
  const end = start + rows.length;
  const isNear = start < before.end && end > before.start;
  return { rows, start, end, origin: before.origin + (isNear ? 0 : start - before.start) };
}
