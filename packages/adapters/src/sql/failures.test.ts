import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { hasMariadb, startMariadb, startPostgres, type TestServer } from '../../test/servers.ts';
import { startSqlserver } from '../../test/sqlserver/start.ts';
import { mssql } from '../mssql/engine.ts';
import { mssqlAdapter } from '../mssql/index.ts';
import { mysql } from '../mysql/engine.ts';
import { mysqlAdapter } from '../mysql/index.ts';
import { postgres } from '../postgres/engine.ts';
import { postgresAdapter } from '../postgres/index.ts';
import { query, type SqlSession } from './engine.ts';
import { withSession } from './withSession.ts';

const leftovers = () => readdirSync(tmpdir()).filter((name) => name.startsWith('halcyr-extract-'));

const databases = [
  {
    name: 'PostgreSQL',
    engine: postgres,
    adapter: postgresAdapter,
    start: startPostgres,
    sleep: 'select pg_sleep(60)',
    running: `select 1 from pg_stat_activity where query like '%pg_sleep(60)%' and state = 'active' and pid <> pg_backend_pid()`,
    wrongPassword: 'password authentication failed',
    tooLong: 'canceling statement due to statement timeout'
  },
  {
    name: 'MariaDB',
    engine: mysql,
    adapter: mysqlAdapter,
    start: async () => (await startMariadb())!,
    sleep: 'select sleep(60)',
    running: `select 1 from information_schema.processlist where info like '%sleep(60)%' and id <> connection_id()`,
    wrongPassword: 'Access denied',
    tooLong: 'statement timeout'
  },
  {
    name: 'SQL Server',
    engine: mssql,
    adapter: mssqlAdapter,
    start: startSqlserver,
    sleep: 'select dbo.wait(60)',
    running: `select 1 from running where text like '%wait(60)%'`,
    wrongPassword: 'Login failed',
    tooLong: 'statement timeout'
  }
].filter(({ name }) => name !== 'MariaDB' || hasMariadb());

/** Runs what takes a minute. */
const sleepOn = (
  { engine, sleep }: (typeof databases)[number],
  uri: string,
  limits: { connectMs?: number; statementMs?: number } = {}
) => withSession(engine, uri, { connectMs: 5000, ...limits }, undefined, (session) => query(session, sleep));

describe.each(databases)('$name', (database) => {
  const { name, adapter, start, sleep, running, wrongPassword, tooLong } = database;
  let server: TestServer;
  const isRunning = async () => (await server.run(running)).length > 0;

  beforeAll(async () => {
    for (const level of ['log', 'warn', 'error'] as const)
      vi.spyOn(console, level).mockImplementation(() => {});
    server = await start();
    vi.stubEnv('TMPDIR', mkdtempSync(join(tmpdir(), 'leftovers-')));
  });
  afterAll(async () => {
    rmSync(tmpdir(), { recursive: true });
    vi.unstubAllEnvs();
    vi.restoreAllMocks();
    await server.stop();
  });

  test('a wrong password is told, and the address is not', async () => {
    const failure = await adapter.test(server.uri.replace('p@ss?w#rd', 'secret')).catch((error) => error);
    expect(failure.message).toContain(wrongPassword);
    expect(failure.message).not.toContain('secret');
    await expect(adapter.test('nonsense')).rejects.toThrow(/^invalid_(postgres|mysql|mssql)_uri$/);
    await expect(adapter.test('ftp://a:b@c')).rejects.toThrow(/^unsupported_scheme:ftp:$/);
  });

  // SQL Server has other options, and tests of its own for them.
  test.skipIf(name === 'SQL Server')(
    'encryption is used where it can be had, and demanded where the address says so',
    async () => {
      await expect(adapter.test(`${server.uri}?sslmode=prefer`)).resolves.toBeUndefined();
      await expect(adapter.test(`${server.uri}?sslmode=require`)).rejects.toThrow(/not support (SSL|secure)/);
    }
  );

  test('a host that takes the call and says nothing', async () => {
    const silent = createServer(() => {}).listen(0, '127.0.0.1');
    await once(silent, 'listening');
    const { port } = silent.address() as AddressInfo;
    const uri = server.uri.replace(/:\d+\//, `:${port}/`);
    await expect(sleepOn(database, uri, { connectMs: 100 })).rejects.toThrow(/^timeout expired$/);
    silent.close();
  });

  test('a statement that runs too long ends, on the server too', async () => {
    await expect(sleepOn(database, server.uri, { statementMs: 100 })).rejects.toThrow(tooLong);
    expect(await isRunning()).toBe(false);
  });

  test('cancelling a read or an extract ends it on the server and leaves no file', async () => {
    for (const operation of ['read', 'extract'] as const) {
      const cancelled = new AbortController();
      const result = adapter[operation](server.uri, { sql: sleep }, { signal: cancelled.signal });
      result.catch(() => {});
      await expect.poll(isRunning).toBe(true);
      cancelled.abort(new Error('no longer wanted'));
      await expect(result).rejects.toThrow('no longer wanted');
      await expect.poll(isRunning).toBe(false);
    }
    expect(leftovers()).toEqual([]);
  });

  test('an extract whose host is killed ends as well', async () => {
    const host = fork(fileURLToPath(new URL('../../test/extractHost.ts', import.meta.url)), {
      execArgv: ['--import', 'tsx'],
      stdio: ['ignore', 'ignore', 'inherit', 'ipc']
    });
    host.send({ uri: server.uri, sql: sleep });
    await expect.poll(isRunning).toBe(true);
    host.kill('SIGKILL');
    await expect.poll(isRunning).toBe(false);
    await expect.poll(leftovers).toEqual([]);
  });
});

test.each(databases)('a server that is killed fails what waits for it: $name', async (database) => {
  const { adapter, start, running } = database;
  const server = await start();
  const waiting = sleepOn(database, server.uri);
  waiting.catch(() => {});
  await expect.poll(() => server.run(running)).not.toEqual([]);
  await server.kill();
  await expect(waiting).rejects.toThrow(/terminat|closed|ECONNRESET|hang up/i);
  await expect(adapter.test(server.uri)).rejects.toThrow('ECONNREFUSED');
  await server.stop();
});

test('a server that accepts the login and then falls silent is given up', async () => {
  vi.useFakeTimers();
  let isAbandoned = false;
  const connect = (_uri: string, _limits: object, abandoned?: AbortSignal) => {
    abandoned!.addEventListener('abort', () => (isAbandoned = true));
    return new Promise<never>(() => {});
  };
  const result = withSession({ connect }, '', { connectMs: 8000 }, undefined, async () => {});
  const failure = expect(result).rejects.toThrow(/^timeout expired$/);
  await vi.advanceTimersByTimeAsync(13_000);
  await failure;
  expect(isAbandoned).toBe(true);
  vi.useRealTimers();
});

test('a server that falls silent in the middle of a statement is given up', async () => {
  vi.useFakeTimers();
  const close = vi.fn(async () => {});
  const connect = async () => ({ close }) as Partial<SqlSession> as SqlSession;
  const result = withSession(
    { connect },
    '',
    { connectMs: 1, statementMs: 45_000 },
    undefined,
    () => new Promise(() => {})
  );
  const failure = expect(result).rejects.toThrow(/^statement timeout/);
  await vi.advanceTimersByTimeAsync(50_000);
  await failure;
  expect(close).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
