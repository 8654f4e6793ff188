import { onMount } from 'svelte';
import type { SocketStatus } from '$bridge/types';
import { desktopBridge } from '$lib/desktopBridge';

export interface AgentLink {
  /** Null until it is known. */
  readonly status: SocketStatus | null;
  /** Nothing can reach the agent now. */
  readonly isDown: boolean;
}

/** The host's link to the agent. Belongs into a component's set-up. */
export function followAgentLink(): AgentLink {
  let status = $state<SocketStatus | null>(null);
  // Not told anew with each attempt to get back.
  const isDown = $derived(desktopBridge.available && status !== null && status !== 'connected');

  onMount(() => {
    let isFollowing = true;
    const stop = desktopBridge.ws.onStatus((next) => (status = next));
    // An event that comes while the first answer is under way is newer than that answer.
    void desktopBridge.ws.getStatus().then((first) => isFollowing && (status ??= first));
    return () => {
      isFollowing = false;
      stop();
    };
  });

  return {
    get status() {
      return status;
    },
    get isDown() {
      return isDown;
    }
  };
}
