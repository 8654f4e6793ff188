import { untrack } from 'svelte';

/** The slot, with defaults where it has nothing yet; without one, a copy that lasts as long as its component. */
export function choicesWithDefaults<Choices extends object>(
  choices: object | undefined,
  defaults: Choices
): Choices {
  if (!choices) {
    const own = $state({ ...defaults });
    return own;
  }
  const slot = choices as Choices;
  untrack(() => {
    for (const key of Object.keys(defaults) as (keyof Choices)[]) slot[key] ??= defaults[key];
  });
  return slot;
}

/**
 * Goes on showing the last live value of the same thing while no fresh one comes, as in a hidden pane. `live` gives
 * undefined for "nothing fresh now" and null for "there is none". Belongs into a component's set-up.
 */
export function retainedWhilePaused<Value>(identity: () => string, live: () => Value | null | undefined) {
  let kept = $state.raw<{ key: string; value: Value } | null>(null);

  $effect.pre(() => {
    const key = identity();
    const value = live();
    if (value != null) kept = { key, value };
    else if (value === null || untrack(() => kept?.key) !== key) kept = null;
  });

  return {
    get current(): Value | null {
      const value = live();
      if (value !== undefined) return value;
      return kept?.key === identity() ? kept.value : null;
    }
  };
}
