import { dirname, join } from 'node:path';
import { AdapterError } from '../shared/adapterError.ts';
import type { ParquetContent } from '../shared/contract.ts';
import type { ResultColumn } from '../sql/columns.ts';
import type { OnRow } from '../sql/engine.ts';
import { createRowFile } from './rowFile.ts';
import { openEngine, writeParquet } from './writeParquet.ts';

/** Writes the rows that `read` hands over into the Parquet file, by way of the disk, with the columns it answers. */
export async function storeRows(
  parquetPath: string,
  read: (onRow: OnRow) => Promise<ResultColumn[]>
): Promise<ParquetContent> {
  const folder = dirname(parquetPath);
  const file = createRowFile(join(folder, 'rows.json'));
  let first: ResultColumn[] | undefined;
  const reading = read((row, columns) => {
    // A file holds one result, and an extract leaves nothing out.
    if (columns !== (first ??= columns)) throw new AdapterError('refused_multi_statement_sql');
    for (let index = 0; index < row.length; index++) {
      const { toText } = columns[index];
      if (toText && row[index] !== null) row[index] = toText(row[index]!);
    }
    file.add(row as (string | number | null)[]);
  });
  // The database works on its answer meanwhile.
  const [columns, converter] = await Promise.all([reading, openEngine(folder)]);
  const stored = columns.map((column) => ({ name: column.name, storedAs: column.storedAs() }));
  const rows = file.close();
  await writeParquet(converter, rows, stored, parquetPath);
  return {
    columnDescriptors: columns.map(({ name, type }) => ({ key: name, type })),
    columns: columns.map((column) => column.name),
    rowCount: rows.rowCount
  };
}
