import type { RowMetadata } from '@google-cloud/bigquery';
import type { DbEngine } from '../engines.ts';
import { storeRows } from '../extract/storeRows.ts';
import { AdapterError } from '../shared/adapterError.ts';
import { noted } from '../shared/log.ts';
import type { OnRow } from '../sql/engine.ts';
import { checkStatement } from './checkStatement.ts';
import { clientForConfig, parseConfig } from './client.ts';
import { mapField, type StoredField } from './columns.ts';
import { runJob, type ReadPages } from './session.ts';
import { toStringCell } from './values.ts';

const MAX_EXTRACT_ROWS = 100_000;
const MAX_EXTRACT_BYTES = 50 * 1024 * 1024;

/** Stores the whole result, as long as it keeps within two caps. */
export const runExtractQuery: DbEngine['store'] = async (uri, input, parquetPath, { signal } = {}) => {
  const sql = checkStatement(input.sql);
  const config = parseConfig(uri);
  const client = clientForConfig(config);
  return noted('bq:extract', '', { sqlLen: sql.length }, async () => {
    const content = await storeRows(parquetPath, (onRow) =>
      runJob(client, sql, { signal }, (readPages) => readWithinCaps(readPages, onRow))
    );
    return [
      { database: config.projectId, operation: 'query', sql, ...content },
      { rowCount: content.rowCount }
    ];
  });
};

async function readWithinCaps(readPages: ReadPages, onRow: OnRow): Promise<StoredField[]> {
  let columns: StoredField[] | undefined;
  let bytes = 0;
  let count = 0;
  let expected = 0;
  for await (const { rows, total = 0, fields } of readPages(MAX_EXTRACT_ROWS)) {
    expected = total;
    if (total > MAX_EXTRACT_ROWS)
      throw tooLarge(
        `${total} rows exceeds the ${MAX_EXTRACT_ROWS} cap. Narrow the query (filter or aggregate)`
      );
    bytes += approximateRowsSize(rows);
    if (bytes > MAX_EXTRACT_BYTES)
      throw tooLarge(`result exceeds the ${MAX_EXTRACT_BYTES}-byte cap. Select fewer columns/rows`);
    const found = (columns ??= fields.map(mapField));
    for (const row of rows)
      onRow(
        found.map(({ name, pick }) => pick(row[name])),
        found
      );
    count += rows.length;
  }
  if (count < expected)
    throw new AdapterError(
      `extract_incomplete:bigquery — only ${count} of ${expected} rows arrived. Try again.`
    );
  return columns ?? [];
}

const tooLarge = (reason: string) =>
  new AdapterError(`extract_too_large:bigquery — ${reason}, or use the read tool for a preview.`);

function approximateRowsSize(rows: RowMetadata[]): number {
  let bytes = 0;
  for (const row of rows)
    for (const cell of Object.values(row))
      bytes += Buffer.isBuffer(cell) ? cell.length : Buffer.byteLength(toStringCell(cell) ?? '');
  return bytes;
}
