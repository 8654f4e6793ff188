import type { DbAdapter } from '@halcyr/adapters/shared';

async function refuse(): Promise<never> {
  throw new Error(
    'connector_runtime_required: DB2 connections execute on a connector worker inside the customer network, not on this machine.'
  );
}

/** Db2 is reached by connector workers only; this says so where a connection gets here all the same. */
export const db2Adapter: DbAdapter = { test: refuse, getDatabaseInfo: refuse, read: refuse, extract: refuse };
