import { getFunctionName, type FunctionReference } from 'convex/server';
import { SvelteMap } from 'svelte/reactivity';

/** What the data service answers, by function and arguments; an error fails. */
export const answers = new SvelteMap<string, unknown>();
/** The subscriptions that are open. */
export const subscriptions: string[] = [];

/** Stands in for the window's client of the data service. */
export function liveQuery(query: FunctionReference<'query'>, args: () => object | null) {
  const key = $derived(args() && `${getFunctionName(query)} ${JSON.stringify(args())}`);
  const answer = $derived(key === null ? undefined : answers.get(key));
  $effect(() => {
    const own = key;
    if (own === null) return;
    subscriptions.push(own);
    return () => void subscriptions.splice(subscriptions.indexOf(own), 1);
  });
  return {
    get data() {
      return answer instanceof Error ? undefined : answer;
    },
    get error() {
      return answer instanceof Error ? answer : undefined;
    },
    get isLoading() {
      return answer === undefined;
    }
  };
}
