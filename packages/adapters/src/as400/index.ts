import { createAdapter } from '../createAdapter.ts';
import { callInProcess } from '../extract/runInProcess.ts';

export const as400Adapter = createAdapter('as400');

/** Names of the installed drivers that can reach an IBM i; fails where the system knows no drivers at all. */
export const listAs400Drivers = (): Promise<string[]> =>
  callInProcess({ provider: 'as400', operation: 'listDrivers', args: [] });
