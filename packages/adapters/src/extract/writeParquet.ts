import { dirname } from 'node:path';
import type { DuckDBConnection } from '@duckdb/node-api';
import type { RowFile } from './rowFile.ts';

export interface StoredColumn {
  name: string;
  /** The engine's name of the column's type in the Parquet file. */
  storedAs: string;
}

const MB = 1024 * 1024;
const WIDE_ROW_BYTES = 4096;

/** Writes the Parquet file. A column with a value that its type can't hold becomes text, so nothing is lost. */
export async function writeParquet(rows: RowFile, found: StoredColumn[], parquetPath: string): Promise<void> {
  // The format knows no file without columns.
  const columns = found.length ? found : [{ name: 'column', storedAs: 'VARCHAR' }];
  const isWide = rows.bytes / Math.max(1, rows.rowCount) > WIDE_ROW_BYTES;
  const { DuckDBInstance } = await import('@duckdb/node-api');
  const engine = await DuckDBInstance.create(':memory:', {
    threads: '1',
    memory_limit: `${Math.ceil((isWide ? 200 : 100) + (10 * rows.longestLine) / MB)}MB`,
    temp_directory: dirname(parquetPath),
    autoinstall_known_extensions: 'false',
    autoload_known_extensions: 'false'
  });
  const connection = await engine.connect();
  try {
    const write = (types: string[]) =>
      connection.run(
        `copy (select ${columns.map(({ name }, index) => `c${index} as ${quote(name, '"')}`)}
           from ${rowsAs(types, rows)})
         to ${quote(parquetPath)} (format parquet, row_group_size ${isWide ? 2048 : 20480})`
      );
    const types = columns.map((column) => column.storedAs);
    try {
      await write(types);
    } catch (error) {
      const unfit = await findUnfit(connection, types, rows);
      if (!unfit.includes(true)) throw error;
      await write(types.map((type, index) => (unfit[index] ? 'VARCHAR' : type)));
    }
  } finally {
    connection.closeSync();
    engine.closeSync();
  }
}

/** For each column, whether a value in it would be lost in its type. */
async function findUnfit(connection: DuckDBConnection, types: string[], rows: RowFile): Promise<boolean[]> {
  const lost = types.map(
    (type, index) =>
      `coalesce(bool_or(c${index} is not null and try_cast(c${index} as ${type}) is null), false)`
  );
  const asText = rowsAs(
    types.map(() => 'VARCHAR'),
    rows
  );
  const answer = await connection.runAndReadAll(`select ${lost} from ${asText}`);
  return answer.getRows()[0] as boolean[];
}

/** Types are always declared: guessing from the first rows loses values without an error. */
function rowsAs(types: string[], { path, longestLine }: RowFile): string {
  const columns = types.map((type, index) => `c${index}: '${type}'`);
  // A character takes up to three bytes in the file.
  const longest = Math.max(16 * MB, 3 * longestLine + 1024);
  return `read_json(${quote(path)}, format = 'newline_delimited', columns = {${columns}}, maximum_object_size = ${longest})`;
}

const quote = (text: string, mark = "'") => mark + text.replaceAll(mark, mark + mark) + mark;
