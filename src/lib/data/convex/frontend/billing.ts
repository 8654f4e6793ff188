import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';

/** The earlier totals stay while those of another period or organization load. */
export function usageTotalsQuery(
  organizationId: () => string | null | undefined,
  days?: () => number | null | undefined
) {
  return liveQuery(
    api.billing.getUsageTotals,
    () => {
      const id = organizationId();
      const period = days?.() ?? undefined;
      return id ? { organizationId: id, ...(period !== undefined && { days: period }) } : null;
    },
    { keepPreviousData: true }
  );
}
