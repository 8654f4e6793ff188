import type { RequestEvent, RequestHandler } from '@sveltejs/kit';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { createServices, type Services } from '../../../../services/index';
import { GET as jwt } from './jwt/+server';
import { GET as me } from './me/+server';
import { POST as signOut } from './sign-out/+server';
import { POST as switchOrg } from './switch-org/+server';

let services: Services;

beforeAll(async () => {
  services = createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 }, sampleDatabase: false });
  await services.start();
  process.env.HALCYR_WEB_URL = `http://127.0.0.1:${services.ports.web}`;
});
afterAll(async () => {
  delete process.env.HALCYR_WEB_URL;
  await services.stop();
});

/** Calls endpoints as one browser does; signed in as a member of two organizations unless told otherwise. */
function visit({ signedIn = true } = {}) {
  const [user] = services.store.list('users');
  const jar = new Map<string, string>();
  if (signedIn) jar.set('halcyr_session_id', services.store.insert('sessions', { userId: user._id })._id);
  const cookies = {
    get: (name: string) => jar.get(name),
    set: (name: string, value: string) => void jar.set(name, value),
    delete: (name: string) => void jar.delete(name)
  };
  return async (handler: RequestHandler<any, any>, query = '', body?: string) => {
    const url = new URL(`http://localhost/api/auth${query}`);
    const request = new Request(url, { method: 'POST', body });
    const response = await handler({ cookies, url, request } as unknown as RequestEvent<any, any>);
    const isStored = response.headers.get('cache-control') !== 'no-store';
    return { status: response.status, isStored, body: await response.json() };
  };
}

const secret = { isStored: false };

it.each([
  [
    'another template',
    true,
    '?template=other',
    { status: 400, body: { ok: false, error: 'invalid_template' } }
  ],
  ['another template, signed out', false, '?template=', { status: 400 }],
  ['nobody', false, '', { status: 401, body: { ok: false, error: 'not_signed_in' } }],
  ['somebody', true, '?template=convex', { status: 200, body: { ok: true, token: expect.any(String) } }]
])('answers the token request of %s', async (_, signedIn, query, expected) => {
  expect(await visit({ signedIn })(jwt, query)).toMatchObject({ ...secret, ...expected });
});

it('mints a new token only when that is demanded in so many words', async () => {
  const call = visit();
  const token = async (query: string) => (await call(jwt, query)).body.token;
  const first = await token('');
  expect(await token('?forceRefreshToken=1')).toBe(first);
  expect(await token('?forceRefreshToken=true')).not.toBe(first);
});

it('switches to an organization of the user, and to no other', async () => {
  const call = visit();
  const refused = { status: 400, body: { ok: false, error: 'invalid_body' } };
  for (const body of ['{}', '{"orgId":""}', 'orgId', undefined])
    expect(await call(switchOrg, '', body)).toMatchObject(refused);
  expect(await call(switchOrg, '', '{"orgId":"org_other"}')).toEqual({
    status: 403,
    isStored: true,
    body: { ok: false, error: 'not_org_member', status: 403 }
  });

  const { organizations, activeOrganization } = (await call(me)).body.me;
  const other = organizations.find(({ id }: { id: string }) => id !== activeOrganization.id);
  expect(await call(switchOrg, '', JSON.stringify({ orgId: other.id }))).toMatchObject({
    body: { ok: true }
  });
  expect((await call(me)).body.me.activeOrganization.name).toBe(other.name);
});

it('tells who is signed in until they sign out', async () => {
  const call = visit();
  const answer = await call(me);
  expect(answer).toMatchObject({ ...secret, status: 200, body: { signedIn: true } });
  expect(Object.keys(answer.body)).toEqual(['signedIn', 'me']);
  expect(await call(signOut)).toEqual({ status: 200, isStored: true, body: { ok: true } });
  expect(await call(me)).toEqual({ ...secret, status: 200, body: { signedIn: false, me: null } });
});
