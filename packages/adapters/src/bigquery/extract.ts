import { writeFile } from 'node:fs/promises';
import type { RowMetadata } from '@google-cloud/bigquery';
import { parquetWriteBuffer } from 'hyparquet-writer';
import type { DbEngine } from '../engines.ts';
import { AdapterError } from '../shared/adapterError.ts';
import { noted } from '../shared/log.ts';
import { toStringCell } from './cells.ts';
import { checkStatement } from './checkStatement.ts';
import { clientForConfig, parseConfig } from './client.ts';
import { mapField, toColumnSource } from './columns.ts';
import { runJob, type ReadPages, type ResultPage } from './runJob.ts';

/** The rows are held in memory here, and the service charges for what it reads. */
const MAX_EXTRACT_ROWS = 100_000;
const MAX_EXTRACT_BYTES = 50 * 1024 * 1024;

/** Stores the whole result, as long as it keeps within two caps. */
export const runExtractQuery: DbEngine['store'] = async (uri, input, parquetPath, { signal } = {}) => {
  const sql = checkStatement(input.sql);
  const config = parseConfig(uri);
  const client = clientForConfig(config);
  return noted('bq:extract', '', { sqlLen: sql.length }, async () => {
    const { rows, fields } = await runJob(client, sql, { signal }, readWithinCaps);
    const columns = fields.map((field) => ({ name: field.name!, ...mapField(field) }));
    const columnData = columns.map(({ name, type }) => toColumnSource(name, type, rows));
    await writeFile(parquetPath, new Uint8Array(parquetWriteBuffer({ columnData })));
    const stored = {
      database: config.projectId,
      operation: 'query',
      sql,
      columnDescriptors: columns.map(({ name, extractType }) => ({ key: name, type: extractType })),
      columns: columns.map(({ name }) => name),
      rowCount: rows.length
    };
    return [stored, { rowCount: rows.length }];
  });
};

async function readWithinCaps(readPages: ReadPages): Promise<Pick<ResultPage, 'rows' | 'fields'>> {
  const rows: RowMetadata[] = [];
  let bytes = 0;
  let fields: ResultPage['fields'] = [];
  let expected = 0;
  for await (const page of readPages(MAX_EXTRACT_ROWS)) {
    ({ fields } = page);
    expected = page.total ?? 0;
    if (expected > MAX_EXTRACT_ROWS)
      throw tooLarge(
        `${expected} rows exceeds the ${MAX_EXTRACT_ROWS} cap. Narrow the query (filter or aggregate)`
      );
    bytes += approximateRowsSize(page.rows);
    if (bytes > MAX_EXTRACT_BYTES)
      throw tooLarge(`result exceeds the ${MAX_EXTRACT_BYTES}-byte cap. Select fewer columns/rows`);
    for (const row of page.rows) rows.push(row);
  }
  if (rows.length < expected)
    throw new AdapterError(
      `extract_incomplete:bigquery — only ${rows.length} of ${expected} rows arrived. Try again.`
    );
  return { rows, fields };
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
