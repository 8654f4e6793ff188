/** A host of its own for the test that kills it in the middle of an extract. */
import { mysqlAdapter } from '../src/mysql/index.ts';
import { postgresAdapter } from '../src/postgres/index.ts';

process.once('message', ({ uri, sql }: { uri: string; sql: string }) => {
  const adapter = uri.startsWith('mysql') ? mysqlAdapter : postgresAdapter;
  void adapter.extract(uri, { sql });
});
