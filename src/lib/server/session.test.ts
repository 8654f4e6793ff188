import type { Cookies } from '@sveltejs/kit';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { BrokerMeOrg } from '$lib/schemas/auth';
import { createBroker } from './broker';
import { createAppSession } from './session';

const SESSION = 'sess_secret';

const org = (id: string, isActive = false): BrokerMeOrg => ({
  id,
  name: id.toUpperCase(),
  slug: null,
  imageUrl: null,
  role: 'org:member',
  isActive
});

const identity = (...ids: string[]) => ({
  user: { id: 'user_1', firstName: 'Maya', lastName: null, fullName: 'Maya', imageUrl: null },
  organizations: ids.map((id, index) => org(id, index === 0)),
  activeOrganization: ids[0] ? org(ids[0], true) : null
});

type Answer = { status?: number; body?: unknown } | Error | 'never' | 'head only';

/** A web site that answers as told, and a browser's cookies. */
function arrange(options: { cookies?: Record<string, string>; me?: Answer; token?: Answer } = {}) {
  const jar = new Map(Object.entries(options.cookies ?? { halcyr_session_id: SESSION }));
  const answers: Record<string, Answer> = {
    '/api/me': options.me ?? { body: identity('a', 'b') },
    '/api/refresh-token': options.token ?? { body: { token: 'jwt', exp: Date.now() / 1000 + 60 } },
    '/api/sign-out': { body: {} }
  };
  const fetch = vi.fn(async (input: string | URL | Request, init: RequestInit = {}) => {
    const answer = answers[new URL(String(input)).pathname];
    if (answer instanceof Error) throw answer;
    const aborted = new Promise<never>((_, reject) =>
      init.signal?.addEventListener('abort', () => reject(init.signal!.reason))
    );
    if (answer === 'never') return aborted;
    if (answer === 'head only') return new Response(new ReadableStream({ pull: () => aborted }));
    aborted.catch(() => {});
    const text = typeof answer.body === 'string' ? answer.body : JSON.stringify(answer.body);
    return new Response(text, { status: answer.status ?? 200 });
  });
  const cookies = {
    get: (name: string) => jar.get(name),
    set: (name: string, value: string) => void jar.set(name, value),
    delete: (name: string) => void jar.delete(name)
  } as unknown as Cookies;
  const broker = createBroker({ getWebBase: () => 'https://web.example', fetch, now: Date.now });
  const calls = (path: string) =>
    fetch.mock.calls.filter(([address]) => String(address).endsWith(path)).length;
  return { answers, broker, calls, cookies, fetch, jar, session: createAppSession(broker) };
}

const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  expect(JSON.stringify(warn.mock.calls)).not.toContain(SESSION);
  warn.mockClear();
});

describe('who makes a request', () => {
  const revoked: Answer = { status: 401 };
  const quotingHeaders = new TypeError(`"Bearer ${SESSION}" is an invalid header value.`);
  const signedIn = { signedIn: true, convexToken: 'jwt', me: { user: { id: 'user_1' } } };
  const unknown = { signedIn: true, convexToken: 'jwt', me: null };

  it.each<[string, Parameters<typeof arrange>[0], object, { session: boolean; warnings: number }]>([
    ['all well', {}, signedIn, { session: true, warnings: 0 }],
    ['identity refused', { me: revoked }, { signedIn: false, me: null }, { session: false, warnings: 0 }],
    ['token refused', { token: revoked }, { signedIn: false, me: null }, { session: false, warnings: 0 }],
    ['web site failing', { me: { status: 503 } }, unknown, { session: true, warnings: 1 }],
    ['web site silent', { me: 'never' }, unknown, { session: true, warnings: 1 }],
    ['web site silent after the head', { me: 'head only' }, unknown, { session: true, warnings: 1 }],
    ['web site down', { me: quotingHeaders }, unknown, { session: true, warnings: 1 }],
    ['nonsense', { me: { body: '<html>' } }, unknown, { session: true, warnings: 1 }],
    ['half an identity', { me: { body: { user: {} } } }, unknown, { session: true, warnings: 1 }],
    [
      'a token without end',
      { token: { body: { token: 'jwt' } } },
      { signedIn: true, me: { user: { id: 'user_1' } }, convexToken: undefined },
      { session: true, warnings: 1 }
    ],
    [
      'no organization',
      { me: { body: identity() } },
      { signedIn: false, me: null, needsOrganization: true },
      { session: true, warnings: 0 }
    ]
  ])('%s', async (_, options, expected, { session: isKept, warnings }) => {
    const { session, cookies, jar } = arrange(options);
    const resolving = session.getRequestAuth(cookies);
    await vi.advanceTimersByTimeAsync(8000);
    const auth = await resolving;
    expect({ convexToken: undefined, ...auth }).toMatchObject(expected);
    expect(jar.has('halcyr_session_id')).toBe(isKept);
    expect(warn).toHaveBeenCalledTimes(warnings);
  });

  it('asks nobody without a session', async () => {
    const { session, cookies, fetch } = arrange({ cookies: {} });
    expect(await session.getRequestAuth(cookies)).toEqual({ sessionId: null, signedIn: false, me: null });
    expect(await session.getConvexTokenFromCookies(cookies)).toBeNull();
    await session.signOutFromCookies(cookies);
    expect(fetch).not.toHaveBeenCalled();
  });
});

describe('the active organization', () => {
  it.each([
    ['the chosen one', ['a', 'b'], 'b', 'b'],
    ['the first, where none was chosen', ['a', 'b'], undefined, 'a'],
    ['the first, where the chosen one is no longer theirs', ['a', 'b'], 'c', 'a'],
    ['none', [], 'b', undefined]
  ])('is %s', async (_, memberships, stored, active) => {
    const { session, cookies, jar } = arrange({
      cookies: { halcyr_session_id: SESSION, ...(stored && { halcyr_active_org_id: stored }) },
      me: { body: identity(...memberships) }
    });
    const { me } = await session.getRequestAuth(cookies);
    expect(me?.activeOrganization?.id).toBe(active);
    expect(me?.organizations.filter((org) => org.isActive).map(({ id }) => id) ?? []).toEqual(
      active ? [active] : []
    );
    expect(jar.get('halcyr_active_org_id')).toBe(active);
  });

  it.each([
    ['a member', { orgId: 'b' }, { ok: true }],
    ['a stranger', { orgId: 'c' }, { ok: false, error: 'not_org_member', status: 403 }],
    ['nobody', { orgId: '', cookies: {} }, { ok: false, error: 'not_signed_in', status: 401 }],
    ['no id', { orgId: '' }, { ok: false, error: 'invalid_org_id', status: 400 }],
    [
      'ended session',
      { orgId: 'b', me: { status: 401 } },
      { ok: false, error: 'session_revoked', status: 401 }
    ],
    ['trouble', { orgId: 'b', me: { status: 500 } }, { ok: false, error: 'request_failed', status: 502 }]
  ])('switches for %s as it should', async (_, { orgId, ...options }, expected) => {
    const { session, cookies, jar } = arrange(options);
    expect(await session.switchOrgFromCookies(cookies, orgId)).toEqual(expected);
    expect(jar.get('halcyr_active_org_id')).toBe(expected.ok ? orgId : undefined);
  });
});

describe('what is asked of the web site', () => {
  it('is asked once for requests that come together, and not again while it is fresh', async () => {
    const { session, cookies, calls } = arrange();
    await Promise.all([session.getRequestAuth(cookies), session.getRequestAuth(cookies)]);
    vi.advanceTimersByTime(29_999);
    await session.getRequestAuth(cookies);
    expect([calls('/me'), calls('/refresh-token')]).toEqual([1, 1]);
    vi.advanceTimersByTime(1);
    await session.getRequestAuth(cookies);
    expect([calls('/me'), calls('/refresh-token')]).toEqual([2, 1]);
  });

  it('is asked anew for whoever still waits for an organization', async () => {
    const { answers, session, cookies } = arrange({ me: { body: identity() } });
    expect(await session.getRequestAuth(cookies)).toMatchObject({ needsOrganization: true });
    answers['/api/me'] = { body: identity('a') };
    expect(await session.getRequestAuth(cookies)).toMatchObject({ signedIn: true });
  });

  it('is a new token when 20 s are left of the old one, or when one is demanded', async () => {
    const { session, cookies, calls } = arrange();
    const mint = (isForced = false) => session.getConvexTokenFromCookies(cookies, isForced);
    await mint();
    vi.advanceTimersByTime(39_000);
    await mint();
    expect(calls('/refresh-token')).toBe(1);
    vi.advanceTimersByTime(1000);
    await mint();
    expect(calls('/refresh-token')).toBe(2);
    await Promise.all([mint(true), mint(true)]);
    expect(calls('/refresh-token')).toBe(3);
  });

  it('is never a token of another kind', async () => {
    const { broker, fetch } = arrange();
    await expect(broker.fetchJwtForSession(SESSION, '')).rejects.toThrow('invalid_template');
    expect(fetch).not.toHaveBeenCalled();
  });

  it('is the end of the session on signing out, which holds without an answer too', async () => {
    const { session, cookies, jar, calls, answers } = arrange();
    await session.getRequestAuth(cookies);
    answers['/api/sign-out'] = new TypeError('fetch failed', { cause: { code: 'ECONNREFUSED' } });
    await session.signOutFromCookies(cookies);
    expect(calls('/sign-out')).toBe(1);
    expect([...jar.keys()]).toEqual(['halcyr_active_org_id']);
    expect(warn).toHaveBeenCalledWith('[auth] remote sign-out failed:', 'request_failed: ECONNREFUSED');
  });
});
