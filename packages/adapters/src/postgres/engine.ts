import { readCatalogue } from '../sql/catalogue.ts';
import type { SqlEngine } from '../sql/engine.ts';
import { catalogue } from './catalogue.ts';
import { checkStatement, limitRows } from './checkStatement.ts';
import { openSession } from './session.ts';

export const postgres: SqlEngine = {
  provider: 'postgres',
  checkStatement,
  limitRows,
  connect: openSession,
  explain: (session, sql, onRow) => session.read(`explain ${sql}`, onRow),
  listDatabases: (session) => readCatalogue(session, catalogue)
};
