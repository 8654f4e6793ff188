import { getFunctionName } from 'convex/server';
import { beforeEach, expect, test, vi } from 'vitest';
import { isRefreshableInput, refreshExtract } from './refreshExtract';

const host = vi.hoisted(() => ({ refresh: vi.fn() }));
vi.mock('$lib/desktopBridge', () => ({ desktopBridge: { extracts: host } }));

const client = { mutation: vi.fn(), onUpdate: vi.fn() };
const input = { connectionId: 'db', sql: 'select 1', __meta: 'forged' };
const refresh = () =>
  refreshExtract({ client: client as never, conversationId: 'c', rootExtractId: 'root', input });
const mutations = () => client.mutation.mock.calls.map(([name, args]) => [getFunctionName(name), args]);

/** How the job of the connector worker ends. */
const work = (job: object) =>
  client.onUpdate.mockImplementation((_name, _args, tell) => {
    queueMicrotask(() => tell(job));
    return () => {};
  });

beforeEach(() => {
  vi.resetAllMocks();
  client.mutation.mockResolvedValue('job');
  host.refresh.mockResolvedValue({ ok: false, error: 'connection_not_primed' });
});

test('the host runs the query where it can, and a failure there is one', async () => {
  host.refresh.mockResolvedValueOnce({ ok: true, extractId: 'new' });
  await expect(refresh()).resolves.toBe(true);
  host.refresh.mockResolvedValueOnce({ ok: false, error: 'refresh_failed' });
  await expect(refresh()).resolves.toBe(false);
  host.refresh.mockRejectedValueOnce(new Error('gone'));
  await expect(refresh()).resolves.toBe(false);
  expect(client.mutation).not.toHaveBeenCalled();
});

test('else a connector worker does, and its extract becomes the next version', async () => {
  work({ status: 'completed', result: '{"extractId":"new"}' });
  await expect(refresh()).resolves.toBe(true);
  const [[enqueue, job], assign] = mutations();
  expect([enqueue, job.connectionId, job.kind]).toEqual(['connectorJobs:enqueue', 'db', 'extract']);
  expect(JSON.parse(job.input)).toEqual({
    ...input,
    __meta: { conversationId: 'c', toolCallId: expect.stringMatching(/^refresh-[0-9a-f-]{36}$/) }
  });
  expect(assign).toEqual(['src/routes/extracts/mutations:assignLineage', { id: 'new', lineageId: 'root' }]);
});

test.each([
  { status: 'failed', error: 'no such table' },
  { status: 'expired' },
  { status: 'completed' },
  { status: 'completed', result: 'done' },
  { status: 'completed', result: '{"extractId":7}' }
])('a job that ends as %j gives no version', async (job) => {
  work(job);
  await expect(refresh()).resolves.toBe(false);
  expect(client.mutation).toHaveBeenCalledOnce();
});

test('only what names its connection can be asked again', () => {
  const refused = [null, [input], {}, { connectionId: '' }, { connectionId: 7 }, 'text'];
  expect([input, ...refused].filter(isRefreshableInput)).toEqual([input]);
});
