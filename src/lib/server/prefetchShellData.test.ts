import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { createServices, type Services } from '../../../services/index';
import { prefetchShellData, readShellData } from './prefetchShellData';
import type { RequestAuth } from './session';

let services: Services;
let silent: Server;
const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});

beforeAll(async () => {
  services = createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 }, sampleDatabase: false });
  await services.start();
  silent = createServer(() => {}).listen(0, '127.0.0.1');
});
afterAll(async () => {
  silent.closeAllConnections();
  silent.close();
  await services.stop();
});
beforeEach(() => void warn.mockClear());

function requestAuth(organizationId = services.store.list('organizations')[0].clerkOrgId): RequestAuth {
  const [{ _id: userId, clerkUserId }] = services.store.list('users');
  const { _id: sessionId } = services.store.insert('sessions', { userId });
  const me = { user: { id: clerkUserId }, activeOrganization: { id: organizationId } } as RequestAuth['me'];
  return { sessionId, signedIn: true, me, convexToken: services.tokens.mint(sessionId).token };
}
const address = () => `http://127.0.0.1:${services.ports.data}`;

it('reads what the shell shows first', async () => {
  const data = await prefetchShellData(requestAuth(), address());
  expect(data?.environments?.map(({ name }) => name)).toContain('Wholesale');
  expect(data?.connections).not.toHaveLength(0);
  expect(data?.conversations).not.toHaveLength(0);
});

it('leaves out what needs an organization that the backend does not know', async () => {
  const data = await prefetchShellData(requestAuth('org_unknown'), address());
  expect(Object.keys(data ?? {}).sort()).toEqual(['conversations', 'ids', 'subscriptions']);
});

it('gives up silently without a token, and with one line when the service fails or is slow', async () => {
  expect(await prefetchShellData({ ...requestAuth(), convexToken: undefined }, address())).toBeNull();
  expect(warn).not.toHaveBeenCalled();

  expect(await prefetchShellData({ ...requestAuth(), convexToken: 'x.y.z' }, address())).toBeNull();
  expect(warn).toHaveBeenCalledTimes(1);

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { port } = silent.address() as AddressInfo;
  const reading = prefetchShellData(requestAuth(), `http://127.0.0.1:${port}`);
  await vi.advanceTimersByTimeAsync(2500);
  expect(await reading).toBeNull();
  vi.useRealTimers();
  expect(warn).toHaveBeenLastCalledWith(expect.any(String), 'prefetch timeout');
});

it('gives what was read ahead to the next page of the same person, once', async () => {
  const auth = requestAuth();
  const ahead = await readShellData(auth, true, address());
  expect(await readShellData(auth, false, address())).toBe(ahead);
  expect(await readShellData(auth, false, address())).not.toBe(ahead);

  const another = await readShellData(auth, true, address());
  expect(await readShellData(requestAuth(), false, address())).not.toBe(another);
});
