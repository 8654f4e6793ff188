import type { DbEngine } from '../engines.ts';
import { runGetDatabaseInfo } from './catalogue.ts';
import { runExtractQuery } from './extract.ts';
import { runReadQuery } from './read.ts';
import { test } from './testConnection.ts';

export const mongodb: DbEngine = {
  test,
  getDatabaseInfo: runGetDatabaseInfo,
  read: runReadQuery,
  store: runExtractQuery
};
