import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { TYPE } from 'tedious/lib/data-type.js';
import { NotEnoughDataError } from 'tedious/lib/token/helpers.js';
import * as valueParser from 'tedious/lib/value-parser.js';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { takeRows } from '../../test/extracted.ts';
import { SAMPLE } from '../../test/sample.ts';
import { startSqlserver, type SqlserverTestServer } from '../../test/sqlserver/start.ts';
import { validateReadOnlySql } from './checkStatement.ts';
import { keepValuesWhole } from './driver.ts';
import { mssqlEngine } from './engine.ts';
import { explain } from './explain.ts';
import { mssqlAdapter as adapter } from './index.ts';
import { openSession, parseMssqlUri } from './session.ts';

let server: SqlserverTestServer;
const lines: string[] = [];

beforeAll(async () => {
  server = await startSqlserver();
  await server.run(...SAMPLE);
});
beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation((line) => void lines.push(line));
});
afterEach(() => {
  vi.restoreAllMocks();
  // Nothing of a statement, a row or a login may stand in a log.
  expect(lines.splice(0).join('\n')).not.toMatch(/p@ss|select|orders|Login failed|Invalid object/);
});
afterAll(() => server.stop());

const read = (sql: string, more = {}) => adapter.read(server.uri, { sql, ...more });

test.each([
  ['mssql://ann:p%40ss@db.example/shop', { server: 'db.example', port: 1433, user: 'ann', password: 'p@ss' }],
  ['sqlserver://a:b?c#d@db.example:1533/', { port: 1533, password: 'b?c#d', database: undefined }],
  ['mssql://a@db.example', { options: { encrypt: true, trustServerCertificate: false } }],
  ['mssql://a@db.example?encrypt=false', { options: { encrypt: false, trustServerCertificate: false } }],
  ['mssql://a@db.example?encrypt=FALSE', { options: { encrypt: true, trustServerCertificate: false } }],
  [
    'mssql://a@db.example?trustServerCertificate=1',
    { options: { encrypt: true, trustServerCertificate: false } }
  ],
  ['mssql://a@10.0.0.1', { options: { encrypt: false, trustServerCertificate: false } }],
  [
    'mssql://a@[::1]:5',
    { server: '::1', port: 5, options: { encrypt: false, trustServerCertificate: false } }
  ],
  [
    'mssql://a@10.0.0.1?encrypt=&trustServerCertificate=true',
    { options: { encrypt: true, trustServerCertificate: true } }
  ]
])('the address %s', (uri, settings) => expect(parseMssqlUri(uri)).toMatchObject(settings));

test('a password travels encrypted wherever the address wants that, or not at all', async () => {
  const at = (host: string, port: number, options = '') =>
    adapter.test(server.uri.replace(/@127[^/]*/, `@${host}:${port}`) + options);
  const { port } = server.login;
  await expect(at('localhost', port)).rejects.toThrow('self-signed certificate');
  await expect(at('localhost', port, '?trustServerCertificate=true')).resolves.toBeUndefined();
  await expect(at('localhost', server.plainPort)).rejects.toThrow(/^encryption_not_offered/);
  await expect(at('localhost', server.plainPort, '?encrypt=false')).resolves.toBeUndefined();
});

test('a test says what kind of failure it met, and warns once of a login that may write', async () => {
  const analyst = server.uri.replace('sa:', 'analyst:');
  const linesOf = async (uri: string) => {
    lines.length = 0;
    await adapter.test(uri, { connectionId: '1234567890' }).catch(() => {});
    return lines.join('\n');
  };
  expect(await linesOf(`${server.uri}?first`)).toMatch(
    /\[mssql:grants\].*INSERT, UPDATE[^]*\[mssql:test:12345678\] ok/
  );
  expect(await linesOf(`${server.uri}?first`)).not.toContain('grants');
  expect(await linesOf(`${server.uri}?second`)).toContain('grants');
  expect(await linesOf(analyst)).toMatch(/^\[mssql:test:12345678\] ok \S+$/);
  expect(await linesOf(analyst.replace('p@ss', 'pass'))).toMatch(/FAIL .*"category":"auth"/);
  expect(await linesOf(analyst.replace(/:\d+\//, ':1/'))).toMatch(/FAIL .*"category":"network"/);
  expect(await linesOf('mssql://a:b@nowhere.invalid')).toMatch(/FAIL .*"category":"dns"/);
});

test('a missing database is told, not only that the login failed', async () => {
  await expect(adapter.test(server.uri.replace(/shop$/, 'nope'))).rejects.toThrow(
    'Cannot open database "nope"'
  );
});

test('the catalogue tells tables, columns, keys and estimates, also to a login that may only read', async () => {
  const { provider, databases } = await adapter.getDatabaseInfo(server.uri.replace('sa:', 'analyst:'));
  expect(provider).toBe('mssql');
  expect(databases.map(({ name }) => name)).toEqual(['shop']);
  const [{ collections }] = databases;
  expect(collections.map(({ name }) => name)).toEqual([
    'dbo.customers',
    'dbo.monthly_sales',
    'dbo.orders',
    'dbo.products'
  ]);
  expect(collections[1]).toMatchObject({ kind: 'view', estimatedCount: null });
  expect(collections[2]).toMatchObject({
    kind: 'table',
    estimatedCount: 100_000,
    schema: {
      fields: [
        { name: 'id', types: ['bigint'] },
        { name: 'customer_id', types: ['int'] },
        { name: 'product_id', types: ['int|null'] },
        { name: 'ordered_at', types: ['datetime2'] },
        { name: 'total', types: ['decimal'] },
        { name: 'paid', types: ['bit|null'] }
      ],
      primaryKey: ['id'],
      foreignKeys: [
        { columns: ['customer_id'], references: 'dbo.customers', referencedColumns: ['id'] },
        { columns: ['product_id'], references: 'dbo.products', referencedColumns: ['id'] }
      ]
    }
  });
});

test('a read answers up to the limit, from the first statement that has rows', async () => {
  expect(await read('select id from customers order by id;', { limit: 2 })).toEqual({
    provider: 'mssql',
    database: 'shop',
    operation: 'query',
    sql: 'select id from customers order by id',
    records: [{ id: 1 }, { id: 2 }],
    returned: 2,
    hasMore: true,
    limit: 2
  });
  const exactly = await read('select top 2 id from orders; select 5 as other', { limit: 2 });
  expect(exactly).toMatchObject({ returned: 2, hasMore: false });
  const second = await read('select id from orders where id < 0; select 5 as other, 6 as other');
  expect(second.records).toEqual([{ other: 5, other_2: 6 }]);
  expect(await read('select id from orders where id < 0')).toMatchObject({ records: [], hasMore: false });
  await expect(read(`select replicate('x', 900000) as a`)).rejects.toThrow(/^payload_too_large: 9\d+ bytes/);
  await expect(read('select * from nothing')).rejects.toThrow("Invalid object name 'nothing'.");
});

describe('a plan', () => {
  const plan = (input: object) => adapter.read(server.uri, { operation: 'explain', ...input });

  test('comes without the statement being run', async () => {
    const { records, ...rest } = await plan({ explainSql: 'select dbo.wait(60), total from orders' });
    expect(rest).toMatchObject({ operation: 'explain', analyze: false, limit: 1000, hasMore: false });
    expect(Object.keys(records[0])).toEqual([
      'NodeId',
      'Parent',
      'StmtText',
      'PhysicalOp',
      'LogicalOp',
      'EstimateRows',
      'EstimateIO',
      'EstimateCPU',
      'TotalSubtreeCost'
    ]);
    expect(records.at(-1)).toMatchObject({ PhysicalOp: 'SEQ_SCAN', EstimateRows: 100_000 });
    await expect(plan({ explainSql: 'select 1', analyze: true })).rejects.toThrow(
      'explain_analyze_unsupported:mssql'
    );
    await expect(plan({ explainSql: 'drop table orders', analyze: true })).rejects.toThrow(/^refused_/);
  });

  test('is refused when the server runs the statement after all', async () => {
    const session = await openSession(server.uri, { connectMs: 5000 });
    const sent: string[] = [];
    const forgetful: typeof session = {
      ...session,
      read(sql, ...rest) {
        sent.push(sql);
        return session.read(sql.replace('SHOWPLAN_ALL ON', 'NOCOUNT ON'), ...rest);
      }
    };
    for (const sql of ['select id from orders', 'select id from orders where id < 0'])
      await expect(explain(forgetful, sql, () => {})).rejects.toThrow('explain_showplan_not_applied');
    expect(sent.at(-1)).toBe('SET SHOWPLAN_ALL OFF');
    await session.close();
  });
});

const VALUES = `select cast(9007199254740991 as bigint) as safe, cast(-9223372036854775808 as bigint) as wide,
  cast(12345678901234567890123456789012345.678 as decimal(38, 3)) as exact, cast(-0.05 as decimal(5, 2)) as small,
  cast(1234.33333333333333333333 as decimal(38, 20)) as share,
  cast(-922337203685477.5808 as money) as price, cast(0.1 as real) as ratio, cast(1 as float) / 3 as third,
  cast(1 as bit) as flag, cast(255 as tinyint) as tiny, cast('0001-01-01' as date) as first_day,
  cast('9999-12-31 23:59:59.999999' as datetime2) as last_moment, cast('1753-01-01 00:00:00.003' as datetime) as early,
  cast('2024-02-29 12:34:00' as smalldatetime) as short, cast('2024-02-29 22:30:00+00:00' as datetimeoffset) as zoned,
  cast('23:59:59.5' as time) as clock, cast('6F9619FF-8B86-D011-B42D-00C04FC964FF' as uniqueidentifier) as guid,
  cast('\\x00\\xFF' as varbinary(2)) as bytes, N'القاهرة ☃😀' as letters, replicate(N'ق', 5000) as long, null as nothing`;

test('values keep their meaning in a read', async () => {
  const { records } = await read(VALUES);
  expect(records[0]).toEqual({
    safe: 9007199254740991,
    wide: '-9223372036854775808',
    exact: '12345678901234567890123456789012345.678',
    small: -0.05,
    share: 1234 + 1 / 3,
    price: '-922337203685477.5808',
    ratio: 0.1,
    third: 1 / 3,
    flag: true,
    tiny: 255,
    first_day: '0001-01-01',
    last_moment: '9999-12-31T23:59:59.999999',
    early: '1753-01-01T00:00:00.003',
    short: '2024-02-29T12:34:00',
    zoned: '2024-03-01T01:30:00+03:00',
    clock: '23:59:59.5',
    guid: '6F9619FF-8B86-D011-B42D-00C04FC964FF',
    bytes: 'AP8=',
    letters: 'القاهرة ☃😀',
    long: 'ق'.repeat(5000),
    nothing: null
  });
  // The server sends this one text in many pieces.
  const json = await read('select id, name from customers order by id for json path');
  expect(json.records[0].json).toHaveLength(500);
});

/** Servers leave the length out where a column can't be empty; the one of the tests never does. */
test.each([
  ['Bit', '01', 't'],
  ['Real', 'cdcccc3d', 0.1],
  ['SmallMoney', '10270000', '1.0000'],
  ['Money', 'fffffffff0d8ffff', '-1.0000'],
  ['SmallDateTime', '25b1f202', '2024-02-29 12:34:00'],
  ['DateTime', '25b10000a117cf00', '2024-02-29 12:34:00.003']
])('a value of a column that is never empty: %s', (name, bytes, value) => {
  keepValuesWhole();
  const type = Object.values(TYPE).find((one) => one.name === name);
  const { readValue } = (valueParser as any).default;
  const length = bytes.length / 2;
  expect(readValue(Buffer.from(bytes, 'hex'), 0, { type }, {})).toEqual({ value, offset: length });
  expect(() => readValue(Buffer.from(bytes, 'hex').subarray(1), 0, { type }, {})).toThrow(NotEnoughDataError);
});

test('an extract holds every row, and each value in a type that can hold it', async () => {
  const result = await adapter.extract(server.uri, {
    sql: ` select v.*, o.id from (${VALUES}) v, orders o where o.id <= 3000 order by o.id ; `
  });
  expect(result).toMatchObject({
    provider: 'mssql',
    database: 'shop',
    operation: 'query',
    rowCount: 3000
  });
  const rows = await takeRows(result);
  expect(rows.map((row) => Number(row.id))).toEqual(Array.from({ length: 3000 }, (_, index) => index + 1));
  expect(rows[2999]).toMatchObject({
    wide: -9223372036854775808n,
    small: -0.05,
    third: 1 / 3,
    flag: true,
    first_day: new Date('0001-01-01'),
    last_moment: new Date('9999-12-31T23:59:59.999Z'),
    zoned: new Date('2024-02-29T22:30:00Z'),
    bytes: 'AP8=',
    letters: 'القاهرة ☃😀'
  });
  await expect(adapter.extract(server.uri, { sql: 'select 1 as a; select 2 as b' })).rejects.toThrow(
    'refused_multi_statement_sql'
  );
});

/** Each would write, lock, read a file or a password hash, or reach other sessions and servers, were it let through. */
const ATTEMPTS = [
  `insert into customers values (999, 'x')`,
  `select 1; delete from dbo.orders`,
  `select 1 delete orders`,
  'select 1 update orders set total = 0',
  'with old as (select * from orders) delete from old',
  'merge orders using customers on 1 = 1 when matched then delete;',
  'truncate table orders',
  'select 1 as a truncate table orders',
  'select * into copied from orders',
  'select 1into copied',
  'select 1.5into copied',
  'select id, 1into copied from orders',
  'drop table orders',
  'alter login sa disable',
  'create table t (a int)',
  'grant control to public',
  'select 1 deny select to public',
  'exec sp_who',
  `select 1 execute('drop table orders')`,
  `select 1; exec master..xp_cmdshell 'dir'`,
  `sp_executesql N'drop table orders'`,
  'select 1 shutdown',
  'select 1 shutdown with nowait',
  'select 1 kill 55',
  'select 1 reconfigure',
  `select 1 backup database shop to disk = 'a'`,
  `select 1 restore database shop from disk = 'a'`,
  'select 1 commit',
  'select 1 /* */ rollback -- x',
  'select 1 checkpoint',
  'select 1 revert',
  'select 1 dbcc checkdb',
  'select 1 use master',
  'select 1 set rowcount 0',
  `select 1 waitfor delay '01:00'`,
  'select 1 begin transaction',
  'select 1 declare @x int',
  'select 1 disable trigger all on database',
  'select next value for numbers',
  'select * from orders with (tablockx)',
  'select * from orders with (updlock, holdlock)',
  'select * from orders (xlock)',
  `select * from openquery(other, 'delete from orders')`,
  `select * from openrowset(bulk 'C:\\secret.txt', single_clob) x`,
  `select * from opendatasource('x', 'y').a.b.c`,
  `select * from sys.fn_xe_file_target_read_file('*.xel', null, null, null)`,
  `select * from sys.[fn_trace_gettable] ('x.trc', 1)`,
  `select * from ::fn_dblog(null, null)`,
  `select * from sys.dm_os_enumerate_filesystem('C:\\', '*')`,
  'select password_hash from sys.sql_logins',
  'select * from master.sys."sql_logins"',
  'select * from master..syslogins',
  'select * from sys.ｓql_logins',
  'select * from sys.[sql_\u00adlogins]',
  `select loginproperty('sa', 'PasswordHash')`,
  'select * from sys.dm_exec_requests cross apply sys.dm_exec_sql_text(sql_handle)',
  'select * from sys . [dm_exec_sessions]',
  'select * from master..sysprocesses',
  'select command from msdb.dbo.sysjobsteps',
  'select query_sql_text from sys.query_store_query_text',
  `select 'a'' /*'; shutdown --*/'`,
  `select 1 as [a]]; select 2]; shutdown`,
  `select "a""; select 1"; shutdown`,
  'select 1 /* /* */ select 2 */ shutdown',
  'select 1 -- x\r shutdown',
  'select 1\u00a0shutdown',
  'select 1 \0 shutdown',
  'select 1 as [a]] shutdown',
  `select 'never closed`,
  'select 1 /* never closed',
  'print 1',
  `select 1 {call xp_cmdshell('dir')}`,
  `select 1 { ? = /**/ call xp_cmdshell('dir') }`,
  ' ; ; ',
  '-- nothing'
];

test('what writes, locks, reads files or hashes, or reaches others never gets to the server', async () => {
  await server.received();
  const folder = mkdtempSync(join(tmpdir(), 'attempts-'));
  for (const sql of ATTEMPTS) {
    await expect(read(sql), sql).rejects.toThrow(/^refused_/);
    const explained = adapter.read(server.uri, { operation: 'explain', explainSql: sql });
    await expect(explained, sql).rejects.toThrow(/^refused_/);
    const stored = mssqlEngine.store(server.uri, { sql }, join(folder, 'rows.parquet'));
    await expect(stored, sql).rejects.toThrow(/^refused_/);
    rmSync(join(folder, 'rows.json'), { force: true });
  }
  rmSync(folder, { recursive: true });
  expect(await server.received()).toEqual([]);
});

test.each([
  ['  ', 'missing_sql'],
  [' ; ;', 'refused_non_read_statement:empty'],
  ['select 1; delete from dbo.[old orders]', 'refused_non_read_authority:delete:dbo.old_orders'],
  [`select 'delete' as word`, 'refused_write_keyword:DELETE'],
  [`select 'a; b' as text`, 'refused_non_read_statement:B'],
  ['select 1 as a, Sp_ExecuteSql', 'refused_write_keyword:SP_EXECUTESQL']
])('the refusal of "%s" tells why', (sql, reason) =>
  expect(read(sql)).rejects.toThrow(new RegExp(`^${reason}$`))
);

test('the server undoes even what the check would miss', async () => {
  const session = await openSession(server.uri, { connectMs: 5000 });
  const run = (sql: string) => session.read(sql, () => {});
  await run(`insert into customers values (999, 'x', 'y', null)`);
  await run('delete from orders');
  await session.close();
  const counts =
    'select (select count(*) from customers)::int as customers, (select count(*) from orders)::int as orders';
  expect(await server.run(counts)).toEqual([{ customers: 500, orders: 100_000 }]);
});

/** As analysts write them. */
const HONEST = [
  'SELECT TOP 10 * FROM dbo.orders ORDER BY total DESC;',
  ' ;; SELECT 1 ; ; ',
  '-- the best customers of last year\nSELECT TOP (5) customer_id, SUM(total) AS revenue FROM orders GROUP BY customer_id ORDER BY revenue DESC',
  '/* monthly /* nested */ figures */ SELECT COUNT(*) FROM orders',
  'SELECT 1 -- done;\n',
  "SELECT [id], [name] AS [full name] FROM [dbo].[customers] WHERE [city] = N'القاهرة'",
  'SELECT "name" FROM shop.dbo.customers AS "c"',
  "SELECT 'it''s' AS a, N'x' + city AS b FROM customers",
  "SELECT name FROM customers WHERE name LIKE '%Lantern%' AND city IN ('Oslo', 'Lisboa') OR country IS NULL",
  'WITH sales AS (SELECT customer_id, SUM(total) AS revenue FROM orders GROUP BY customer_id)\nSELECT AVG(revenue) FROM sales',
  ';WITH n AS (SELECT 1 AS i), m AS (SELECT i + 1 AS j FROM n) SELECT * FROM n, m',
  'SELECT id FROM customers EXCEPT SELECT customer_id FROM orders',
  'SELECT id FROM customers INTERSECT SELECT customer_id FROM orders',
  'SELECT id, name FROM customers UNION ALL SELECT id, name FROM products',
  "SELECT ordered_at AT TIME ZONE 'UTC' AT TIME ZONE 'Africa/Cairo' AS local FROM orders WHERE id = 1",
  "SELECT TRY_CAST('x' AS int) AS a, TRY_CONVERT(int, '5') AS b, CAST(1.5 AS decimal(10, 2)) AS c",
  'SELECT COUNT_BIG(*) AS n FROM orders WITH (NOLOCK)',
  'SELECT CONVERT(varchar(7), ordered_at, 120) AS month, COUNT(*) AS orders FROM orders GROUP BY CONVERT(varchar(7), ordered_at, 120) ORDER BY month',
  'SELECT DATEPART(year, ordered_at) AS year, SUM(total) FROM orders GROUP BY DATEPART(year, ordered_at)',
  'SELECT DATEADD(month, -1, GETDATE()) AS since, DATEDIFF(day, MIN(ordered_at), MAX(ordered_at)) AS days FROM orders',
  'SELECT EOMONTH(ordered_at) AS month, SUM(total) AS revenue FROM orders GROUP BY EOMONTH(ordered_at)',
  'SELECT id, ROW_NUMBER() OVER (PARTITION BY customer_id ORDER BY total DESC) AS place FROM orders',
  'SELECT id, SUM(total) OVER (ORDER BY id ROWS BETWEEN 2 PRECEDING AND CURRENT ROW) AS moving FROM orders',
  'SELECT id, total - LAG(total) OVER (ORDER BY id) AS change FROM orders',
  'SELECT id FROM orders ORDER BY id OFFSET 20 ROWS FETCH NEXT 10 ROWS ONLY',
  'SELECT c.name, o.total FROM customers c CROSS APPLY (SELECT TOP 1 total FROM orders o WHERE o.customer_id = c.id ORDER BY total DESC) o',
  'SELECT c.name, o.total FROM customers c OUTER APPLY (SELECT TOP 1 total FROM orders o WHERE o.customer_id = c.id ORDER BY total DESC) o',
  "SELECT STRING_AGG(name, ', ') WITHIN GROUP (ORDER BY name) AS names FROM products",
  "SELECT ISNULL(country, 'unknown') AS country, COUNT(*) FROM customers GROUP BY country HAVING COUNT(*) > 1",
  "SELECT IIF(paid = 1, 'paid', 'open') AS state, COUNT(*) FROM orders GROUP BY paid",
  "SELECT CASE WHEN total > 100 THEN 'large' ELSE 'small' END AS size FROM orders",
  'SELECT country, city, COUNT(*) AS n FROM customers GROUP BY ROLLUP (country, city)',
  'SELECT country, city, COUNT(*) AS n FROM customers GROUP BY GROUPING SETS ((country), (country, city), ())',
  'SELECT * FROM (SELECT category, price FROM products) p PIVOT (AVG(price) FOR category IN ([Light], [Seats])) q',
  "SELECT LEN(name) AS length, LEFT(name, 3) AS start, REPLACE(name, 'Lamp', 'Light') AS other, UPPER(name) FROM products",
  'SELECT DISTINCT category FROM products ORDER BY category',
  'SELECT TOP 3 id, name FROM customers FOR JSON PATH',
  "SELECT COUNT(*) FROM INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME = 'orders'",
  'SELECT t.name, SUM(p.rows) AS row_count FROM sys.tables t JOIN sys.partitions p ON p.object_id = t.object_id GROUP BY t.name',
  'SELECT @@VERSION AS version, DB_NAME() AS database_name',
  'SELECT p.category, SUM(o.total) AS revenue FROM orders o INNER JOIN products p ON p.id = o.product_id LEFT JOIN customers c ON c.id = o.customer_id GROUP BY p.category OPTION (MAXDOP 1)',
  'SELECT * FROM customers c WHERE EXISTS (SELECT 1 FROM orders o WHERE o.customer_id = c.id AND o.total > 500)',
  'SELECT created_at, last_update, [set], use_count FROM (SELECT 1 AS created_at, 2 AS last_update, 3 AS [set], 4 AS use_count) x',
  "SELECT 'a; SELECT b' AS text",
  '(SELECT 1 AS a) UNION ALL (SELECT 2)',
  'SELECT id FROM customers;\nSELECT id FROM products;'
];

test('a statement full of blanks or digits is looked at in no time', () => {
  const sql = `select 1${' '.repeat(300_000)}as one`;
  expect(validateReadOnlySql(` ; ${sql} ; `)).toBe(sql);
  expect(() => validateReadOnlySql(`select ${'1'.repeat(1_000_000)}x`)).toThrow('a blank is missing');
});

test.each(HONEST)('an honest statement runs: %s', async (sql) => {
  await expect(read(sql)).resolves.toMatchObject({ provider: 'mssql' });
});
