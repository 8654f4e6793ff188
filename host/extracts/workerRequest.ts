import type { Account } from '../account/index.ts';
import { EXTRACTS_FETCH_TIMEOUT_MS, fetchWithTimeout } from '../base/fetchWithTimeout.ts';
import { errorMessage } from '../base/logs.ts';
import type { WorkerFailure } from '../bridge/types.ts';

export interface WorkerOptions {
  extractsUrl: string;
  account: Pick<Account, 'scope' | 'tokens'>;
}

/** For what came from the window or an outside agent. */
export const isFilled = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** The signed-in user's own token, or why there is none. */
export async function authorize({
  scope,
  tokens
}: WorkerOptions['account']): Promise<{ ok: true; token: string } | WorkerFailure> {
  if (!scope) return { ok: false, error: 'not_signed_in' };
  try {
    return { ok: true, token: await tokens.fetchFreshJwt('') };
  } catch (error) {
    return { ok: false, error: `auth_failed: ${errorMessage(error)}` };
  }
}

/**
 * One request to the extracts service as the signed-in user; never fails. The path is encoded already. A refusal
 * without words is told by its status text, unless that is not wanted.
 */
export type WorkerRequest = (
  path: string,
  init?: RequestInit,
  options?: { withStatusText?: boolean }
) => Promise<{ ok: true; data: unknown } | WorkerFailure>;

export function createWorkerRequest({ extractsUrl, account }: WorkerOptions): WorkerRequest {
  return async (path, init = {}, { withStatusText = true } = {}) => {
    const authorized = await authorize(account);
    if (!authorized.ok) return authorized;
    const headers = new Headers(init.headers);
    headers.set('Authorization', `Bearer ${authorized.token}`);
    try {
      const response = await fetchWithTimeout(extractsUrl + path, { ...init, headers });
      if (response.ok) return { ok: true, data: await response.json() };
      const { status, statusText } = response;
      const text = await response.text().catch(() => '');
      return { ok: false, status, error: text || (withStatusText && statusText) || `http_${status}` };
    } catch (error) {
      return { ok: false, error: workerFetchError(error) };
    }
  };
}

/** Says why a request to the extracts service got no usable answer. */
export function workerFetchError(error: unknown): string {
  if (error instanceof Error && ['TimeoutError', 'AbortError'].includes(error.name))
    return `timeout_after_${EXTRACTS_FETCH_TIMEOUT_MS}ms`;
  const cause = error instanceof Error && error.cause ? ` (${errorMessage(error.cause)})` : '';
  return `network_error: ${errorMessage(error)}${cause}`;
}
