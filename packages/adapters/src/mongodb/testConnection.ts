import type { DbAdapter } from '../shared/contract.ts';
import { createAdapterLog, nameAndCode } from '../shared/log.ts';
import { withMongoClient } from './session.ts';
import { preResolveMongoSrv } from './srv.ts';

/** A cluster that wakes up commonly takes five to seven seconds to let somebody in. */
const MONGO_TEST_TIMEOUT_MS = 8000;

/** Ends without a failure once the server has accepted the login and answered. */
export const test: DbAdapter['test'] = async (uri, { connectionId } = {}) => {
  const log = createAdapterLog(`mongo:test${connectionId ? `:${connectionId.slice(0, 8)}` : ''}`);
  const start = Date.now();
  const resolved = await preResolveMongoSrv(uri);
  try {
    await withMongoClient(resolved, (client) => client.db('admin').command({ ping: 1 }), {
      connectMs: MONGO_TEST_TIMEOUT_MS,
      statementMs: MONGO_TEST_TIMEOUT_MS
    });
    log.info('ok', { elapsedMs: Date.now() - start });
  } catch (error) {
    const category = categorizeFailure(error);
    log.info('FAIL', { elapsedMs: Date.now() - start, ...nameAndCode(error), category });
    throw error;
  }
};

/** Never told by the message, which can repeat parts of the connection string. */
function categorizeFailure(error: unknown): string {
  const { name = '', code = '' } = nameAndCode(error);
  if (['ENOTFOUND', 'EAI_AGAIN', 'ENODATA'].includes(String(code))) return 'dns';
  if (name === 'MongoServerSelectionError' || name.includes('Timeout') || code === 'ETIMEDOUT')
    return 'connect_timeout';
  return name === 'MongoServerError' && [13, 18].includes(Number(code)) ? 'auth' : 'driver';
}
