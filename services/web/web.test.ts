import { afterAll, beforeAll, expect, it } from 'vitest';
import { createServices, type Services } from '../index.ts';
import { createTokens } from '../secrets.ts';

let services: Services;
let site: string;

beforeAll(async () => {
  services = createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 }, sampleDatabase: false });
  await services.start();
  site = `http://127.0.0.1:${services.ports.web}`;
});
afterAll(() => services.stop());

const post = (path: string, body?: BodyInit, sessionId = '') =>
  fetch(`${site}${path}`, { method: 'POST', body, headers: { Authorization: `Bearer ${sessionId}` } });

/** What a click on the sign-in page hands to the application. */
async function callback(form: Record<string, string>, query: string): Promise<URL> {
  const page = await (await post(`/auth/device?${query}`, new URLSearchParams(form))).text();
  return new URL(/id="open" href="([^"]+)"/.exec(page)![1].replaceAll('&amp;', '&'));
}

it('signs a chosen person in, serves its tokens, and ends the session for good', async () => {
  const [maya] = services.store.list('users');
  const state = 'a&b="<c>';
  const query = new URLSearchParams({ locale: 'ar', state, scheme: 'halcyr-dev' });
  const { protocol, host, pathname, searchParams } = await callback({ user: maya._id }, String(query));
  expect([protocol, host, pathname]).toEqual(['halcyr-dev:', 'auth', '/callback']);
  expect(searchParams.get('state')).toBe(state);
  const { store, switches, clock } = services;
  const afterRestart = createTokens(store, switches, clock);
  expect(afterRestart.userOf(searchParams.get('token')!)).toBe(maya);

  const sessionId = searchParams.get('sessionId')!;
  const refresh = async () => post('/api/refresh-token', '{"template":"convex"}', sessionId);
  const tokens = [await (await refresh()).json(), await (await refresh()).json()];
  expect(tokens[0].token).not.toBe(tokens[1].token);
  const me = await fetch(`${site}/api/me`, { headers: { Authorization: `Bearer ${sessionId}` } });
  expect(await me.json()).toMatchObject({
    user: { id: maya.clerkUserId, fullName: 'Maya Lindqvist' },
    organizations: [
      { name: 'Demo One', role: 'org:admin', isActive: true },
      { name: 'Demo Two', role: 'org:member', isActive: false }
    ]
  });

  await post('/api/sign-out', undefined, sessionId);
  expect((await refresh()).status).toBe(401);
  expect(services.tokens.userOf(tokens[1].token)).toBeNull();
});

it('gives someone new an organization of their own, and the sample to ask', async () => {
  const form = { firstName: '<Ada>', lastName: '', email: 'ada@example.com' };
  const { searchParams } = await callback(form, 'mode=sign-up&state=s&scheme=halcyr');
  const { _id } = services.tokens.userOf(searchParams.get('token')!)!;
  const { store } = services;
  const [own, other] = store.list('memberships', ({ userId }) => userId === _id);
  expect([own.role, other.role]).toEqual(['org:admin', 'org:member']);
  // The window remembers the first one from Maya, and would open it instead of their own.
  expect(other.organizationId).not.toBe(store.list('organizations')[0]._id);
  const followed = store.list('connectionListSubscriptions', ({ userId }) => userId === _id);
  const environments = followed.map(({ connectionListId }) =>
    store.get('connectionLists', connectionListId)!
  );
  expect(environments.map(({ organizationId }) => organizationId)).toContain(own.organizationId);

  // They find their account again.
  const page = await (await fetch(`${site}/auth/device?state=s`)).text();
  expect(page).toContain(`value="${_id}"`);
  const again = await callback(form, 'mode=sign-up&state=s');
  expect(services.tokens.userOf(again.searchParams.get('token')!)?._id).toBe(_id);
});

it('makes no account of somebody who is gone, or of nothing but spaces', async () => {
  const before = services.store.list('users').length;
  for (const form of ['user=gone', 'firstName=+&email=+']) {
    const body = new URLSearchParams(form);
    const answer = await fetch(`${site}/auth/device?state=s`, { method: 'POST', body });
    expect(await answer.text()).toContain('Maya');
  }
  expect(services.store.list('users')).toHaveLength(before);
});

it('never sends anyone to an address that is not the application', async () => {
  expect((await fetch(`${site}/auth/device?state=s&scheme=javascript`)).status).toBe(400);
});
