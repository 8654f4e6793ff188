import { onMount } from 'svelte';
import { desktopBridge } from '$lib/desktopBridge';
import { createStatusPoller } from './statusPoller.svelte';

export type { ConnectionStatuses } from './statusPoller.svelte';

const poller = createStatusPoller(desktopBridge.connections);

/** The health of the organization's connections, kept fresh while the calling component is mounted. */
export function useConnectionStatuses(): Pick<typeof poller, 'statuses' | 'updateDeps'> {
  onMount(poller.join);
  return poller;
}
