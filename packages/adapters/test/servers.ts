import { spawn, spawnSync, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { chownSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { createConnection } from 'mysql2/promise';
import pg from 'pg';
import { createCluster, freePort, startServer } from '../../../services/database/server.ts';

/** A real database server for the tests of one file. */
export interface TestServer {
  /** The administrator, who may do everything. */
  login: { host: string; port: number; user: string; password: string; database: string };
  uri: string;
  /** Runs statements as the administrator, each on its own, and answers the last one's rows. */
  run(...statements: string[]): Promise<any[]>;
  kill(): Promise<void>;
  stop(): Promise<void>;
}

const PASSWORD = 'p@ss?w#rd';
const isRoot = process.getuid?.() === 0;
/** An ordinary user's PATH leaves out the folders where Debian keeps its servers. */
const env = { ...process.env, PATH: `${process.env.PATH}:/usr/sbin:/usr/local/sbin` };

export async function startPostgres(): Promise<TestServer> {
  const port = await freePort();
  const databaseDir = mkdtempSync(join(tmpdir(), 'test-postgres-'));
  await createCluster(databaseDir, PASSWORD, ['--encoding=UTF8', '--locale=C', '--no-sync']);
  const server = await startServer(databaseDir, port);
  const login = { host: '127.0.0.1', port, user: 'postgres', password: PASSWORD, database: 'postgres' };
  return {
    login,
    uri: `postgres://postgres:${PASSWORD}@127.0.0.1:${port}/postgres`,
    kill: () => kill(server),
    async run(...statements) {
      const client = new pg.Client(login);
      await client.connect();
      try {
        let rows: unknown[] = [];
        for (const statement of statements) rows = (await client.query(statement)).rows;
        return rows;
      } finally {
        await client.end();
      }
    },
    async stop() {
      if (!hasEnded(server)) await kill(server, 'SIGINT');
      rmSync(databaseDir, { recursive: true, force: true });
    }
  };
}

export const hasMariadb = () => !spawnSync('mariadbd', ['--version'], { env }).error;

/** Answers null where MariaDB isn't installed. */
export async function startMariadb(): Promise<TestServer | null> {
  if (!hasMariadb()) {
    console.warn('MariaDB (mariadbd) is not installed here: its tests are skipped.');
    return null;
  }
  const port = await freePort();
  const folder = mkdtempSync(join(tmpdir(), 'test-mariadb-'));
  // Servers that share a folder for temporary files delete one another's.
  const options = [
    '--no-defaults',
    `--datadir=${folder}/data`,
    `--tmpdir=${folder}`,
    ...(isRoot ? ['--user=mysql'] : [])
  ];
  if (isRoot) chownSync(folder, idOf('-u'), idOf('-g'));
  const installed = spawnSync(
    'mariadb-install-db',
    [...options, '--auth-root-authentication-method=normal', '--skip-test-db'],
    { env }
  );
  if (installed.status !== 0) {
    rmSync(folder, { recursive: true });
    throw new Error(`mariadb-install-db failed: ${installed.stderr}`);
  }
  const server = spawn(
    'mariadbd',
    [
      ...options,
      `--socket=${folder}/server.sock`,
      `--port=${port}`,
      '--bind-address=127.0.0.1',
      '--secure-file-priv='
    ],
    { stdio: 'ignore', env }
  );

  const login = { host: '127.0.0.1', port, user: 'root', password: PASSWORD, database: 'shop' };
  for (let tries = 0; ; tries++) {
    try {
      const connection = await createConnection({ host: '127.0.0.1', port, user: 'root' });
      await connection.query(`alter user root@localhost identified by '${PASSWORD}'`);
      await connection.query('create database shop character set utf8mb4');
      await connection.end();
      break;
    } catch (error) {
      if (tries > 100) throw error;
      await delay(100);
    }
  }
  return {
    login,
    uri: `mysql://root:${PASSWORD}@127.0.0.1:${port}/shop`,
    kill: () => kill(server),
    async run(...statements) {
      const connection = await createConnection(login);
      try {
        let rows: unknown = [];
        for (const statement of statements) [rows] = await connection.query(statement);
        return rows as unknown[];
      } finally {
        await connection.end();
      }
    },
    async stop() {
      if (!hasEnded(server)) await kill(server);
      rmSync(folder, { recursive: true, force: true });
    }
  };
}

const hasEnded = (process: ChildProcess) => process.exitCode !== null || process.signalCode !== null;

async function kill(process: ChildProcess, signal: NodeJS.Signals = 'SIGKILL'): Promise<void> {
  process.kill(signal);
  await once(process, 'exit');
}

const idOf = (flag: string) => Number(spawnSync('id', [flag, 'mysql']).stdout);
