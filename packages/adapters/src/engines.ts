import type { CallOptions, DbAdapter, ExtractFileResult, ToolInput } from './shared/contract.ts';
import { fromSql } from './sql/fromSql.ts';

/** How one kind of database does its work. An adapter adds the processes that some of it runs in. */
export interface DbEngine extends Pick<DbAdapter, 'test' | 'getDatabaseInfo' | 'read' | 'closeResting'> {
  /**
   * Writes the whole result into the Parquet file. Always runs in a process of its own, which may be kept busy,
   * ends with its work, and whose log lines reach the host's log. Everything else that it writes belongs
   * into the folder of that file, which is deleted whatever happens.
   */
  store(uri: string, input: ToolInput, parquetPath: string, options?: CallOptions): Promise<StoredResult>;
  /** The drivers that this computer has for it, by name; only for a kind that needs one installed. */
  listDrivers?(): Promise<string[]>;
}

export type StoredResult = Omit<ExtractFileResult, 'provider' | 'parquetPath' | 'sizeBytes'>;

/** Every kind that is asked from here, by its provider name. A driver takes a while to load, so each waits for a call. */
const ENGINES = {
  postgres: async () => fromSql((await import('./postgres/engine.ts')).postgres),
  mysql: async () => fromSql((await import('./mysql/engine.ts')).mysql),
  mssql: async () => (await import('./mssql/engine.ts')).mssqlEngine,
  mongodb: async () => (await import('./mongodb/engine.ts')).mongodb,
  bigquery: async () => (await import('./bigquery/engine.ts')).bigquery,
  as400: async () => (await import('./as400/engine.ts')).as400
} satisfies Record<string, () => Promise<DbEngine>>;

export type Provider = keyof typeof ENGINES;

/** An installed driver is foreign native code that could take the host down, so it never runs there. */
export const needsOwnProcess = (provider: Provider): boolean => provider === 'as400';

export function loadEngine(provider: Provider): Promise<DbEngine> {
  if (!Object.hasOwn(ENGINES, provider)) throw new Error(`unknown_engine:${provider}`);
  return ENGINES[provider]();
}
