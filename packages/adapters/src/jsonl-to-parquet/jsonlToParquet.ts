import { createReadStream, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { createRowFile } from '../extract/rowFile.ts';
import { openEngine, writeParquet } from '../extract/writeParquet.ts';
import type { ExtractColumnType, ParquetContent } from '../shared/contract.ts';
import { distinctNames } from '../sql/columns.ts';

const DATE = /^\d{4}-\d\d-\d\d([T ]\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:?\d\d)?)?$/;
const STORED_AS: Partial<Record<ExtractColumnType, string>> = {
  integer: 'BIGINT',
  number: 'DOUBLE',
  boolean: 'BOOLEAN'
};

/**
 * Turns a file of one JSON object a line into a Parquet file. Lists and records are stored as JSON text, and a
 * column of mixed kinds as text. All rows are looked at before a column gets its type, which the conversion
 * engine's own guess from a sample doesn't do. A malformed line fails the conversion, which then leaves no
 * file behind. The work keeps its process busy: an extract's own is the place for it.
 */
export async function jsonlToParquet(jsonlPath: string, parquetPath: string): Promise<ParquetContent> {
  const folder = dirname(parquetPath);
  const rowsPath = join(folder, 'rows.json');
  try {
    const file = createRowFile(rowsPath);
    const types = new Map<string, ExtractColumnType | undefined>();
    const places = new Map<string, number>();
    let line = 0;

    for await (const text of linesOf(jsonlPath)) {
      line++;
      if (!text.trim()) continue;
      const row: (string | null)[] = new Array(places.size).fill(null);
      for (const [key, value] of Object.entries(parseRow(text, line))) {
        let place = places.get(key);
        if (place === undefined) places.set(key, (place = places.size));
        types.set(key, mergeTypes(types.get(key), value));
        row[place] = toStored(value);
      }
      file.add(row);
    }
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
  } catch (error) {
    rmSync(parquetPath, { force: true });
    throw error;
  } finally {
    rmSync(rowsPath, { force: true });
  }
}

/** Node's own line reader searches a long line from its start with every piece that arrives of it. */
async function* linesOf(path: string): AsyncGenerator<string> {
  let pieces: Buffer[] = [];
  for await (const chunk of createReadStream(path, { highWaterMark: 1024 * 1024 })) {
    let start = 0;
    for (let end; (end = chunk.indexOf('\n', start)) >= 0; start = end + 1) {
      pieces.push(chunk.subarray(start, end));
      yield Buffer.concat(pieces).toString();
      pieces = [];
    }
    pieces.push(chunk.subarray(start));
  }
  yield Buffer.concat(pieces).toString();
}

function parseRow(text: string, line: number): object {
  let row: unknown;
  try {
    row = JSON.parse(text);
  } catch {
    // The parser's own message would repeat a part of the row.
  }
  if (typeof row !== 'object' || row === null || Array.isArray(row)) throw new Error(`malformed_row:${line}`);
  return row;
}

function toStored(value: unknown): string | null {
  if (value === null) return null;
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
  // One half of a surrogate pair would make the whole line unreadable.
  return text.toWellFormed();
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
