import { once } from 'node:events';
import { connect, createServer, type AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { startMariadb, startPostgres, type TestServer } from '../../test/servers.ts';
import { mysql } from '../mysql/engine.ts';
import { postgres } from '../postgres/engine.ts';
import { query, type SqlSession } from './engine.ts';
import { fromSql } from './fromSql.ts';
import { keepSessions, type LastingSession } from './keptSessions.ts';

const LIMITS = { connectMs: 10_000, statementMs: 20_000 };

/** What a statement past every check could try to leave to the next call, and how a session shows all that it has. */
const KINDS = [
  {
    name: 'PostgreSQL',
    engine: postgres,
    start: startPostgres,
    id: 'select pg_backend_pid() as id',
    tricks: [
      `select set_config('search_path', 'pg_temp', false)`,
      `select set_config('transaction_read_only', 'off', false)`,
      `set session characteristics as transaction read write`,
      `set session authorization reader`,
      `set role reader`,
      `set datestyle = german`,
      `select pg_advisory_lock(7)`,
      `create temp table customers (id int)`,
      `prepare mine as select 1`,
      `declare mine cursor with hold for select generate_series(1, 9)`,
      `listen news`,
      `commit`,
      `begin isolation level serializable`,
      `select 1 / 0`
    ],
    state: `select (select string_agg(name || '=' || setting, e'\\n' order by name) from pg_settings) as settings,
      current_user::text as current_user, session_user::text as session_user,
      (select count(*) from pg_locks where locktype = 'advisory') as locks,
      (select count(*) from pg_prepared_statements where name = 'mine') as prepared,
      (select count(*) from pg_cursors where name = 'mine') as cursors,
      (select count(*) from pg_listening_channels()) as channels,
      to_regclass('pg_temp.customers')::text as temporary`,
    write: 'create table written (id int)',
    few: [`create role few login password 'few' connection limit 1`]
  },
  {
    name: 'MariaDB',
    engine: mysql,
    start: startMariadb,
    id: 'select connection_id() as id',
    tricks: [
      `set session transaction read write`,
      `set sql_mode = 'ANSI_QUOTES'`,
      `set names latin1`,
      `set time_zone = '+05:00'`,
      `set autocommit = 0`,
      `set @mine = 5`,
      `select get_lock('mine', 1)`,
      `create temporary table customers (id int)`,
      `prepare mine from 'select 1'`,
      `commit`,
      `set role none`,
      `select 1 from nowhere`
    ],
    state: `select (select group_concat(variable_name, '=', variable_value order by variable_name separator '\\n')
        from information_schema.session_variables where variable_name not in
          ('TIMESTAMP', 'PSEUDO_THREAD_ID', 'RAND_SEED1', 'RAND_SEED2', 'GTID_BINLOG_POS')) as settings,
      @mine as mine, is_used_lock('mine') as locks, current_user() as user, database() as db`,
    write: 'create table written (id int)',
    few: [
      `create user few@'%' identified by 'few' with max_user_connections 1`,
      `grant select on shop.* to few@'%'`
    ]
  }
];

describe.each(KINDS)('$name', ({ engine, start, id, tricks, state, write, few }) => {
  let server: TestServer | null;
  beforeAll(async () => {
    server = await start();
    if (engine === postgres) await server!.run('create role reader');
  });
  afterAll(() => server?.stop());

  const stateOf = async (session: SqlSession) => {
    const [{ settings, ...rest }] = await query(session, state);
    return { ...rest, settings: settings.split('\n') };
  };
  const idOf = async (session: SqlSession) => (await query(session, id))[0].id;

  it('a session that serves again is as new, and as read-only', async ({ skip }) => {
    if (!server) return skip();
    const kept = keepSessions(engine.connect);
    const fresh = await engine.connect(server.uri, LIMITS);
    const asNew = await stateOf(fresh);
    await fresh.close();

    const ids = new Set<unknown>();
    let order = 1;
    for (let call = 0; call < 200; call++) {
      const session = await kept.connect(server.uri, LIMITS);
      ids.add(await idOf(session));
      expect(await stateOf(session)).toEqual(asNew);
      order = (order * 16_807) % 2_147_483_647;
      await session.read(tricks[order % tricks.length], () => {}).catch(() => {});
      kept.giveBack(session);
    }
    expect(ids.size).toBeLessThan(10);
    const last = await kept.connect(server.uri, LIMITS);
    await expect(last.read(write, () => {})).rejects.toThrow(/read.only/i);
    await last.close();
  });

  it('two calls never share one, and none outlives its welcome', async ({ skip }) => {
    if (!server) return skip();
    let now = 0;
    const kept = keepSessions(engine.connect, () => now);
    const connect = () => kept.connect(server!.uri, LIMITS);
    const [a, b] = await Promise.all([connect(), connect()]);
    const first = await idOf(a);
    expect(await idOf(b)).not.toBe(first);
    kept.giveBack(a);
    const again = await connect();
    expect(await idOf(again)).toBe(first);

    // What is in use while the connection goes out of use isn't kept.
    kept.closeResting(server.uri);
    kept.giveBack(again);
    const next = await connect();
    const second = await idOf(next);
    expect(second).not.toBe(first);

    kept.giveBack(next);
    now += 10 * 60_000;
    const late = await connect();
    const third = await idOf(late);
    expect(third).not.toBe(second);
    kept.giveBack(late);

    // Thrown out while it rested, it is replaced unseen.
    await server.run(engine === postgres ? `select pg_terminate_backend(${third})` : `kill ${third}`);
    const anew = await connect();
    expect(await query(anew, 'select 1 as one')).toEqual([{ one: 1 }]);
    await Promise.all([anew, b].map((session) => session.close()));
  });

  it('the one connection that a login may have never stands in its own way', async ({ skip }) => {
    if (!server) return skip();
    await server.run(...few);
    const { read, test, closeResting } = fromSql(engine);
    const uri = server.uri.replace(/\/\/.*@/, '//few:few@');
    for (let turn = 0; turn < 2; turn++) {
      await expect(read(uri, { sql: 'select 1 as one' })).resolves.toMatchObject({ records: [{ one: 1 }] });
      await expect(test(uri)).resolves.toBeUndefined();
    }
    closeResting!();
  });

  it('what a pooler lends goes back at once', async ({ skip }) => {
    if (engine !== postgres) return skip();
    const { host, port } = server!.login;
    // Like a pooler, it tells its clients a number of its own.
    const pooler = createServer((client) => {
      const upstream = connect(port, host);
      client.on('error', () => {}).pipe(upstream);
      upstream
        .on('error', () => {})
        .on('data', (answer: Buffer) => {
          const key = answer.indexOf('K\0\0\0\x0c');
          if (key >= 0) answer[key + 8] ^= 1;
          client.write(answer);
        });
      upstream.on('close', () => client.destroy());
    }).listen(0, '127.0.0.1');
    await once(pooler, 'listening');
    const uri = server!.uri.replace(`:${port}/`, `:${(pooler.address() as AddressInfo).port}/`);
    const { records } = await fromSql(engine).read(uri, { sql: id });
    await expect
      .poll(() => server!.run(`select 1 from pg_stat_activity where pid = ${records[0].id}`))
      .toEqual([]);
    pooler.close();
  });
});

it('a server far away has time to answer, and what goes out of use meanwhile is not kept', async () => {
  vi.useFakeTimers();
  const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
  const open = vi.fn(async () => {
    await wait(2000);
    const session: Partial<LastingSession> = {
      forget: async () => true,
      begin: () => wait(1500),
      close: vi.fn(async () => {})
    };
    return session as LastingSession;
  });
  const kept = keepSessions(open);
  const take = async (meanwhile = () => {}) => {
    const taken = kept.connect('far', LIMITS);
    meanwhile();
    await vi.advanceTimersByTimeAsync(2000);
    return taken;
  };
  const first = await take();
  kept.giveBack(first);
  expect(await take()).toBe(first);
  const signedOut = await take(() => kept.closeResting('far'));
  kept.giveBack(signedOut);
  expect(signedOut.close).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
