import type { DbEngine } from '../engines.ts';
import { runExtractQuery } from './extract.ts';
import { runGetDatabaseInfo } from './info.ts';
import { runReadQuery } from './read.ts';
import { test } from './test.ts';

export const bigquery: DbEngine = {
  test,
  getDatabaseInfo: runGetDatabaseInfo,
  read: runReadQuery,
  store: runExtractQuery
};
