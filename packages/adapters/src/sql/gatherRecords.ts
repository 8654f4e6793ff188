import type { ReadResult } from '../shared/contract.ts';
import { gatherWithinCap } from '../shared/records.ts';
import type { ResultColumn } from './columns.ts';
import { toRecord, type OnRow } from './engine.ts';

/** The rows that `read` hands over, as far as one reply may hold them, of the first result that has any. */
export async function gatherRecords(
  { limit, database, retryHint }: { limit: number; database: string | undefined; retryHint: string },
  read: (onRow: OnRow) => Promise<unknown>
): Promise<Pick<ReadResult, 'records' | 'returned' | 'hasMore' | 'limit'>> {
  let first: ResultColumn[] | undefined;
  return gatherWithinCap({ limit, place: { database }, retryHint }, (keep) =>
    read((row, columns) => columns === (first ??= columns) && keep(toRecord(row, columns)))
  );
}
