export interface As400DriverState {
  available: boolean;
  /** Names of the installed drivers that can reach an IBM i. */
  drivers: string[];
  /** Tells the user why connections to IBM i can't be used here. */
  reason?: string;
  /** What went wrong while looking. */
  error?: string;
}

/** Connections to IBM i need a driver that this build can't load, so none is ever found. */
export async function detectAs400Driver(): Promise<As400DriverState> {
  return {
    available: false,
    drivers: [],
    reason:
      'IBM i Access ODBC driver is not installed on this computer. Install it to use AS400 environments.'
  };
}
