import type { Connection } from '@halcyr/shared/dataService';
import { getFunctionName } from 'convex/server';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { decryptConnectionUris, isTransientConvexDrop } from './decryptUris';
import { conversationPrimeFingerprint, primeConversation, type PrimeContext } from './primeConversation';

const client = { action: vi.fn() };
const host = { prepareConversation: vi.fn(), decrypt: vi.fn(), primeConversation: vi.fn() };
const context: PrimeContext = {
  organizationId: 'org',
  connectionListId: 'env',
  connectionIds: ['b', 'a', 'gone'],
  capabilities: { as400: { available: false } },
  owner: 'mcp',
  requestId: 'r'
};
const connections: Pick<Connection, '_id' | 'type' | 'runtime' | 'uris'>[] = [
  { _id: 'b', type: 'postgres', uris: [{ encryptedUri: 'sealed b', accessLevel: 'readWrite' }] },
  { _id: 'c', type: 'db2_luw', runtime: 'connector', uris: [{ encryptedUri: 'sealed c' }] },
  { _id: 'a', type: 'mysql', runtime: 'local', uris: [] }
];
const prime = (fields: Partial<PrimeContext> = {}, of = connections) =>
  primeConversation(client, 'clerk', 'c1', of, { ...context, ...fields }, host);

beforeEach(() => {
  vi.resetAllMocks();
  client.action.mockResolvedValue('key');
  host.prepareConversation.mockResolvedValue({ ok: true, hit: false, lease: 'lease' });
  host.decrypt.mockImplementation(async ({ ciphertext, key }) => `${ciphertext} opened with ${key}`);
  host.primeConversation.mockResolvedValue({ ok: true, count: 1 });
});

it('hands over the opened connection strings of the local connections', async () => {
  await expect(prime()).resolves.toBe(1);
  expect(getFunctionName(client.action.mock.calls[0][0])).toBe('connectionActions:getOrgEncryptionKey');
  expect(client.action.mock.calls[0][1]).toEqual({ clerkOrgId: 'clerk' });
  const fingerprint = conversationPrimeFingerprint('clerk', 'c1', connections, context);
  expect(host.prepareConversation).toHaveBeenCalledWith({
    conversationId: 'c1',
    fingerprint,
    owner: 'mcp',
    requestId: 'r'
  });
  const entry = {
    connectionId: 'b',
    uri: 'sealed b opened with key',
    accessLevel: 'readWrite',
    type: 'postgres'
  };
  expect(host.primeConversation).toHaveBeenCalledWith({ lease: 'lease', entries: [entry] });
});

it('opens nothing that the host holds already, or that workers run', async () => {
  host.prepareConversation.mockResolvedValueOnce({ ok: true, hit: true });
  await expect(prime()).resolves.toBe(1);
  host.primeConversation.mockResolvedValueOnce({ ok: true });
  await expect(prime({}, [connections[1]])).resolves.toBe(0);
  expect(client.action).not.toHaveBeenCalled();
  expect(host.primeConversation).toHaveBeenCalledExactlyOnceWith({ lease: 'lease', entries: [] });
});

it('prepares once more when its lease went stale', async () => {
  const stale = { ok: false, error: 'stale_lease' };
  host.primeConversation.mockResolvedValueOnce(stale);
  await expect(prime()).resolves.toBe(1);
  host.primeConversation.mockResolvedValue(stale);
  await expect(prime()).rejects.toThrow('stale_lease');
  expect(host.prepareConversation).toHaveBeenCalledTimes(4);
});

describe('fails with', () => {
  it.each<[string, () => unknown]>([
    [
      'expired_request',
      () => host.prepareConversation.mockResolvedValue({ ok: false, error: 'expired_request' })
    ],
    ['prepare_failed', () => host.prepareConversation.mockResolvedValue({ ok: false })],
    ['missing_prepare_lease', () => host.prepareConversation.mockResolvedValue({ ok: true, hit: false })],
    ['damaged', () => host.decrypt.mockRejectedValue(new Error('damaged'))],
    ['prime_failed', () => host.primeConversation.mockResolvedValue({ ok: false })]
  ])('%s', async (error, happen) => {
    happen();
    await expect(prime()).rejects.toThrow(new Error(error));
    expect(host.prepareConversation).toHaveBeenCalledOnce();
  });
});

it.each([0, 1, 2, 3])('stops when it is overtaken after %i steps', async (steps) => {
  let isCurrent = steps > 0;
  const overtakeAfter = (step: number) => {
    if (step === steps) isCurrent = false;
  };
  host.prepareConversation.mockImplementation(async () => {
    overtakeAfter(1);
    return { ok: true, hit: false, lease: 'lease' };
  });
  host.decrypt.mockImplementation(async () => {
    overtakeAfter(2);
    return 'opened';
  });
  host.primeConversation.mockImplementation(async () => {
    overtakeAfter(3);
    return { ok: true, count: 1 };
  });
  await expect(prime({ isCurrent: () => isCurrent })).resolves.toBe(0);
  expect(host.primeConversation).toHaveBeenCalledTimes(steps === 3 ? 1 : 0);
});

it('has a fingerprint that changes with everything the host must hold, not with the order', () => {
  const fingerprint = (of = connections, fields: Partial<PrimeContext> = {}) =>
    conversationPrimeFingerprint('clerk', 'c1', of, { ...context, ...fields });
  const same = fingerprint([...connections].reverse(), { connectionIds: ['gone', 'a', 'b'], owner: 'ui' });
  expect(same).toBe(fingerprint());
  expect(
    fingerprint().startsWith('["clerk","org","c1","env",["a","b","gone"],false,[["a","local","mysql",')
  ).toBe(true);
  const [first, ...others] = connections;
  const different = [
    fingerprint(connections, { capabilities: { as400: { available: true } } }),
    fingerprint(connections, { connectionIds: ['a', 'b'] }),
    fingerprint([{ ...first, runtime: 'connector' }, ...others]),
    fingerprint([{ ...first, uris: [{ encryptedUri: 'sealed anew', accessLevel: 'readWrite' }] }, ...others]),
    fingerprint([{ ...first, uris: [{ encryptedUri: 'sealed b', accessLevel: 'read' }] }, ...others])
  ];
  expect(new Set([fingerprint(), ...different]).size).toBe(6);
});

it('fetches no key where nothing is to be opened, and knows a dropped link from a wrong key', async () => {
  await expect(decryptConnectionUris(client, 'clerk', [connections[1]], host)).resolves.toEqual([]);
  expect(client.action).not.toHaveBeenCalled();
  expect(isTransientConvexDrop(new Error('Connection lost while action was in flight'))).toBe(true);
  expect(isTransientConvexDrop('WebSocket closed')).toBe(true);
  expect(isTransientConvexDrop(new Error('Unsupported state or unable to authenticate data'))).toBe(false);
});
