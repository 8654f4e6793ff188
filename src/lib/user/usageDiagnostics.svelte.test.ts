import type { ConvexClient } from 'convex/browser';
import { flushSync } from 'svelte';
import { afterEach, expect, it, vi } from 'vitest';
import {
  createUsageDiagnosticsCapability,
  verifyUsageDiagnosticsCapability
} from './usageDiagnostics.svelte';

let stop = () => {};
afterEach(() => stop());

/** The app server and the backend, as one user with one token meets them. */
const backend = (user: { clerkUserId: string }, isCapable: unknown) =>
  vi.fn(async (address: string | URL | Request, init?: RequestInit) => {
    if (String(address).startsWith('/api/auth/jwt')) return Response.json({ ok: true, token: 'token' });
    const value = String(init?.body).includes('getCurrent') ? user : isCapable;
    return Response.json({ status: 'success', value, logLines: [] });
  }) as unknown as typeof fetch;

it.each([
  ['the user whom the backend calls capable', backend({ clerkUserId: 'maya' }, true), true],
  ['another user', backend({ clerkUserId: 'omar' }, true), false],
  ['anything but a plain yes', backend({ clerkUserId: 'maya' }, 'true'), false],
  ['a failure', vi.fn().mockRejectedValue(new Error('offline')), false]
])('confirms only %s', async (_, fetch, expected) => {
  expect(await verifyUsageDiagnosticsCapability('http://data.example', 'maya', fetch)).toBe(expected);
});

it('believes a yes only after a check for the present scope, and a no at once', async () => {
  const scope = $state({ clerkUserId: 'maya', clerkOrgId: 'one' });
  const checks: ((isCapable: boolean) => void)[] = [];
  const fetch = vi.fn(
    () =>
      new Promise<Response>((resolve) =>
        checks.push((ok) => resolve(Response.json(ok ? { ok, token: 'token' } : { ok })))
      )
  );
  const answering = backend({ clerkUserId: 'maya' }, true);
  let tell!: (value: unknown) => void;
  const client = {
    client: { url: 'http://data.example' },
    onUpdate: (_query: unknown, _args: unknown, listener: typeof tell) => {
      tell = listener;
      return () => {};
    }
  } as unknown as ConvexClient;
  let capability!: { readonly current: boolean };
  stop = $effect.root(() => {
    capability = createUsageDiagnosticsCapability(client, () => scope, {
      fetch: (address, init) => (String(address).startsWith('/') ? fetch() : answering(address, init))
    });
  });
  flushSync();

  tell(true);
  expect(capability.current).toBe(false);
  checks[0](true);
  await vi.waitFor(() => expect(capability.current).toBe(true));
  tell(false);
  expect(capability.current).toBe(false);

  tell(true);
  tell(true);
  checks[2](true);
  await vi.waitFor(() => expect(capability.current).toBe(true));
  checks[1](false);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(capability.current).toBe(true);

  scope.clerkOrgId = 'two';
  expect(capability.current).toBe(false);
  flushSync();
  tell(true);
  checks[3](true);
  await vi.waitFor(() => expect(capability.current).toBe(true));
});
