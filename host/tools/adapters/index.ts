import type { DbAdapter } from '@halcyr/adapters/shared';
import { db2Adapter } from './db2_luw/index.ts';

/** A driver takes a while to load, so each waits for the first call that needs it. */
function lazy(load: () => Promise<DbAdapter>): DbAdapter {
  return {
    test: async (...args) => (await load()).test(...args),
    getDatabaseInfo: async (...args) => (await load()).getDatabaseInfo(...args),
    read: async (...args) => (await load()).read(...args),
    extract: async (...args) => (await load()).extract(...args)
  };
}

/** By the `type` that is stored with each connection. */
const ADAPTERS = new Map<string, DbAdapter>([
  ['postgres', lazy(async () => (await import('@halcyr/adapters/postgres')).postgresAdapter)],
  ['mysql', lazy(async () => (await import('@halcyr/adapters/mysql')).mysqlAdapter)],
  ['as400', lazy(async () => (await import('@halcyr/adapters/as400')).as400Adapter)],
  ['db2_luw', db2Adapter]
]);

export const supportedConnectionTypes = [...ADAPTERS.keys()];

/** Throws for a type that nothing here can reach; the message is fit for the agent. */
export function getAdapter(type: string | undefined): DbAdapter {
  const adapter = ADAPTERS.get(type ?? '');
  if (!adapter) throw new Error(`unsupported_connection_type:${type}`);
  return adapter;
}
