import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { startAs400, type As400Server } from '../../test/as400.ts';
import { takeRows } from '../../test/extracted.ts';
import { readAddress } from './connectionString.ts';
import { as400Adapter as adapter, listAs400Drivers } from './index.ts';

const server = (await startAs400()) as As400Server;
const read = (sql: string, more = {}) => adapter.read(server.uri, { sql, ...more });

describe.skipIf(!server)('IBM i', () => {
  beforeAll(async () => {
    await server.run(
      'create schema shop',
      'create table shop.customers (id int primary key, name char(20) not null, note text)',
      `create table shop.orders (id bigint primary key, customer int references shop.customers, total numeric(11, 2),
       day date, at timestamp, weight float8)`,
      `insert into shop.customers values (1, 'Ann', repeat('قهوة ☃😀', 20000)), (2, 'Bo', null)`,
      `insert into shop.orders select i, 1 + i % 2, i * 0.5, date '0001-01-01' + i, timestamp '2024-02-29 03:04:05.5', 1 / 3.0
     from generate_series(1, 100000) i`,
      'create view shop.totals as select customer, sum(total) as total from shop.orders group by customer',
      'analyze'
    );
    vi.stubEnv('ODBCSYSINI', server.driverList);
  });
  afterAll(async () => {
    vi.unstubAllEnvs();
    await server.stop();
  });

  test('the driver is found under its name, and its absence is told', async () => {
    await expect(listAs400Drivers()).resolves.toEqual(['IBM i Access ODBC Driver 64-bit']);
    vi.stubEnv('ODBCSYSINI', '/nowhere');
    await expect(listAs400Drivers()).resolves.toEqual([]);
    await expect(adapter.test(server.uri)).rejects.toThrow(/^as400_driver_missing: /);
    vi.stubEnv('ODBCSYSINI', server.driverList);
  });

  test('a connection is tested, and each mistake in it is told without the password', async () => {
    await expect(adapter.test(server.uri)).resolves.not.toThrow();
    for (const [part, wrong, failure] of [
      [/PWD=[^;]*/, 'PWD={wr;ong}', 'password authentication failed'],
      [/PORT=\d+/, 'PORT=1', 'Connection refused'],
      [/127\.0\.0\.1/g, 'nowhere.invalid', 'could not translate host name'],
      [/SYSTEM=[^;]*;SERVER=[^;]*/, 'DRIVER=x', /^invalid_as400_uri$/]
    ] as const) {
      const error = await adapter.test(server.uri.replace(part, wrong)).catch((error) => error);
      expect(error.message).toMatch(failure);
      expect(error.message).not.toContain('wr;ong');
    }
  });

  test('the catalogue tells tables, columns, keys and estimates of the libraries named', async () => {
    const { provider, databases } = await adapter.getDatabaseInfo(server.uri);
    expect(provider).toBe('as400');
    const [{ collections }] = databases;
    expect(collections.map(({ name, kind }) => [name, kind])).toEqual([
      ['SHOP.CUSTOMERS', 'table'],
      ['SHOP.ORDERS', 'table'],
      ['SHOP.TOTALS', 'view']
    ]);
    expect(collections[1]).toMatchObject({
      estimatedCount: 100_000,
      schema: {
        primaryKey: ['ID'],
        foreignKeys: [{ columns: ['CUSTOMER'], references: 'SHOP.CUSTOMERS', referencedColumns: ['ID'] }]
      }
    });
    expect(collections[0].schema.fields).toEqual([
      { name: 'ID', types: ['integer'] },
      { name: 'NAME', types: ['character'] },
      { name: 'NOTE', types: ['text|null'] }
    ]);
    const everywhere = await adapter.getDatabaseInfo(server.uri.replace(/Default Libraries=\w+/, ''));
    const orders = everywhere.databases[0].collections.find(({ name }) => name === 'SHOP.ORDERS');
    expect(orders).toMatchObject({ estimatedCount: null });
  });

  test('values keep their meaning in a read, however long', async () => {
    const result = await read(
      'select c.name, o.*, c.note, cast(null as int) as nothing, 1 as n, 2 as n from shop.orders o join shop.customers c on c.id = o.customer where o.id = 2 fetch first 5 rows only;'
    );
    expect(result).toMatchObject({ provider: 'as400', operation: 'query', returned: 1, hasMore: false });
    expect(result.records[0]).toEqual({
      name: 'Ann',
      id: 2,
      customer: 1,
      total: 1,
      day: '0001-01-03',
      at: '2024-02-29T03:04:05.5',
      weight: expect.closeTo(1 / 3),
      note: 'قهوة ☃😀'.repeat(20_000),
      nothing: null,
      n: 1,
      n_2: 2
    });
    expect(await read('select id from shop.orders', { limit: 7 })).toMatchObject({
      returned: 7,
      hasMore: true
    });
    await expect(read('select nam from shop.customers')).rejects.toThrow('column "nam" does not exist');
    await expect(read('select repeat(note, 30) from shop.customers')).rejects.toThrow(
      /^payload_too_large: one row/
    );
  });

  test('an extract holds every row', async () => {
    const result = await adapter.extract(server.uri, { sql: 'select * from shop.orders order by id' });
    expect(result).toMatchObject({ provider: 'as400', database: 'postgres', rowCount: 100_000 });
    const rows = await takeRows(result);
    expect(rows.map((row) => Number(row.id))).toEqual(Array.from({ length: 100_000 }, (_, i) => i + 1));
    expect(rows[1]).toMatchObject({
      total: 1,
      day: new Date('0001-01-03'),
      at: new Date('2024-02-29T03:04:05.500Z')
    });
  });

  test('a cancelled read ends on the server', async () => {
    await server.run('create schema slow', 'create view slow.endless as select pg_sleep(60)::text');
    const running = `select 1 from pg_stat_activity where state = 'active' and backend_type = 'client backend' and pid <> pg_backend_pid()`;
    const isRunning = async () => (await server.run(running)).length > 0;
    const cancelled = new AbortController();
    const { signal } = cancelled;
    const result = adapter.read(server.uri, { sql: 'select * from slow.endless' }, { signal });
    result.catch(() => {});
    await expect.poll(isRunning).toBe(true);
    cancelled.abort(new Error('no longer wanted'));
    await expect(result).rejects.toThrow('no longer wanted');
    await expect.poll(isRunning).toBe(false);
  });
});

test("nothing in the user's string lifts the restriction to reading, loads code or names the system's services", () => {
  const { connectionString, libraries } = readAddress(
    'DRIVER=/tmp/evil.so;SYSTEM=h;CONNTYPE=0;ConnectionType=0;UID=ann;PWD={a;CONNTYPE=0};XLATEDLL=x;TRACE=1;NEWPWD=y;DSN=z;DBQ=QSYS2 shop;',
    'IBM i Access ODBC Driver'
  );
  expect(libraries).toEqual(['SHOP']);
  expect(connectionString).toBe(
    'DRIVER=IBM i Access ODBC Driver;UID=ann;PWD={a;CONNTYPE=0};TRANSLATE=1;SYSTEM=h;DBQ=SHOP;CONNTYPE=2;XDYNAMIC=0;NAM=0;SIGNON=2'
  );
});
