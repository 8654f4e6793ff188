import { AdapterError } from '../shared/adapterError.ts';
import type { DbAdapter } from '../shared/contract.ts';

const refuse = async (): Promise<never> => {
  throw new AdapterError(
    'as400_driver_missing: The IBM i Access ODBC driver is not installed on this computer.'
  );
};

export const as400Adapter: DbAdapter = {
  test: refuse,
  getDatabaseInfo: refuse,
  read: refuse,
  extract: refuse
};
