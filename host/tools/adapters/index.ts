import { as400Adapter } from '@halcyr/adapters/as400';
import { bigqueryAdapter } from '@halcyr/adapters/bigquery';
import { db2Adapter } from '@halcyr/adapters/db2_luw';
import { mongodbAdapter } from '@halcyr/adapters/mongodb';
import { mssqlAdapter } from '@halcyr/adapters/mssql';
import { mysqlAdapter } from '@halcyr/adapters/mysql';
import { postgresAdapter } from '@halcyr/adapters/postgres';
import { AdapterError, type DbAdapter } from '@halcyr/adapters/shared';

/** By the `type` that is stored with each connection. */
const ADAPTERS = new Map<string, DbAdapter>([
  ['mongodb', mongodbAdapter],
  ['postgres', postgresAdapter],
  ['mysql', mysqlAdapter],
  ['mssql', mssqlAdapter],
  ['as400', as400Adapter],
  ['bigquery', bigqueryAdapter],
  ['db2_luw', db2Adapter]
]);

export const supportedConnectionTypes = [...ADAPTERS.keys()];

/** Ends the connections that adapters keep for the next call: those to one address, or all. */
export function closeResting(uri?: string): void {
  for (const adapter of ADAPTERS.values()) adapter.closeResting?.(uri);
}

/** Throws for a type that nothing here can reach; the message is fit for the agent. */
export function getAdapter(type: string | undefined): DbAdapter {
  const adapter = ADAPTERS.get(type ?? '');
  if (!adapter) throw new AdapterError(`unsupported_connection_type:${type}`);
  return adapter;
}
