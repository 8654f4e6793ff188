import { createContext } from 'svelte';

/** A context that a component may also stand outside of; reading it there gives undefined. */
export function createOptionalContext<Value>(): [get: () => Value | undefined, set: (value: Value) => Value] {
  const [get, set, has] = createContext<Value>();
  return [() => (has() ? get() : undefined), set];
}
