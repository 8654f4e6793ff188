import { dev } from '$app/environment';

/** Whether a route is a page to look at; a text may link to what is none, or was one during development only. */
export function isPage(routeId: string | null | undefined): boolean {
  return !!routeId && !routeId.startsWith('/api/') && (dev || !routeId.startsWith('/(dev)'));
}
