import type { DbEngine } from '../engines.ts';
import { AdapterError } from '../shared/adapterError.ts';
import { QUERY_TIMEOUT_MS, clampLimit } from '../shared/limits.ts';
import { noted } from '../shared/log.ts';
import { gatherWithinCap } from '../shared/records.ts';
import { resolveReadSql } from '../shared/statements.ts';
import { checkStatement } from './checkStatement.ts';
import { clientForConfig, parseConfig } from './client.ts';
import { dryRunWithClient } from './explain.ts';
import { runJob } from './session.ts';
import { normalizeRow } from './values.ts';

/** Answers at most `limit` rows of one statement, or what it would cost. */
export const runReadQuery: DbEngine['read'] = async (uri, input, { signal } = {}) => {
  const sql = checkStatement(resolveReadSql(input));
  const isExplain = input.operation === 'explain';
  if (isExplain && input.analyze === true) throw new AdapterError('explain_analyze_unsupported:bigquery');
  const limit = clampLimit(input.limit);
  const config = parseConfig(uri);
  const client = clientForConfig(config);
  const { projectId: database } = config;
  if (isExplain) return dryRunWithClient(client, sql, database);

  return noted('bq:read', '', { limit, sqlLen: sql.length }, async () => {
    const retryHint = 'Retry with a lower `limit` or a tighter query.';
    const gathered = await runJob(client, sql, { signal, statementMs: QUERY_TIMEOUT_MS }, (readPages) =>
      gatherWithinCap({ limit, place: { database }, retryHint }, async (keep) => {
        // The one beyond the limit tells whether there are more.
        for await (const { rows } of readPages(limit + 1)) for (const row of rows) keep(normalizeRow(row));
      })
    );
    const { returned, hasMore } = gathered;
    const result = { provider: 'bigquery', database, operation: 'query', sql, ...gathered };
    return [result, { project: database, returned, hasMore }];
  });
};
