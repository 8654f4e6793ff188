import type { TableField } from '@google-cloud/bigquery';
import type { ExtractColumnType } from '../shared/contract.ts';
import type { ResultColumn } from '../sql/columns.ts';
import { toStringCell, type Cell } from './values.ts';

/** A column of a file, with how a value becomes what the file can hold; what can't is left out. */
export interface StoredField extends ResultColumn {
  pick(cell: Cell): string | null;
}

type StoredType = 'BIGINT' | 'DOUBLE' | 'BOOLEAN' | 'VARCHAR';

const KINDS: [types: string[], storedAs: StoredType, type: ExtractColumnType][] = [
  [['INTEGER', 'INT64'], 'BIGINT', 'integer'],
  [['FLOAT', 'FLOAT64'], 'DOUBLE', 'number'],
  // As text they keep every digit.
  [['NUMERIC', 'BIGNUMERIC'], 'VARCHAR', 'number'],
  [['BOOLEAN', 'BOOL'], 'BOOLEAN', 'boolean'],
  [['DATE', 'DATETIME', 'TIME', 'TIMESTAMP'], 'VARCHAR', 'date'],
  [['RECORD', 'STRUCT', 'JSON'], 'VARCHAR', 'object']
];

const CELL_PICKERS: Record<StoredType, StoredField['pick']> = {
  BIGINT: toIntegerCell,
  DOUBLE: toNumberCell,
  BOOLEAN: (cell) => (typeof cell === 'boolean' ? String(cell) : null),
  VARCHAR: toStringCell
};

export function mapField({ name, type, mode }: TableField): StoredField {
  const kind = KINDS.find(([types]) => types.includes(type!));
  const [, storedAs, extractType] =
    mode === 'REPEATED'
      ? ([[], 'VARCHAR', 'object'] as const)
      : (kind ?? ([[], 'VARCHAR', 'string'] as const));
  return {
    name: name!,
    type: extractType,
    toJson: (raw) => raw,
    storedAs: () => storedAs,
    pick: CELL_PICKERS[storedAs]
  };
}

function toIntegerCell(cell: Cell): string | null {
  const value = unboxed(cell);
  if (value === null || value === undefined) return null;
  if (typeof value === 'string' && /^\s*[+-]?\d+\s*$/.test(value)) return value.trim().replace('+', '');
  const number = Math.trunc(Number(value));
  return Number.isFinite(number) ? String(BigInt(number)) : null;
}

function toNumberCell(cell: Cell): string | null {
  if (cell === null || cell === undefined) return null;
  const number = Number(unboxed(cell));
  return typeof cell === 'number' || Number.isFinite(number) ? String(number) : null;
}

const unboxed = (cell: Cell) => (typeof cell === 'object' && cell && 'value' in cell ? cell.value : cell);
