import type { EventEmitter } from 'node:events';
import { Socket, connect as connectSocket } from 'node:net';
import { userInfo } from 'node:os';
import { setTimeout as delay } from 'node:timers/promises';
import pg from 'pg';
import { AdapterError } from '../shared/adapterError.ts';
import { MAX_ROW_BYTES } from '../shared/limits.ts';
import { rowTooLarge } from '../shared/records.ts';
import {
  KEEP_ALIVE_DELAY_MS,
  connectWithTls,
  isLocal,
  parseServerAddress,
  type Encryption,
  type ServerAddress
} from '../sql/address.ts';
import type { ResultColumn } from '../sql/columns.ts';
import type { OnRow, RawRow, SessionLimits } from '../sql/engine.ts';
import type { LastingSession } from '../sql/keptSessions.ts';
import { takeTurns } from '../sql/takeTurns.ts';
import { resultColumns } from './columns.ts';

const CANCEL_REQUEST = 80877102;
const GOODBYE_MS = 2000;
/** Servers say much less before they let somebody in. */
const LONGEST_GREETING = 1024 * 1024;

/**
 * Types of lists that were made in this database, such as lists of an enum: their ids are no fixed numbers. Asking
 * takes longer than a small read does, so only extracts know them.
 */
const OWN_LISTS = `(select array_agg(list.oid::text) from pg_type list join pg_type item
  on item.oid = list.typelem and item.typtype in ('b', 'd', 'e')
  where list.oid >= 16384 and list.typlen = -1 and list.typdelim = ',')`;

/**
 * The extended protocol never takes two statements at once. Values come as the server writes them; parsing them
 * only to write them again would cost most of the time.
 */
const asWritten = {
  rowMode: 'array',
  queryMode: 'extended',
  types: { getTypeParser: () => (value: unknown) => value }
} as const;

export async function openSession(
  uri: string,
  limits: SessionLimits,
  abandoned?: AbortSignal
): Promise<LastingSession> {
  const address = parseServerAddress(uri, 'postgres');
  const { client, socket } = await connectWithTls(address, (tls) =>
    connect(address, tls, limits.connectMs, abandoned)
  );
  let isRunning = false;
  let rowBytes = 0;
  const { rowBytes: longestRow = MAX_ROW_BYTES } = limits;
  const { stream } = insideOf(client).connection;
  if (limits.statementMs) takeTurns(stream);
  stream.on('data', (chunk: Buffer) => {
    rowBytes += chunk.length;
    if (rowBytes > longestRow) stream.destroy(rowTooLarge(longestRow));
  });

  async function close(): Promise<void> {
    if (isRunning) await cancel(address, client);
    // A pooler gives up its own connection to the server when one leaves in the middle of a transaction.
    else
      await Promise.race([client.query('rollback').catch(() => {}), delay(GOODBYE_MS, null, { ref: false })]);
    client.end().catch(() => {});
    // A server that no longer answers would keep the socket open.
    socket.destroySoon();
  }

  function read(text: string, onRow: OnRow): Promise<ResultColumn[]> {
    return new Promise((resolve, reject) => {
      let columns: ResultColumn[] | undefined;
      let isLeft = false;
      isRunning = true;
      client
        .query(new pg.Query({ text, ...asWritten }))
        .on('row', (row: RawRow, result) => {
          rowBytes = 0;
          if (isLeft) return;
          try {
            columns ??= resultColumns(result!.fields, ownLists);
            isLeft = onRow(row, columns) === false;
            if (isLeft) resolve(columns);
          } catch (error) {
            isLeft = true;
            reject(error);
          }
        })
        .on('end', (result) => {
          isRunning = false;
          resolve(columns ?? resultColumns(result.fields, ownLists));
        })
        .on('error', (error: Error & { hint?: string }) => {
          isRunning = false;
          if (error.hint) error.message += `. ${error.hint}`;
          reject(error);
        });
    });
  }

  let ownLists: string[] = [];
  let isPooled = false;
  async function begin(): Promise<void> {
    stream.ref();
    rowBytes = 0;
    const opened: unknown = await client.query(`
      begin read only;
      set local standard_conforming_strings = on;
      set local statement_timeout = ${limits.statementMs ?? 0};
      set local datestyle = iso;
      set local bytea_output = hex;
      set local extra_float_digits = 1;
      select pg_backend_pid() as pid, ${limits.statementMs ? 'null' : OWN_LISTS} as lists`);
    const [{ pid, lists }] = (opened as pg.QueryResult[]).at(-1)!.rows;
    ownLists = lists ?? [];
    isPooled = pid !== insideOf(client).processID;
  }

  async function forget(): Promise<boolean> {
    // Others wait for what a pooler lends, and "discard all" would reach into what it keeps for them.
    if (isRunning || isPooled) return false;
    await client.query('rollback');
    await client.query('discard all');
    stream.unref();
    return true;
  }

  try {
    await begin();
  } catch (error) {
    await close();
    throw error;
  }
  return { database: address.database ?? client.database ?? '', read, forget, begin, close };
}

/** What the driver keeps to itself. */
interface Inside {
  connection: EventEmitter & { stream: Socket; attachListeners(stream: Socket): void };
  processID: number;
  secretKey: number;
}
const insideOf = (client: pg.Client) => client as unknown as Inside;

async function connect(
  { host, port, user, password, database }: ServerAddress,
  tls: Encryption | undefined,
  connectionTimeoutMillis: number,
  abandoned: AbortSignal | undefined
): Promise<{ client: pg.Client; socket: Socket }> {
  forgetOwnSettings();
  const socket = new Socket();
  const client = new pg.Client({
    host,
    port,
    // On this computer that is how many sign in.
    user: user ?? (isLocal(host) ? userInfo().username : undefined),
    // Without an answer here the driver sends the password that the user keeps for other servers.
    password: () => password ?? '',
    database,
    ssl: tls ? { ...tls, ...(!tls.verifyIdentity && { checkServerIdentity: () => undefined }) } : false,
    stream: () => socket,
    connectionTimeoutMillis,
    keepAlive: true,
    keepAliveInitialDelayMillis: KEEP_ALIVE_DELAY_MS
  });
  // Without a listener a lost connection would end the process; the waiting statement reports it too.
  client.on('error', () => {});
  guardAnswers(client);
  abandoned?.addEventListener('abort', () => socket.destroy());
  try {
    await client.connect();
    return { client, socket };
  } catch (error) {
    socket.destroy();
    throw error;
  }
}

/**
 * What an address leaves out, the driver takes from the user's own settings and name; but whoever shares a connection
 * chooses the server that would be told of them.
 */
function forgetOwnSettings(): void {
  // Windows doesn't tell "pguser" from "PGUSER".
  for (const name in process.env) if (/^PG/i.test(name)) delete process.env[name];
  pg.defaults.user = undefined;
}

/**
 * What the driver can't read would otherwise end the process, and leave the statement waiting; and before the login is
 * over it would gather whatever comes.
 */
function guardAnswers(client: pg.Client): void {
  const { connection } = insideOf(client);
  const attach = connection.attachListeners.bind(connection);
  connection.attachListeners = (stream) => {
    let greetingBytes = 0;
    let isIn = false;
    connection.once('readyForQuery', () => (isIn = true));
    attach(stream);
    const parse = stream.listeners('data').at(-1) as (chunk: Buffer) => void;
    stream.off('data', parse).on('data', (chunk: Buffer) => {
      try {
        if (!isIn) greetingBytes += chunk.length;
        if (greetingBytes > LONGEST_GREETING)
          throw new AdapterError('endless_greeting: No PostgreSQL answers.');
        parse(chunk);
      } catch (error) {
        stream.destroy(error as Error);
      }
    });
  };
}

/** Asks the server over a second connection to end what the client runs; it answers by closing that one. */
function cancel({ host, port }: ServerAddress, client: pg.Client): Promise<void> {
  const { processID, secretKey } = insideOf(client);
  const request = Buffer.alloc(16);
  [16, CANCEL_REQUEST, processID, secretKey].forEach((part, index) => request.writeInt32BE(part, index * 4));
  return new Promise((resolve) => {
    const socket = connectSocket(
      host.startsWith('/') ? { path: `${host}/.s.PGSQL.${port}` } : { host, port }
    );
    socket.setTimeout(2000, () => socket.destroy());
    socket.on('connect', () => socket.end(request));
    socket.on('error', () => {});
    socket.on('close', () => resolve());
    socket.resume();
  });
}
