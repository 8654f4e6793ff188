import { toJson } from './json';

export type RowRecord = Record<string, unknown>;

/**
 * A row's value for a column. Keys come from the data, and a row that lacks one called `constructor`
 * must not answer with what every object has.
 */
export const cellValue = (row: RowRecord | null | undefined, key: string): unknown =>
  row && Object.hasOwn(row, key) ? row[key] : undefined;

/** A value as it reads in a cell, a copied table and a file. */
export function formatCell(value: unknown): string {
  if (value === null || value === undefined) return '';
  return typeof value === 'object' ? toJson(value) : String(value);
}

/** Measured from the end of what is in view, so that the last row reads as 100. */
export function scrollProgressPct(visibleEnd: number, total: number): number {
  if (!Number.isFinite(visibleEnd) || !Number.isFinite(total) || total <= 0) return 0;
  return Math.min(100, Math.max(0, (visibleEnd / total) * 100));
}

/** A row's number, as wide as the last one's, so that the row numbers and the tally line up. */
export const padRowIndex = (n: number, total: number): string =>
  String(n).padStart(Math.max(2, String(Math.max(total, 1)).length), '0');

/** The pages that a half-open range of rows touches, both included; `last` is before `first` for none. */
export function pageRangeFor(start: number, end: number, pageSize: number): { first: number; last: number } {
  if (pageSize <= 0 || end <= start) return { first: 0, last: -1 };
  const low = Math.max(0, start);
  return { first: Math.floor(low / pageSize), last: Math.floor(Math.max(low, end - 1) / pageSize) };
}

/** The range widened to whole pages, within the dataset. */
export function pageSpanFor(
  start: number,
  end: number,
  pageSize: number,
  rowCount: number
): { start: number; end: number } {
  const clamp = (row: number) => Math.min(Math.max(0, rowCount), Math.max(0, row));
  const { first, last } = pageRangeFor(clamp(start), clamp(end), pageSize);
  if (last < first) return { start: 0, end: 0 };
  return { start: first * pageSize, end: Math.min(rowCount, (last + 1) * pageSize) };
}
