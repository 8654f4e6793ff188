export const EXTRACTS_FETCH_TIMEOUT_MS = 30_000;

/**
 * One request that fails with a "TimeoutError" when status and headers have not arrived in time. Reading the
 * body afterwards has no limit.
 */
export async function fetchWithTimeout(
  url: string | URL,
  options: RequestInit = {},
  timeoutMs = EXTRACTS_FETCH_TIMEOUT_MS
): Promise<Response> {
  const limit = new AbortController();
  const timer = setTimeout(
    () => limit.abort(new DOMException(`No answer within ${timeoutMs} ms`, 'TimeoutError')),
    timeoutMs
  );
  const signal = options.signal ? AbortSignal.any([options.signal, limit.signal]) : limit.signal;
  try {
    return await fetch(url, { ...options, signal });
  } finally {
    clearTimeout(timer);
  }
}
