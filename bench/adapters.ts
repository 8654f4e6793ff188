import { fork } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync, readdirSync, rmSync, unlinkSync } from 'node:fs';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { BigQuery } from '@google-cloud/bigquery';
import type { DbAdapter, ToolInput } from '@halcyr/adapters/shared';
import { sanitizeConnectionUri } from '@halcyr/connection-uri';
import { build } from 'esbuild';
import { MongoClient } from 'mongodb';
import { createConnection } from 'mysql2';
import pg from 'pg';
import Cursor from 'pg-cursor';
import { Connection, Request } from 'tedious';
import { startSqlserver } from '../packages/adapters/test/sqlserver/start.ts';
import { readAddress } from '../packages/adapters/src/as400/connectionString.ts';
import { loadOdbc } from '../packages/adapters/src/as400/odbc.ts';
import { startAs400, type As400Server } from '../packages/adapters/test/as400.ts';
import { startMariadb, startPostgres, type TestServer } from '../packages/adapters/test/servers.ts';
import type { Row } from '../scripts/bench.ts';
import { HOST_EXTERNALS, NODE_BUNDLE } from '../scripts/build.ts';
import { median, ms, timed } from './_times.ts';

const ROWS = 1_000_000;
/** An extract may not have more of them. */
const BIGQUERY_ROWS = 100_000;
const EXTRACTS = 3;
const SMALL_READS = 100;
const EVERYTHING = 'select * from facts';
const SMALL = 'select * from facts where id < 10';

/** One database, filled, and how its driver does the same work alone. */
interface Subject {
  name: string;
  adapter: DbAdapter;
  uri: string;
  rows?: number;
  everything?: ToolInput;
  few?: ToolInput;
  aimedShare: number;
  /** What a small read may add to the driver, in milliseconds. */
  aimedAdded?: number;
  /** The whole result is held in memory, so its size is capped instead. */
  isHeld?: boolean;
  readAll(): Promise<void>;
  readFew(): Promise<void>;
}

/** Extracts of a million rows of ten columns, and small reads, against the drivers alone. */
export async function run(): Promise<Row[]> {
  const folder = resolve(import.meta.dirname, '../dist/bench-adapters');
  const adapters = await bundleAdapters(folder);
  const servers: Pick<TestServer, 'stop'>[] = [];
  const { log, warn } = console;
  // Adapters note what they do.
  console.log = console.warn = () => {};
  try {
    const rows: Row[] = [];
    const mongodb = await startOwn('mongodb', ROWS);
    servers.push(mongodb);
    rows.push(...(await measure(mongodbSubject(mongodb.told.uri, adapters.mongodbAdapter))));
    const bigquery = await startOwn('bigquery', BIGQUERY_ROWS);
    servers.push(bigquery);
    process.env.BIGQUERY_EMULATOR_HOST = bigquery.told.address;
    rows.push(...(await measure(bigquerySubject(bigquery.told.uri, adapters.bigqueryAdapter))));
    const sqlserver = await startSqlserver();
    servers.push(sqlserver);
    rows.push(...(await measure(await sqlserverSubject(sqlserver, adapters.mssqlAdapter))));
    const postgres = await startPostgres();
    servers.push(postgres);
    rows.push(...(await measure(await postgresSubject(postgres, adapters.postgresAdapter))));
    const mariadb = await startMariadb();
    if (mariadb) {
      servers.push(mariadb);
      rows.push(...(await measure(await mariadbSubject(mariadb, adapters.mysqlAdapter))));
    }
    const as400 = await startAs400();
    if (as400) {
      servers.push(as400);
      rows.push(...(await measure(await as400Subject(as400, adapters.as400Adapter))));
    }
    return rows;
  } finally {
    Object.assign(console, { log, warn });
    await Promise.all(servers.map((server) => server.stop()));
    rmSync(folder, { recursive: true, force: true });
  }
}

async function measure({
  name,
  adapter,
  uri,
  rows = ROWS,
  everything = { sql: EVERYTHING },
  few = { sql: SMALL },
  aimedShare,
  aimedAdded = 5,
  isHeld,
  readAll,
  readFew
}: Subject): Promise<Row[]> {
  let alone = Infinity;
  let extract = Infinity;
  let memory = 0;
  let blocked = Infinity;
  for (let round = 0; round < EXTRACTS; round++) {
    const watch = watchProcess();
    const time = await timed(async () => {
      const { parquetPath, rowCount } = await adapter.extract(uri, everything);
      unlinkSync(parquetPath);
      if (rowCount !== rows) throw new Error(`${name}: ${rowCount} rows`);
    });
    const seen = watch();
    extract = Math.min(extract, time);
    memory = Math.max(memory, seen.memory);
    // Other programs only ever make it longer, as with the times.
    blocked = Math.min(blocked, seen.blocked);
  }
  // Only now, since what the driver leaves to clear up would count as the extract's work.
  for (let round = 0; round < EXTRACTS; round++) alone = Math.min(alone, await timed(readAll));

  const added: number[] = [];
  for (let round = 0; round < SMALL_READS; round++) {
    const driver = await timed(readFew);
    added.push((await timed(() => adapter.read(uri, few))) - driver);
  }
  const usual = median(added);
  const share = alone / extract;
  return [
    {
      name: `${name}: ${rows.toLocaleString('en')} rows read by the driver alone`,
      value: `${(alone / 1000).toFixed(2)} s`
    },
    {
      name: `${name}: the same as an extract, share of the driver's speed`,
      value: `${share.toFixed(2)} (${(extract / 1000).toFixed(2)} s)`,
      aim: `at least ${aimedShare}`,
      holds: share >= aimedShare
    },
    {
      name: `${name}: memory that the process of an extract takes`,
      value: `${Math.round(memory)} MB`,
      ...(!isHeld && { aim: 'under 200 MB', holds: memory < 200 })
    },
    {
      name: `${name}: longest block of the host's loop by an extract`,
      value: ms(blocked),
      aim: 'at most 10 ms',
      holds: blocked <= 10
    },
    {
      name: `${name}: what a small read adds to the driver, median`,
      value: ms(usual),
      aim: `at most ${aimedAdded} ms`,
      holds: usual <= aimedAdded
    }
  ];
}

const POSTGRES_FACTS = [
  `create table facts as select i::bigint as id, (i % 1000)::int as shop, 'Customer ' || i as customer,
     md5(i::text) as code, (i * 0.37)::numeric(12, 2) as total, timestamptz '2020-01-01' + i * interval '1 minute' as at,
     date '2020-01-01' + i % 2000 as day, i % 3 = 0 as paid, jsonb_build_object('n', i, 'tag', 'a') as extra,
     case when i % 5 > 0 then i / 7.0::float8 end as score
   from generate_series(1, ${ROWS}) i`,
  'alter table facts add primary key (id)'
];

async function postgresSubject(server: TestServer, adapter: DbAdapter): Promise<Subject> {
  const open = async () => {
    const client = new pg.Client(server.login);
    await client.connect();
    return client;
  };
  await server.run(...POSTGRES_FACTS);
  return {
    name: 'PostgreSQL',
    adapter,
    uri: server.uri,
    aimedShare: 0.7,
    async readAll() {
      const client = await open();
      const cursor = client.query(new Cursor(EVERYTHING));
      while ((await cursor.read(1000)).length > 0);
      await client.end();
    },
    async readFew() {
      const client = await open();
      await client.query(SMALL);
      void client.end();
    }
  };
}

async function mariadbSubject(server: TestServer, adapter: DbAdapter): Promise<Subject> {
  const ask = (sql: string) =>
    new Promise<void>((resolve, reject) => {
      const connection = createConnection(server.login);
      connection
        .query(sql)
        .on('result', () => {})
        .on('error', reject)
        .on('end', () => {
          connection.end();
          resolve();
        });
    });
  await server.run(
    `create table facts (id bigint primary key, shop int, customer varchar(40), code char(32), total decimal(12, 2),
         at datetime, day date, paid tinyint(1), extra json, score double)`,
    `insert into facts select seq, seq % 1000, concat('Customer ', seq), md5(seq), seq * 0.37,
         date_add('2020-01-01', interval seq minute), date_add('2020-01-01', interval seq % 2000 day), seq % 3 = 0,
         concat('{"n": ', seq, ', "tag": "a"}'), if(seq % 5 > 0, seq / 7, null)
       from seq_1_to_${ROWS}`
  );
  return {
    name: 'MariaDB',
    adapter,
    uri: server.uri,
    aimedShare: 0.4,
    readAll: () => ask(EVERYTHING),
    readFew: () => ask(SMALL)
  };
}

/** A server of the tests' own, in a process of its own and with as many facts. */
async function startOwn(name: string, facts: number) {
  const server = fork(resolve(import.meta.dirname, `../packages/adapters/test/${name}/main.ts`), {
    execArgv: ['--import', 'tsx'],
    env: { ...process.env, FACTS: String(facts) }
  });
  const [told] = (await once(server, 'message')) as [Record<string, string>];
  return { told, stop: async () => void server.kill('SIGKILL') };
}

function mongodbSubject(uri: string, adapter: DbAdapter): Subject {
  const collection = { database: 'shop', collection: 'facts' };
  const filter = { id: { $lt: 10 } };
  const ask = async (wanted: object, limit = 0) => {
    const client = new MongoClient(sanitizeConnectionUri(uri));
    for await (const _ of client.db('shop').collection('facts').find(wanted, { limit }));
    await client.close();
  };
  return {
    name: 'MongoDB',
    adapter,
    uri,
    everything: collection,
    few: { ...collection, filter, limit: 10 },
    aimedShare: 0.6,
    readAll: () => ask({}),
    readFew: () => ask(filter, 11)
  };
}

function bigquerySubject(uri: string, adapter: DbAdapter): Subject {
  const { credentials } = JSON.parse(uri);
  const ask = async (query: string) => {
    const client = new BigQuery({ projectId: credentials.project_id, credentials });
    await client.query({ query, wrapIntegers: true, jobTimeoutMs: 45_000 });
  };
  return {
    name: 'BigQuery',
    adapter,
    uri,
    rows: BIGQUERY_ROWS,
    everything: { sql: 'select * from shop.facts' },
    few: { sql: 'select * from shop.facts where id < 10' },
    aimedShare: 0.6,
    isHeld: true,
    readAll: () => ask('select * from shop.facts'),
    readFew: () => ask('select * from shop.facts where id < 10')
  };
}

/** The server is the tests' own, so only what the adapter adds to the driver says something. */
async function sqlserverSubject(server: TestServer, adapter: DbAdapter): Promise<Subject> {
  const { host, port, user, password, database } = server.login;
  const ask = (sql: string) =>
    new Promise<void>((resolve, reject) => {
      const connection = new Connection({
        server: host,
        authentication: { type: 'default', options: { userName: user, password } },
        options: { port, database, encrypt: false, requestTimeout: 0 }
      });
      connection.connect((error) => {
        if (error) return reject(error);
        const request = new Request(sql, (failure) => {
          connection.close();
          if (failure) reject(failure);
          else resolve();
        });
        connection.execSqlBatch(request);
      });
    });
  await server.run(
    `create table facts as select i as id, (i % 1000)::int as shop, 'Customer ' || i as customer, md5(i::varchar) as code,
         (i * 0.37)::decimal(12, 2) as total, timestamp '2020-01-01' + i * interval 1 minute as at,
         date '2020-01-01' + (i % 2000)::int as day, i % 3 = 0 as paid, '{"n": ' || i || ', "tag": "a"}' as extra,
         case when i % 5 > 0 then i / 7.0::double end as score
       from range(1, ${ROWS + 1}) t(i)`
  );
  return {
    name: 'SQL Server',
    adapter,
    uri: server.uri,
    aimedShare: 0.6,
    readAll: () => ask(EVERYTHING),
    readFew: () => ask(SMALL)
  };
}

/** PostgreSQL behind its ODBC driver. A small read takes the start of a process, which the driver alone doesn't. */
async function as400Subject(server: As400Server, adapter: DbAdapter): Promise<Subject> {
  process.env.ODBCSYSINI = server.driverList;
  const odbc = loadOdbc();
  const { connectionString } = readAddress(server.uri, odbc.drivers()[0]);
  const ask = async (sql: string) => {
    const connection = await odbc.connect(connectionString, 5000);
    const statement = await connection.run(sql);
    const asBytes = statement.columns.map(() => false);
    while (await statement.next(asBytes, Infinity));
    statement.close();
    connection.close();
  };
  await server.run(...POSTGRES_FACTS);
  return {
    name: 'IBM i',
    adapter,
    uri: server.uri,
    aimedShare: 0.4,
    aimedAdded: 250,
    readAll: () => ask(EVERYTHING),
    readFew: () => ask(SMALL)
  };
}

const BUNDLED = ['postgres', 'mysql', 'mssql', 'mongodb', 'bigquery', 'as400'] as const;

/** The adapters are measured as they are shipped, not as sources that are compiled at each start. */
async function bundleAdapters(
  folder: string
): Promise<Record<`${(typeof BUNDLED)[number]}Adapter`, DbAdapter>> {
  const source = resolve(import.meta.dirname, '../packages/adapters/src');
  await build({
    ...NODE_BUNDLE,
    entryPoints: {
      ...Object.fromEntries(BUNDLED.map((name) => [name, `${source}/${name}/index.ts`])),
      extractProcess: `${source}/extract/process.ts`
    },
    outdir: folder,
    external: HOST_EXTERNALS
  });
  const load = (name: string) => import(pathToFileURL(`${folder}/${name}.js`).href);
  return Object.assign({}, ...(await Promise.all(BUNDLED.map(load))));
}

/**
 * The answer tells the most memory (MB) that the processes of extracts held, and the longest stretch
 * (ms) that the loop worked without a pause. Time in which other programs held the processor doesn't count.
 */
function watchProcess(): () => { memory: number; blocked: number } {
  let memory = 0;
  let blocked = 0;
  let last = workedTime();
  const beat = setInterval(() => {
    const now = workedTime();
    blocked = Math.max(blocked, now - last);
    last = now;
  }, 1);
  const look = setInterval(() => {
    const held = extractProcesses().reduce((sum, pid) => sum + memoryOf(pid), 0);
    memory = Math.max(memory, held);
    last = workedTime();
  }, 50);
  return () => {
    clearInterval(beat);
    clearInterval(look);
    return { memory, blocked };
  };
}

const workedTime = () =>
  Number(readFileSync(`/proc/self/task/${process.pid}/schedstat`, 'utf8').split(' ')[0]) / 1e6;

/** The processes that any thread of this one has started, but for the databases and the bundler. */
function extractProcesses(): string[] {
  return readdirSync('/proc/self/task')
    .flatMap((thread) => readIfThere(`/proc/self/task/${thread}/children`).trim().split(' '))
    .filter((pid) => pid && /^Name:\s*node$/m.test(readIfThere(`/proc/${pid}/status`)));
}

const memoryOf = (pid: string) =>
  Number(/^VmRSS:\s*(\d+)/m.exec(readIfThere(`/proc/${pid}/status`))?.[1] ?? 0) / 1024;

function readIfThere(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}
