import type { DatabaseInfo } from '../shared/contract.ts';
import type { RawValue, ResultColumn } from './columns.ts';

export type RawRow = (RawValue | null)[];

/** What tells one SQL database from another; everything else lives in `fromSql`. */
export interface SqlEngine<Session extends SqlSession = SqlSession> {
  provider: string;
  /** The smallest question, where `select 1` is none. */
  probe?: string;
  /**
   * The one statement of the text, without what stands around it. Throws "refused_…" for several statements
   * and for anything that writes, or reaches files, programs, the network or other sessions.
   */
  checkStatement(sql: string): Promise<string>;
  /**
   * The checked statement, made to end after `rows` where it has no limit of its own: for the first ones in some
   * order the server would else sort whole tables, and write them to its disk.
   */
  limitRows?(sql: string, rows: number): Promise<string>;
  /** Opens a session in which the server itself refuses to write. Aborting lets go of a server that stays silent. */
  connect(uri: string, limits: SessionLimits, abandoned?: AbortSignal): Promise<Session>;
  /** Hands over the statement's plan without running it. */
  explain(session: Session, sql: string, onRow: OnRow): Promise<ResultColumn[]>;
  /** The tables and views of the database in use, or of all databases when there is none. */
  listDatabases(session: Session): Promise<DatabaseInfo['databases']>;
}

export interface SessionLimits {
  connectMs: number;
  /** The server ends a statement after this time; without it a statement may run to its end. */
  statementMs?: number;
  /** A longer row ends the session instead of filling the memory. */
  rowBytes?: number;
}

export interface SqlSession {
  /** The database in use, empty when there is none. */
  database: string;
  /**
   * Hands over the rows one by one as they arrive, and answers the columns. Nothing is gathered on the way, so
   * an `onRow` that is done with its row keeps memory bounded. The reading ends early when it answers
   * false, and with its failure when it throws. Where a text may hold several statements, the rows of each
   * come with columns of their own.
   */
  read(sql: string, onRow: OnRow): Promise<ResultColumn[]>;
  /** Ends the connection, and on the server a statement that still runs. */
  close(): Promise<void>;
}

/** All rows of one result come with the very same list of columns. */
export type OnRow = (row: RawRow, columns: ResultColumn[]) => boolean | void;

/** The rows of a question of our own. */
export async function query(session: SqlSession, sql: string): Promise<Record<string, any>[]> {
  const rows: Record<string, any>[] = [];
  await session.read(sql, (row, columns) => void rows.push(toRecord(row, columns)));
  return rows;
}

export function toRecord(row: RawRow, columns: ResultColumn[]): Record<string, unknown> {
  return Object.fromEntries(
    columns.map((column, index) => {
      const raw = row[index];
      return [column.name, raw === null ? null : column.toJson(raw)];
    })
  );
}
