import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { AuthSnapshot, BrokerMeOrg } from '$lib/schemas/auth';
import { createAuthStore } from './authStore.svelte';

const org = (id: string, role = 'org:member'): BrokerMeOrg => ({
  id,
  name: id,
  slug: null,
  imageUrl: null,
  role,
  isActive: true
});

function signedIn(userId: string, active = org('one')): AuthSnapshot {
  const user = { id: userId, firstName: null, lastName: null, fullName: null, imageUrl: null };
  return { signedIn: true, me: { user, organizations: [active], activeOrganization: active } };
}
const SIGNED_OUT: AuthSnapshot = { signedIn: false, me: null };

const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  warn.mockClear();
});
afterEach(() => void vi.useRealTimers());

/** A store whose requests are answered by hand, in any order. */
function arrange({ isWindow = true, hostSignOut = async () => ({ ok: true }) } = {}) {
  const open: { path: string; answer(body: unknown, status?: number): void; fail(): void }[] = [];
  const fetch = vi.fn(
    (address: string | URL | Request) =>
      new Promise<Response>((resolve, reject) =>
        open.push({
          path: String(address),
          answer: (body, status = 200) =>
            resolve({ ok: status < 400, status, json: async () => body } as Response),
          fail: () => reject(new TypeError('fetch failed'))
        })
      )
  );
  let signedInAtHost = () => {};
  const host = {
    available: true,
    auth: {
      signOut: vi.fn(hostSignOut),
      onSignedIn: (listener: () => void) => {
        signedInAtHost = listener;
        return () => {};
      }
    }
  };
  const stopAnalytics = vi.fn();
  const store = createAuthStore({ fetch, now: Date.now, host, stopAnalytics, isWindow });
  return { store, open, fetch, host, stopAnalytics, signedInAtHost: () => signedInAtHost() };
}

it('shares one request among calls that come together', async () => {
  const { store, open } = arrange();
  const both = Promise.all([store.refresh(), store.refresh()]);
  expect(open).toHaveLength(1);
  open[0].answer(signedIn('maya', org('one', 'org:admin')));
  await both;
  expect(store).toMatchObject({ signedIn: true, isLoaded: true, isOrgAdmin: true, convexAuthRevision: 0 });
});

it('keeps what it knows when it cannot ask, and logs no more than the kind of failure', async () => {
  const { store, open } = arrange();
  store.hydrateFromServer(signedIn('maya'));
  const refresh = store.refresh();
  open[0].fail();
  await refresh;
  expect(store.user?.id).toBe('maya');
  expect(warn).toHaveBeenCalledExactlyOnceWith('[auth] refresh failed:', 'TypeError');
});

it('takes over what the server rendered, once', async () => {
  const { store, open } = arrange();
  const early = store.refresh();
  store.hydrateFromServer(signedIn('maya'));
  open[0].answer(SIGNED_OUT);
  await early;
  expect(store.user?.id).toBe('maya');

  const later = store.refresh();
  open[1].answer(signedIn('omar'));
  await later;
  store.hydrateFromServer(signedIn('maya'));
  expect(store.user?.id).toBe('omar');
});

it('renders on the server what each request brought, though the last one looked alike', () => {
  const { store } = arrange({ isWindow: false });
  store.hydrateFromServer(signedIn('maya'));
  store.hydrateFromServer(signedIn('maya', { ...org('one'), name: 'Renamed' }));
  expect(store.organization?.name).toBe('Renamed');
});

it('learns of a sign-in even while an older question is under way', async () => {
  const { store, open, signedInAtHost } = arrange();
  store.watch(window);
  store.hydrateFromServer(SIGNED_OUT);
  signedInAtHost();
  expect(open).toHaveLength(2);
  open[1].answer(signedIn('maya'));
  await vi.waitFor(() => expect(store).toMatchObject({ signedIn: true, convexAuthRevision: 1 }));
  open[0].answer(SIGNED_OUT);
  await vi.advanceTimersByTimeAsync(0);
  expect(store.signedIn).toBe(true);

  signedInAtHost();
  open[2].answer(signedIn('maya'));
  await vi.waitFor(() => expect(store.convexAuthRevision).toBe(2));
});

it.each(['before', 'after'])('keeps a sign-in that is confirmed %s the page takes over', async (order) => {
  const { store, open, signedInAtHost } = arrange();
  store.watch(window);
  signedInAtHost();
  if (order === 'after') store.hydrateFromServer(SIGNED_OUT);
  open[1].answer(signedIn('maya'));
  await vi.waitFor(() => expect(store.signedIn).toBe(true));
  if (order === 'before') store.hydrateFromServer(SIGNED_OUT);
  expect(store.signedIn).toBe(true);
});

it('asks again when the window comes back after 15 s, once', async () => {
  const { store, open } = arrange();
  store.watch(window);
  open[0].answer(signedIn('maya'));
  await vi.advanceTimersByTimeAsync(0);
  const comeBackAfter = async (ms: number) => {
    window.dispatchEvent(new Event('blur'));
    vi.advanceTimersByTime(ms);
    window.dispatchEvent(new Event('focus'));
    document.dispatchEvent(new Event('visibilitychange'));
    open.at(-1)!.answer(signedIn('maya'));
    await vi.advanceTimersByTimeAsync(0);
    return open.length;
  };
  window.dispatchEvent(new Event('focus'));
  expect(open).toHaveLength(1);
  expect(await comeBackAfter(14_900)).toBe(1);
  expect(await comeBackAfter(15_000)).toBe(2);
});

it.each([
  ['the host', async () => ({ ok: true }), 0],
  ['the app server, when the host cannot', async () => ({ ok: false }), 1],
  ['the app server, when the host fails', () => Promise.reject(new Error('closed')), 1]
])('signs out through %s', async (_, hostSignOut, requests) => {
  const { store, open, stopAnalytics } = arrange({ hostSignOut });
  store.hydrateFromServer(signedIn('maya'));
  const refresh = store.refresh();
  const signOut = store.signOut();
  expect(stopAnalytics).toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(0);
  expect(open.slice(1).map(({ path }) => path)).toEqual(Array(requests).fill('/api/auth/sign-out'));
  open[1]?.fail();
  await signOut;
  open[0].answer(signedIn('maya'));
  await refresh;
  expect(store).toMatchObject({ signedIn: false, me: null, isLoaded: true });
});

it('ends a switch with the new organization, whatever was asked before it', async () => {
  const { store, open } = arrange();
  store.hydrateFromServer(signedIn('maya'));
  const before = store.refresh();
  const switching = store.switchOrg('two');
  open[1].answer({ ok: true });
  await vi.waitFor(() => expect(open).toHaveLength(3));
  open[2].answer(signedIn('maya', org('two')));
  expect(await switching).toEqual({ ok: true });
  open[0].answer(signedIn('maya'));
  await before;
  expect(store.organization?.id).toBe('two');
});

it('tells why a switch failed', async () => {
  const { store, open } = arrange();
  const refused = store.switchOrg('two');
  open[0].answer({ ok: false, error: 'not_org_member', status: 403 }, 403);
  expect(await refused).toMatchObject({ error: 'not_org_member' });
  const lost = store.switchOrg('two');
  open[1].fail();
  expect(await lost).toEqual({ ok: false, error: 'network_error' });
});
