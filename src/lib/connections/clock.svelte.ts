const TICK_MS = 30_000;

/** The time, for what is on or off by its passing alone; runs while the calling component is mounted. */
export function useClock(): { readonly now: number } {
  let now = $state(Date.now());
  $effect(() => {
    const clock = setInterval(() => (now = Date.now()), TICK_MS);
    return () => clearInterval(clock);
  });
  return {
    get now() {
      return now;
    }
  };
}
