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

/** Compares two versions by the key columns given, else by a shared column that identifies every row. */
export function diffRows(before: Row[], after: Row[], shared: string[], wantedKey: string[]): RowDiff {
  const keyColumns = wantedKey.length > 0 ? wantedKey : findKey(before, after, shared);

  // Several rows may share a key: those that stayed as they are must not be taken for others that changed.
  const kept = rowsBy(before, shared);
  const others = after.filter((row) => !kept.take(row));
  const unmatched = rowsBy(kept.rest(), keyColumns.length > 0 ? keyColumns : shared);
  const changes = others.map((row): RowChange => {
    const old = unmatched.take(row);
    if (!old) return { kind: 'added', after: row };
    const changedColumns = shared.filter((column) => textOf(old, [column]) !== textOf(row, [column]));
    return { kind: 'changed', before: old, after: row, changedColumns };
  });
  for (const row of unmatched.rest()) changes.push({ kind: 'removed', before: row });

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

function rowsBy(rows: Row[], columns: string[]) {
  const found = new Map<string, Row[]>();
  for (const row of rows) {
    const key = textOf(row, columns);
    const alike = found.get(key);
    if (alike) alike.push(row);
    else found.set(key, [row]);
  }
  return {
    /** The next one that has the same values in these columns; it is given once. */
    take: (row: Row) => found.get(textOf(row, columns))?.shift(),
    rest: () => [...found.values()].flat()
  };
}

/** Of the columns that identify every row, the one that both versions have most values of: figures may change all at once. */
function findKey(before: Row[], after: Row[], shared: string[]): string[] {
  let best: string[] = [];
  let most = -1;
  for (const column of shared) {
    const old = identities(before, column);
    const now = old && identities(after, column);
    if (!now) continue;
    const common = [...now].filter((value) => old.has(value)).length;
    if (common <= most) continue;
    best = [column];
    most = common;
  }
  return best;
}

/** The values of a column, or null where one is missing or stands in two rows. */
function identities(rows: Row[], column: string): Set<string> | null {
  const values = new Set([textOf({}, [column])]);
  for (const row of rows) {
    const value = textOf(row, [column]);
    if (values.has(value)) return null;
    values.add(value);
  }
  return values;
}
