import type { DuckDBConnection } from '@duckdb/node-api';
import type { RowFile } from './rowFile.ts';

export interface StoredColumn {
  name: string;
  /** The engine's name of the column's type in the Parquet file. */
  storedAs: string;
}

const MB = 1024 * 1024;

/**
 * Rows are held until their group is complete, so a group ends by its weight. The engine allows that only
 * without its promise to keep the order; with the one thread that it has here, they keep it all the same.
 */
const GROUPS = `row_group_size 20480, row_group_size_bytes '16MB'`;

/**
 * Loads the conversion engine, which takes a while: start it when there is something else to wait for. It stays
 * open, since the process ends with the file, and that is the quickest way to free it.
 */
export async function openEngine(folder: string): Promise<DuckDBConnection> {
  const { DuckDBInstance } = await import('@duckdb/node-api');
  const engine = await DuckDBInstance.create(':memory:', {
    threads: '1',
    preserve_insertion_order: 'false',
    temp_directory: folder,
    autoinstall_known_extensions: 'false',
    autoload_known_extensions: 'false'
  });
  return engine.connect();
}

/** Writes the Parquet file. A column with a value that its type can't hold becomes text, so nothing is lost. */
export async function writeParquet(
  connection: DuckDBConnection,
  rows: RowFile,
  found: StoredColumn[],
  parquetPath: string
): Promise<void> {
  // The format knows no file without columns.
  const columns = found.length ? found : [{ name: 'column', storedAs: 'VARCHAR' }];
  // What reading the rows has left behind makes room for the engine.
  globalThis.gc?.();
  const longestRow = Math.max(16 * MB, rows.longestRow + 1024);
  const source = `read_json([${rows.paths.map((path) => quote(path))}], format = 'array', records = false,
    columns = {row: 'VARCHAR[]'}, maximum_object_size = ${longestRow})`;
  const write = (types: string[]) =>
    connection.run(
      `copy (select ${columns.map(({ name }, index) => `${valueOf(index, types[index])} as ${quote(name, '"')}`)}
           from ${source})
         to ${quote(parquetPath)} (format parquet, ${GROUPS}, dictionary_size_limit 1000)`
    );
  const types = columns.map((column) => column.storedAs);
  try {
    await write(types);
  } catch (error) {
    const unfit = await findUnfit(connection, types, source);
    if (!unfit.includes(true)) throw error;
    await write(types.map((type, index) => (unfit[index] ? 'VARCHAR' : type)));
  }
}

/** For each column, whether a value in it would be lost in its type. */
async function findUnfit(connection: DuckDBConnection, types: string[], source: string): Promise<boolean[]> {
  const lost = types.map(
    (type, index) =>
      `coalesce(bool_or(${valueOf(index)} is not null and try_cast(${valueOf(index)} as ${type}) is null), false)`
  );
  const answer = await connection.runAndReadAll(`select ${lost} from ${source}`);
  return answer.getRows()[0] as boolean[];
}

/** Types are always declared: guessing from the first rows loses values without an error. */
const valueOf = (index: number, type = 'VARCHAR') => `row[${index + 1}]::${type}`;

export const quote = (text: string, mark = "'") => mark + text.replaceAll(mark, mark + mark) + mark;
