import { AdapterError } from './adapterError.ts';
import { MAX_RECORDS_BYTES } from './limits.ts';

/** Throws "payload_too_large: …" when the records would not fit into one reply. */
export function assertRecordsWithinCap(
  records: readonly unknown[],
  database: string | undefined,
  retryHint: string
): void {
  const bytes = Buffer.byteLength(JSON.stringify(records));
  if (bytes > MAX_RECORDS_BYTES) throw payloadTooLarge(bytes, database, records.length, retryHint);
}

export function rowTooLarge(limitBytes: number): AdapterError {
  return new AdapterError(
    `payload_too_large: one row has more than ${limitBytes / 1024 / 1024} MB. Select less of it.`
  );
}

export function payloadTooLarge(
  bytes: number,
  database: string | undefined,
  returned: number,
  retryHint: string
): AdapterError {
  return new AdapterError(
    `payload_too_large: ${bytes} bytes exceeds ${MAX_RECORDS_BYTES} cap ` +
      `(database=${database}, returned=${returned}). ${retryHint}`
  );
}
