import { randomUUID } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { loadEngine, type Provider } from './engines.ts';
import { runInProcess } from './extract/runInProcess.ts';
import type { DbAdapter } from './shared/contract.ts';

export function createAdapter(provider: Provider): DbAdapter {
  return {
    test: async (...args) => (await loadEngine(provider)).test(...args),
    getDatabaseInfo: async (...args) => (await loadEngine(provider)).getDatabaseInfo(...args),
    read: async (...args) => (await loadEngine(provider)).read(...args),

    async extract(uri, input, { signal } = {}) {
      const parquetPath = join(tmpdir(), `halcyr-extract-${randomUUID()}.parquet`);
      const stored = await runInProcess({ provider, uri, input }, parquetPath, signal);
      const { size: sizeBytes } = await stat(parquetPath);
      return { provider, ...stored, parquetPath, sizeBytes };
    }
  };
}
