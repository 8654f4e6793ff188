import { untrack } from 'svelte';

/** An operation that effects may call without following what it reads on its way. */
export const quietly =
  <Args extends unknown[], Result>(operation: (...args: Args) => Result) =>
  (...args: Args): Result =>
    untrack(() => operation(...args));
