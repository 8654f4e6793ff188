import type { BigQuery } from '@google-cloud/bigquery';
import type { ReadResult } from '../shared/contract.ts';
import { noted } from '../shared/log.ts';

/** What a statement would cost, in place of a plan: the service checks it and counts, but runs nothing. */
export function dryRunWithClient(
  client: Pick<BigQuery, 'createQueryJob'>,
  sql: string,
  projectId: string
): Promise<ReadResult> {
  return noted('bq:explain', '', { sqlLen: sql.length }, async () => {
    const [job] = await client.createQueryJob({ query: sql, dryRun: true });
    const { query = {}, totalBytesProcessed } = job.metadata?.statistics ?? {};
    const bytes = query.totalBytesProcessed ?? totalBytesProcessed;
    const estimate = {
      statementType: query.statementType ?? null,
      totalBytesProcessed: bytes === undefined ? null : Number(bytes),
      totalBytesProcessedAccuracy: query.totalBytesProcessedAccuracy ?? null,
      referencedTables: (query.referencedTables ?? []).map(
        (table: Record<string, string>) => `${table.projectId}.${table.datasetId}.${table.tableId}`
      )
    };
    const result: ReadResult = {
      provider: 'bigquery',
      database: projectId,
      operation: 'explain',
      analyze: false,
      sql,
      records: [estimate],
      returned: 1,
      hasMore: false,
      limit: 1
    };
    return [result, { totalBytesProcessed: estimate.totalBytesProcessed }];
  });
}
