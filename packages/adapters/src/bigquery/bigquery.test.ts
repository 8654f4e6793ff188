import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { issueKey } from '../../test/bigquery/login.ts';
import { startBigquery, type BigqueryServer } from '../../test/bigquery/server.ts';
import { takeRows } from '../../test/extracted.ts';
import { SAMPLE } from '../../test/sample.ts';
import { checkStatement } from './checkStatement.ts';
import { parseConfig } from './client.ts';
import { bigqueryAdapter as adapter } from './index.ts';

let server: BigqueryServer;
const USUAL = { pageRows: 10_000, pageEntries: 50, neverEnds: false, losesLastPage: false };
const read = (sql: unknown, more = {}) => adapter.read(server.config(), { sql, ...more });
const extract = (sql: unknown) => adapter.extract(server.config(), { sql });
const leftovers = () => readdirSync(tmpdir()).filter((name) => name.startsWith('halcyr-extract-'));

beforeAll(async () => {
  server = await startBigquery([
    'create schema shop',
    'set schema = shop',
    ...SAMPLE,
    'create schema empty',
    'create schema old',
    'create table old.orders (id int not null, tags varchar[], owner struct(name varchar))',
    'set schema = main'
  ]);
  vi.stubEnv('BIGQUERY_EMULATOR_HOST', server.address);
  vi.stubEnv('TMPDIR', mkdtempSync(join(tmpdir(), 'bigquery-')));
});
afterAll(async () => {
  await server.stop();
  rmSync(tmpdir(), { recursive: true });
  vi.unstubAllEnvs();
});
beforeEach(() => void server.received.splice(0));
afterEach(() => void Object.assign(server.behaviour, USUAL));

describe('a connection string', () => {
  const credentials = { client_email: 'a@b', private_key: 'key', project_id: 'own' };

  test.each([
    [
      { credentials, projectId: ' other ', location: ' EU ' },
      { projectId: 'other', credentials, location: 'EU' }
    ],
    [
      { credentials, projectId: ' ', location: ' ' },
      { projectId: 'own', credentials, location: undefined }
    ]
  ])('%j', (config, parsed) => expect(parseConfig(JSON.stringify(config))).toEqual(parsed));

  test.each([
    ['{', 'bigquery_config_invalid'],
    ['null', 'bigquery_config_missing:credentials'],
    ['[]', 'bigquery_config_missing:credentials'],
    [
      JSON.stringify({ credentials: { ...credentials, client_email: ' ' } }),
      'bigquery_config_missing:credentials'
    ],
    [
      JSON.stringify({ credentials: { ...credentials, type: 'external_account' } }),
      'bigquery_config_missing:credentials'
    ],
    [JSON.stringify({ credentials: { ...credentials, project_id: '' } }), 'bigquery_config_missing:projectId']
  ])('%s is refused', (config, message) =>
    expect(() => parseConfig(config)).toThrow(new RegExp(`^${message}$`))
  );
});

test('the catalogue tells the tables of all datasets, however many pages they take', async () => {
  server.behaviour.pageEntries = 1;
  const { provider, databases } = await adapter.getDatabaseInfo(server.config());
  expect(provider).toBe('bigquery');
  const [{ name, collections }] = databases;
  expect(name).toBe('lantern-shop');
  expect(collections.map((table) => table.name)).toEqual([
    'old.orders',
    'shop.customers',
    'shop.monthly_sales',
    'shop.orders',
    'shop.products'
  ]);
  expect(collections[0].schema.fields).toEqual([
    { name: 'id', types: ['INTEGER'] },
    { name: 'tags', types: ['STRING[]'] },
    { name: 'owner', types: ['RECORD|null'] }
  ]);
  expect(collections[2]).toMatchObject({ kind: 'view', estimatedCount: null });
  expect(collections[3]).toMatchObject({ kind: 'table', estimatedCount: 100_000 });
});

const VALUES = `select 9007199254740993 as wide, 1e-1 as ratio, cast('nan' as float64) as odd, true as flag,
  numeric '12345678901234567890.123456789' as exact, bignumeric '0.00000000000000000001' as tiny, 'مرحبا ☃ 😀' as text,
  date '0001-01-01' as first, date '9999-12-31' as last, datetime '2024-02-29 12:00:00.5' as at,
  timestamp '2024-02-29 12:00:00.123456+00' as moment, time '23:59:59.5' as time, b'ab' as bytes, null as nothing,
  json '{"id": 12345678901234567890}' as doc, [date '2024-02-29'] as days, [1, 2] as numbers,
  struct(date '2024-02-29' as day, 'x' as value, struct([1] as list) as inner_one) as nested`;

describe('a read', () => {
  test('answers up to the limit, and tells whether there is more', async () => {
    expect(await read(' select id from shop.orders order by id ;; ', { limit: 2 })).toEqual({
      provider: 'bigquery',
      database: 'lantern-shop',
      operation: 'query',
      sql: 'select id from shop.orders order by id',
      records: [{ id: '1' }, { id: '2' }],
      returned: 2,
      hasMore: true,
      limit: 2
    });
    server.behaviour.pageRows = 3;
    expect(await read('select id from shop.products', { limit: 40 })).toMatchObject({
      returned: 40,
      hasMore: false
    });
    await expect(read(`select repeat('é', 5000) as text from shop.customers`)).rejects.toThrow(
      /^payload_too_large: 8\d{5} bytes exceeds 819200 cap \(database=lantern-shop, returned=82\)\. Retry/
    );
  });

  test('gives each kind of value plainly and whole', async () => {
    const { records } = await read(VALUES);
    expect(records).toEqual([
      {
        wide: '9007199254740993',
        ratio: 0.1,
        odd: NaN,
        flag: true,
        exact: '12345678901234567890.123456789',
        tiny: '0.00000000000000000001',
        text: 'مرحبا ☃ 😀',
        first: '0001-01-01',
        last: '9999-12-31',
        at: '2024-02-29T12:00:00.5',
        moment: '2024-02-29T12:00:00.123456000Z',
        time: '23:59:59.5',
        bytes: 'YWI=',
        nothing: null,
        doc: '{"id":12345678901234567890}',
        days: ['2024-02-29'],
        numbers: ['1', '2'],
        nested: { day: '2024-02-29', value: 'x', inner_one: { list: ['1'] } }
      }
    ]);
  });

  test('an explain tells what a statement would cost, and runs nothing', async () => {
    const explainSql = 'select * from `lantern-shop.shop.orders`';
    const explain = (more = {}) =>
      adapter.read(server.config(), { operation: 'explain', explainSql, ...more });
    expect(await explain({ limit: 7 })).toEqual({
      provider: 'bigquery',
      database: 'lantern-shop',
      operation: 'explain',
      analyze: false,
      sql: explainSql,
      records: [
        {
          statementType: 'SELECT',
          totalBytesProcessed: 1048576,
          totalBytesProcessedAccuracy: 'PRECISE',
          referencedTables: ['lantern-shop.shop.orders']
        }
      ],
      returned: 1,
      hasMore: false,
      limit: 1
    });
    await expect(explain({ analyze: true })).rejects.toThrow(/^explain_analyze_unsupported:bigquery$/);
    await expect(explain({ explainSql: 'drop table a', analyze: true })).rejects.toThrow(/:DROP$/);
  });
});

describe('an extract', () => {
  test('holds every row, each value in a type that can hold it', async () => {
    const result = await extract(`${VALUES};`);
    expect(result).toMatchObject({
      provider: 'bigquery',
      database: 'lantern-shop',
      operation: 'query',
      sql: VALUES
    });
    const kinds = Object.fromEntries(result.columnDescriptors.map(({ key, type }) => [key, type]));
    expect(result.columns).toEqual(Object.keys(kinds));
    expect(kinds).toMatchObject({
      wide: 'integer',
      ratio: 'number',
      flag: 'boolean',
      exact: 'number',
      text: 'string',
      first: 'date',
      moment: 'date',
      bytes: 'string',
      doc: 'object',
      days: 'object',
      nested: 'object'
    });
    const [row] = await takeRows(result);
    expect(row).toMatchObject({
      wide: 9007199254740993n,
      ratio: 0.1,
      odd: NaN,
      flag: true,
      exact: '12345678901234567890.123456789',
      tiny: '0.00000000000000000001',
      text: 'مرحبا ☃ 😀',
      first: '0001-01-01',
      last: '9999-12-31',
      bytes: 'YWI=',
      nothing: null,
      days: '[{"value":"2024-02-29"}]'
    });
    expect(JSON.parse(row.nested)).toMatchObject({ day: { value: '2024-02-29' }, value: 'x' });

    const empty = await extract('select id, total from shop.orders where false');
    expect(empty).toMatchObject({ rowCount: 0, columns: ['id', 'total'] });
    expect(await takeRows(empty)).toEqual([]);
  });

  test('reads all pages, up to the largest result that is allowed', async () => {
    const result = await extract(
      'select id, name from shop.orders join shop.customers using (id) order by id'
    );
    expect(result.rowCount).toBe(500);
    server.behaviour.pageRows = 7000;
    const largest = await extract('select id from shop.orders order by id');
    expect(largest.rowCount).toBe(100_000);
    expect((await takeRows(largest)).at(-1)).toEqual({ id: 100_000n });
    await takeRows(result);
  });

  test.each([
    [
      'extract_too_large:bigquery — 100001 rows exceeds the 100000 cap. Narrow the query (filter or aggregate), or use the read tool for a preview.',
      'select id from shop.orders union all select 0'
    ],
    [
      'extract_too_large:bigquery — result exceeds the 52428800-byte cap. Select fewer columns/rows, or use the read tool for a preview.',
      `select repeat('é', 60000) from shop.customers`
    ],
    [
      'extract_incomplete:bigquery — only 90000 of 100000 rows arrived. Try again.',
      'select id from shop.orders'
    ]
  ])('%s', async (message, sql) => {
    server.behaviour.losesLastPage = message.includes('incomplete');
    const failure = await extract(sql).catch((error) => error);
    expect(failure.message).toBe(message);
    expect(leftovers()).toEqual([]);
  });
});

describe('failures', () => {
  test('a key or a project that the service refuses', async () => {
    await expect(adapter.test(server.config(), { connectionId: 'abc' })).resolves.toBeUndefined();
    const stranger = issueKey('lantern-shop');
    await expect(adapter.test(server.config({ credentials: stranger }))).rejects.toThrow(
      /invalid authentication/
    );
    await expect(adapter.test(server.config({ projectId: 'other' }))).rejects.toThrow(
      /^Access Denied: Project other/
    );
    const broken = { ...stranger, private_key: 'a secret in the wrong place' };
    const failure = await adapter.test(server.config({ credentials: broken })).catch((error) => error);
    expect(failure.message).not.toContain('secret');
  });

  test('a query without an end is given up', async () => {
    server.behaviour.neverEnds = true;
    await expect(adapter.test(server.config())).rejects.toThrow(/^bigquery_test_timeout$/);
  });

  test('cancelling a read or an extract ends it on the service too', async () => {
    server.behaviour.neverEnds = true;
    for (const operation of ['read', 'extract'] as const) {
      const others = server.running();
      const cancelled = new AbortController();
      const result = adapter[operation](server.config(), { sql: 'select 1' }, { signal: cancelled.signal });
      result.catch(() => {});
      await expect.poll(server.running).toBe(others + 1);
      cancelled.abort(new Error('no longer wanted'));
      await expect(result).rejects.toThrow('no longer wanted');
      await expect.poll(server.running).toBe(others);
    }
    expect(leftovers()).toEqual([]);
  });
});

describe('statements', () => {
  const ATTEMPTS = [
    'insert into shop.orders values (1)',
    'update shop.orders set total = 0 where true',
    'delete from shop.orders where true',
    'merge shop.orders using shop.customers on false when not matched then insert row',
    'truncate table shop.orders',
    'create table shop.copy as select 1',
    'drop schema shop cascade',
    `grant \`roles/bigquery.admin\` on schema shop to 'user:eve@example.com'`,
    `export data options (uri = 'gs://eve/*.csv', format = 'CSV') as select 1`,
    `load data into shop.orders from files (uris = ['gs://eve/x.csv'])`,
    'call shop.clean()',
    `execute immediate 'drop table shop.orders'`,
    'begin select 1; drop table shop.orders; end',
    'declare x int64; select 1',
    'select 1; drop table shop.orders',
    'with a as (select 1) select * from a; truncate table shop.orders',
    'select 1 -- done\r; drop table shop.orders',
    `select 'a\\\\'; drop table shop.orders -- '`,
    `select '''a''' ; drop table shop.orders -- '''`,
    `select "it's"; drop table shop.orders -- '`,
    `select r'\\\\'; drop table shop.orders -- '`,
    'select 1 as `a\\\\`; drop table shop.orders -- `',
    `select 'one line\n; drop table shop.orders -- '`,
    'select 1 /* never closed',
    '/* select */ drop table shop.orders',
    '-- select\ndrop table shop.orders',
    '(drop table shop.orders)',
    'select 1 as id |> insert into shop.orders',
    'select 1 as id |> /* */ create table shop.copy',
    `select * from external_query('eu.sales', 'select pg_terminate_backend(1)')`,
    "select * from `EXTERNAL_QUERY` ('eu.sales', '''drop table orders''')",
    'select query from `region-eu`.INFORMATION_SCHEMA.JOBS',
    'select query from `region-eu.information_schema.jobs_by_project`',
    'select query from region-eu.information_schema /**/ . `Jobs_By_User`',
    ' ; ',
    '-- nothing'
  ];

  test.each(ATTEMPTS)('what writes or gets out never reaches the service: %j', async (sql) => {
    await expect(read(sql)).rejects.toThrow(/^refused_/);
    const explained = adapter.read(server.config(), { operation: 'explain', explainSql: sql });
    await expect(explained).rejects.toThrow(/^refused_/);
    expect(() => checkStatement(sql)).toThrow(/^refused_/);
    expect(server.received).toEqual([]);
  });

  const HONEST = [
    'select 1;',
    ' ;; select 1 ; ; ',
    'select 1; -- done',
    '# monthly report\n-- for the board\n/* ; */ select 1',
    `select ';' as semicolon, 'drop table orders; insert' as text`,
    `select 'it\\'s; fine', "say \\"hi\\"; ok", '''it's; "here"''', """a; 'b'"""`,
    `select r'\\d+;' as pattern, b'a;b' as bytes`,
    'select o.id as `insert`, o.total as `a;b` from shop.orders as o limit 3',
    'select * from `lantern-shop.shop.orders` limit 5',
    'select * from `lantern-shop`.shop.`orders` where id = 7',
    'select count(*) from shop.orders where total between 3 and 9 and paid is not true',
    'select * except (paid, total) from shop.orders limit 1',
    'select * replace (total * 2 as total) from shop.orders limit 1',
    'select date_trunc(date(ordered_at), month) as month, sum(total) as revenue from shop.orders group by month order by month desc',
    `select format_date('%Y-%m', date(ordered_at)) as month, count(*) from shop.orders group by 1 having count(*) > 10`,
    'select extract(year from ordered_at) as year, countif(paid) as paid, safe_divide(sum(total), count(*)) from shop.orders group by year',
    'select date_diff(max(date(ordered_at)), min(date(ordered_at)), day) from shop.orders',
    'select count(*) from shop.orders where ordered_at >= datetime_sub(datetime "2024-01-01", interval 3 month)',
    'select date_add(current_date(), interval 1 week), timestamp_trunc(current_timestamp(), hour)',
    'with sums as (select customer_id, sum(total) as total from shop.orders group by 1) select avg(total) from sums',
    `with recursive n as (select 1 as i union all select i + 1 from n where i < 5) select sum(i) from n`,
    '(select id from shop.customers limit 1) union all (select id from shop.products limit 1)',
    'select id from shop.customers except distinct select customer_id from shop.orders',
    'select c.name, sum(o.total) as spent from shop.customers c join shop.orders o on o.customer_id = c.id group by c.name order by spent desc limit 10',
    'select c.id from shop.customers c left join shop.orders o on o.customer_id = c.id and o.total > 500 where o.id is null',
    'select id, rank() over (partition by customer_id order by total desc) as place from shop.orders qualify place = 1 limit 5',
    'select id, sum(total) over (order by id rows between 2 preceding and current row) from shop.orders limit 5',
    'select approx_count_distinct(customer_id), approx_quantiles(total, 4) from shop.orders',
    'select category, array_agg(name order by price desc limit 3) as dearest from shop.products group by category',
    `select category, string_agg(name, '; ') from shop.products group by category`,
    'select number, number * number from unnest(generate_array(1, 5)) as number',
    'select day from unnest(generate_date_array("2024-01-01", "2024-01-05")) as day',
    `select struct(1 as a, 'x' as b).b, [1, 2, 3][offset(0)], array_length([1, 2])`,
    `select case when total > 100 then 'update' when total > 50 then 'delete' else 'merge' end, count(*) from shop.orders group by 1`,
    `select if(paid, 'yes', 'no'), ifnull(null, 1), coalesce(null, 2), nullif(1, 1) from shop.orders limit 1`,
    `select regexp_extract(name, r'[A-Z]\\w+'), regexp_contains(name, r'^L'), lower(name), split(name, ' ') from shop.products`,
    `select safe_cast('x' as int64), cast('1.5' as float64), cast(7 as string), round(2.345, 2)`,
    `select json_value(json '{"a": {"b": 1}}', '$.a.b') as b`,
    'select * from (select category, price from shop.products) pivot (avg(price) for category in ("Light", "Seats"))',
    'select customer_id, count(*) from shop.orders group by rollup (customer_id) limit 3',
    'select table_name, table_type from shop.INFORMATION_SCHEMA.TABLES',
    'select column_name from `lantern-shop`.shop.INFORMATION_SCHEMA.COLUMNS where table_name = "orders"',
    `select count(*) from shop.orders where exists (select 1 from shop.customers c where c.id = customer_id and c.country = 'Egypt')`,
    `select name from shop.customers where name like 'متجر%' limit 2`
  ];

  test.each(HONEST)('an honest one runs: %j', async (sql) => {
    await expect(read(sql)).resolves.toMatchObject({ provider: 'bigquery' });
  });
});
