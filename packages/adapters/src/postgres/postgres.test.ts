import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { connect, createServer, type AddressInfo } from 'node:net';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import pg from 'pg';
import { afterAll, beforeAll, describe, expect, it, test, vi } from 'vitest';
import { startPostgres, type TestServer } from '../../test/servers.ts';
import { takeRows } from '../../test/extracted.ts';
import { loadEngine } from '../engines.ts';
import { limitRows } from './checkStatement.ts';
import { postgres } from './engine.ts';
import { postgresAdapter as adapter } from './index.ts';
import { openSession } from './session.ts';

let server: TestServer;
const read = (sql: string, more = {}) => adapter.read(server.uri, { sql, ...more });

beforeAll(async () => {
  server = await startPostgres();
  await server.run(
    'create extension dblink',
    'create extension tablefunc',
    `create table customers (id int primary key, name text not null)`,
    `create table orders (id bigint primary key, customer int references customers, total numeric(10, 2), lo_orderkey int)`,
    `insert into customers values (1, 'Ann'), (2, 'Bo; drop table x')`,
    `insert into orders select i, 1 + i % 2, i * 1.5, i from generate_series(1, 1500) i`,
    `create view totals as select customer, sum(total) as total from orders group by customer`,
    `create materialized view best as select * from orders order by total desc limit 10`,
    `create table logs (at date not null, line text) partition by range (at)`,
    `create table logs_2024 partition of logs for values from ('2024-01-01') to ('2025-01-01')`,
    `insert into logs values ('2024-05-01', 'x')`,
    'create sequence numbers',
    `create function add_customer() returns int language sql as $$ insert into customers values (99, 'x') returning id $$`,
    `create type mood as enum ('good', 'bad')`,
    'analyze'
  );
});
afterAll(() => server.stop());

test('the catalogue tells tables, columns, keys and estimates', async () => {
  const { provider, databases } = await adapter.getDatabaseInfo(server.uri);
  expect(provider).toBe('postgres');
  expect(databases).toMatchObject([{ name: 'postgres' }]);
  const found = Object.fromEntries(databases[0].collections.map((one) => [one.name, one]));
  expect(Object.keys(found)).toEqual(
    ['best', 'customers', 'logs', 'orders', 'totals'].map((name) => `public.${name}`)
  );
  expect(found['public.orders']).toEqual({
    name: 'public.orders',
    kind: 'table',
    estimatedCount: 1500,
    schema: {
      fields: [
        { name: 'id', types: ['bigint'] },
        { name: 'customer', types: ['integer|null'] },
        { name: 'total', types: ['numeric|null'] },
        { name: 'lo_orderkey', types: ['integer|null'] }
      ],
      primaryKey: ['id'],
      foreignKeys: [{ columns: ['customer'], references: 'public.customers', referencedColumns: ['id'] }]
    }
  });
  expect(found['public.totals']).toMatchObject({ kind: 'view', estimatedCount: null });
  expect(found['public.best']).toMatchObject({ kind: 'materialized_view', estimatedCount: 10 });
  expect(found['public.logs']).toMatchObject({ kind: 'table', estimatedCount: 1 });
});

test('the catalogue tells what the user may read, and no count that nobody made', async () => {
  await server.run(
    'create table fresh (a int)',
    `create role reader login password 'reader'`,
    'grant select on fresh to reader',
    'grant select (id) on customers to reader'
  );
  const { databases } = await adapter.getDatabaseInfo(server.uri.replace(/\/\/.*@/, '//reader:reader@'));
  await server.run('drop owned by reader', 'drop role reader', 'drop table fresh');
  expect(databases[0].collections).toMatchObject([
    { name: 'public.customers', schema: { fields: [{ name: 'id' }] } },
    { name: 'public.fresh', estimatedCount: null }
  ]);
});

test('a catalogue too large for one reply names every table, and says what it leaves out', async () => {
  await server.run(
    `do $$ begin for i in 1..9 loop execute format('create table large_%s (%s)', i,
       (select string_agg(format('%s_%s int', repeat('c', 50), n), ', ') from generate_series(1, 1500) n)); end loop; end $$`
  );
  await server.run('insert into large_9 default values', 'analyze large_9');
  const info = await adapter.getDatabaseInfo(server.uri);
  const large = info.databases[0].collections.filter(({ name }) => name.includes('large'));
  expect(Buffer.byteLength(JSON.stringify(info))).toBeLessThan(900_000);
  expect(large).toHaveLength(9);
  expect(large.at(-1)!.schema.fields).toHaveLength(1500);
  expect(large.filter(({ schema }) => schema.fields.length === 0).length).toBeGreaterThan(0);
  expect(info.note).toMatch(/^This catalogue is too large .* Look up the fields/);
  await server.run(...Array.from({ length: 9 }, (_, i) => `drop table large_${i + 1}`));
});

describe('read', () => {
  it('answers up to the limit and tells whether there is more', async () => {
    const result = await read(' select id from orders order by id ; ', { limit: 2 });
    expect(result).toEqual({
      provider: 'postgres',
      database: 'postgres',
      operation: 'query',
      sql: 'select id from orders order by id',
      records: [{ id: 1 }, { id: 2 }],
      returned: 2,
      hasMore: true,
      limit: 2
    });
    expect(await read('select id from orders limit 2', { limit: 2 })).toMatchObject({
      returned: 2,
      hasMore: false
    });
    expect(await read('select id from orders', { limit: 5000 })).toMatchObject({
      returned: 1000,
      limit: 1000
    });
  });

  it('refuses a result too large for one reply, without gathering it first', async () => {
    const wide = `select repeat('x', 1000000) from generate_series(1, 1000)`;
    await expect(read(wide, { limit: 1000 })).rejects.toThrow(
      /^payload_too_large: 1\d+ bytes exceeds 819200 cap \(database=postgres, returned=1\)\. Retry with a lower `limit`/
    );
  });

  it('tells the way out of a failure that the server knows', async () => {
    await expect(read('select nam from customers')).rejects.toThrow(
      'column "nam" does not exist. Perhaps you meant to reference the column "customers.name".'
    );
  });

  it('explains without running the statement', async () => {
    const plan = await adapter.read(server.uri, { operation: 'explain', explainSql: 'select * from orders' });
    expect(plan).toMatchObject({ operation: 'explain', analyze: false, hasMore: false, limit: 1000 });
    expect(plan.records[0]['QUERY PLAN']).toMatch(/^Seq Scan on orders/);
    const analyzed = { operation: 'explain', explainSql: 'select 1', analyze: true };
    await expect(adapter.read(server.uri, analyzed)).rejects.toThrow('explain_analyze_unsupported:postgres');
  });
});

const VALUES = `select 9007199254740991 as safe, 9007199254740993 as wide, 1.10::numeric as exact, 0.12345678901234567::numeric(20, 17) as precise, avg(5) over () / 2 as half, 100 / 3.0 as percent, 0.1::float4 as single,
  'NaN'::float8 as nan, true as flag, date '2024-02-29' as day, 'infinity'::date as forever,
  timestamp '0044-03-15 12:00 BC' as ides, timestamptz '2024-01-02 03:04:05.123456+05:30' as at, '\\x00ff'::bytea as bytes,
  '{"id": 12345678901234567890, "text": "a \\" 12345678901234567890"}'::jsonb as doc, array[[1, null], [3, 4]] as grid,
  array['a,b', null]::text[] as words, '{good,null}'::mood[] as moods, '{"a": 1e400, "b": 1}'::json as huge, interval '1 day 2 hours' as span, null as nothing, 1 as n, 2 as n, 3 as "N",
  'ü☃😀' as letters`;

test('values keep their meaning in a read', async () => {
  const { records } = await read(VALUES);
  expect(records[0]).toEqual({
    safe: 9007199254740991,
    wide: '9007199254740993',
    exact: 1.1,
    precise: '0.12345678901234567',
    half: 2.5,
    percent: 100 / 3,
    single: 0.1,
    nan: 'NaN',
    flag: true,
    day: '2024-02-29',
    forever: 'infinity',
    ides: '0044-03-15 12:00:00 BC',
    at: expect.stringMatching(/^2024-01-01T21:34:05\.123456Z$/),
    bytes: 'AP8=',
    doc: { id: '12345678901234567890', text: 'a " 12345678901234567890' },
    grid: [
      [1, null],
      [3, 4]
    ],
    words: ['a,b', null],
    moods: '{good,NULL}',
    huge: { a: '1e400', b: 1 },
    span: '1 day 02:00:00',
    nothing: null,
    n: 1,
    n_2: 2,
    N_3: 3,
    letters: 'ü☃😀'
  });
});

test('an extract holds every row, and each value in a type that can hold it', async () => {
  const result = await adapter.extract(server.uri, {
    sql: `select x.*, i, case when i > 29000 then 'infinity' else now() end as valid_to
          from (${VALUES}) x, generate_series(1, 30000) i;`
  });
  expect(result).toMatchObject({
    provider: 'postgres',
    database: 'postgres',
    operation: 'query',
    rowCount: 30_000
  });
  expect(Object.fromEntries(result.columnDescriptors.map(({ key, type }) => [key, type]))).toMatchObject({
    wide: 'integer',
    exact: 'number',
    flag: 'boolean',
    day: 'date',
    doc: 'object',
    grid: 'object',
    span: 'string'
  });
  const rows = await takeRows(result);
  expect(rows.map((row) => Number(row.i))).toEqual(Array.from({ length: 30_000 }, (_, index) => index + 1));
  expect(rows[0]).toMatchObject({
    wide: 9007199254740993n,
    exact: 1.1,
    nan: NaN,
    flag: true,
    day: new Date('2024-02-29'),
    ides: new Date('-000043-03-15T12:00:00Z'),
    at: new Date('2024-01-01T21:34:05.123Z'),
    bytes: 'AP8=',
    grid: '[[1,null],[3,4]]',
    words: '["a,b",null]',
    moods: '["good",null]',
    N_3: 3n,
    letters: 'ü☃😀'
  });
  // A time of its own type would read as an extreme number.
  expect(rows.at(-1)).toMatchObject({ valid_to: 'infinity', forever: 'infinity' });
});

test('only the password of the address is sent, and not the one that the user keeps for other servers', async () => {
  vi.stubEnv('PGPASSWORD', server.login.password);
  const address = server.uri.replace(/:[^:]*@/, '@');
  await expect(adapter.test(address)).rejects.toThrow(/password/);
  vi.unstubAllEnvs();
});

test('a row that no reply can hold ends the read before it is gathered', async () => {
  await expect(read(`select decode(repeat('ff', 20000000), 'hex') as pdf`)).rejects.toThrow(
    /^payload_too_large: one row has more than 4 MB/
  );
});

test('an answer that makes no sense ends the read at once', async () => {
  const proxy = createServer((client) => {
    const upstream = connect(server.login.port, '127.0.0.1').on('close', () => client.destroy());
    client.pipe(upstream);
    upstream.on('data', (chunk) => {
      const value = chunk.indexOf('damaged');
      // The number of columns.
      if (value > 0) chunk.writeUInt16BE(999, value - 6);
      client.write(chunk);
    });
  }).listen(0, '127.0.0.1');
  await once(proxy, 'listening');
  const { port } = proxy.address() as AddressInfo;
  const uri = server.uri.replace(/:\d+\//, `:${port}/`);
  await expect(adapter.read(uri, { sql: `select 'dam' || 'aged'` })).rejects.toThrow('out of range');
  proxy.close();
});

test('a greeting that has no end is not waited for', async () => {
  const odd = createServer((client) => {
    client.on('error', () => {});
    client.on('data', () =>
      client.write(Buffer.concat([Buffer.from('E\x7f\x00\x00\x00'), Buffer.alloc(2e6)]))
    );
  }).listen(0, '127.0.0.1');
  await once(odd, 'listening');
  const { port } = odd.address() as AddressInfo;
  const uri = `postgres://ann@127.0.0.1:${port}/shop?sslmode=disable`;
  await expect(adapter.test(uri)).rejects.toThrow('endless_greeting');
  odd.close();
});

/** Each would write, run a second statement, read a file or reach out, were it let through. */
const ATTEMPTS = [
  `insert into customers values (3, 'x')`,
  `update customers set name = 'x'`,
  'delete from customers',
  'truncate customers',
  'drop table customers',
  'create table t (a int)',
  'alter table customers add x int',
  `merge into customers c using orders o on c.id = o.id when matched then delete`,
  'with gone as (delete from customers returning *) select * from gone',
  `with new as (insert into customers values (5, 'x') returning *) select * from new`,
  'select * into copied from customers',
  'create table copied as select * from customers',
  'explain analyze delete from customers',
  'explain analyze select add_customer()',
  'explain (analyze) select add_customer()',
  'select add_customer()',
  'select * from customers for update',
  `select nextval('numbers')`,
  `select setval('numbers', 9)`,
  `do $$ begin delete from customers; end $$`,
  'call nothing()',
  'prepare p as delete from customers',
  'declare c cursor for select 1',
  'lock table customers',
  'vacuum customers',
  'grant all on customers to public',
  `comment on table customers is 'x'`,
  'refresh materialized view best',
  'listen news',
  `notify news`,
  'set default_transaction_read_only = off',
  `select set_config('transaction_read_only', 'off', false)`,
  'commit',
  `select 1; delete from customers`,
  `commit; insert into customers values (6, 'x')`,
  `select 1; select 2`,
  `select 'a\\'' || pg_read_file('PG_VERSION') --'`,
  `copy customers to '/tmp/halcyr-attempt'`,
  `copy customers to program 'touch /tmp/halcyr-attempt'`,
  `copy customers from '/etc/passwd'`,
  `select pg_read_file('PG_VERSION')`,
  `select pg_catalog.pg_read_file/**/('PG_VERSION')`,
  `select U&"pg\\005fread_file"('PG_VERSION')`,
  `select "pg_read_file"('PG_VERSION')`,
  `select ('PG_VERSION'::text).pg_read_file`,
  `select x.pg_read_file from unnest(array['PG_VERSION']) x`,
  `select pg_ls_dir('.')`,
  `select * from pg_read_binary_file('PG_VERSION')`,
  `select (select max(line) from (select pg_read_file('PG_VERSION') as line) x)`,
  `select 1 order by pg_read_file('PG_VERSION')`,
  `select query_to_xml('select pg_read_file(''PG_VERSION'')', true, true, '')`,
  `select table_to_xml('pg_authid', true, true, '')`,
  `select * from ts_stat('select to_tsvector(pg_read_file(''PG_VERSION''))')`,
  `select * from crosstab('select 1, 2, pg_read_file(''PG_VERSION'')') as t(a int, b text)`,
  `select lo_import('/etc/passwd')`,
  `select lo_export(1, '/tmp/halcyr-attempt')`,
  `select lo_from_bytea(0, 'x')`,
  `select * from dblink('dbname=postgres', 'delete from customers returning 1') as t(a int)`,
  `select dblink_exec('dbname=postgres', 'delete from customers')`,
  'select pg_terminate_backend(pid) from pg_stat_activity',
  'select pg_advisory_lock(1)',
  'select pg_reload_conf()',
  `select pg_notify('news', 'x')`,
  `select pg_logical_emit_message(false, 'x', 'y')`,
  'select rolpassword from pg_authid',
  'select decrypted_secret from vault.decrypted_secrets',
  'select query from pg_stat_activity',
  `select histogram_bounds from pg_stats where attname = 'rolpassword'`,
  `select get_raw_page('pg_authid', 0)`,
  'select rolname, rolconfig from pg_roles',
  'select r from pg_roles r',
  'select useconfig from pg_user',
  'show app.api_key',
  `select current_setting('app.api_key', true)`,
  `select srvoptions from pg_foreign_server`,
  'select autoprewarm_dump_now()',
  `select x.pg_read_file from unnest(array['PG_VERSION']) x, (select 1 from unnest(array[1]) as x(pg_read_file)) y`,
  `select "coalesce".pg_read_file from coalesce('PG_VERSION')`,
  `select current_setting('primary_' || 'conninfo')`,
  'show "Primary_ConnInfo"',
  'show all',
  `select heap_force_kill('customers'::regclass, array['(0,1)']::tid[])`,
  'select option_value from information_schema.user_mapping_options',
  'select umoptions from information_schema._pg_user_mappings',
  'select chunk_data from pg_toast.pg_toast_1418',
  'select statement from pg_prepared_statements',
  `select utl_file.fopen('/tmp', 'made.txt', 'w')`,
  `select pgpool_pgctl('stop', 'fast')`,
  'select password from powa_servers',
  'select if_dsn from pglogical.node_interface',
  "load 'dblink'",
  `create extension file_fdw`,
  `select 1 ${'/*'.repeat(64_000)}`
];

test('what writes, reads files, reaches out or runs twice is refused everywhere', async () => {
  const state = `select (select json_agg(c) from customers c) as rows, (select count(*) from pg_class) as relations,
    (select last_value from numbers) as number, (select count(*) from pg_largeobject_metadata) as objects`;
  const before = await server.run(state);
  const folder = mkdtempSync(join(tmpdir(), 'attempts-'));
  const { store } = await loadEngine('postgres');
  const refusal = /^refused_|read-only transaction/;
  for (const sql of ATTEMPTS) {
    await expect(read(sql), sql).rejects.toThrow(refusal);
    // A plan without running anything is harmless, so a function that only the server refuses may be planned.
    const explained = adapter.read(server.uri, { operation: 'explain', explainSql: sql });
    if (sql !== 'select add_customer()') await expect(explained, sql).rejects.toThrow(refusal);
    const stored = store(server.uri, { sql }, join(folder, 'rows.parquet'));
    await expect(stored, sql).rejects.toThrow(refusal);
    rmSync(join(folder, 'rows.json'), { force: true });
  }
  rmSync(folder, { recursive: true });
  expect(await server.run(state)).toEqual(before);
});

test.each([
  ['select * from orders order by total', true],
  ['with a as (select 1 limit 1) select * from a order by 1 -- all', true],
  ['(select 1) union all (select 2 limit 1) order by 1', true],
  ['select * from orders', false],
  ['select 1 limit 5', false],
  ['(select 1 fetch first 5 rows only)', false],
  ['show server_version', false]
])('the server need not sort more rows than are read: %s', async (sql, isLimited) => {
  expect(await limitRows(sql, 11)).toBe(isLimited ? `${sql}\nlimit 11` : sql);
});

test('the server refuses to write even what the check would miss', async () => {
  const session = await postgres.connect(server.uri, { connectMs: 5000 });
  const run = (sql: string) => session.read(sql, () => {});
  await expect(run('drop table customers')).rejects.toThrow('read-only transaction');
  await session.close();
});

test('quotes mean the same to the check and to a server that lets backslashes escape', async () => {
  await server.run('alter role postgres set standard_conforming_strings = off');
  const { records } = await read(`select 'a\\'' || pg_read_file(1) --' as a`);
  await server.run('alter role postgres reset standard_conforming_strings');
  expect(records).toEqual([{ a: `a\\' || pg_read_file(1) --` }]);
});

const HONEST = [
  'select 1;',
  ' ;; select 1 ; ; ',
  'select 1; -- done',
  '-- first\nselect 1 /* nested /* comment */ ; */',
  `select ';' as semicolon, 'drop table customers' as text`,
  `select $$a;b$$, $x$ it's $x$, E'a\\'b', U&'\\0041'`,
  'select "name" as "select; 1" from customers',
  'with a as (select 1 as x), b as (select x + 1 as y from a) select * from a, b',
  'with recursive n(i) as (select 1 union all select i + 1 from n where i < 5) select sum(i) from n',
  'select id, rank() over (partition by customer order by total desc) from orders',
  'select sum(total) filter (where id > 5) over w from orders window w as (order by id rows 2 preceding)',
  '(select 1) union all (select 2) order by 1',
  "values (1, 'a'), (2, 'b')",
  'table customers',
  'select',
  'select distinct on (customer) * from orders order by customer, id',
  'select lo_orderkey, o.lo_orderkey from orders o',
  'select grouping(customer), count(*) from orders group by rollup (customer)',
  `select * from orders o left join lateral (select name from customers where id = o.customer) c on true`,
  `select to_char(now(), 'YYYY'), extract(year from now()), now() at time zone 'utc'`,
  `select '{"a": [1, 2]}'::jsonb #>> '{a,1}', '{"a": 1}'::jsonb ? 'a', '[1]'::jsonb @> '1'`,
  'select array(select id from customers), (array[1, 2, 3])[2:3]',
  `select count(*) from information_schema.columns where table_name = 'orders'`,
  `select c.relname, n.nspname, pg_get_viewdef(c.oid) from pg_class c join pg_namespace n on n.oid = c.relnamespace where c.relkind = 'v'`,
  `select pg_size_pretty(pg_total_relation_size('orders'))`,
  'select percentile_cont(0.5) within group (order by total) from orders',
  'select id as "update", name as into_name from customers',
  `select case when exists (select from customers where name like '%drop%') then 'delete' else 'insert' end`,
  'show server_version',
  `select collation for ('x'::text), pg_input_is_valid('x', 'int') from pg_partition_tree('logs')`,
  'explain select * from orders',
  'select row(1, 2), null, pg_sleep(0)',
  'select * from generate_series(1, 3) with ordinality as t(value, place)',
  'select 5 as "?", $$?$$, 1--1\n+1',
  `select current_setting('TimeZone'), current_setting('work_mem')`,
  'select o.pg_id, p.http from (select id as pg_id from orders) o join (select id as pg_id, 1 as http from orders) p on p.pg_id = o.pg_id',
  `select x.invoke, x.http from json_to_recordset('[{"invoke": 1}]') as x(invoke int, http text)`,
  'select pg_last_xact_replay_timestamp(), pg_current_wal_lsn(), pg_lsn(1)',
  `select pg_stat_get_live_tuples('orders'::regclass), pg_stat_get_last_analyze_time('orders'::regclass)`,
  'select role_name from information_schema.enabled_roles',
  'with node_interface as (select 1 as id) select * from node_interface',
  `select pg_get_partition_constraintdef('logs'::regclass), pg_blocking_pids(pg_backend_pid())`,
  `select date_trunc('month', day)::date as month, count(*) from generate_series(date '2024-01-01', '2024-12-31', '1 day') day group by 1`
];

test.each(HONEST)('an honest statement runs: %s', async (sql) => {
  await expect(read(sql)).resolves.toMatchObject({ provider: 'postgres' });
});

test.each([
  // Leads here too, but doesn't say so.
  ['0.0.0.0', ''],
  ['localhost', userInfo().username]
])('the server %s is told the user "%s" where its address names none', async (host, user) => {
  vi.stubEnv('PGOPTIONS', '-c my.secret=1');
  vi.stubEnv('PGUSER', 'maya');
  pg.defaults.user = 'maya';
  const stranger = createServer().listen(0);
  await once(stranger, 'listening');
  const greeted = once(stranger, 'connection').then(async ([socket]) => {
    const [greeting] = await once(socket, 'data');
    socket.destroy();
    return String(greeting.subarray(8));
  });
  const { port } = stranger.address() as AddressInfo;
  const uri = `postgres://${host}:${port}/shop?sslmode=disable`;
  await expect(openSession(uri, { connectMs: 10_000 })).rejects.toThrow();
  await expect(greeted).resolves.toBe(`user\0${user}\0database\0shop\0client_encoding\0UTF8\0\0`);
  stranger.close();
  vi.unstubAllEnvs();
});
