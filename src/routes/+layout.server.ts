import { SIDEBAR_COOKIE } from '$lib/components/ui/sidebar/state.svelte';
import { READ_AHEAD_HEADER } from '@halcyr/shared/readAhead';
import { readShellData } from '$lib/server/prefetchShellData';
import { snapshotOf } from '$lib/server/session';
import { ENVIRONMENT_NAV_COOKIE_NAME, parseEnvironmentNavState } from '$shell/environmentNavState';
import type { LayoutServerLoad } from './$types';

/** Reads nothing of the address, so that moving between pages doesn't run it again. */
export const load: LayoutServerLoad = async ({ cookies, request, locals: { auth } }) => ({
  auth: auth ? snapshotOf(auth) : { signedIn: false, me: null },
  environmentNavState: parseEnvironmentNavState(cookies.get(ENVIRONMENT_NAV_COOKIE_NAME)),
  isSidebarOpen: cookies.get(SIDEBAR_COOKIE) !== 'false',
  convexToken: auth?.convexToken ?? null,
  ssr: auth ? await readShellData(auth, request.headers.has(READ_AHEAD_HEADER)) : null
});
