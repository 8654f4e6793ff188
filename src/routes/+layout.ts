import type { LayoutLoad } from './$types';

export const prerender = false;

export const load: LayoutLoad = ({ data, url, params, route }) => ({
  ...data,
  currentUrl: new URL(url.href),
  currentParams: { ...params } as Record<string, string>,
  currentRouteId: route.id
});
