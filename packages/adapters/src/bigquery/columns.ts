import type { RowMetadata, TableField } from '@google-cloud/bigquery';
import type { ExtractColumnType } from '../shared/contract.ts';
import { toStringCell, type Cell } from './cells.ts';

type StoredType = 'INT64' | 'DOUBLE' | 'BOOLEAN' | 'STRING';

interface ColumnType {
  /** In the file. */
  type: StoredType;
  /** As the agent and the screens know it. */
  extractType: ExtractColumnType;
}

const BY_TYPE: Record<string, ColumnType> = {
  ...sameFor({ type: 'INT64', extractType: 'integer' }, 'INTEGER', 'INT64'),
  ...sameFor({ type: 'DOUBLE', extractType: 'number' }, 'FLOAT', 'FLOAT64'),
  // As text they keep every digit.
  ...sameFor({ type: 'STRING', extractType: 'number' }, 'NUMERIC', 'BIGNUMERIC'),
  ...sameFor({ type: 'BOOLEAN', extractType: 'boolean' }, 'BOOLEAN', 'BOOL'),
  ...sameFor({ type: 'STRING', extractType: 'date' }, 'DATE', 'DATETIME', 'TIME', 'TIMESTAMP'),
  ...sameFor({ type: 'STRING', extractType: 'object' }, 'RECORD', 'STRUCT', 'JSON')
};

function sameFor(column: ColumnType, ...types: string[]): Record<string, ColumnType> {
  return Object.fromEntries(types.map((type) => [type, column]));
}

export function mapField({ type = '', mode }: TableField): ColumnType {
  if (mode === 'REPEATED') return { type: 'STRING', extractType: 'object' };
  return BY_TYPE[type] ?? { type: 'STRING', extractType: 'string' };
}

/** How a value becomes what its column in the file can hold; what can't is left out. */
const CELL_PICKERS: Record<StoredType, (cell: Cell) => unknown> = {
  INT64: toBigIntCell,
  DOUBLE: toNumberCell,
  BOOLEAN: (cell) => (typeof cell === 'boolean' ? cell : null),
  STRING: toStringCell
};

export const toColumnSource = (name: string, type: StoredType, rows: RowMetadata[]) => ({
  name,
  type,
  nullable: true,
  data: rows.map((row) => CELL_PICKERS[type](row[name])) as any[]
});

function toBigIntCell(cell: Cell): bigint | null {
  if (cell === null || cell === undefined || typeof cell === 'bigint') return cell ?? null;
  const value = unboxed(cell);
  if (typeof value === 'string' && /^\s*[+-]?\d+\s*$/.test(value)) return BigInt(value.replace('+', ''));
  const number = Number(value);
  return Number.isFinite(number) ? BigInt(Math.trunc(number)) : null;
}

function toNumberCell(cell: Cell): number | null {
  if (cell === null || cell === undefined) return null;
  if (typeof cell === 'number') return cell;
  const number = Number(unboxed(cell));
  return Number.isFinite(number) ? number : null;
}

const unboxed = (cell: Cell) => (typeof cell === 'object' && cell && 'value' in cell ? cell.value : cell);
