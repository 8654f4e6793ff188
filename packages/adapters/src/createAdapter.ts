import { randomUUID } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { loadEngine, needsOwnProcess, type DbEngine, type Provider } from './engines.ts';
import { callInProcess, runInProcess } from './extract/runInProcess.ts';
import type { DbAdapter } from './shared/contract.ts';
import { fitCatalogue } from './shared/fitCatalogue.ts';

export function createAdapter(provider: Provider): DbAdapter {
  let loaded: ReturnType<typeof engineElsewhere> | undefined;
  const engine = async () =>
    (loaded ??= needsOwnProcess(provider) ? engineElsewhere(provider) : await loadEngine(provider));
  return {
    closeResting: (uri) => loaded?.closeResting?.(uri),
    test: async (...args) => (await engine()).test(...args),
    getDatabaseInfo: async (...args) => fitCatalogue(await (await engine()).getDatabaseInfo(...args)),
    read: async (...args) => (await engine()).read(...args),

    async extract(uri, input, { signal } = {}) {
      // It connects from another process, and a login may have few connections.
      loaded?.closeResting?.(uri);
      const parquetPath = join(tmpdir(), `halcyr-extract-${randomUUID()}.parquet`);
      const stored = await runInProcess({ provider, uri, input }, parquetPath, signal);
      const { size: sizeBytes } = await stat(parquetPath);
      return { provider, ...stored, parquetPath, sizeBytes };
    }
  };
}

/** Does each call in a process of its own. */
function engineElsewhere(provider: Provider): Omit<DbEngine, 'store'> {
  return {
    test: (uri) => callInProcess({ provider, operation: 'test', args: [uri] }),
    getDatabaseInfo: (uri, { signal } = {}) =>
      callInProcess({ provider, operation: 'getDatabaseInfo', args: [uri] }, signal),
    read: (uri, input, { signal } = {}) =>
      callInProcess({ provider, operation: 'read', args: [uri, input] }, signal)
  };
}
