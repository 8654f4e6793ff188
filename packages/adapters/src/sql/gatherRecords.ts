import type { ReadResult } from '../shared/contract.ts';
import { MAX_RECORDS_BYTES } from '../shared/limits.ts';
import { payloadTooLarge } from '../shared/records.ts';
import type { ResultColumn } from './columns.ts';
import { toRecord, type OnRow } from './engine.ts';

/**
 * The rows that `read` hands over, as far as one reply may hold them. It is told to stop after `limit` rows or the
 * first result that has any, and fails as soon as they are too large.
 */
export async function gatherRecords(
  { limit, database, retryHint }: { limit: number; database: string | undefined; retryHint: string },
  read: (onRow: OnRow) => Promise<unknown>
): Promise<Pick<ReadResult, 'records' | 'returned' | 'hasMore' | 'limit'>> {
  const records: Record<string, unknown>[] = [];
  let bytes = 2;
  let hasMore = false;
  let first: ResultColumn[] | undefined;
  await read((row, columns) => {
    if (columns !== (first ??= columns)) return false;
    hasMore = records.length === limit;
    if (hasMore) return false;
    const record = toRecord(row, columns);
    records.push(record);
    bytes += Buffer.byteLength(JSON.stringify(record)) + 1;
    if (bytes > MAX_RECORDS_BYTES) throw payloadTooLarge(bytes, database, records.length, retryHint);
  });
  return { records, returned: records.length, hasMore, limit };
}
