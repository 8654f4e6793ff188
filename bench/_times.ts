/** The time within which `share` of all cases stay. */
export const percentile = (times: readonly number[], share: number): number =>
  times.toSorted((a, b) => a - b)[Math.ceil(times.length * share) - 1];

export const median = (times: readonly number[]): number => percentile(times, 0.5);

export const ms = (time: number): string => `${time.toFixed(1)} ms`;

/** How many milliseconds the work takes. */
export async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}
