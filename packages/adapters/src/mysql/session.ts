import { createConnection, type Connection, type FieldPacket, type TypeCast } from 'mysql2';
import { connectWithTls, parseServerAddress, type ServerAddress } from '../sql/address.ts';
import type { ResultColumn } from '../sql/columns.ts';
import type { OnRow, RawRow, SessionLimits, SqlSession, Statement } from '../sql/engine.ts';
import { resultColumns } from './columns.ts';

const ADDRESS = { provider: 'mysql', schemes: ['mysql:', 'mariadb:'], defaultPort: 3306 };
const CANCEL_TIMEOUT_MS = 2000;

/** Codes for a statement that ran too long: MariaDB's and MySQL's. */
const TIMEOUT_ERRORS = [1969, 3024];

/** Numbers stay as the server writes them; parsing them only to write them again would take longest of all. */
const NUMBERS = new Set(['TINY', 'SHORT', 'INT24', 'LONG', 'LONGLONG', 'YEAR', 'FLOAT', 'DOUBLE']);
const typeCast: TypeCast = (field, next) => (NUMBERS.has(field.type) ? field.string('latin1') : next());

export async function openSession(uri: string, limits: SessionLimits): Promise<SqlSession> {
  const address = parseServerAddress(uri, ADDRESS);
  const { connection, tls } = await connectWithTls(
    address,
    async (tls) => ({ connection: await connect(address, tls, limits.connectMs), tls }),
    (error) => (error as { code?: string }).code === 'HANDSHAKE_NO_SSL_SUPPORT'
  );
  let isRunning = false;

  async function close(): Promise<void> {
    // Closing the connection alone would leave the statement running.
    if (isRunning) await cancel(address, tls, connection.threadId!);
    connection.destroy();
  }

  function read({ sql }: Statement, onRow: OnRow): Promise<ResultColumn[]> {
    return new Promise((resolve, reject) => {
      let columns: ResultColumn[] = [];
      let left = limits.rows ?? Infinity;
      isRunning = true;
      connection
        .query({ sql, rowsAsArray: true, typeCast })
        // A statement without a result has no fields, and its only row is a summary.
        .on('fields', (fields?: FieldPacket[]) => (columns = fields ? resultColumns(fields) : []))
        .on('result', (row: unknown) => {
          if (columns.length === 0 || left < 0) return;
          // The session's own limit doesn't hold for a statement with a LIMIT.
          if (left-- === 0) return resolve(columns);
          try {
            onRow(row as RawRow, columns);
          } catch (error) {
            left = -1;
            reject(error);
          }
        })
        .on('error', (error: Error & { errno?: number }) => {
          isRunning = false;
          const ranTooLong = TIMEOUT_ERRORS.includes(error.errno ?? 0);
          reject(ranTooLong ? new Error(`statement timeout: ${error.message}`, { cause: error }) : error);
        })
        .on('end', () => {
          isRunning = false;
          resolve(columns);
        });
    });
  }

  try {
    for (const sql of opening(limits)) await read({ sql, isSelect: false }, () => {});
  } catch (error) {
    await close();
    throw error;
  }
  return { database: address.database ?? '', read, close };
}

/**
 * A read-only transaction alone is no wall, since DDL commits it silently and runs; the session must be
 * read-only too. The time limit stands in comments that only MariaDB or only MySQL runs.
 */
function opening({ statementMs = 0, rows }: SessionLimits): string[] {
  const settings = [
    "sql_mode = replace(replace(@@sql_mode, 'ANSI_QUOTES', ''), 'NO_BACKSLASH_ESCAPES', '')",
    `sql_select_limit = ${rows ?? 'default'}`
  ];
  return [
    `set ${settings.join(', ')} /*M! , max_statement_time = ${statementMs / 1000} */ /*!50708 , max_execution_time = ${statementMs} */`,
    'set session transaction read only',
    'start transaction read only'
  ];
}

function connect(
  { host, port, user, password, database }: ServerAddress,
  tls: ServerAddress['tls'],
  connectTimeout: number
): Promise<Connection> {
  const connection = createConnection({
    ...(host.startsWith('/') ? { socketPath: host } : { host, port }),
    user,
    password,
    database,
    ...(tls && { ssl: tls as object }),
    connectTimeout,
    charset: 'utf8mb4',
    dateStrings: true,
    supportBigNumbers: true,
    bigNumberStrings: true,
    jsonStrings: true
  });
  // Without a listener a lost connection would end the process; the waiting statement reports it too.
  connection.on('error', () => {});
  return new Promise((resolve, reject) => {
    connection.connect((error) => {
      if (!error) return resolve(connection);
      connection.destroy();
      reject(error.code === 'ETIMEDOUT' ? new Error('timeout expired', { cause: error }) : error);
    });
  });
}

/** Ends the statement over a second connection, since the first one is busy with it. */
async function cancel(address: ServerAddress, tls: ServerAddress['tls'], threadId: number): Promise<void> {
  try {
    const connection = await connect(address, tls, CANCEL_TIMEOUT_MS);
    await new Promise((resolve) =>
      connection.query({ sql: `kill query ${threadId}`, timeout: CANCEL_TIMEOUT_MS }, resolve)
    );
    connection.destroy();
  } catch {
    // A server that can't be reached any more has nothing to be told.
  }
}
