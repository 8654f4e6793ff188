import { auth } from '$lib/auth/auth';
import { lookupIdsQuery } from './convex/frontend/connections';
import { getShellPrefetch } from './shellPrefetch';

/** The data service's id of the active organization, which its other queries need. */
export function orgLookupQuery() {
  return lookupIdsQuery(
    () => auth.user?.id ?? '',
    () => auth.organization?.id,
    getShellPrefetch()?.ids ?? undefined
  );
}
