import { tick } from 'svelte';
import { createSupersede } from '$lib/utils/supersede';
import { RETAINED_BUDGET } from './conversationWorkspace.svelte';

type Slots = (string | null)[];

/** Gives each conversation that is kept warm a place, which it holds for as long as it is wanted. */
export function createPreloadSlots(isCurrentEpoch: (epoch: number) => boolean, settled = tick) {
  let slots = $state.raw<Slots>(Array(RETAINED_BUDGET).fill(null));
  const supersede = createSupersede();

  return {
    get current(): Slots {
      return slots;
    },
    async assign(ids: string[], epoch: number): Promise<void> {
      const isLatest = supersede();
      const wanted = ids.slice(0, RETAINED_BUDGET);
      if (slots.some((id) => id && !wanted.includes(id))) {
        slots = slots.map((id) => (id && wanted.includes(id) ? id : null));
        // Who leaves must have ended before anyone takes the place.
        await settled();
      }
      if (!isLatest() || !isCurrentEpoch(epoch)) return;
      const missing = wanted.filter((id) => !slots.includes(id));
      if (missing.length > 0) slots = slots.map((id) => id ?? missing.shift() ?? null);
    }
  };
}
