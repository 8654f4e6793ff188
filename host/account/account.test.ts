import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Cookie } from '../desktop/types.ts';
import { createAccount } from './index.ts';

const APP_URL = 'http://127.0.0.1:4000';
const TEN_MINUTES = 600_000;

let folder: string;
let now: number;
/** What the account did to the world around it, in order. */
let events: string[];
let logged: string[];
let keychain: { available: boolean; unlocked?: Promise<void> };
let hasWindow: boolean;
let hasBrowser: boolean;
let cookies: Map<string, Cookie>;
let opened: URL[];
let webSite: ReturnType<typeof createServer>;
let answer: (request: IncomingMessage, response: ServerResponse) => void;

const credentialFile = () => join(folder, 'session-credential.bin');
const webUrl = () => `http://127.0.0.1:${(webSite.address() as AddressInfo).port}`;

function start() {
  const note = (event: string) => () => void events.push(event);
  return createAccount({
    credentialFile: credentialFile(),
    secrets: {
      isAvailable: async () => keychain.available,
      async encrypt(text) {
        await keychain.unlocked;
        return Buffer.from(text).reverse();
      },
      decrypt: async (bytes) => Buffer.from(bytes).reverse().toString()
    },
    webUrl: webUrl(),
    authUrl: `${webUrl()}/auth/device?client=halcyr`,
    scheme: 'halcyr',
    window: () =>
      hasWindow
        ? {
            cookies: {
              set: async (cookie) => void cookies.set(cookie.url, cookie),
              async remove(url) {
                events.push(`cookie removed from ${url}`);
                cookies.delete(url);
              }
            },
            restoreAndFocus: async () => void events.push('focused')
          }
        : null,
    appServerUrl: () => APP_URL,
    otherOrigins: [],
    async openExternal(url) {
      if (!hasBrowser) throw new Error('No program opened http: addresses.');
      opened.push(new URL(url));
    },
    send: (...[channel]) => void events.push(channel),
    invalidateAccountCaches: note('caches dropped'),
    forgetModelsOrganization: note('models unpinned'),
    connectAgent: note('connected'),
    disconnectAgent: note('disconnected'),
    now: () => now
  });
}

type Account = ReturnType<typeof start>;

/** Starts a sign-in and answers its state. */
async function click(account: Account): Promise<string> {
  await account.handlers['auth:sign-in']({ mode: 'sign-in', locale: 'en', theme: 'light' });
  return opened.at(-1)!.searchParams.get('state')!;
}

async function comeBack(account: Account, query: Record<string, string>): Promise<void> {
  await account.handleDeepLink(`halcyr://auth/callback?${new URLSearchParams(query)}`);
}

async function signIn(account: Account, sessionId = 'session-1'): Promise<void> {
  await comeBack(account, { sessionId, state: await click(account) });
  await vi.waitFor(() => expect(readFileSync(credentialFile()).reverse().toString()).toBe(sessionId));
}

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'halcyr-account-'));
  now = 1_700_000_000_000;
  [events, logged, opened, cookies, keychain] = [[], [], [], new Map(), { available: true }];
  hasWindow = hasBrowser = true;
  answer = (request, response) => {
    events.push(`${request.method} ${request.url} ${request.headers.authorization}`);
    response.end(JSON.stringify({ token: `token-${events.length}`, exp: now / 1000 + 60 }));
  };
  webSite = createServer((request, response) => answer(request, response));
  await new Promise<void>((resolve) => webSite.listen(0, '127.0.0.1', resolve));
  for (const level of ['log', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation((...values) => void logged.push(values.join(' ')));
});

afterEach(() => {
  vi.restoreAllMocks();
  webSite.close();
  webSite.closeAllConnections();
  rmSync(folder, { recursive: true });
});

describe('signing in', () => {
  it('opens the page with the choices, the state and the way back', async () => {
    const account = start();
    await account.handlers['auth:sign-in']({ mode: 'sign-up', locale: 'ar', theme: 'dark' });
    expect(opened[0].href).toMatch(
      /\/auth\/device\?client=halcyr&mode=sign-up&locale=ar&theme=dark&state=[0-9a-f-]{36}&scheme=halcyr$/
    );
  });

  it('tells the address where no browser opens, which is as good', async () => {
    hasBrowser = false;
    const account = start();
    await expect(click(account)).rejects.toThrow();
    const address = new URL(/http:\/\/\S+$/.exec(logged.join('\n'))![0]);
    await comeBack(account, { sessionId: 'session-1', state: address.searchParams.get('state')! });
    expect(account.scope?.sessionId).toBe('session-1');
  });

  it('stores the session, writes the cookie, tells the window and survives a restart', async () => {
    const account = start();
    await comeBack(account, {
      sessionId: 'session-1',
      token: 'data-token',
      exp: String(now / 1000 + 60),
      state: await click(account)
    });
    expect(events).toEqual(['caches dropped', 'auth:signed-in', 'connected', 'focused']);
    expect(cookies.get(APP_URL)).toMatchObject({
      name: 'halcyr_session_id',
      value: 'session-1',
      httpOnly: true,
      sameSite: 'lax',
      path: '/',
      expirationDate: now / 1000 + 604_800
    });
    await expect(account.tokens.fetchFreshJwt('convex')).resolves.toBe('data-token');

    await vi.waitFor(() => expect(existsSync(credentialFile())).toBe(true));
    const restarted = start();
    await restarted.loadSessionId();
    expect(restarted.scope?.sessionId).toBe('session-1');
  });

  it('goes on for as long as the application stays open, however long the machine sleeps', async () => {
    const account = start();
    await signIn(account);
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    await account.syncAppSessionCookie();
    for (let day = 1; day <= 8; day++) {
      now += 86_400_000;
      await vi.advanceTimersByTimeAsync(3_600_000);
    }
    vi.useRealTimers();
    expect(cookies.get(APP_URL)!.expirationDate).toBe(now / 1000 + 604_800);
  });

  it('accepts each state once, within ten minutes, and only the latest', async () => {
    const account = start();
    const late = await click(account);
    now += TEN_MINUTES + 1;
    await comeBack(account, { sessionId: 'late', state: late });
    const first = await click(account);
    const second = await click(account);
    await comeBack(account, { sessionId: 'first', state: first });
    await comeBack(account, { sessionId: 'second', state: second });
    expect(account.scope).toBeNull();
    expect(logged).toEqual(Array(3).fill('[auth] deep-link rejected: state mismatch or expired'));

    const good = await click(account);
    now += TEN_MINUTES;
    await comeBack(account, { sessionId: 'good', state: good });
    await comeBack(account, { sessionId: 'again', state: good });
    expect(account.scope?.sessionId).toBe('good');
  });

  it('leaves the attempt open when the address is not a complete callback', async () => {
    const account = start();
    const state = await click(account);
    await comeBack(account, { state });
    for (const address of [
      'halcyr-dev://auth/callback',
      'halcyr://auth/callback/',
      'halcyr://other/callback'
    ])
      await account.handleDeepLink(`${address}?sessionId=s&state=${state}`);
    hasWindow = false;
    await comeBack(account, { sessionId: 's', state });
    hasWindow = true;
    expect([account.scope, logged]).toEqual([null, []]);
    await comeBack(account, { sessionId: 's', state });
    expect(account.scope?.sessionId).toBe('s');
  });

  it('logs no part of an address that it cannot read', async () => {
    await start().handleDeepLink('halcyr://auth:x/callback?sessionId=secret-session&token=secret-token');
    expect(logged).toEqual(['Failed to parse deep link: TypeError']);
  });

  it('works for one run where nothing can be encrypted', async () => {
    keychain.available = false;
    const account = start();
    await comeBack(account, { sessionId: 'session-1', state: await click(account) });
    expect(account.scope?.sessionId).toBe('session-1');
    await vi.waitFor(() => expect(logged.join()).toMatch(/\[auth\].*held in memory only/));
    expect(existsSync(credentialFile())).toBe(false);
  });
});

describe('signing out', () => {
  it('clears everything here before it asks the web site', async () => {
    const account = start();
    await signIn(account);
    events = [];
    answer = (request, response) => {
      events.push(`${request.method} ${request.url} ${request.headers.authorization}`);
      expect([account.scope, cookies.size, existsSync(credentialFile())]).toEqual([null, 0, false]);
      response.writeHead(500).end();
    };
    await expect(account.handlers['auth:sign-out']()).resolves.toEqual({ ok: true });
    expect(events).toEqual([
      'caches dropped',
      'models unpinned',
      `cookie removed from ${APP_URL}`,
      'disconnected',
      'POST /api/sign-out Bearer session-1'
    ]);
    await account.handlers['auth:sign-out']();
    expect(events.filter((event) => event.startsWith('POST'))).toHaveLength(1);
  });

  it('succeeds while the web site is down', async () => {
    const account = start();
    await signIn(account);
    answer = (request) => request.destroy();
    await expect(account.handlers['auth:sign-out']()).resolves.toEqual({ ok: true });
    expect(logged.join()).toContain('[auth:sign-out] remote revoke failed:');
  });

  it('keeps nobody waiting for a web site that never answers', async () => {
    const account = start();
    await signIn(account);
    answer = () => {};
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    const signedOut = account.handlers['auth:sign-out']();
    await vi.advanceTimersByTimeAsync(3000);
    vi.useRealTimers();
    await expect(signedOut).resolves.toEqual({ ok: true });
  });

  it('writes no credential whose encryption was still waiting for the keychain', async () => {
    let unlock!: () => void;
    keychain.unlocked = new Promise((resolve) => (unlock = resolve));
    const account = start();
    await comeBack(account, { sessionId: 'session-1', state: await click(account) });
    expect(account.scope?.sessionId).toBe('session-1');
    await account.handlers['auth:sign-out']();
    unlock();
    await new Promise((resolve) => setImmediate(resolve));
    expect(existsSync(credentialFile())).toBe(false);
  });
});

describe('tokens', () => {
  it('are shared by simultaneous callers and used while more than 20 s are left', async () => {
    const account = start();
    await expect(account.tokens.fetchFreshJwt('convex')).rejects.toThrow('not_signed_in');
    await signIn(account);
    events = [];
    const tokens = await Promise.all(Array.from({ length: 5 }, () => account.tokens.fetchFreshJwt('convex')));
    expect(new Set(tokens).size).toBe(1);
    now += 39_000;
    await expect(account.tokens.fetchFreshJwt('convex')).resolves.toBe(tokens[0]);
    expect(events).toEqual(['POST /api/refresh-token Bearer session-1']);
    now += 1000;
    await expect(account.tokens.fetchFreshJwt('convex')).resolves.not.toBe(tokens[0]);
  });

  it('are used no longer than they live where the clock of this computer is slow', async () => {
    const account = start();
    await signIn(account);
    const iat = now / 1000 + 40;
    const minted = `.${Buffer.from(JSON.stringify({ iat })).toString('base64url')}.`;
    answer = (_request, response) => response.end(JSON.stringify({ token: minted, exp: iat + 60 }));
    await account.tokens.fetchFreshJwt('');
    now += 50_000;
    answer = (_request, response) => response.end(JSON.stringify({ token: 'next', exp: iat + 110 }));
    await expect(account.tokens.fetchFreshJwt('')).resolves.toBe('next');
  });

  it('end the session when the web site revoked it, and only then', async () => {
    const account = start();
    await signIn(account);
    answer = (_request, response) => response.writeHead(503).end();
    await expect(account.tokens.fetchFreshJwt('')).rejects.toThrow('refresh_failed_503');
    expect(account.scope).not.toBeNull();
    answer = (_request, response) => response.writeHead(401).end();
    await expect(account.tokens.fetchFreshJwt('')).rejects.toThrow('session_revoked');
    expect([account.scope, existsSync(credentialFile())]).toEqual([null, false]);
    await expect(account.tokens.fetchFreshJwt('')).rejects.toThrow('not_signed_in');
  });

  it.each([
    ['refusal', 401, 'session_revoked'],
    ['token', 200, 'not_signed_in']
  ])('of an earlier session: a late %s leaves the present one alone', async (_what, status, failure) => {
    const account = start();
    await signIn(account, 'earlier');
    let late!: ServerResponse;
    const asked = new Promise<void>((resolve) => {
      answer = (_request, response) => {
        late = response;
        resolve();
      };
    });
    const earlier = expect(account.tokens.fetchFreshJwt('convex')).rejects.toThrow(failure);
    await asked;
    await signIn(account, 'present');
    late.writeHead(status).end(JSON.stringify({ token: 'stale', exp: now / 1000 + 60 }));
    await earlier;

    answer = (request, response) =>
      response.end(JSON.stringify({ token: request.headers.authorization, exp: now / 1000 + 60 }));
    expect(account.scope?.sessionId).toBe('present');
    await expect(account.tokens.fetchFreshJwt('convex')).resolves.toBe('Bearer present');
  });
});

describe('pages of the web site', () => {
  it('open with locale and theme beside their own query', async () => {
    const open = start().handlers['web:open'];
    await expect(open({ path: '/acme/billing?tab=plan', locale: 'ar', theme: 'dark' })).resolves.toEqual({
      ok: true
    });
    expect(opened[0].href).toBe(`${webUrl()}/acme/billing?tab=plan&locale=ar&theme=dark`);
  });

  it.each(['//evil.example', '/\\evil.example', '/a@evil.example', 'evil', 7, '/\t/evil.example'])(
    'never leave the web site: %j',
    async (path) => {
      const open = start().handlers['web:open'];
      await expect(open({ path: path as string })).resolves.toMatchObject({ ok: false });
      expect(opened).toEqual([]);
    }
  );
});
