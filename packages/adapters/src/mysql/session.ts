import type { Socket } from 'node:net';
import {
  createConnection,
  type Connection,
  type ConnectionOptions,
  type FieldPacket,
  type Query
} from 'mysql2';
import { AdapterError } from '../shared/adapterError.ts';
import { MAX_ROW_BYTES } from '../shared/limits.ts';
import { rowTooLarge } from '../shared/records.ts';
import {
  KEEP_ALIVE_DELAY_MS,
  connectWithTls,
  parseServerAddress,
  type Encryption,
  type ServerAddress
} from '../sql/address.ts';
import type { ResultColumn } from '../sql/columns.ts';
import type { OnRow, RawRow, SessionLimits } from '../sql/engine.ts';
import type { LastingSession } from '../sql/keptSessions.ts';
import { takeTurns } from '../sql/takeTurns.ts';
import { isServersOwn } from './checkStatement.ts';
import { isCutInText, resultColumns } from './columns.ts';

const GOODBYE_MS = 2000;

const HAS_TABLE_COLUMNS = /^[( ]*(select|with|table)\b/i;

/** Codes for a statement that ran too long: MariaDB's and MySQL's. */
const TIMEOUT_ERRORS = [1969, 3024];

export async function openSession(
  uri: string,
  limits: SessionLimits,
  abandoned?: AbortSignal
): Promise<LastingSession> {
  const address = parseServerAddress(uri, 'mysql');
  // In it a statement could name the server's secrets without their prefix.
  if (address.database && isServersOwn(address.database)) address.database = undefined;
  const { rowBytes = MAX_ROW_BYTES } = limits;
  const { connection, tls } = await connectWithTls(address, async (tls) => ({
    connection: await connect(address, tls, { connectTimeout: limits.connectMs, maxAllowedPacket: rowBytes }),
    tls
  }));
  abandoned?.addEventListener('abort', () => connection.destroy());
  /** The statement that the server works on. */
  let running = '';
  // The driver tells a lost connection to itself alone, not to the statement that waits for it.
  let fail = (_error: Error) => {};
  connection.on('error', (error) =>
    fail(error.code === 'ER_NET_PACKET_TOO_LARGE' ? rowTooLarge(rowBytes) : error)
  );

  async function close(): Promise<void> {
    // Closing the connection alone would leave the statement running.
    if (running) {
      await cancel(address, tls, connection.threadId!, running);
      connection.destroy();
      return;
    }
    // Without a goodbye the server notes each connection as aborted, and a pooler gives up its own to the server.
    connection.query('rollback', () => {});
    connection.end(() => {});
    setTimeout(() => connection.destroy(), GOODBYE_MS).unref();
  }

  function read(sql: string, onRow: OnRow): Promise<ResultColumn[]> {
    return new Promise((resolve, reject) => {
      let columns: ResultColumn[] = [];
      let isLeft = false;
      running = sql;
      fail = reject;
      const follow = (command: Query) =>
        command
          // A statement without a result has no fields, and its only row is a summary.
          .on('fields', (fields?: FieldPacket[]) => (columns = fields ? resultColumns(fields) : []))
          .on('result', (row: unknown) => {
            if (columns.length === 0 || isLeft) return;
            try {
              isLeft = onRow(row as RawRow, columns) === false;
              if (isLeft) resolve(columns);
            } catch (error) {
              isLeft = true;
              reject(error);
            }
          })
          .on('error', (error: Error & { errno?: number }) => {
            running = '';
            const ranTooLong = TIMEOUT_ERRORS.includes(error.errno ?? 0);
            const message = `statement timeout: ${error.message}`;
            reject(ranTooLong ? new AdapterError(message, { phase: 'query', cause: error }) : error);
          })
          .on('end', () => {
            running = '';
            resolve(columns);
          });
      const options = { sql, rowsAsArray: true };
      if (!HAS_TABLE_COLUMNS.test(sql)) return void follow(connection.query(options));
      connection.prepare(sql, (error, statement) => {
        if (error?.fatal) return reject(error);
        const { columns = [] } = (statement ?? {}) as { columns?: FieldPacket[] };
        // Only the result of a prepared statement comes as figures instead of their text.
        follow(columns.some(isCutInText) ? connection.execute(options) : connection.query(options));
      });
    });
  }

  const { stream } = insideOf(connection);
  if (limits.statementMs) takeTurns(stream);
  async function settle(): Promise<void> {
    for (const sql of opening(limits)) await read(sql, () => {});
  }

  async function begin(): Promise<void> {
    stream.ref();
    await read('start transaction read only', () => {});
  }

  async function forget(): Promise<boolean> {
    if (running) return false;
    await new Promise<void>((resolve, reject) => {
      fail = reject;
      // Unlike a mere reset this leaves nothing different from a new login, and notices a changed password.
      const { user, password, database } = address;
      connection.changeUser({ user, password, database }, (error) => (error ? reject(error) : resolve()));
    });
    await settle();
    stream.unref();
    return true;
  }

  try {
    await settle();
    await begin();
  } catch (error) {
    await close();
    throw error;
  }
  return { database: address.database ?? '', read, forget, begin, close };
}

/**
 * A read-only transaction alone is no wall, since DDL commits it silently and runs; the session must be
 * read-only too. Servers may be set to greet everyone with another character set, in which a letter's last byte
 * can be a backslash. Only a first login brings the mode that allows "count (*)". The time limit stands in comments
 * that only MariaDB or only MySQL runs.
 */
function opening({ statementMs = 0 }: SessionLimits): string[] {
  return [
    `set names utf8mb4, sql_mode = concat(${SQL_MODE}, ',IGNORE_SPACE'), ${UNCUT} /*M!100101 , max_statement_time = ${statementMs / 1000} */ /*!50708 , max_execution_time = ${statementMs} */`,
    'set session transaction read only'
  ];
}

/** Limits at which the server cuts a result and only warns, which nobody would see. */
const UNCUT = `sql_select_limit = 18446744073709551615, group_concat_max_len = 1073741824
  /*M!100202 , max_recursive_iterations = 100000000 */ /*!80003 , cte_max_recursion_depth = 100000000 */`;

/** The server's mode without what changes the meaning of quotes, alone or as part of a whole dialect. */
const SQL_MODE = [
  'ANSI_QUOTES',
  'NO_BACKSLASH_ESCAPES',
  ...['ANSI', 'ORACLE', 'MSSQL', 'DB2', 'MAXDB', 'POSTGRESQL']
].reduce((mode, name) => `replace(${mode}, '${name}', '')`, '@@sql_mode');

/** What the driver keeps to itself. */
interface Inside {
  stream: Socket;
  handlePacket(packet?: object): void;
}
const insideOf = (connection: Connection) => connection as unknown as Inside;

function connect(
  { host, port, user, password, database }: ServerAddress,
  tls: Encryption | undefined,
  limits: Pick<ConnectionOptions, 'connectTimeout' | 'maxAllowedPacket'>
): Promise<Connection> {
  const connection = createConnection({
    ...(host.startsWith('/') ? { socketPath: host } : { host, port }),
    user,
    password,
    database,
    ssl: tls,
    ...limits,
    keepAliveInitialDelay: KEEP_ALIVE_DELAY_MS,
    charset: 'utf8mb4',
    // Each that is kept counts against what the server has for everybody.
    maxPreparedStatements: 1,
    dateStrings: true,
    supportBigNumbers: true,
    bigNumberStrings: true,
    jsonStrings: true
  });
  // Without a listener a lost connection would end the process.
  connection.on('error', () => {});
  tellParserFailures(insideOf(connection));
  return new Promise((resolve, reject) => {
    connection.connect((error) => {
      if (!error) return resolve(connection);
      connection.destroy();
      reject(
        error.code === 'ETIMEDOUT'
          ? new AdapterError('timeout expired', { phase: 'connect', cause: error })
          : error
      );
    });
  });
}

/** What the driver can't read would otherwise end the process. */
function tellParserFailures(inside: Inside): void {
  const handle = inside.handlePacket.bind(inside);
  inside.handlePacket = (packet) => {
    try {
      handle(packet);
    } catch (error) {
      inside.stream.destroy(error as Error);
    }
  };
}

/**
 * Ends the statement over a second connection, since the first one is busy with it. Several servers may share an
 * address, and on another one the same number belongs to somebody else's statement.
 */
async function cancel(
  address: ServerAddress,
  tls: Encryption | undefined,
  threadId: number,
  statement: string
): Promise<void> {
  try {
    const connection = await connect(address, tls, { connectTimeout: GOODBYE_MS });
    const ask = (sql: string) =>
      new Promise<unknown>((resolve) =>
        connection.query({ sql, rowsAsArray: true, timeout: GOODBYE_MS }, (_, rows) => resolve(rows))
      );
    const found = await ask(`select info from information_schema.processlist where id = ${threadId}`);
    const running = (found as [string | null][] | undefined)?.[0]?.[0];
    // The list may lack letters that the statement has.
    const [start] = /^[\0-\x7f]{0,1000}/.exec(statement)!;
    if (running?.startsWith(start)) await ask(`kill query ${threadId}`);
    connection.destroy();
  } catch {
    // A server that can't be reached any more has nothing to be told.
  }
}
