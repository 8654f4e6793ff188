import type { DbAdapter } from '../shared/contract.ts';

const refuse = async (): Promise<never> => {
  throw new Error('as400_driver_missing: The IBM i Access ODBC driver is not installed on this computer.');
};

export const as400Adapter: DbAdapter = {
  test: refuse,
  getDatabaseInfo: refuse,
  read: refuse,
  extract: refuse
};
