import { setupConvex, useConvexClient } from 'convex-svelte';
import { PUBLIC_CONVEX_URL } from '$lib/settings';

/** Gives the calling component's tree the window's one client of the data service. */
export function setup(): true {
  setupConvex(PUBLIC_CONVEX_URL, { unsavedChangesWarning: false, skipConvexDeploymentUrlCheck: true });
  return true;
}

/** The client of the component's tree; fails outside of one under `ConvexSetup`. */
export const getConvexClientContext = useConvexClient;
