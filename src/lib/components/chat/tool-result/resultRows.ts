import { isRecord } from '$lib/utils/json';
import type { RowRecord } from '$lib/utils/table';

const isRowList = (value: unknown): value is RowRecord[] =>
  Array.isArray(value) && value.length > 0 && value.every(isRecord);

/** The rows that a result carries; null when it is no table. */
export function resultRows(parsed: unknown): RowRecord[] | null {
  if (typeof parsed !== 'object' || parsed === null) return null;
  const { rows, documents, records } = parsed as Record<string, unknown>;
  return [rows, documents, records, parsed].find(isRowList) ?? null;
}

/** A tree mounts every entry of what one unfolds; more would hold up the window. */
const LONGEST_LIST = 5000;

/** Whether a JSON container can be shown as a tree. */
export function fitsTree(parsed: unknown): boolean {
  const waiting = [parsed];
  while (waiting.length > 0) {
    const value = waiting.pop();
    if (typeof value !== 'object' || value === null) continue;
    const members = Object.values(value);
    if (members.length > LONGEST_LIST) return false;
    waiting.push(...members);
  }
  return true;
}
