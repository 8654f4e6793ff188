import type { ExtractColumnType } from '@halcyr/shared/extracts';
import { cellValue, type RowRecord } from './table';

export const SAMPLE_LIMIT = 50;

const DATE = /^\d{4}-\d{2}-\d{2}([T ]\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:?\d{2})?)?$/;

/** The forms in which databases write dates; none that depends on a language. */
export const looksLikeDate = (text: string): boolean => DATE.test(text);

const KINDS: [ExtractColumnType, (value: unknown) => boolean][] = [
  ['integer', Number.isInteger],
  ['number', (value) => typeof value === 'number'],
  ['boolean', (value) => typeof value === 'boolean'],
  ['date', (value) => typeof value === 'string' && looksLikeDate(value)],
  ['string', (value) => typeof value === 'string'],
  ['object', (value) => typeof value === 'object']
];

/** Judged by the first values that are there, so that a long list costs no more than a short one. */
export function inferColumnType(
  rows: readonly (RowRecord | null | undefined)[],
  key: string
): ExtractColumnType {
  const samples: unknown[] = [];
  for (const row of rows) {
    const value = cellValue(row, key) ?? null;
    if (value !== null) samples.push(value);
    if (samples.length === SAMPLE_LIMIT) break;
  }
  if (samples.length === 0) return 'unknown';
  return KINDS.find(([, fits]) => samples.every(fits))?.[0] ?? 'unknown';
}

export type ColumnTypes = Record<string, ExtractColumnType>;

export function inferColumnTypes(
  rows: readonly (RowRecord | null | undefined)[],
  keys: readonly string[]
): ColumnTypes {
  const types: ColumnTypes = Object.create(null);
  for (const key of keys) types[key] = inferColumnType(rows, key);
  return types;
}

const PILLS: Partial<Record<string, [glyph: string, label: string]>> = {
  integer: ['#', 'integer'],
  number: ['#', 'number'],
  string: ['Aa', 'string'],
  boolean: ['☐', 'boolean'],
  date: ['⏱', 'date'],
  object: ['{}', 'object']
};

export const columnTypeGlyph = (type: ExtractColumnType): string => PILLS[type]?.[0] ?? '·';
export const columnTypeLabel = (type: ExtractColumnType): string => PILLS[type]?.[1] ?? '—';
