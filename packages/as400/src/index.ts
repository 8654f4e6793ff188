import { listAs400Drivers } from '@halcyr/adapters/as400';

export interface As400DriverState {
  available: boolean;
  /** Names of the installed drivers that can reach an IBM i. */
  drivers: string[];
  /** Tells the user why connections to IBM i can't be used here. */
  reason?: string;
  /** What went wrong while looking. */
  error?: string;
}

const REASON =
  'IBM i Access ODBC driver is not installed on this computer. Install it to use AS400 environments.';

/** Looks for the driver that connections to IBM i need on this computer. */
export async function detectAs400Driver(): Promise<As400DriverState> {
  try {
    const drivers = await listAs400Drivers();
    return drivers.length ? { available: true, drivers } : { available: false, drivers, reason: REASON };
  } catch (error) {
    // Without a driver manager there is no driver either.
    return { available: false, drivers: [], reason: REASON, error: (error as Error).message };
  }
}
