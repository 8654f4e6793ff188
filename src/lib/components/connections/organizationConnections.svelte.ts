import { auth } from '$lib/auth/auth';
import { listWorkersQuery } from '$lib/connections/connectorWorkers';
import { useConnectionStatuses } from '$lib/connections/status';
import { listQuery } from '$lib/data/convex/frontend/connections';
import { getConvexClientContext } from '$lib/data/convex/frontend/setup';
import { orgLookupQuery } from '$lib/data/orgLookup';
import { getShellPrefetch } from '$lib/data/shellPrefetch';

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
    health.updateDeps({
      client,
      clerkOrgId: auth.organization?.id,
      connections: connections.data,
      workers: workers.data
    });
  });

  return {
    ids,
    connections,
    get statuses() {
      return health.statuses;
    }
  };
}
