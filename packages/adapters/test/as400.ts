import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startPostgres, type TestServer } from './servers.ts';

/**
 * Plays an IBM i: PostgreSQL behind its own ODBC driver, which a list of drivers names like IBM's, with a catalogue
 * like the one in QSYS2. Whoever asks it needs the folder of that list in `ODBCSYSINI`. Answers null where that
 * driver isn't installed.
 */
export interface As400Server extends TestServer {
  driverList: string;
}

export async function startAs400(): Promise<As400Server | null> {
  const { stdout } = spawnSync('odbcinst', ['-q', '-d'], { encoding: 'utf8' });
  if (!stdout?.includes('PostgreSQL Unicode')) {
    console.warn(
      "PostgreSQL's ODBC driver (odbc-postgresql) is not installed here: the tests of IBM i are skipped."
    );
    return null;
  }
  const server = await startPostgres();
  const driverList = mkdtempSync(join(tmpdir(), 'test-odbc-'));
  writeFileSync(
    join(driverList, 'odbcinst.ini'),
    // The last three are as in IBM's own list, or keep the driver from gathering a whole result.
    '[IBM i Access ODBC Driver 64-bit]\nDriver=psqlodbcw.so\nThreading=0\nUseDeclareFetch=1\nFetch=1000\n'
  );
  await server.run(...CATALOGUE);
  const { host, port, user, password, database } = server.login;
  return {
    ...server,
    driverList,
    uri: `SYSTEM=${host};SERVER=${host};PORT=${port};DATABASE=${database};UID=${user};PWD={${password}};Default Libraries=SHOP`,
    async stop() {
      rmSync(driverList, { recursive: true });
      await server.stop();
    }
  };
}

const SCHEMA = 'upper(n.nspname)::char(128)';

const CATALOGUE = [
  'create schema sysibm',
  'create table sysibm.sysdummy1 as select 1 as ibmreqd',
  'create schema qsys2',
  `create view qsys2.systables as select ${SCHEMA} as table_schema, upper(c.relname)::varchar as table_name,
     case c.relkind when 'v' then 'V' when 'm' then 'M' else 'T' end as table_type, 'D' as file_type
   from pg_class c join pg_namespace n on n.oid = c.relnamespace where c.relkind in ('r', 'v', 'm')`,
  `create view qsys2.systablestat as select ${SCHEMA} as table_schema, upper(c.relname)::varchar as table_name,
     c.reltuples::bigint as number_rows from pg_class c join pg_namespace n on n.oid = c.relnamespace where c.relkind = 'r'`,
  `create view qsys2.syscolumns as select upper(table_schema)::char(128) as table_schema,
     upper(table_name)::varchar as table_name, upper(column_name)::varchar as column_name,
     upper(data_type)::varchar as data_type, left(is_nullable, 1) as is_nullable, ordinal_position
   from information_schema.columns`,
  `create view qsys2.syscst as select upper(constraint_schema)::varchar as constraint_schema,
     upper(constraint_name)::varchar as constraint_name, constraint_type from information_schema.table_constraints`,
  `create view qsys2.syskeycst as select upper(constraint_schema)::varchar as constraint_schema,
     upper(constraint_name)::varchar as constraint_name, upper(table_schema)::varchar as table_schema,
     upper(table_name)::varchar as table_name, upper(column_name)::varchar as column_name, ordinal_position
   from information_schema.key_column_usage`,
  `create view qsys2.sysrefcst as select upper(constraint_schema)::varchar as constraint_schema,
     upper(constraint_name)::varchar as constraint_name, upper(unique_constraint_schema)::varchar as unique_constraint_schema,
     upper(unique_constraint_name)::varchar as unique_constraint_name from information_schema.referential_constraints`
];

if (process.argv[1] === import.meta.filename) {
  const server = await startAs400();
  if (!server) process.exit(1);
  await server.run(
    'create schema shop',
    'create table shop.customers (id int primary key, name char(20) not null)',
    `insert into shop.customers select i, 'Customer ' || i from generate_series(1, 50) i`
  );
  console.log(`Start the application with ODBCSYSINI=${server.driverList}, then add:\n${server.uri}`);
  process.once('SIGINT', () => void server.stop().then(() => process.exit()));
}
