import { EXTRACTS_FETCH_TIMEOUT_MS } from '../base/fetchWithTimeout.ts';
import { errorMessage } from '../base/logs.ts';

/** Says why a request to the extracts service got no usable answer. */
export function workerFetchError(error: unknown): string {
  if (error instanceof Error && ['TimeoutError', 'AbortError'].includes(error.name))
    return `timeout_after_${EXTRACTS_FETCH_TIMEOUT_MS}ms`;
  const cause = error instanceof Error && error.cause ? ` (${errorMessage(error.cause)})` : '';
  return `network_error: ${errorMessage(error)}${cause}`;
}
