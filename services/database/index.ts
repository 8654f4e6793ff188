import { createHash, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { chmod, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { Client } from 'pg';
import type { SampleDatabase, ServiceContext } from '../service.ts';
import { inventCompany } from './company.ts';
import { REFERENCES_AND_INDEXES, SCHEMA } from './schema.ts';
import { createCluster, freePort, isReachable, openFolder, startServer } from './server.ts';

const NAME = 'company';
const READER = 'analyst';

const SETTINGS = ['timezone=UTC'];
const CLUSTER_FLAGS = [
  '--encoding=UTF8',
  '--locale-provider=builtin',
  '--builtin-locale=C.UTF-8',
  '--no-sync'
];

/** A real PostgreSQL with a small company's data, as a child process. Only its first start has to fill it. */
export function createSampleDatabase({ dataFolder }: Pick<ServiceContext, 'dataFolder'>): SampleDatabase {
  // Written last: a folder without it was left half filled.
  const passwordFile = join(dataFolder, 'postgres-password');
  let folder = join(dataFolder, 'postgres');
  let uri: string | null = null;
  let starting: Promise<void> | null = null;

  async function start(): Promise<void> {
    await mkdir(dataFolder, { recursive: true });
    await placeFolder();
    const password = await readFile(passwordFile, 'utf8').catch(() => null);
    uri = password && ((await findSurvivor(password)) ?? (await reopen(password)));
    uri ??= await fillAnew();
  }

  /** The server that runs for root is another user's. */
  async function placeFolder(): Promise<void> {
    if (process.getuid?.() === 0) await chmod(dataFolder, 0o711);
    if (isReachable(dataFolder)) return;
    const place = createHash('sha256').update(dataFolder).digest('hex').slice(0, 16);
    folder = join(openFolder(`halcyr-data-${place}`), 'postgres');
  }

  /** Null when the folder can't be used any more, such as one of another version. */
  async function reopen(password: string): Promise<string | null> {
    const port = await freePort();
    return startServer(folder, port, SETTINGS).then(
      () => readerUri(port, password),
      () => null
    );
  }

  async function fillAnew(): Promise<string> {
    const [port, owner, reader] = [await freePort(), newPassword(), newPassword()];
    await rm(folder, { recursive: true, force: true, maxRetries: 10 });
    await createCluster(folder, owner, CLUSTER_FLAGS);
    await startServer(folder, port, SETTINGS);
    const login = { host: '127.0.0.1', port, user: 'postgres', password: owner };
    // Quicker than a new one.
    await use(new Client({ ...login, database: 'template1' }), (client) =>
      client.query(`ALTER DATABASE postgres RENAME TO ${NAME}`)
    );
    await use(new Client({ ...login, database: NAME }), (client) => fill(client, reader));
    await writeFile(passwordFile, reader, { mode: 0o600 });
    return readerUri(port, reader);
  }

  /** What the server notes of itself while it runs. */
  function readLockFile(): { pid: number; port: number } | null {
    try {
      const lines = readFileSync(join(folder, 'postmaster.pid'), 'utf8').split('\n');
      return { pid: Number(lines[0]), port: Number(lines[3]) };
    } catch {
      return null;
    }
  }

  /** The server of an earlier run that was killed before it could end its child. */
  async function findSurvivor(password: string): Promise<string | null> {
    const server = readLockFile();
    if (!server) return null;
    const candidate = readerUri(server.port, password);
    return use(new Client({ connectionString: candidate }), async () => candidate).catch(() => null);
  }

  /** Whether there was a server to signal; 0 only asks. */
  function signalServer(signal: 'SIGINT' | 0): boolean {
    const server = readLockFile();
    try {
      return server !== null && process.kill(server.pid, signal);
    } catch {
      return false;
    }
  }

  return {
    start: () => (starting = start()),
    async stop() {
      if (!starting) return;
      // Ending in mid-start would leave a server behind.
      await starting.catch(() => {});
      starting = uri = null;
      signalServer('SIGINT');
      while (signalServer(0)) await delay(20);
      if (dirname(folder) !== dataFolder) await rm(dirname(folder), { recursive: true, force: true });
    },
    get uri() {
      if (!uri) throw new Error('The sample database has not started.');
      return uri;
    }
  };
}

const newPassword = () => randomBytes(24).toString('hex');

const readerUri = (port: number, password: string) =>
  `postgres://${READER}:${password}@127.0.0.1:${port}/${NAME}`;

async function fill(client: Client, readerPassword: string): Promise<void> {
  await client.query('BEGIN');
  await client.query(SCHEMA);
  for (const [table, rows] of Object.entries(inventCompany()))
    await client.query(`INSERT INTO ${table} SELECT * FROM jsonb_populate_recordset(NULL::${table}, $1)`, [
      JSON.stringify(rows)
    ]);
  await client.query(REFERENCES_AND_INDEXES);
  // The password is hexadecimal: CREATE ROLE takes no parameters.
  await client.query(`
    CREATE ROLE ${READER} LOGIN PASSWORD '${readerPassword}';
    GRANT SELECT ON ALL TABLES IN SCHEMA public TO ${READER};
  `);
  await client.query('COMMIT');
}

async function use<T>(client: Client, work: (client: Client) => Promise<T>): Promise<T> {
  try {
    await client.connect();
    return await work(client);
  } finally {
    await client.end();
  }
}
