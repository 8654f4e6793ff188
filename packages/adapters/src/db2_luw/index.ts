import { AdapterError } from '../shared/adapterError.ts';
import type { DbAdapter } from '../shared/contract.ts';

async function refuse(): Promise<never> {
  throw new AdapterError(
    'connector_runtime_required: DB2 connections execute on a connector worker inside the customer network, not on this machine.'
  );
}

/** Db2 is reached by connector workers only; this says so where a connection gets here all the same. */
export const db2Adapter: DbAdapter = { test: refuse, getDatabaseInfo: refuse, read: refuse, extract: refuse };
