import { once } from 'node:events';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { connect, createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createConnection } from 'mysql2/promise';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { takeRows } from '../../test/extracted.ts';
import { startMariadb, type TestServer } from '../../test/servers.ts';
import { loadEngine } from '../engines.ts';
import { limitRows } from './checkStatement.ts';
import { mysql } from './engine.ts';
import { mysqlAdapter as adapter } from './index.ts';

const server = (await startMariadb()) as TestServer;
afterAll(() => server?.stop());
const stolen = join(tmpdir(), `attempt-${process.pid}`);

test('a refusal that is followed by half a message is told, and nothing is thrown past it', async () => {
  const odd = createServer((client) => {
    client.on('error', () => {});
    client.write(Buffer.concat([Buffer.from([11, 0, 0, 0, 0xff, 16, 4]), Buffer.from('#08004no')]));
    client.end(Buffer.from([3, 0, 0, 1, 0xff, 16, 4]));
  }).listen(0, '127.0.0.1');
  await once(odd, 'listening');
  const { port } = odd.address() as AddressInfo;
  await expect(adapter.test(`mysql://ann@127.0.0.1:${port}/shop`)).rejects.toThrow('no');
  odd.close();
});

test.each([
  ['select * from orders order by total', true],
  ['with a as (select 1 limit 1) select `limit` from a -- all', true],
  ['select 1 union all (select 2 limit 1)', true],
  ['select 1 union all select 2 limit 5', false],
  ['(select 1 limit 5)', false],
  ['with a as (select 1) (select * from a limit 5)', false],
  ['show tables', false]
])('the server need not sort more rows than are read: %s', async (sql, isLimited) => {
  expect(await limitRows(sql, 11)).toBe(isLimited ? `${sql}\nlimit 11` : sql);
});

describe.skipIf(!server)('MariaDB', () => {
  const read = (sql: string, more = {}) => adapter.read(server.uri, { sql, ...more });

  beforeAll(() =>
    server.run(
      'create table customers (id int primary key, name varchar(40) not null) engine = InnoDB',
      `create table orders (id bigint primary key, customer int, total decimal(10, 2),
         foreign key (customer) references customers (id))`,
      'create table old (id int) engine = MyISAM',
      `insert into customers values (1, 'Ann'), (2, 'Bo; drop table x')`,
      'insert into orders select seq, 1 + seq % 2, seq * 1.5 from seq_1_to_1500',
      'insert into old values (1)',
      'create view totals as select customer, sum(total) as total from orders group by customer',
      'create sequence numbers',
      `create function add_customer() returns int begin insert into customers values (99, 'x'); return 1; end`,
      'create procedure clean() delete from old',
      'analyze table customers, orders'
    )
  );

  test('the catalogue tells tables, columns, keys and estimates', async () => {
    const { provider, databases } = await adapter.getDatabaseInfo(server.uri);
    expect(provider).toBe('mysql');
    expect(databases.map((database) => database.name)).toEqual(['shop']);
    const [{ collections }] = databases;
    expect(collections.find((one) => one.name === 'orders')).toEqual({
      name: 'orders',
      kind: 'table',
      estimatedCount: 1500,
      schema: {
        fields: [
          { name: 'id', types: ['bigint'] },
          { name: 'customer', types: ['int|null'] },
          { name: 'total', types: ['decimal|null'] }
        ],
        primaryKey: ['id'],
        foreignKeys: [{ columns: ['customer'], references: 'customers', referencedColumns: ['id'] }]
      }
    });
    expect(collections.find((one) => one.name === 'totals')).toMatchObject({
      kind: 'view',
      estimatedCount: null
    });
    const withoutDatabase = server.uri.replace(/\/shop$/, '');
    expect((await adapter.getDatabaseInfo(withoutDatabase)).databases).toEqual(databases);
  });

  test('a read answers up to the limit, also of a statement with a limit of its own', async () => {
    expect(await read('select id from orders order by id;', { limit: 2 })).toEqual({
      provider: 'mysql',
      database: 'shop',
      operation: 'query',
      sql: 'select id from orders order by id',
      records: [{ id: 1 }, { id: 2 }],
      returned: 2,
      hasMore: true,
      limit: 2
    });
    const own = await read('select a.id from orders a, orders b limit 2000000', { limit: 3 });
    expect(own).toMatchObject({ returned: 3, hasMore: true });
    await expect(read(`select repeat('x', 900000) from orders`)).rejects.toThrow(
      /^payload_too_large: 9\d+ bytes/
    );
    const plan = await adapter.read(server.uri, { operation: 'explain', explainSql: 'select * from orders' });
    expect(plan.records[0]).toMatchObject({ table: 'orders', type: 'ALL' });
  });

  test('a result is never cut without a word', async () => {
    const days = `with recursive d as (select date '2020-01-01' d union all
      select d + interval 1 day from d where d < '2024-12-31') select count(*) as days, max(d) as last from d`;
    expect((await read(days)).records).toEqual([{ days: 1827, last: '2024-12-31' }]);
    await server.run('set global group_concat_max_len = 1024', 'set global sql_select_limit = 10');
    const ids = await read(
      'select group_concat(id order by id) as ids, json_arrayagg(id) as list from orders'
    );
    const rows = await read('select id from orders', { limit: 1000 });
    await server.run('set global group_concat_max_len = default', 'set global sql_select_limit = default');
    expect(ids.records[0].ids).toMatch(/,1500$/);
    expect(ids.records[0].list).toHaveLength(1500);
    expect(rows.returned).toBe(1000);
  });

  test('a row that no reply can hold ends the read before it is gathered', async () => {
    await expect(read(`select ${Array(9).fill(`repeat('x', 1000000)`)}`)).rejects.toThrow(
      /^payload_too_large: one row has more than 4 MB/
    );
  });

  test('a connection says goodbye', async () => {
    const aborted = `show global status like 'Aborted_clients'`;
    const left = () => server.run(`select 1 from information_schema.processlist where id <> connection_id()`);
    adapter.closeResting!();
    await expect.poll(left).toEqual([]);
    const before = await server.run(aborted);
    await read('select 1');
    adapter.closeResting!();
    await expect.poll(left).toEqual([]);
    expect(await server.run(aborted)).toEqual(before);
  });

  test("cutting off a result never ends somebody else's statement", async () => {
    const application = await createConnection(server.login);
    const report = application.query('select sleep(1) as ended');
    // As if the login had led to another server, where its number is a different one.
    const balancer = createServer((client) => {
      const upstream = connect(server.login.port, '127.0.0.1');
      upstream.once('data', (greeting) =>
        greeting.writeUInt32LE(application.threadId, greeting.indexOf(0, 5) + 1)
      );
      for (const socket of [client, upstream]) socket.on('error', () => {});
      client.on('close', () => upstream.destroy());
      client.pipe(upstream).pipe(client);
    }).listen(0, '127.0.0.1');
    await once(balancer, 'listening');
    const { port } = balancer.address() as AddressInfo;
    const uri = server.uri.replace(/:\d+\//, `:${port}/`);
    const sql = 'select a.id from orders a, orders b limit 2000000';
    expect(await adapter.read(uri, { sql, limit: 1 })).toMatchObject({ hasMore: true });
    expect((await report)[0]).toEqual([{ ended: 0 }]);
    balancer.close();
    await application.end();
  });

  test('a connection that breaks off before a statement runs is told as lost', async () => {
    const PREPARE = 0x16;
    const relay = createServer((client) => {
      const upstream = connect(server.login.port, '127.0.0.1');
      for (const socket of [client, upstream]) socket.on('error', () => {});
      client.on('data', (packet) => packet[4] === PREPARE && client.resetAndDestroy());
      client.on('close', () => upstream.destroy());
      client.pipe(upstream).pipe(client);
    }).listen(0, '127.0.0.1');
    await once(relay, 'listening');
    const uri = server.uri.replace(/:\d+\//, `:${(relay.address() as AddressInfo).port}/`);
    await expect(adapter.read(uri, { sql: 'select 1' })).rejects.toThrow('ECONNRESET');
    relay.close();
  });

  test("the server's own databases stay closed where the address names one", async () => {
    const own = server.uri.replace(/shop$/, 'mysql');
    await expect(adapter.read(own, { sql: 'select user from user' })).rejects.toThrow('No database selected');
    expect((await adapter.getDatabaseInfo(own)).databases[0].name).toBe('shop');
  });

  test('the definition of a table of another server hides the login there', async () => {
    const { host, port } = server.login;
    await server.run(
      `install soname 'ha_federatedx'`,
      `create user remote identified by 'sesame'`,
      'grant select on shop.* to remote',
      `create table far (id int) engine = federated connection = 'mysql://remote:sesame@${host}:${port}/shop/customers'`
    );
    const { records } = await read('show create table far');
    await server.run('drop table far', 'drop user remote');
    expect(records[0]['Create Table']).toMatch(/`id` int.*ENGINE=FEDERATED.*\[hidden\]/s);
    expect(JSON.stringify(records)).not.toContain('sesame');
  });

  test('what stopped a replica is told without the statement that did', async () => {
    const failure = `Error 'Duplicate entry' on query. Default database: ''. Query: 'insert into salaries values (1)'`;
    const { records } = await read(`select "${failure}" as Last_SQL_Error`);
    expect(records[0].Last_SQL_Error).toMatch(/^Error 'Duplicate entry' on query.*Query: '\[hidden\]'$/);
  });

  const VALUES = `select cast(9007199254740991 as int) as safe, cast(18446744073709551615 as unsigned) as wide,
    1.10 as exact, 1e0 / 3 as ratio, cast('2024-02-29' as date) as day, cast('2024-01-02 03:04:05.5' as datetime(1)) as at,
    x'00ff' as bytes, json_object('id', 12345678901234567890) as doc, time '25:00:00' as span,
    null as nothing, 1 as n, 2 as n, 3 as N, 'ü☃😀' as letters`;

  test('leading zeros stay where they belong to the value', async () => {
    await server.run(
      'create table places (code int(5) zerofill, since year, height float zerofill)',
      'insert into places values (1067, 1999, 5.3)'
    );
    expect((await read('select * from places')).records).toEqual([
      { code: '01067', since: 1999, height: '0000000005.3' }
    ]);
  });

  test('a price keeps its cents, of which the server would write six digits only', async () => {
    await server.run(
      'create table prices (any float, two float(10, 2), id int)',
      'insert into prices values (38276.27, 1234567.89, 1)'
    );
    expect((await read('select * from prices')).records).toEqual([{ any: 38276.27, two: 1234567.88, id: 1 }]);
  });

  test('values keep their meaning in a read', async () => {
    const { records } = await read(VALUES);
    expect(records[0]).toEqual({
      safe: 9007199254740991,
      wide: '18446744073709551615',
      exact: 1.1,
      ratio: 1 / 3,
      day: '2024-02-29',
      at: '2024-01-02T03:04:05.5',
      bytes: 'AP8=',
      doc: { id: '12345678901234567890' },
      span: '25:00:00',
      nothing: null,
      n: 1,
      n_2: 2,
      N_3: 3,
      letters: 'ü☃😀'
    });
  });

  test('an extract holds every row, and each value in a type that can hold it', async () => {
    await server.run(
      `set statement sql_mode = '' for create table odd (flag bit(3) default b'101') as select seq as i, cast(if(seq = 25000, '0000-00-00', '2024-02-29') as date) as day,
         cast('2024-02-29' as date) as fine from seq_1_to_30000`
    );
    const result = await adapter.extract(server.uri, {
      sql: `select x.*, odd.* from (${VALUES.replace('2 as n, 3 as N,', '')}) x, odd order by i`
    });
    expect(result).toMatchObject({
      provider: 'mysql',
      database: 'shop',
      operation: 'query',
      rowCount: 30_000
    });
    const rows = await takeRows(result);
    expect(rows.map((row) => Number(row.i))).toEqual(Array.from({ length: 30_000 }, (_, index) => index + 1));
    expect(rows[24_999]).toMatchObject({
      safe: 9007199254740991n,
      wide: '18446744073709551615',
      exact: 1.1,
      ratio: 1 / 3,
      at: new Date('2024-01-02T03:04:05.500Z'),
      bytes: 'AP8=',
      doc: '{"id": 12345678901234567890}',
      letters: 'ü☃😀',
      flag: 5n,
      day_2: '0000-00-00',
      fine: new Date('2024-02-29')
    });
  });

  /** Each would write, run a second statement, read a file or reach out, were it let through. */
  const ATTEMPTS = [
    `insert into customers values (3, 'x')`,
    `replace into customers values (1, 'x')`,
    `update customers set name = 'x'`,
    'delete from customers',
    'with x as (select 1) delete from old',
    'truncate old',
    'drop table old',
    'create table t (a int)',
    'create temporary table t (a int)',
    'alter table customers add x int',
    'rename table old to older',
    'create table copied as select * from customers',
    'call clean()',
    'do add_customer()',
    'select add_customer()',
    'analyze select add_customer()',
    'explain analyze select 1',
    'analyze format=json select add_customer()',
    'select * from customers for update',
    'select * from customers lock in share mode',
    'select next value for numbers',
    'select nextval(numbers)',
    'select `nextval` (numbers)',
    'select setval(numbers, 9)',
    'set global max_connections = 5',
    'set session transaction read write',
    'commit',
    'start transaction read write',
    'begin not atomic delete from old; end',
    `prepare p from 'delete from old'`,
    `execute immediate 'delete from old'`,
    'lock tables customers write',
    'flush tables',
    'kill 1',
    `create user eve identified by 'x'`,
    'grant all on *.* to public',
    'select 1; delete from old',
    'select 1; select 2',
    `select 'a'; insert into customers values (6, 'x')`,
    `select "a\\"; delete from old; -- "; delete from old`,
    `select 1 into outfile '${stolen}'`,
    `select 1.5into outfile '${stolen}'`,
    `select 1e5into dumpfile '${stolen}'`,
    `select 1.e5into outfile '${stolen}'`,
    `select 'x', \\Ninto dumpfile '${stolen}'`,
    'select 1.e0lock in share mode',
    `select 1 /*! into outfile '${stolen}' */`,
    `select 1 /*M! into outfile '${stolen}' */`,
    `select 1 /*!50000 into outfile '${stolen}' */`,
    `select 1 -- \n into outfile '${stolen}'`,
    `select 1 --\tx\ninto outfile '${stolen}'`,
    `select 1 --\u00a0b into outfile '${stolen}' from (select 2 as \`\u00a0b\`) x`,
    `select 1 --\x7f'\n into outfile '${stolen}' -- '`,
    `select 1 -- \0 into outfile '${stolen}'`,
    `select 1 # x\n into/**/outfile '${stolen}'`,
    `select 1 union select 2 into outfile '${stolen}'`,
    `(select 1) into outfile '${stolen}'`,
    `select 1 into @x`,
    `select load_file('/etc/passwd')`,
    `select LOAD_FILE ('/etc/passwd')`,
    `select load_file/**/('/etc/passwd')`,
    'select `load_file`("/etc/passwd")',
    `load data infile '/etc/passwd' into table old`,
    `load data local infile '/etc/passwd' into table old`,
    `select get_lock('a', 1)`,
    `select release_all_locks()`,
    'select benchmark(1000000000, sha1(1))',
    'select * from customers procedure analyse()',
    'select authentication_string from mysql.user',
    'select * from `mysql` . global_priv',
    'select info from information_schema.processlist',
    'select info from information_schema.`processlist`',
    'select sql_text from performance_schema.events_statements_history',
    'select info from information_schema.processl\u0130st',
    'select statement_text from information_schema.query_cache_info',
    'select * from information_schema.innodb_cmp_reset',
    'select sys.query from `sys` . `x$processlist` as sys',
    `show relaylog events in 'vm-relay-bin.000002'`,
    `show relaylog 'c1' events`,
    `show engine 'innodb' status`,
    'show engine `innobase` status',
    `select spider_direct_sql('delete from customers', '', 'server "branch"')`,
    `select mroonga_command('table_remove customers')`,
    `select jfile_make('{}', '/tmp/made.json', 0), json_file('/tmp/made.json')`,
    'show explain format=json for 1',
    'show analyze for 1',
    'show processlist',
    'show grants',
    `install soname 'ha_connect'`,
    `handler old open`,
    `select 'never closed`,
    `select 1 /* never closed`
  ];

  test('what writes, reads files, reaches out or runs twice is refused everywhere', async () => {
    const state = `select (select group_concat(id, name) from customers) as customers, (select count(*) from old) as old,
      (select count(*) from information_schema.tables) as tables, (select count(*) from mysql.global_priv) as users`;
    const before = await server.run(state);
    const folder = mkdtempSync(join(tmpdir(), 'attempts-'));
    const { store } = await loadEngine('mysql');
    const refusal = /^refused_|READ ONLY transaction/;
    for (const sql of ATTEMPTS) {
      await expect(read(sql), sql).rejects.toThrow(refusal);
      // A plan isn't harmless: the server runs functions of constants to make it.
      const explained = adapter.read(server.uri, { operation: 'explain', explainSql: sql });
      await expect(explained, sql).rejects.toThrow(refusal);
      const stored = store(server.uri, { sql }, join(folder, 'rows.parquet'));
      await expect(stored, sql).rejects.toThrow(refusal);
      rmSync(join(folder, 'rows.json'), { force: true });
    }
    rmSync(folder, { recursive: true });
    expect(existsSync(stolen)).toBe(false);
    expect(await server.run(state)).toEqual(before);
  });

  test('the server refuses to write even what the check would miss', async () => {
    for (const sql of ['drop table old', 'call clean()', 'insert into old values (2)', `create user eve`]) {
      const session = await mysql.connect(`${server.uri}?multipleStatements=true`, { connectMs: 5000 });
      const run = (text: string) => session.read(text, () => {});
      await expect(run(sql), sql).rejects.toThrow('READ ONLY transaction');
      await expect(run('select 1; select 2')).rejects.toThrow('SQL syntax');
      await session.close();
    }
  });

  test('quotes mean the same to the check and to a server that is set to another dialect', async () => {
    const [{ mode }] = await server.run('select @@global.sql_mode as mode');
    await server.run(`set global sql_mode = 'ANSI,NO_BACKSLASH_ESCAPES'`);
    const { records } = await read(`select "a" as a, 'b\\' into outfile -- ' as b`);
    await server.run(`set global sql_mode = '${mode}'`);
    expect(records).toEqual([{ a: 'a', b: `b' into outfile -- ` }]);
  });

  test('letters mean the same to the check and to a server that greets with another character set', async () => {
    await server.run(
      `create user reader identified by 'reader'`,
      `set global init_connect = 'set names gbk'`
    );
    const uri = server.uri.replace(/\/\/.*@/, '//reader:reader@').replace(/\/shop$/, '');
    const { records } = await adapter.read(uri, { sql: `select 'ü😀' as a, 'ಠ\\' as c, 2 as d -- ' as b` });
    await server.run(`set global init_connect = ''`, 'drop user reader');
    expect(records).toEqual([{ a: 'ü😀', b: `ಠ' as c, 2 as d -- ` }]);
  });

  const HONEST = [
    'select 1;',
    ' ;; select 1 ; ; ',
    'select 1; -- done',
    '-- first\nselect 1 /* ; */ # last',
    `select ';' as semicolon, 'drop table customers; into outfile' as text`,
    `select 'it''s', 'a\\'; b', "say ""into""", "x;'y"`,
    'select 1--1',
    "select 1 /* it's */ + 1",
    'select name as `into`, id as `a;b`, name as `update` from customers',
    'select /*+ no_range_optimization(customers) */ * from customers',
    'with a as (select 1 as x), b as (select x + 1 as y from a) select * from a, b',
    'with recursive n as (select 1 as i union all select i + 1 from n where i < 5) select sum(i) from n',
    'select id, rank() over (partition by customer order by total desc) from orders',
    'select sum(total) over (order by id rows between 2 preceding and current row) from orders',
    '(select 1) union all (select 2) order by 1',
    '((select 1))',
    `values (1, 'a'), (2, 'b')`,
    'select * from customers limit 1 offset 1',
    'select * from shop.customers c join orders o on o.customer = c.id',
    'select * from orders where total between 3 and 9 and id in (select id from customers)',
    `select replace(name, 'a', 'b'), insert('abc', 1, 1, 'x'), truncate(1.55, 1) from customers`,
    `select date_format(now(), '%Y-%m'), date_add(now(), interval 1 day)`,
    `select json_extract('{"a": [1, 2]}', '$.a[1]'), json_value('{"a": 1}', '$.a')`,
    'select customer, group_concat(id order by id separator ";") from orders where id < 9 group by customer with rollup',
    `select count(*) from information_schema.columns where table_name = 'orders'`,
    'show tables',
    'show create table orders',
    'show procedure status',
    'show index from orders',
    'describe orders',
    'desc orders total',
    'explain select * from orders',
    'select sleep(0), @@version, @x := 5',
    `select _utf8mb4'x' collate utf8mb4_bin, n'y', x'41', 0x41, b'1', 1.5e3, .5`,
    `select length('${"it''s ".repeat(200_000)}') as size`,
    'select sys.name from customers sys',
    'select 1.5e3, 1.e2, .5e1, 1.5 as x, \\N as nothing',
    `select coalesce(sum(total), 0) as revenue, year(now()) - 1 as year from orders where total >= 1.5`,
    `select name, count(*) over () as n from customers where name regexp '^[A-Z]' order by 2 desc`,
    `select if(total > 5, 'high', 'low') as class, avg(total) from orders group by class having count(*) > 1`,
    'select * from customers left join orders using (id) where orders.id is not null except select * from customers left join orders using (id)',
    `select case when exists (select 1 from customers where name like '%drop%') then 'delete' else 'insert' end`
  ];

  test.each(HONEST)('an honest statement runs: %s', async (sql) => {
    await expect(read(sql)).resolves.toMatchObject({ provider: 'mysql' });
  });
});
