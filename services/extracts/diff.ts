import type { Row } from './storage.ts';

export interface RowChange {
  kind: 'added' | 'removed' | 'changed';
  before?: Row;
  after?: Row;
  changedColumns?: string[];
}

export interface RowDiff {
  strategy: 'key' | 'whole-row';
  keyColumns: string[];
  counts: { added: number; removed: number; changed: number };
  changes: RowChange[];
  truncated: boolean;
}

const MAX_CHANGES = 2000;

/** Compares two versions by the key columns given, else by the first shared column that identifies every row. */
export function diffRows(before: Row[], after: Row[], shared: string[], wantedKey: string[]): RowDiff {
  const found = shared.find((column) => identifies(before, column) && identifies(after, column));
  const keyColumns = wantedKey.length > 0 ? wantedKey : found ? [found] : [];
  const matchColumns = keyColumns.length > 0 ? keyColumns : shared;

  const unmatched = new Map<string, Row[]>();
  for (const row of before) {
    const key = textOf(row, matchColumns);
    const rows = unmatched.get(key);
    if (rows) rows.push(row);
    else unmatched.set(key, [row]);
  }
  const changes: RowChange[] = [];
  for (const row of after) {
    const old = unmatched.get(textOf(row, matchColumns))?.shift();
    if (!old) changes.push({ kind: 'added', after: row });
    else {
      const changedColumns = shared.filter((column) => textOf(old, [column]) !== textOf(row, [column]));
      if (changedColumns.length > 0)
        changes.push({ kind: 'changed', before: old, after: row, changedColumns });
    }
  }
  for (const row of [...unmatched.values()].flat()) changes.push({ kind: 'removed', before: row });

  const count = (kind: RowChange['kind']) => changes.filter((change) => change.kind === kind).length;
  return {
    strategy: keyColumns.length > 0 ? 'key' : 'whole-row',
    keyColumns,
    counts: { added: count('added'), removed: count('removed'), changed: count('changed') },
    changes: changes.slice(0, MAX_CHANGES),
    truncated: changes.length > MAX_CHANGES
  };
}

const textOf = (row: Row, columns: string[]) => JSON.stringify(columns.map((column) => row[column] ?? null));

function identifies(rows: Row[], column: string): boolean {
  const values = new Set(rows.map((row) => textOf(row, [column])));
  return values.size === rows.length && !values.has(textOf({}, [column]));
}
