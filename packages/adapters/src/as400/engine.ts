import type { DbEngine } from '../engines.ts';
import { AdapterError } from '../shared/adapterError.ts';
import { readCatalogue } from '../sql/catalogue.ts';
import type { SqlEngine } from '../sql/engine.ts';
import { fromSql } from '../sql/fromSql.ts';
import { catalogueOf } from './catalogue.ts';
import { checkStatement } from './checkStatement.ts';
import { listDrivers, openSession, type As400Session } from './session.ts';

const sql: SqlEngine<As400Session> = {
  provider: 'as400',
  probe: 'select 1 from sysibm.sysdummy1',
  checkStatement,
  connect: openSession,
  explain() {
    throw new AdapterError('explain_unsupported:as400 (a plan can only be had by running the statement)');
  },
  listDatabases: (session) => readCatalogue(session, catalogueOf(session.libraries))
};

export const as400: DbEngine = { ...fromSql(sql), listDrivers };
