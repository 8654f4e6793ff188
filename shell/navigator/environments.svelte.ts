import { untrack } from 'svelte';
import { auth } from '$lib/auth/auth';
import { useConnectionCapabilities } from '$lib/connections/capabilities';
import { listWorkersQuery } from '$lib/connections/connectorWorkers';
import {
  computeConnectionTypesByList,
  computeEnvironmentPresence,
  CONNECTING_PRESENCE
} from '$lib/connections/environmentPresence';
import { useConnectionStatuses } from '$lib/connections/status';
import * as subscriptions from '$lib/data/convex/frontend/connectionListSubscriptions';
import * as connectionLists from '$lib/data/convex/frontend/connectionLists';
import * as connectionsData from '$lib/data/convex/frontend/connections';
import { getConvexClientContext } from '$lib/data/convex/frontend/setup';
import { orgLookupQuery } from '$lib/data/orgLookup';
import { getShellPrefetch } from '$lib/data/shellPrefetch';
import type { EnvironmentEntry } from './conversationList';

/** The environments that the user follows, with their health, for the component that is being created. */
export function useFollowedEnvironments() {
  const client = getConvexClientContext();
  const prefetch = getShellPrefetch();
  const ids = orgLookupQuery();
  const isReady = () => ids.data !== undefined;
  const lists = connectionLists.listQuery(() => ids.data, prefetch?.environments);
  const connections = connectionsData.listQuery(() => ids.data, prefetch?.connections);
  const workers = listWorkersQuery(() => ids.data);
  const followed = subscriptions.listQuery(isReady, prefetch?.subscriptions);
  const health = useConnectionStatuses();
  const capabilities = useConnectionCapabilities();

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

  const followedIds = $derived((followed.data ?? []).map(({ connectionListId }) => connectionListId));
  const followedLists = $derived((lists.data ?? []).filter(({ _id }) => followedIds.includes(_id)));
  const presences = $derived(
    computeEnvironmentPresence(followedLists, connections.data ?? [], health.statuses)
  );
  const subjects = $derived(computeConnectionTypesByList(followedLists, connections.data ?? []));

  const entries = $derived(
    followedLists.map((connectionList): EnvironmentEntry => ({
      connectionList,
      presence: presences.get(connectionList._id) ?? CONNECTING_PRESENCE,
      unavailableReason: capabilities.missingReasonForConnections([
        ...(subjects.get(connectionList._id) ?? [])
      ])
    }))
  );

  return {
    /** The user's organization is known to the data service. */
    get isReady() {
      return isReady();
    },
    /** It is known which environments the user follows. */
    get isLoaded() {
      return followed.data !== undefined && lists.data !== undefined;
    },
    get entries() {
      return entries;
    }
  };
}
