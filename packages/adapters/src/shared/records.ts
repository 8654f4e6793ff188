import { AdapterError } from './adapterError.ts';
import type { ReadResult } from './contract.ts';
import { MAX_RECORDS_BYTES } from './limits.ts';

/** Throws "payload_too_large: …" when the records would not fit into one reply. */
export function assertRecordsWithinCap(
  records: readonly unknown[],
  database: string | undefined,
  retryHint: string
): void {
  const bytes = Buffer.byteLength(JSON.stringify(records));
  if (bytes > MAX_RECORDS_BYTES) throw payloadTooLarge(bytes, { database }, records.length, retryHint);
}

interface Gathering {
  limit: number;
  /** What was asked, for the failure: `database`, and whatever else tells it. */
  place: Record<string, string | undefined>;
  retryHint: string;
}

/**
 * The records that `read` hands to `keep`, as far as one reply may hold them. It is told to stop after `limit`, and
 * fails as soon as they are too large.
 */
export async function gatherWithinCap(
  { limit, place, retryHint }: Gathering,
  read: (keep: (record: Record<string, unknown>) => boolean) => Promise<unknown>
): Promise<Pick<ReadResult, 'records' | 'returned' | 'hasMore' | 'limit'>> {
  const records: Record<string, unknown>[] = [];
  let bytes = 2;
  let hasMore = false;
  await read((record) => {
    hasMore = records.length === limit;
    if (hasMore) return false;
    records.push(record);
    bytes += Buffer.byteLength(JSON.stringify(record)) + 1;
    if (bytes > MAX_RECORDS_BYTES) throw payloadTooLarge(bytes, place, records.length, retryHint);
    return true;
  });
  return { records, returned: records.length, hasMore, limit };
}

export function rowTooLarge(limitBytes: number): AdapterError {
  return new AdapterError(
    `payload_too_large: one row has more than ${limitBytes / 1024 / 1024} MB. Select less of it.`
  );
}

function payloadTooLarge(
  bytes: number,
  place: Gathering['place'],
  returned: number,
  retryHint: string
): AdapterError {
  const asked = Object.entries({ ...place, returned }).map((fact) => fact.join('='));
  return new AdapterError(
    `payload_too_large: ${bytes} bytes exceeds ${MAX_RECORDS_BYTES} cap (${asked.join(', ')}). ${retryHint}`
  );
}
