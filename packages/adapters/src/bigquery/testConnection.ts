import { AdapterError } from '../shared/adapterError.ts';
import type { DbAdapter } from '../shared/contract.ts';
import { createAdapterLog, nameAndCode } from '../shared/log.ts';
import { createClient } from './client.ts';

const BQ_TEST_TIMEOUT_MS = 8000;
const TIMEOUT = 'bigquery_test_timeout';

/** Ends without a failure once the key has been accepted and may run a query in the project. */
export const test: DbAdapter['test'] = async (uri, { connectionId } = {}) => {
  const log = createAdapterLog(`bq:test${connectionId ? `:${connectionId.slice(0, 8)}` : ''}`);
  const client = createClient(uri);
  const start = Date.now();
  let timer: NodeJS.Timeout | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new AdapterError(TIMEOUT, { phase: 'connect' })), BQ_TEST_TIMEOUT_MS);
  });
  try {
    await Promise.race([client.query({ query: 'SELECT 1', maxResults: 1 }), tooLate]);
    log.info('ok', { elapsedMs: Date.now() - start });
  } catch (error) {
    const category = categorizeFailure(error);
    log.info('FAIL', { elapsedMs: Date.now() - start, ...nameAndCode(error), category });
    throw error;
  } finally {
    clearTimeout(timer);
  }
};

/** Never told by the service's own message, which can repeat names and parts of the key. */
function categorizeFailure(error: any): string {
  const code = Number(error?.code);
  if (code === 401 || code === 403) return 'auth';
  if (code === 404) return 'notfound';
  return error?.errors?.[0]?.reason === 'timeout' || error?.message === TIMEOUT ? 'timeout' : 'driver';
}
