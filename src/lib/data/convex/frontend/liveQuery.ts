import type { FunctionReference } from 'convex/server';
import { useQuery } from 'convex-svelte';

type Arguments = Record<string, unknown>;

/** A reactive result that follows the backend. */
export interface LiveQuery<Result> {
  /** Absent until the first answer, while the query is skipped, and after a failure. */
  readonly data: Result | undefined;
  readonly isLoading: boolean;
  readonly error: Error | undefined;
  /** The data still belong to earlier arguments. */
  readonly isStale: boolean;
}

export interface LiveQueryOptions<Result> {
  /** Shown until the first answer, as long as the arguments stay the same. */
  initialData?: Result;
  keepPreviousData?: boolean;
}

/** Subscribes a component to a backend function; `args` is read reactively, and null subscribes to nothing. */
export function liveQuery<Result>(
  query: FunctionReference<'query'>,
  args: () => Arguments | null,
  options: LiveQueryOptions<Result> = {}
): LiveQuery<Result> {
  return useQuery(query, () => args() ?? 'skip', options) as LiveQuery<Result>;
}
