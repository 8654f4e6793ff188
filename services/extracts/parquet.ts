import {
  DuckDBDecimalValue,
  DuckDBInstance,
  DuckDBTimestampTZValue,
  DuckDBTimestampValue,
  JsonDuckDBValueConverter as toPlain,
  type DuckDBConnection,
  type DuckDBType,
  type DuckDBValue
} from '@duckdb/node-api';
import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import type { Row } from './storage.ts';

export interface ParquetReader {
  /** Rows in the file's order; a number that JSON can't hold exactly comes as text. */
  rows(path: string, columns: ColumnDescriptor[], offset: number, limit: number): Promise<Row[]>;
  close(): void;
}

export function createParquetReader(): ParquetReader {
  let connection: Promise<DuckDBConnection> | null = null;

  async function connect(): Promise<DuckDBConnection> {
    // A page is of one row group: more threads only take the processor from the application beside it.
    const opened = await (await DuckDBInstance.create(':memory:', { threads: '1' })).connect();
    // A stored file never changes, so where its rows lie is read once.
    await opened.run('LOAD parquet; SET parquet_metadata_cache = true');
    return opened;
  }

  return {
    async rows(path, columns, offset, limit) {
      connection ??= connect();
      const page = 'SELECT * FROM read_parquet($1) LIMIT $2 OFFSET $3';
      const result = await (await connection).runAndReadAll(page, [path, limit, offset]);
      // By position: the engine renames a column whose name differs from another's by its case only.
      const keys = result.columnNames().map((name, index) => columns[index]?.key ?? name);
      const isJson = result.columnTypes().map((type) => type.alias === 'JSON');
      const cell = (value: unknown, index: number) =>
        isJson[index] && typeof value === 'string' ? JSON.parse(value) : value;
      return result
        .convertRows(toCell)
        .map((cells) => Object.fromEntries(keys.map((key, index) => [key, cell(cells[index], index)])));
    },
    close() {
      void connection?.then((open) => open.closeSync());
      connection = null;
    }
  };
}

/** Decimal digits that a number holds exactly. */
const EXACT_DIGITS = 15;

function toCell(value: DuckDBValue, type: DuckDBType): unknown {
  if (typeof value === 'bigint' && Number.isSafeInteger(Number(value))) return Number(value);
  if (value instanceof DuckDBDecimalValue && String(value.value).length <= EXACT_DIGITS)
    return value.toDouble();
  // With their microseconds, and "infinity", which have no place in a Date.
  if (value instanceof DuckDBTimestampTZValue)
    return String(new DuckDBTimestampValue(value.micros)).replace(/ (.*)/, 'T$1Z');
  if (value instanceof DuckDBTimestampValue) return value.toString().replace(' ', 'T');
  return toPlain(value, type, toPlain);
}
