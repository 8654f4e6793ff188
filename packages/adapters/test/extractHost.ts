/** A host of its own for the test that kills it in the middle of an extract. */
import { mssqlAdapter } from '../src/mssql/index.ts';
import { mysqlAdapter } from '../src/mysql/index.ts';
import { postgresAdapter } from '../src/postgres/index.ts';

process.once('message', ({ uri, sql }: { uri: string; sql: string }) => {
  const adapter = { mysql: mysqlAdapter, mssql: mssqlAdapter }[uri.split(':')[0]] ?? postgresAdapter;
  void adapter.extract(uri, { sql });
});
