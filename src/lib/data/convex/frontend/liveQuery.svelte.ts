import {
  getFunctionName,
  type FunctionArgs,
  type FunctionReference,
  type FunctionReturnType
} from 'convex/server';
import { untrack } from 'svelte';
import { getConvexClientContext } from './setup';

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

interface Answer<Result> {
  /** The arguments that it belongs to. */
  key: string;
  data?: Result;
  error?: Error;
}

/**
 * Subscribes a component to a backend function; `args` is read reactively, and null subscribes to nothing. The data
 * are the client's own, shared by everybody who asks the same: nobody may change them.
 */
export function liveQuery<Query extends FunctionReference<'query'>, Result = FunctionReturnType<Query>>(
  query: Query,
  args: () => FunctionArgs<Query> | null,
  { initialData, keepPreviousData = false }: LiveQueryOptions<Result> = {}
): LiveQuery<Result> {
  const client = getConvexClientContext();

  /** Equal arguments are one subscription, however often they are worked out anew. */
  const key = $derived.by(() => {
    const given = args();
    return given && JSON.stringify(given);
  });

  /** What the client has already, because somebody else asks the same. */
  function known(key: string): Answer<Result> | undefined {
    if (client.disabled) return undefined;
    try {
      const data = client.client.localQueryResult(getFunctionName(query), JSON.parse(key));
      return data === undefined ? undefined : { key, data: data as Result };
    } catch (error) {
      return { key, error: error as Error };
    }
  }

  function first(): Answer<Result> | undefined {
    if (key === null) return undefined;
    return known(key) ?? (initialData === undefined ? undefined : { key, data: initialData });
  }

  let latest = $state.raw(untrack(first));

  $effect(() => {
    const own = key;
    if (!keepPreviousData && untrack(() => latest?.key) !== own) latest = undefined;
    if (own === null) return;
    return client.onUpdate(
      query,
      JSON.parse(own),
      (data: Result) => (latest = { key: own, data }),
      (error) => (latest = { key: own, error })
    );
  });

  const answer = $derived.by(() => {
    if (key === null) return undefined;
    return latest?.key === key ? latest : known(key);
  });
  const isStale = $derived(
    keepPreviousData && key !== null && answer === undefined && latest?.data !== undefined
  );
  const data = $derived(isStale ? latest?.data : answer?.data);

  return {
    get data() {
      return data;
    },
    get isLoading() {
      return key !== null && data === undefined && answer?.error === undefined;
    },
    get error() {
      return answer?.error;
    },
    get isStale() {
      return isStale;
    }
  };
}
