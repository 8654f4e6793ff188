import { expect, it, vi } from 'vitest';
import { createExtractRefresh } from './refreshExtract.ts';

const entry = { type: 'postgres', uri: 'postgres://', accessLevel: 'read' } as never;
const run = { conversationId: 'c', rootExtractId: 'root', input: { connectionId: 'db', query: 'select 1' } };

function open() {
  const cache = { getConnections: vi.fn(), ensure: vi.fn().mockResolvedValue(new Map([['db', entry]])) };
  const runExtract = vi.fn().mockResolvedValue({ extractId: 'next' });
  return { cache, runExtract, refresh: createExtractRefresh({ cache, getAdapter: vi.fn(), runExtract }) };
}

it('runs the query anew as a version of the same extract, priming the conversation where needed', async () => {
  const { runExtract, refresh } = open();
  await expect(refresh(run)).resolves.toEqual({ ok: true, extractId: 'next' });
  expect(runExtract).toHaveBeenCalledWith(
    expect.objectContaining({ entry, conversationId: 'c', lineageId: 'root', input: run.input })
  );
});

it('tells the window when another way is needed, or that it failed', async () => {
  const { cache, runExtract, refresh } = open();
  await expect(refresh({ ...run, input: {} })).resolves.toEqual({ ok: false, error: 'invalid_payload' });
  expect(cache.getConnections).not.toHaveBeenCalled();
  cache.ensure.mockResolvedValueOnce(undefined);
  await expect(refresh(run)).resolves.toEqual({ ok: false, error: 'connection_not_primed' });
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  runExtract.mockRejectedValueOnce(new Error('x'.repeat(500)));
  await expect(refresh(run)).resolves.toEqual({ ok: false, error: 'refresh_failed' });
  expect(logged.mock.lastCall!.join(' ')).not.toContain('x'.repeat(201));
  runExtract.mockRejectedValueOnce(new Error('invalid input syntax for type integer: "Ann Example"'));
  await refresh(run);
  expect(logged.mock.lastCall!.join(' ')).toMatch(/invalid input syntax(?!.*Ann)/);
});
