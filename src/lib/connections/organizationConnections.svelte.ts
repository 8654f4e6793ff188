import { untrack } from 'svelte';
import { auth } from '$lib/auth/auth';
import { listQuery } from '$lib/data/convex/frontend/connections';
import { getConvexClientContext } from '$lib/data/convex/frontend/setup';
import { orgLookupQuery } from '$lib/data/orgLookup';
import { getShellPrefetch } from '$lib/data/shellPrefetch';
import { listWorkersQuery } from './connectorWorkers';
import { useConnectionStatuses } from './status';

export type OrganizationConnections = ReturnType<typeof useOrganizationConnections>;

/** The organization's connections and how they are doing, followed while the calling component is mounted. */
export function useOrganizationConnections() {
  const client = getConvexClientContext();
  const ids = orgLookupQuery();
  const connections = listQuery(() => ids.data, getShellPrefetch()?.connections);
  const workers = listWorkersQuery(() => ids.data);
  const health = useConnectionStatuses();

  $effect(() => {
    if (!connections.data) return;
    const deps = {
      client,
      clerkOrgId: auth.organization?.id,
      connections: connections.data,
      workers: workers.data
    };
    untrack(() => health.updateDeps(deps));
  });

  return {
    ids,
    connections,
    get statuses() {
      return health.statuses;
    }
  };
}
