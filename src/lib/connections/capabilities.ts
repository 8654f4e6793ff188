import { onMount } from 'svelte';
import { desktopBridge } from '$lib/desktopBridge';
import { createCapabilityStore } from './capabilityStore.svelte';

export type { ConnectionCapabilitySubject } from './capabilityStore.svelte';

const store = createCapabilityStore(desktopBridge.connections);

export const missingCapabilityReason = store.missingReasonForConnections;

/** Which databases this computer has the drivers for; the host is asked anew for each component that mounts. */
export function useConnectionCapabilities(): Omit<typeof store, 'load'> {
  onMount(() => void store.load());
  return store;
}
