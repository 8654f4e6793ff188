import { isRecord } from '$lib/chat/json';
import type { RowRecord } from '$lib/utils/table';

const isRowList = (value: unknown): value is RowRecord[] =>
  Array.isArray(value) && value.length > 0 && value.every(isRecord);

/** The rows that a result carries; null when it is no table. */
export function resultRows(parsed: unknown): RowRecord[] | null {
  if (typeof parsed !== 'object' || parsed === null) return null;
  const { rows, documents, records } = parsed as Record<string, unknown>;
  return [rows, documents, records, parsed].find(isRowList) ?? null;
}

/** Every key of the rows, in the order in which they first appear. */
export const columnsOf = (rows: readonly RowRecord[]): string[] => [...new Set(rows.flatMap(Object.keys))];

/** A value as it reads in a cell, a copied table and a file. */
export function formatCell(value: unknown): string {
  if (value === null || value === undefined) return '';
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}
