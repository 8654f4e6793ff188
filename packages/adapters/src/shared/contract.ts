/** What every kind of database offers. Failures are thrown; their messages are fit for the agent's eyes. */
export interface DbAdapter {
  /** Ends without a failure once the server has answered and accepted the login. */
  test(uri: string, options?: { connectionId?: string }): Promise<void>;
  getDatabaseInfo(uri: string, options?: CallOptions): Promise<DatabaseInfo>;
  /** Answers at most `limit` rows of one statement that only reads. */
  read(uri: string, input: ToolInput, options?: CallOptions): Promise<ReadResult>;
  /** Stores the whole result as a Parquet file, which then belongs to the caller. */
  extract(uri: string, input: ToolInput, options?: CallOptions): Promise<ExtractFileResult>;
  /** Ends the connections that are kept for the next call: those to one address, or all. */
  closeResting?(uri?: string): void;
}

export interface CallOptions {
  /** Aborting it also ends the statement on the server. */
  signal?: AbortSignal;
}

/** The arguments of the agent's tool call, as they came; every adapter checks the ones it reads. */
export type ToolInput = Record<string, unknown>;

export interface DatabaseInfo {
  provider: string;
  /** What is missing of a catalogue that is too large for one reply. */
  note?: string;
  databases: { name?: string; collections: CollectionInfo[] }[];
}

export interface CollectionInfo {
  name: string;
  kind?: 'table' | 'view' | 'materialized_view';
  /** The engine's own estimate, made without a scan. */
  estimatedCount: number | null;
  schema: { fields: FieldInfo[]; primaryKey?: string[]; foreignKeys?: ForeignKey[] };
}

export interface FieldInfo {
  name: string;
  types: string[];
}

export interface ForeignKey {
  columns: string[];
  /** The table referred to, named like a collection. */
  references: string;
  referencedColumns: string[];
}

export interface ReadResult {
  provider: string;
  database?: string;
  collection?: string;
  operation: string;
  analyze?: false;
  sql?: string;
  records: Record<string, unknown>[];
  returned: number;
  hasMore: boolean;
  limit: number;
  skip?: number;
}

export type ExtractColumnType = 'integer' | 'number' | 'string' | 'boolean' | 'date' | 'object' | 'unknown';

export interface ColumnDescriptor {
  key: string;
  type: ExtractColumnType;
}

export interface ParquetContent {
  columnDescriptors: ColumnDescriptor[];
  columns: string[];
  rowCount: number;
}

export interface ExtractFileResult extends ParquetContent {
  provider: string;
  database?: string;
  collection?: string;
  operation: string;
  sql?: string;
  parquetPath: string;
  sizeBytes: number;
}
