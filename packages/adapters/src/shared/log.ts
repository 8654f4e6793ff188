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

/** All that a log line may tell of a driver's failure. */
export function nameAndCode(error: unknown): { name?: string; code?: string | number } {
  const { name, code } = (error ?? {}) as { name?: string; code?: string | number };
  return { name, code };
}

/** Notes the start and the end of some work, which also answers what to note of its result. */
export async function noted<T>(
  area: string,
  text: string,
  facts: Facts,
  work: () => Promise<[result: T, facts: Facts]>
): Promise<T> {
  const log = createAdapterLog(area);
  const startedAt = Date.now();
  log.info(`${text}start`, facts);
  try {
    const [result, found] = await work();
    log.info(`${text}complete`, { ...found, elapsedMs: Date.now() - startedAt });
    return result;
  } catch (error) {
    log.error(`${text}error`, { ...nameAndCode(error), elapsedMs: Date.now() - startedAt });
    throw error;
  }
}
