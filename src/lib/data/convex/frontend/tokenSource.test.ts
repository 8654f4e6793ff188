import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTokenSource } from './tokenSource.svelte';

const SAVED = { forceRefreshToken: false };
const FORCED = { forceRefreshToken: true };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function arrange(seedToken: string | null = null) {
  const answers: (() => Response)[] = [];
  const fetch = vi.fn(async (_address: string | URL | Request) => answers.shift()!());
  let isSignedIn = true;
  return {
    fetch,
    source: createTokenSource({ seedToken, fetch, isWanted: () => isSignedIn }),
    answer: (status: number, body: unknown) => answers.push(() => Response.json(body, { status })),
    breakDown: () =>
      answers.push(() => {
        throw new TypeError('fetch failed');
      }),
    signOut: () => (isSignedIn = false)
  };
}

it('gives the token of the page once, and never when a new one is demanded', async () => {
  const { source, fetch, answer } = arrange('seed');
  answer(200, { ok: true, token: 'forced' });
  answer(200, { ok: true, token: 'next' });
  expect(await source.fetchConvexToken(FORCED)).toBe('forced');
  expect(await source.fetchConvexToken(SAVED)).toBe('seed');
  expect(await source.fetchConvexToken(SAVED)).toBe('next');
  expect(fetch.mock.calls.map(([address]) => address)).toEqual([
    '/api/auth/jwt?template=convex&forceRefreshToken=true',
    '/api/auth/jwt?template=convex'
  ]);
});

it.each([
  ['an ended session', 401, { ok: false, error: 'not_signed_in' }],
  ['a refusal', 200, { ok: false }],
  ['an empty token', 200, { ok: true, token: '' }]
])('has none after %s', async (_, status, body) => {
  const { source, answer } = arrange();
  answer(status, body);
  expect(await source.fetchConvexToken(SAVED)).toBeNull();
  expect(source.isWaiting).toBe(false);
});

it('waits for a web site in trouble instead of ending the session', async () => {
  const { source, answer, breakDown } = arrange();
  answer(500, 'Internal Error');
  breakDown();
  answer(200, { ok: true, token: 'late' });
  const token = source.fetchConvexToken(FORCED);
  await vi.advanceTimersByTimeAsync(0);
  expect(source.isWaiting).toBe(true);
  await vi.advanceTimersByTimeAsync(5000);
  expect(source.isWaiting).toBe(true);
  source.retryNow();
  expect(await token).toBe('late');
  expect(source.isWaiting).toBe(false);
});

it('stops waiting for a user who has signed out, and for a client that has asked again', async () => {
  const { source, answer, signOut } = arrange();
  answer(503, null);
  const first = source.fetchConvexToken(SAVED);
  await vi.advanceTimersByTimeAsync(0);
  answer(200, { ok: true, token: 'second' });
  expect(await source.fetchConvexToken(FORCED)).toBe('second');
  answer(200, { ok: true, token: 'for nobody' });
  await vi.advanceTimersByTimeAsync(5000);
  expect(await first).toBeNull();

  signOut();
  answer(503, null);
  expect(await source.fetchConvexToken(SAVED)).toBeNull();
});
