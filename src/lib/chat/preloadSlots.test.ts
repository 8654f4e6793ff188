/*
 * Assigns conversations to slots while the test decides when the wait for leavers ends.
 */
import { expect, it } from 'vitest';
import { createPreloadSlots } from './preloadSlots.svelte';

it('lets who leaves end first, and fills nothing for an assignment that was overtaken', async () => {
  let epoch = 1;
  const waiting: (() => void)[] = [];
  const slots = createPreloadSlots(
    (begun) => begun === epoch,
    () => new Promise((resolve) => waiting.push(resolve))
  );
  await slots.assign(['A', 'B', 'C'], 1);
  const first = slots.assign(['A', 'C', 'D'], 1);
  expect(slots.current).toEqual(['A', null, 'C', null, null]);
  const second = slots.assign(['E', 'C'], 1);
  // Both calls go on now, but the first has been overtaken: D gets no place, and E takes the first
  // free one.
  waiting.forEach((go) => go());
  await Promise.all([first, second]);
  expect(slots.current).toEqual(['E', null, 'C', null, null]);

  const late = slots.assign(['F'], 1);
  // F was assigned under epoch 1, so it is no longer placed.
  epoch++;
  waiting.forEach((go) => go());
  await late;
  expect(slots.current).toEqual([null, null, null, null, null]);
});
