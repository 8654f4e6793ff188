type Facts = Record<string, string | number | boolean | null | undefined>;

/**
 * Log lines such as `[mssql:read] start {"limit":100}`, from an extract's process too. They hold facts alone:
 * never a statement, a connection string or the message of a driver, which may repeat either.
 */
export function createAdapterLog(area: string) {
  const line =
    (level: 'log' | 'warn' | 'error') =>
    (text: string, facts: Facts = {}) =>
      console[level](`[${area}] ${text} ${JSON.stringify(facts)}`);
  return { info: line('log'), warn: line('warn'), error: line('error') };
}
