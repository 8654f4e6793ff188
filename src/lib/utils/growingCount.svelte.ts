/**
 * How many rows of a long list to draw: a windowful at first, the others bit by bit, so that the window never stands
 * still. Begins anew with each new subject.
 */
export function createGrowingCount(
  total: () => number,
  { first, more }: { first: number; more: number },
  subject: () => unknown = () => null
): { readonly current: number } {
  // Written by the effect below.
  let count = $derived((void subject(), first));
  $effect(() => {
    if (count >= total()) return;
    const request = requestIdleCallback(() => (count += more), { timeout: 1000 });
    return () => cancelIdleCallback(request);
  });
  return {
    get current() {
      return count;
    }
  };
}
