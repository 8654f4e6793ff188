import { dirname, join } from 'node:path';
import type { ParquetContent } from '../shared/contract.ts';
import { CONNECT_TIMEOUT_MS } from '../shared/limits.ts';
import type { SqlEngine } from '../sql/engine.ts';
import { withSession } from '../sql/withSession.ts';
import { createRowFile } from './rowFile.ts';
import { openEngine, writeParquet } from './writeParquet.ts';

/** Streams a statement's whole result to the Parquet file; the connection is closed before the conversion. */
export async function storeQuery(
  engine: SqlEngine,
  uri: string,
  sql: string,
  parquetPath: string,
  signal?: AbortSignal
): Promise<ParquetContent & { database: string; sql: string }> {
  const statement = await engine.checkStatement(sql);
  const folder = dirname(parquetPath);
  const file = createRowFile(join(folder, 'rows.json'));
  const limits = { connectMs: CONNECT_TIMEOUT_MS };
  const { database, columns, converter } = await withSession(engine, uri, limits, signal, async (session) => {
    const reading = session.read(statement, (row, columns) => {
      for (let index = 0; index < row.length; index++) {
        const { toText } = columns[index];
        if (toText && row[index] !== null) row[index] = toText(row[index]!);
      }
      file.add(row as (string | number | null)[]);
    });
    // The database works on its answer meanwhile.
    const [columns, converter] = await Promise.all([reading, openEngine(folder)]);
    return { database: session.database, columns, converter };
  });
  const rows = file.close();
  const stored = columns.map((column) => ({ name: column.name, storedAs: column.storedAs() }));
  await writeParquet(converter, rows, stored, parquetPath);
  return {
    database,
    sql: statement,
    columnDescriptors: columns.map(({ name, type }) => ({ key: name, type })),
    columns: columns.map((column) => column.name),
    rowCount: rows.rowCount
  };
}
