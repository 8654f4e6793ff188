import { createHash } from 'node:crypto';
import type { DbAdapter } from '../shared/contract.ts';
import { createAdapterLog } from '../shared/log.ts';
import { query, type SqlEngine, type SqlSession } from '../sql/engine.ts';
import { withSession } from '../sql/withSession.ts';

/** A connection test is watched by a user, so it gives up long before a tool call does. */
const MSSQL_TEST_TIMEOUT_MS = 8000;

/** What a failure's code says of its kind. Its message may repeat parts of the connection string. */
const CATEGORIES: Record<string, string> = {
  ENOTFOUND: 'dns',
  EAI_AGAIN: 'dns',
  ESOCKET: 'network',
  ECONNREFUSED: 'network',
  ECONNRESET: 'network',
  ELOGIN: 'auth',
  ETIMEOUT: 'timeout',
  timeout: 'timeout',
  statement: 'timeout'
};

/** The connection strings whose login has been warned of, each as a part of its hash. */
const grantsWarned = new Set<string>();

export function createTest(engine: SqlEngine): DbAdapter['test'] {
  return async (uri, { connectionId } = {}) => {
    const log = createAdapterLog(`mssql:test${connectionId ? `:${connectionId.slice(0, 8)}` : ''}`);
    const startedAt = Date.now();
    const limits = { connectMs: MSSQL_TEST_TIMEOUT_MS, statementMs: MSSQL_TEST_TIMEOUT_MS };
    try {
      await withSession(engine, uri, limits, undefined, async (session) => {
        await query(session, 'SELECT 1 AS one');
        await surfaceGrantWarning(session, createHash('sha256').update(uri).digest('hex').slice(0, 12));
      });
      log.info('ok', { elapsedMs: Date.now() - startedAt });
    } catch (error) {
      const { name, code } = error as Error & { code?: string };
      log.info('FAIL', { elapsedMs: Date.now() - startedAt, name, code, category: categorizeFailure(error) });
      throw error;
    }
  };
}

/** The driver hides what the network said behind a code of its own. */
function categorizeFailure(error: unknown): string {
  const { code = '', cause } = error as { code?: string; cause?: { code?: string } };
  return CATEGORIES[cause?.code ?? ''] ?? CATEGORIES[code] ?? 'driver';
}

/** Nothing that the agent sends may write, but it's safest when the login can't either. */
async function surfaceGrantWarning(session: SqlSession, key: string): Promise<void> {
  if (grantsWarned.has(key)) return;
  const log = createAdapterLog('mssql:grants');
  try {
    const rows = await query(
      session,
      `SELECT permission_name FROM sys.fn_my_permissions(NULL, 'DATABASE')
       WHERE permission_name IN ('INSERT', 'UPDATE', 'DELETE', 'ALTER', 'CONTROL')`
    );
    if (rows.length === 0) return;
    grantsWarned.add(key);
    log.warn('connection user has write privileges', {
      database: session.database,
      permissions: rows.map((row) => row.permission_name).join(', '),
      hint: 'For safest read-only operation, connect with a login that only has SELECT.'
    });
  } catch (error) {
    const { name, code } = error as Error & { code?: string };
    log.info('probe failed (non-fatal)', { name, code });
  }
}
