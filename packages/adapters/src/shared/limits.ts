export const QUERY_TIMEOUT_MS = 45_000;
export const CONNECT_TIMEOUT_MS = 45_000;

export const MAX_LIMIT = 1000;
const DEFAULT_LIMIT = 100;

/** Leaves the reply's envelope room in a frame of 1 MiB. */
export const MAX_RECORDS_BYTES = 800 * 1024;

/** No row that takes more on its way here can fit into a reply; gathering it would only hold up everything else. */
export const MAX_READ_ROW_BYTES = 4 * 1024 * 1024;
/** Drivers gather a whole row first, and fail out of everyone's reach on a text of more than 512 MB. */
export const MAX_ROW_BYTES = 256 * 1024 * 1024;

/** The number of rows to answer: a whole number from 1 to `MAX_LIMIT`. */
export function clampLimit(limit: unknown): number {
  if (typeof limit !== 'number' || Number.isNaN(limit)) return DEFAULT_LIMIT;
  return Math.min(MAX_LIMIT, Math.max(1, Math.floor(limit)));
}

/** "342ms" below one second, else "1.4s". */
export function formatDurationMs(ms: number): string {
  if (!Number.isFinite(ms) || ms < 0) return '';
  return ms < 1000 ? `${Math.round(ms)}ms` : `${(ms / 1000).toFixed(1)}s`;
}
