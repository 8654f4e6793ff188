import type { DbEngine } from '../engines.ts';
import { storeRows } from '../extract/storeRows.ts';
import { AdapterError } from '../shared/adapterError.ts';
import {
  CONNECT_TIMEOUT_MS,
  MAX_LIMIT,
  MAX_READ_ROW_BYTES,
  QUERY_TIMEOUT_MS,
  clampLimit
} from '../shared/limits.ts';
import { resolveReadSql } from '../shared/statements.ts';
import { query, type SqlEngine, type SqlSession } from './engine.ts';
import { gatherRecords } from './gatherRecords.ts';
import { keepSessions } from './keptSessions.ts';
import { withSession } from './withSession.ts';

/** A connection test is watched by a user, so it gives up long before a tool call does. */
const TEST_TIMEOUT_MS = 8000;
/** What PostgreSQL, then MySQL and MariaDB, call a server or a login that has all the connections it may have. */
const NO_MORE_CONNECTIONS = [
  '53300',
  'ER_CON_COUNT_ERROR',
  'ER_TOO_MANY_USER_CONNECTIONS',
  'ER_USER_LIMIT_REACHED'
];

/** All that is alike in databases which are asked in SQL over a session. */
export function fromSql<Session extends SqlSession>(engine: SqlEngine<Session>): DbEngine {
  const { provider } = engine;
  const toolLimits = {
    connectMs: CONNECT_TIMEOUT_MS,
    statementMs: QUERY_TIMEOUT_MS,
    rowBytes: MAX_READ_ROW_BYTES
  };
  const kept = keepSessions(engine.connect);

  const testLimits = { connectMs: TEST_TIMEOUT_MS, statementMs: TEST_TIMEOUT_MS };
  const probe = async (session: SqlSession) => void (await query(session, engine.probe ?? 'select 1'));

  return {
    test: (uri) =>
      withSession(engine, uri, testLimits, undefined, probe).catch((error) => {
        if (!NO_MORE_CONNECTIONS.includes(error.code)) throw error;
        // The last one that the login may have can be resting here.
        return withSession(kept, uri, testLimits, undefined, probe);
      }),

    closeResting: kept.closeResting,

    getDatabaseInfo: (uri, { signal } = {}) =>
      withSession(kept, uri, toolLimits, signal, async (session) => ({
        provider,
        databases: await engine.listDatabases(session)
      })),

    async read(uri, input, { signal } = {}) {
      const sql = await engine.checkStatement(requireSql(resolveReadSql(input)));
      const isExplain = input.operation === 'explain';
      if (isExplain && input.analyze === true)
        throw new AdapterError(`explain_analyze_unsupported:${provider}`);
      const limit = isExplain ? MAX_LIMIT : clampLimit(input.limit);
      const retryHint = isExplain
        ? 'Retry with a simpler query.'
        : 'Retry with a lower `limit` or a tighter query.';

      const limited = (await engine.limitRows?.(sql, limit + 1)) ?? sql;
      return withSession(kept, uri, toolLimits, signal, async (session) => {
        const { database } = session;
        const gathered = await gatherRecords({ limit, database, retryHint }, (onRow) => {
          if (isExplain) return engine.explain(session, sql, onRow);
          if (limited === sql) return session.read(sql, onRow);
          // It ends by itself, and then the session can serve again.
          return session.read(limited, (...row) => void onRow(...row));
        });
        return {
          provider,
          database,
          operation: isExplain ? 'explain' : 'query',
          ...(isExplain && { analyze: false as const }),
          sql,
          ...gathered
        };
      });
    },

    async store(uri, input, parquetPath, { signal } = {}) {
      const sql = await engine.checkStatement(requireSql(input.sql));
      let database = '';
      // The connection is closed before the rows are converted.
      const content = await storeRows(parquetPath, (onRow) =>
        withSession(engine, uri, { connectMs: CONNECT_TIMEOUT_MS }, signal, (session) => {
          database = session.database;
          return session.read(sql, onRow);
        })
      );
      return { database, operation: 'query', sql, ...content };
    }
  };
}

function requireSql(sql: unknown): string {
  if (typeof sql !== 'string' || !sql.trim()) throw new AdapterError('missing_sql');
  return sql;
}
