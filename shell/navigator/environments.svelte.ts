import { useConnectionCapabilities } from '$lib/connections/capabilities';
import {
  computeConnectionTypesByList,
  computeEnvironmentPresence,
  CONNECTING_PRESENCE
} from '$lib/connections/environmentPresence';
import { useOrganizationConnections } from '$lib/connections/organizationConnections.svelte';
import * as subscriptions from '$lib/data/convex/frontend/connectionListSubscriptions';
import * as connectionLists from '$lib/data/convex/frontend/connectionLists';
import { selectFollowedEnvironments } from '$lib/data/environmentConnections';
import { getShellPrefetch } from '$lib/data/shellPrefetch';
import type { EnvironmentEntry } from './conversationList';

/** The environments that the user follows, with their health, for the component that is being created. */
export function useFollowedEnvironments() {
  const prefetch = getShellPrefetch();
  const organization = useOrganizationConnections();
  const { ids, connections } = organization;
  const isReady = () => ids.data !== undefined;
  const lists = connectionLists.listQuery(() => ids.data, prefetch?.environments);
  const followed = subscriptions.listQuery(isReady, prefetch?.subscriptions);
  const capabilities = useConnectionCapabilities();

  const followedLists = $derived(selectFollowedEnvironments(lists.data, followed.data));
  const presences = $derived(
    computeEnvironmentPresence(followedLists, connections.data ?? [], organization.statuses)
  );
  const subjects = $derived(computeConnectionTypesByList(followedLists, connections.data ?? []));

  const entries = $derived(
    followedLists.map((connectionList): EnvironmentEntry => ({
      connectionList,
      presence: presences.get(connectionList._id) ?? CONNECTING_PRESENCE,
      // No driver is said to be missing before it was looked for.
      unavailableReason: capabilities.loaded
        ? capabilities.missingReasonForConnections([...(subjects.get(connectionList._id) ?? [])])
        : null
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
