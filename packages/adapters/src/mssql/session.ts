import { isIP } from 'node:net';
import { setTimeout as delay } from 'node:timers/promises';
import { parseConnectionUri, type ConnectionUri } from '@halcyr/connection-uri';
import { DATABASES } from '@halcyr/shared/databases';
import { Request, type Connection } from 'tedious';
import { AdapterError } from '../shared/adapterError.ts';
import { formatDurationMs } from '../shared/limits.ts';
import { OLD_ENCRYPTION } from '../sql/address.ts';
import type { ResultColumn } from '../sql/columns.ts';
import type { OnRow, RawRow, SessionLimits, SqlSession } from '../sql/engine.ts';
import { PIECEWISE, resultColumns } from './columns.ts';
import { createConnection, type ColumnMetadata } from './driver.ts';

const CANCEL_TIMEOUT_MS = 2000;
/** The driver gathers a whole value first, and fails on a text of more than 512 MB. */
const LONGEST_ROW_BYTES = 256 * 1024 * 1024;

export interface ConnectionSettings {
  server: string;
  port: number;
  user?: string;
  password?: string;
  database?: string;
  options: { encrypt: boolean; trustServerCertificate: boolean };
}

/**
 * A server's name is part of an encrypted greeting, where an address in figures may not stand: such a server is
 * spoken to in the clear, unless the connection string wants it otherwise.
 */
export function parseMssqlUri(uri: string): ConnectionSettings {
  let parsed: ConnectionUri;
  try {
    parsed = parseConnectionUri(uri);
  } catch {
    // The parser's own failure would repeat the address with its password.
    throw new AdapterError('invalid_mssql_uri');
  }
  const { url, username, password, hostname, port, database, searchParams } = parsed;
  if (!DATABASES.mssql.schemes.includes(`${url.protocol}//`))
    throw new AdapterError(`unsupported_scheme:${url.protocol}`);
  const server = hostname.replace(/^\[(.*)\]$/, '$1') || 'localhost';
  const encrypt = searchParams.get('encrypt');
  return {
    server,
    port: Number(port) || DATABASES.mssql.port,
    user: username || undefined,
    password: password || undefined,
    database: database || undefined,
    options: {
      encrypt: encrypt === null ? !isIP(server) : encrypt !== 'false',
      trustServerCertificate: searchParams.get('trustServerCertificate') === 'true'
    }
  };
}

export interface MssqlSession extends SqlSession {
  /** How long it took to get in. */
  connectedAfterMs: number;
  /** Like `read`; `onColumns` sees the columns of every result before its first row, and may throw too. */
  read(sql: string, onRow: OnRow, onColumns?: (names: string[]) => void): Promise<ResultColumn[]>;
}

/**
 * The server knows no session that only reads. In this one every statement belongs to a transaction, which is
 * never committed, so the server undoes it when the connection ends.
 */
export async function openSession(uri: string, limits: SessionLimits): Promise<MssqlSession> {
  const startedAt = Date.now();
  const { connection, database } = await connect(parseMssqlUri(uri), limits.connectMs);
  const connectedAfterMs = Date.now() - startedAt;
  let running: Request | undefined;
  /** Ends when the server is free for the next statement. */
  let ended = Promise.resolve();
  let rowBytes = 0;
  let fail = (_error: Error) => {};
  connection.on('error', (error) => fail(error));
  connection.socket?.on('data', (chunk: Buffer) => {
    rowBytes += chunk.length;
    if (rowBytes > LONGEST_ROW_BYTES)
      fail(new AdapterError('payload_too_large: one row has more than 256 MB. Select less of it.'));
  });

  async function close(): Promise<void> {
    if (running) {
      running.cancel();
      await Promise.race([ended, delay(CANCEL_TIMEOUT_MS)]);
    }
    connection.close();
  }

  async function read(
    sql: string,
    onRow: OnRow,
    onColumns: (names: string[]) => void = () => {}
  ): Promise<ResultColumn[]> {
    await ended;
    let columns: ResultColumn[] | undefined;
    let shown: ResultColumn[] | undefined;
    let pieces: string[] | undefined;
    let limit: NodeJS.Timeout | undefined;
    rowBytes = 0;

    const reading = new Promise<ResultColumn[]>((resolve, reject) => {
      const request = new Request(sql, (error) => {
        running = undefined;
        if (error) return reject(inOneError(error));
        handOverPieces();
        resolve(shown ?? columns ?? []);
      });
      running = request;
      ended = new Promise((end) => request.once('requestCompleted', end));
      /** Whatever the driver still says afterwards no longer counts. */
      const stop = () => request.cancel();
      fail = (error) => {
        stop();
        reject(error);
      };
      const attempt = (work: () => boolean | void) => {
        if (request.canceled) return;
        try {
          if (work() !== false) return;
          stop();
          resolve(shown!);
        } catch (error) {
          fail(error as Error);
        }
      };
      const handOver = (row: RawRow) =>
        attempt(() => {
          shown = columns;
          return onRow(row, columns!);
        });
      const handOverPieces = () => {
        if (pieces?.length) handOver([pieces.join('')]);
        pieces = undefined;
      };

      request.on('columnMetadata', (found) => {
        const list = found as ColumnMetadata[];
        handOverPieces();
        columns = resultColumns(list);
        if (list.length === 1 && PIECEWISE.test(list[0].colName)) pieces = [];
        attempt(() => onColumns(list.map((column) => column.colName)));
      });
      request.on('row', (values: { value: unknown }[]) => {
        if (pieces) return void pieces.push(String(values[0].value));
        rowBytes = 0;
        handOver(values.map(({ value }) => value) as RawRow);
      });
      if (limits.statementMs)
        limit = setTimeout(() => {
          const time = formatDurationMs(limits.statementMs!);
          const facts = { phase: 'query', limitMs: limits.statementMs } as const;
          fail(new AdapterError(`statement timeout: the server was not done after ${time}`, facts));
        }, limits.statementMs);
      connection.execSqlBatch(request);
    });
    try {
      return await reading;
    } finally {
      clearTimeout(limit);
    }
  }

  return { database, connectedAfterMs, read, close };
}

function connect(
  { server, port, user, password, database, options }: ConnectionSettings,
  connectMs: number
): Promise<{ connection: Connection; database: string }> {
  const connection = createConnection({
    server,
    authentication: { type: 'default', options: { userName: user, password } },
    options: {
      ...options,
      // The driver writes into it.
      ...(options.trustServerCertificate && { cryptoCredentialsDetails: { ...OLD_ENCRYPTION } }),
      port,
      database,
      connectTimeout: connectMs,
      requestTimeout: 0,
      cancelTimeout: CANCEL_TIMEOUT_MS,
      maxRetriesOnTransientErrors: 0,
      enableImplicitTransactions: true,
      abortTransactionOnError: true
    }
  });
  let current = database;
  /** The server first says what is wrong, then that the login failed. */
  let reason: string | undefined;
  connection.on('databaseChange', (name) => (current = name));
  connection.on('errorMessage', ({ message }) => (reason ??= message));
  return new Promise((resolve, reject) => {
    const giveUp = (error: unknown) => {
      clearTimeout(silence);
      connection.close();
      reject(error);
    };
    const tooLate = (cause?: Error) =>
      new AdapterError('timeout expired', { phase: 'connect', limitMs: connectMs, cause });
    // The driver's own limit misses a server that falls silent while it answers the login.
    const silence = setTimeout(() => giveUp(tooLate()), connectMs);
    connection.on('error', giveUp);
    connection.connect((error) => {
      if (error)
        return giveUp((error as { code?: string }).code === 'ETIMEOUT' ? tooLate(error) : explain(error));
      clearTimeout(silence);
      connection.off('error', giveUp);
      resolve({ connection, database: current ?? '' });
    });
  });

  function explain(error: Error): Error {
    if (reason) error.message = reason;
    const { cause } = error;
    // A name with several addresses fails for each of them.
    if (cause instanceof AggregateError) {
      const reasons = cause.errors.map(({ message }: Error) => message).join('; ');
      error.message = error.message.replace(cause.message, reasons);
    }
    return error;
  }
}

/** The server may have several things to say about one statement. */
function inOneError(error: Error): Error {
  if (!(error instanceof AggregateError)) return error;
  const [first] = error.errors as Error[];
  first.message = error.errors.map(({ message }: Error) => message).join(' ');
  return first;
}
