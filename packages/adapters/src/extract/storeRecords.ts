import { dirname, join } from 'node:path';
import type { ExtractColumnType, ParquetContent } from '../shared/contract.ts';
import { distinctNames } from '../sql/columns.ts';
import { createRowFile } from './rowFile.ts';
import { openEngine, writeParquet } from './writeParquet.ts';

const DATE = /^\d{4}-\d\d-\d\d([T ]\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:?\d\d)?)?$/;
const STORED_AS: Partial<Record<ExtractColumnType, string>> = {
  integer: 'BIGINT',
  number: 'DOUBLE',
  boolean: 'BOOLEAN'
};

/**
 * Writes the records that `read` hands over into the Parquet file, by way of the disk. Each may have fields of its
 * own: all are looked at before a column gets its type, which the conversion engine's own guess from a sample
 * doesn't do. Lists and records are stored as JSON text, and a column of mixed kinds as text.
 */
export async function storeRecords(
  parquetPath: string,
  read: (add: (record: object) => void) => Promise<void>
): Promise<ParquetContent> {
  const folder = dirname(parquetPath);
  const file = createRowFile(join(folder, 'rows.json'));
  const types = new Map<string, ExtractColumnType | undefined>();
  const places = new Map<string, number>();
  await read((record) => {
    const row: (string | null)[] = new Array(places.size).fill(null);
    for (const [key, value] of Object.entries(record)) {
      // Old documents of MongoDB have fields that are there without a value.
      if (value === undefined) continue;
      let place = places.get(key);
      if (place === undefined) places.set(key, (place = places.size));
      types.set(key, mergeTypes(types.get(key), value));
      row[place] = toStored(value);
    }
    file.add(row);
  });
  const rows = file.close();

  const keys = [...places.keys()];
  const columns = distinctNames(keys);
  const typeOf = (index: number) => types.get(keys[index]) ?? 'unknown';
  await writeParquet(
    await openEngine(folder),
    rows,
    columns.map((name, index) => ({ name, storedAs: STORED_AS[typeOf(index)] ?? 'VARCHAR' })),
    parquetPath
  );
  return {
    columnDescriptors: columns.map((key, index) => ({ key, type: typeOf(index) })),
    columns,
    rowCount: rows.rowCount
  };
}

function toStored(value: unknown): string | null {
  if (value === null) return null;
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

/** The type that fits all values so far; "unknown" for a column of mixed kinds. */
function mergeTypes(known: ExtractColumnType | undefined, value: unknown): ExtractColumnType | undefined {
  if (value === null) return known;
  const type = typeOfValue(value);
  if (known === undefined || known === type) return type;
  const both = [known, type];
  if (both.every((one) => one === 'integer' || one === 'number')) return 'number';
  if (both.every((one) => one === 'date' || one === 'string')) return 'string';
  return 'unknown';
}

function typeOfValue(value: unknown): ExtractColumnType {
  if (typeof value === 'number') return Number.isSafeInteger(value) ? 'integer' : 'number';
  if (typeof value === 'string') return DATE.test(value) ? 'date' : 'string';
  return typeof value === 'boolean' ? 'boolean' : 'object';
}
