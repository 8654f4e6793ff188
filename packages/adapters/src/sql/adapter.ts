import { randomUUID } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runInProcess } from '../extract/runInProcess.ts';
import type { DbAdapter, ExtractFileResult, ReadResult } from '../shared/contract.ts';
import {
  CONNECT_TIMEOUT_MS,
  MAX_LIMIT,
  MAX_RECORDS_BYTES,
  QUERY_TIMEOUT_MS,
  clampLimit
} from '../shared/limits.ts';
import { assertRecordsWithinCap, payloadTooLarge } from '../shared/records.ts';
import { resolveReadSql } from '../shared/statements.ts';
import { query, toRecord, type SqlEngine } from './engine.ts';
import { withSession } from './withSession.ts';

/** A connection test is watched by a user, so it gives up long before a tool call does. */
const TEST_TIMEOUT_MS = 8000;

export function createSqlAdapter(engine: SqlEngine): DbAdapter {
  const { provider } = engine;
  const toolLimits = { connectMs: CONNECT_TIMEOUT_MS, statementMs: QUERY_TIMEOUT_MS };

  return {
    test: (uri) =>
      withSession(
        engine,
        uri,
        { connectMs: TEST_TIMEOUT_MS, statementMs: TEST_TIMEOUT_MS },
        undefined,
        async (session) => void (await query(session, 'select 1'))
      ),

    getDatabaseInfo: (uri, { signal } = {}) =>
      withSession(engine, uri, toolLimits, signal, async (session) => {
        const databases = await engine.listDatabases(session);
        const hint = 'Read information_schema.tables and information_schema.columns instead.';
        assertRecordsWithinCap(databases, session.database, hint);
        return { provider, databases };
      }),

    async read(uri, input, { signal } = {}): Promise<ReadResult> {
      const sql = await engine.checkStatement(requireSql(resolveReadSql(input)));
      const isExplain = input.operation === 'explain';
      if (isExplain && input.analyze === true) throw new Error(`explain_analyze_unsupported:${provider}`);
      const limit = isExplain ? MAX_LIMIT : clampLimit(input.limit);

      return withSession(engine, uri, toolLimits, signal, async (session) => {
        const records: Record<string, unknown>[] = [];
        let bytes = 2;
        let hasMore = false;
        await session.read(isExplain ? `explain ${sql}` : sql, (row, columns) => {
          hasMore = records.length === limit;
          if (hasMore) return false;
          const record = toRecord(row, columns);
          records.push(record);
          bytes += Buffer.byteLength(JSON.stringify(record)) + 1;
          if (bytes > MAX_RECORDS_BYTES) {
            const hint = isExplain
              ? 'Retry with a simpler query.'
              : 'Retry with a lower `limit` or a tighter query.';
            throw payloadTooLarge(bytes, session.database, records.length, hint);
          }
        });
        return {
          provider,
          database: session.database,
          operation: isExplain ? 'explain' : 'query',
          ...(isExplain && { analyze: false }),
          sql,
          records,
          returned: records.length,
          hasMore,
          limit
        };
      });
    },

    async extract(uri, input, { signal } = {}): Promise<ExtractFileResult> {
      const job = { kind: 'query', provider, uri, sql: requireSql(input.sql) } as const;
      const parquetPath = join(tmpdir(), `halcyr-extract-${randomUUID()}.parquet`);
      const content = await runInProcess(job, parquetPath, signal);
      const { size: sizeBytes } = await stat(parquetPath);
      return { provider, operation: 'query', ...content, parquetPath, sizeBytes };
    }
  };
}

function requireSql(sql: unknown): string {
  if (typeof sql !== 'string' || !sql.trim()) throw new Error('missing_sql');
  return sql;
}
