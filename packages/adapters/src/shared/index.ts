export { AdapterError, type FailureFacts } from './adapterError.ts';
export type * from './contract.ts';
export {
  CONNECT_TIMEOUT_MS,
  MAX_LIMIT,
  MAX_RECORDS_BYTES,
  QUERY_TIMEOUT_MS,
  clampLimit,
  formatDurationMs
} from './limits.ts';
export { mapWithConcurrency } from './mapWithConcurrency.ts';
export { assertRecordsWithinCap } from './records.ts';
export { firstKeyword, hasMultipleStatements, resolveReadSql } from './statements.ts';
