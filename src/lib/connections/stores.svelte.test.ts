import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createCapabilityStore } from './capabilityStore.svelte';
import { createStatusPoller, type ConnectionStatusDeps } from './statusPoller.svelte';

const client = { action: vi.fn() };
const host = { decrypt: vi.fn(), getStatuses: vi.fn(), test: vi.fn() };
const visibility = vi.spyOn(document, 'visibilityState', 'get');
const settle = () => vi.advanceTimersByTimeAsync(0);

const connection = (_id: string, fields = {}) => ({
  _id,
  type: 'postgres',
  uris: [{ encryptedUri: `sealed ${_id}` }],
  ...fields
});
const deps = (fields: Partial<ConnectionStatusDeps> = {}): ConnectionStatusDeps => ({
  client,
  clerkOrgId: 'clerk',
  connections: [connection('a'), connection('b')],
  workers: undefined,
  ...fields
});

beforeEach(() => {
  vi.useFakeTimers();
  vi.resetAllMocks();
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  visibility.mockReturnValue('visible');
  client.action.mockResolvedValue('key');
  host.decrypt.mockResolvedValue('uri');
  host.getStatuses.mockResolvedValue({ b: { ok: true, testedAt: 1 } });
  host.test.mockImplementation(async ({ connectionId }) => ({ ok: connectionId === 'a', testedAt: 2 }));
});
afterEach(() => vi.useRealTimers());

it('shows what the host remembers, then tests once for all screens, and again each visible minute', async () => {
  const poller = createStatusPoller(host);
  const leave = [poller.join(), poller.join()];
  await settle();
  expect(poller.statuses).toEqual({ b: { ok: true } });
  poller.updateDeps(deps());
  poller.updateDeps(deps());
  await settle();
  expect(poller.statuses).toEqual({ a: { ok: true }, b: { ok: false } });
  expect(host.test).toHaveBeenCalledTimes(2);

  visibility.mockReturnValue('hidden');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(host.test).toHaveBeenCalledTimes(2);
  visibility.mockReturnValue('visible');
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(host.test).toHaveBeenCalledTimes(6);

  leave[0]();
  await vi.advanceTimersByTimeAsync(60_000);
  leave[1]();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(host.test).toHaveBeenCalledTimes(8);
  expect(vi.getTimerCount()).toBe(0);
  expect(poller.statuses).toHaveProperty('a');
});

it('keeps the dots when the link drops, and clears them when a string cannot be opened', async () => {
  const poller = createStatusPoller(host);
  const leave = poller.join();
  poller.updateDeps(deps());
  await settle();
  client.action.mockRejectedValueOnce(new Error('WebSocket closed'));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(poller.statuses).toEqual({ a: { ok: true }, b: { ok: false } });
  host.decrypt.mockRejectedValue(new Error('unable to authenticate data'));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(poller.statuses).toEqual({});
  leave();
});

it('drops results for connections that have changed meanwhile', async () => {
  const poller = createStatusPoller(host);
  poller.updateDeps(deps());
  poller.updateDeps(deps({ connections: [connection('b'), connection('a')] }));
  await settle();
  expect(host.test).toHaveBeenCalledTimes(2);
  expect(poller.statuses).toEqual({});
});

it('asks a few databases at a time: their server may not let all in together', async () => {
  let open = 0;
  host.test.mockImplementation(async () => {
    const ok = ++open <= 50;
    await Promise.resolve();
    open--;
    return { ok };
  });
  const poller = createStatusPoller(host);
  poller.updateDeps(deps({ connections: Array.from({ length: 100 }, (_, index) => connection(`${index}`)) }));
  await settle();
  await expect.poll(() => Object.values(poller.statuses).filter(({ ok }) => ok)).toHaveLength(100);
});

it('shows what is known while a silent database is still being waited for', async () => {
  const poller = createStatusPoller(host);
  let giveUp = () => {};
  host.test.mockImplementation(({ connectionId }) =>
    connectionId === 'a'
      ? new Promise((resolve) => (giveUp = () => resolve({ ok: false })))
      : Promise.resolve({ ok: true })
  );
  poller.updateDeps(deps());
  await vi.advanceTimersByTimeAsync(1000);
  expect(poller.statuses).toEqual({ b: { ok: true } });
  giveUp();
  await settle();
  expect(poller.statuses).toEqual({ a: { ok: false }, b: { ok: true } });
  expect(vi.getTimerCount()).toBe(0);
});

it('takes the state of connector connections from their workers', async () => {
  const poller = createStatusPoller(host);
  const onWorker = (connectorWorkerId?: string) => ({ runtime: 'connector', connectorWorkerId });
  const connections = [
    connection('x', onWorker('w')),
    connection('y', onWorker('v')),
    connection('z', onWorker())
  ];
  const worker = { name: 'w', status: 'active' as const };
  const workers = [
    { ...worker, _id: 'w', lastSeenAt: Date.now() },
    { ...worker, _id: 'v', lastSeenAt: null }
  ];
  poller.updateDeps(deps({ connections }));
  expect(poller.statuses).toEqual({});
  poller.updateDeps(deps({ connections, workers }));
  poller.updateDeps(deps({ connections }));
  expect(poller.statuses).toEqual({ x: { ok: true }, y: { ok: false }, z: { ok: false } });
  expect(client.action).not.toHaveBeenCalled();
});

it('tells why an AS/400 cannot be used here', async () => {
  const getCapabilities = vi.fn().mockRejectedValueOnce(new Error('The probe failed.'));
  const store = createCapabilityStore({ getCapabilities });
  const local = [{ type: 'postgres' }, { type: 'as400' }];
  const onWorker = [{ type: 'as400', runtime: 'connector' as const }];
  expect(store.missingReasonForConnections(local)).toMatch(/^IBM i Access ODBC driver is not installed/);
  expect(store.missingReasonForConnections(onWorker)).toBeNull();

  const loading = store.load();
  void store.load();
  await loading;
  expect(getCapabilities).toHaveBeenCalledExactlyOnceWith({ refresh: false });
  expect(store).toMatchObject({ loaded: true, loading: false });
  expect(store.missingReasonForConnections(local)).toBe('The probe failed.');

  getCapabilities.mockResolvedValue({ as400: { available: true, drivers: ['IBM i'] } });
  await store.refresh();
  expect(getCapabilities).toHaveBeenLastCalledWith({ refresh: true });
  expect(store.missingReasonForConnections(local)).toBeNull();
});
