import { isIP } from 'node:net';
import type { DbEngine } from '../engines.ts';
import { createAdapterLog, noted } from '../shared/log.ts';
import { resolveReadSql } from '../shared/statements.ts';
import { readCatalogue } from '../sql/catalogue.ts';
import type { SqlEngine } from '../sql/engine.ts';
import { fromSql } from '../sql/fromSql.ts';
import { catalogue } from './catalogue.ts';
import { validateReadOnlySql } from './checkStatement.ts';
import { explain } from './explain.ts';
import { openSession, parseMssqlUri, type MssqlSession } from './session.ts';
import { createTest } from './testConnection.ts';

export const mssql: SqlEngine<MssqlSession> = {
  provider: 'mssql',
  checkStatement: async (sql) => validateReadOnlySql(sql),
  connect: openSession,
  explain,
  listDatabases(session) {
    createAdapterLog('mssql').info('connected', { elapsedMs: session.connectedAfterMs });
    return readCatalogue(session, catalogue);
  }
};

/** The hosts that are spoken to in the clear without anybody's wish. */
const silentTlsWarned = new Set<string>();

/** What runs in the host's own process, so that each host is warned of once. */
const warning: SqlEngine<MssqlSession> = {
  ...mssql,
  connect(uri, limits) {
    const { server, options } = parseMssqlUri(uri);
    if (isIP(server) && !options.encrypt && !/[?&]encrypt=/.test(uri) && !silentTlsWarned.has(server)) {
      silentTlsWarned.add(server);
      createAdapterLog('mssql').warn('TLS disabled by default for IP-literal host', {
        host: server,
        hint: 'Ask for encrypt=true together with a host name; an encrypted greeting can name no IP address.'
      });
    }
    return openSession(uri, limits);
  }
};

const { getDatabaseInfo, read } = fromSql(warning);
const { store } = fromSql(mssql);

export const mssqlEngine: DbEngine = {
  test: createTest(warning),

  getDatabaseInfo: (uri, options) =>
    noted('mssql', 'runGetDatabaseInfo ', { uriLen: uri.length }, async () => {
      const info = await getDatabaseInfo(uri, options);
      const [{ name: database, collections }] = info.databases;
      return [info, { database, totalCollections: collections.length }];
    }),

  read(uri, input, options) {
    const isExplain = input.operation === 'explain';
    const facts = { sqlLen: lengthOf(resolveReadSql(input)), uriLen: uri.length };
    return noted(isExplain ? 'mssql:explain' : 'mssql:read', '', facts, async () => {
      const result = await read(uri, input, options);
      const { database, returned, hasMore } = result;
      return [result, { database, returned, hasMore }];
    });
  },

  store(uri, input, parquetPath, options) {
    const facts = { sqlLen: lengthOf(input.sql), uriLen: uri.length };
    return noted('mssql:extract', '', facts, async () => {
      const stored = await store(uri, input, parquetPath, options);
      return [stored, { database: stored.database, rowCount: stored.rowCount }];
    });
  }
};

const lengthOf = (sql: unknown) => (typeof sql === 'string' ? sql.length : 0);
