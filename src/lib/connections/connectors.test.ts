import { getFunctionName } from 'convex/server';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { testConnectionViaConnector, testViaConnectorWorker, waitForConnectorJob } from './connectorJobs';
import { getWorkerKey, isWorkerOnline } from './connectorWorkers';

const unsubscribe = vi.fn();
const client = { mutation: vi.fn(), query: vi.fn(), action: vi.fn(), onUpdate: vi.fn() };
let update: (job: object) => void;
let fail: (error: Error) => void;

beforeEach(() => {
  vi.useFakeTimers();
  vi.resetAllMocks();
  client.mutation.mockResolvedValue('job');
  client.onUpdate.mockImplementation((_name, _args, onValue, onError) => {
    [update, fail] = [onValue, onError];
    return unsubscribe;
  });
});
afterEach(() => vi.useRealTimers());

it.each([
  ['active', 89_999, true],
  ['active', 90_000, false],
  ['active', null, false],
  ['revoked', 0, false]
] as const)('knows whether a worker is online: %s, seen %s ms ago', (status, age, isOnline) => {
  const now = 1_000_000;
  expect(isWorkerOnline({ status, lastSeenAt: age === null ? null : now - age }, now)).toBe(isOnline);
});

it.each<[string, () => unknown, object]>([
  ['is done', () => update({ status: 'completed', result: '{}' }), { ok: true, result: '{}' }],
  ['failed', () => update({ status: 'failed' }), { ok: false, error: 'failed' }],
  [
    'was not taken',
    () => update({ status: 'expired' }),
    { ok: false, error: expect.stringMatching(/pick up/) }
  ],
  ['cannot be followed', () => fail(new Error('offline')), { ok: false, error: 'offline' }],
  [
    'takes too long',
    () => vi.advanceTimersByTime(90_000),
    { ok: false, error: expect.stringMatching(/respond in time/) }
  ]
])('waits until a job %s', async (_, happen, outcome) => {
  const waiting = waitForConnectorJob(client as never, 'job');
  update({ status: 'running' });
  vi.advanceTimersByTime(89_999);
  expect(unsubscribe).not.toHaveBeenCalled();
  happen();
  await expect(waiting).resolves.toEqual(outcome);
  expect(unsubscribe).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
});

it('tests new and saved connections through their worker', async () => {
  const connection = { type: 'db2_luw', encryptedUri: 'sealed' };
  void testViaConnectorWorker(client as never, { targetWorkerId: 'w', ...connection });
  void testConnectionViaConnector(client as never, 'db');
  await vi.waitFor(() => expect(client.onUpdate).toHaveBeenCalledTimes(2));
  expect(client.mutation.mock.calls.map(([name, args]) => [getFunctionName(name), args])).toEqual([
    ['connectorJobs:enqueueTest', { targetWorkerId: 'w', input: JSON.stringify(connection) }],
    ['connectorJobs:enqueue', { connectionId: 'db', kind: 'test', input: '{}' }]
  ]);
  client.mutation.mockRejectedValue(new Error('refused'));
  await expect(testConnectionViaConnector(client as never, 'db')).rejects.toThrow('refused');
});

it('reveals the key of a worker that has a stored one', async () => {
  const host = { decrypt: vi.fn(async () => 'hcw_key') };
  client.query.mockResolvedValueOnce(null).mockResolvedValueOnce('sealed');
  client.action.mockResolvedValue('key');
  await expect(getWorkerKey(client as never, 'clerk', 'w', host)).resolves.toBeNull();
  expect(client.action).not.toHaveBeenCalled();
  await expect(getWorkerKey(client as never, 'clerk', 'w', host)).resolves.toBe('hcw_key');
  expect(host.decrypt).toHaveBeenCalledWith({ ciphertext: 'sealed', key: 'key' });
});
