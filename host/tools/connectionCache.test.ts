import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  createConversationConnectionCache,
  type ConnectionCacheOptions,
  type ConversationConnectionCache
} from './connectionCache.ts';

const ENTRIES = [{ connectionId: 'db', uri: 'postgres://secret', type: 'postgres' }];
const STALE = { ok: false, error: 'stale_lease' };

let cache: ConversationConnectionCache;
const resolveMeta = vi.fn<ConnectionCacheOptions['resolveMeta']>();
const requestPrime = vi.fn<ConnectionCacheOptions['requestPrime']>();
const create = (options: Partial<ConnectionCacheOptions> = {}) =>
  (cache = createConversationConnectionCache({ resolveMeta, requestPrime, ...options }));

beforeEach(() => {
  vi.useFakeTimers();
  resolveMeta.mockReset().mockResolvedValue({ clerkOrgId: 'org' });
  requestPrime.mockReset();
  create();
});
afterEach(() => vi.useRealTimers());

function lease(conversationId = 'c', fingerprint = 'f', requestId?: string): string {
  const owner = requestId ? 'mcp' : 'ui';
  const prepared = cache.acquire({ conversationId, fingerprint, owner, requestId });
  if (!prepared.ok || prepared.hit) throw new Error('Expected a lease.');
  return prepared.lease!;
}
const commit = (token: string, entries: unknown = ENTRIES) => cache.commit(token, entries);
const prime = (conversationId: string) => commit(lease(conversationId));

it('keeps what was committed, and needs no second decryption for the same connections', () => {
  const rows = [...ENTRIES, { connectionId: '', uri: 'x' }, { connectionId: 'x', uri: '' }];
  expect(commit(lease(), rows)).toEqual({ ok: true, count: 1 });
  expect(cache.getConnections('c')!.get('db')).toEqual({ uri: 'postgres://secret', type: 'postgres' });
  expect(cache.acquire({ conversationId: 'c', fingerprint: 'f', owner: 'ui' })).toEqual({
    ok: true,
    hit: true
  });
  expect(cache.acquire({ conversationId: 'c', fingerprint: '', owner: 'ui' })).toMatchObject({
    error: 'invalid_prepare'
  });
  expect(commit(lease('d'), 'none')).toEqual({ ok: false, error: 'invalid_entries' });
  cache.releaseUI('c');
  expect(cache).toMatchObject({ cachedCount: 0, generationCount: 0 });
});

describe('refuses a commit', () => {
  it.each<[string, (token: string) => void]>([
    ['that was made already', (token) => commit(token)],
    ['after a newer preparation with other connections', () => lease('c', 'other')],
    ['after a second preparation of the same', () => lease()],
    ['after the account has changed', () => cache.reset()],
    ['after the conversation was cleared', () => cache.invalidate('c')],
    ['after the window has let go', () => cache.releaseUI('c')],
    ['after a minute', () => vi.advanceTimersByTime(60_000)]
  ])('%s', (_, happen) => {
    const token = lease();
    happen(token);
    expect(commit(token)).toEqual(STALE);
  });

  it('at the very end of its time, though the timer is late', () => {
    let time = 0;
    create({ now: () => time });
    const token = lease();
    time = 60_000;
    expect(commit(token)).toEqual(STALE);
    expect(cache.generationCount).toBe(0);
  });

  it('for a request of the host that has ended', () => {
    cache.beginRequest('r', 'c');
    const token = lease('c', 'f', 'r');
    cache.endRequest('r');
    expect(commit(token)).toEqual(STALE);
    const again = { conversationId: 'c', fingerprint: 'f', owner: 'mcp', requestId: 'r' } as const;
    expect(cache.acquire(again)).toEqual({ ok: false, error: 'expired_request' });
  });
});

it('serves the window and a request of the host side by side', () => {
  cache.beginRequest('r', 'c');
  const [own, asked] = [lease(), lease('c', 'f', 'r')];
  cache.releaseUI('c');
  expect(commit(asked)).toMatchObject({ ok: true });
  expect(commit(own)).toEqual(STALE);
  cache.endRequest('r');
  expect(cache.cachedCount).toBe(1);
  expect(cache.acquire({ conversationId: 'c', fingerprint: 'f', owner: 'ui' })).toMatchObject({ hit: true });
  cache.releaseMcp('c');
  expect(cache.cachedCount).toBe(1);
  cache.releaseUI('c');
  expect(cache.cachedCount).toBe(0);
});

it('lets go of a request that was never released after 21 minutes', () => {
  cache.beginRequest('r', 'c');
  commit(lease('c', 'f', 'r'));
  cache.endRequest('r');
  vi.advanceTimersByTime(21 * 60_000 - 1);
  expect(cache.cachedCount).toBe(1);
  vi.advanceTimersByTime(1);
  expect(cache).toMatchObject({ cachedCount: 0, generationCount: 0 });
});

it('holds twenty conversations, dropping the one that was used longest ago', () => {
  for (let n = 0; n < 20; n++) prime(`c${n}`);
  cache.acquire({ conversationId: 'c0', fingerprint: 'f', owner: 'ui' });
  cache.getConnections('c1');
  prime('c20');
  expect(cache).toMatchObject({ cachedCount: 20, generationCount: 20 });
  expect(cache.getConnections('c0')).toBeDefined();
  expect(cache.getConnections('c1')).toBeUndefined();
});

describe('has the window prime what is missing', () => {
  const release = vi.fn();
  /** A window that commits and then answers. */
  function answerWith(ok: boolean, entries: unknown = ENTRIES) {
    requestPrime.mockImplementation(async (conversationId) => {
      cache.beginRequest('r', conversationId);
      commit(lease(conversationId, 'f', 'r'), entries);
      cache.endRequest('r');
      return { ok, release: release.mockImplementation(() => cache.releaseMcp(conversationId, 'r')) };
    });
  }
  beforeEach(() => void release.mockReset());

  it('once for everyone who waits, and keeps nothing afterwards', async () => {
    answerWith(true);
    const [first, second] = await Promise.all([cache.ensure('c'), cache.ensure('c')]);
    expect(first!.get('db')).toMatchObject({ uri: 'postgres://secret' });
    expect(second).toBe(first);
    expect(requestPrime).toHaveBeenCalledExactlyOnceWith('c', 'org');
    expect(release).toHaveBeenCalledOnce();
    expect(cache).toMatchObject({ cachedCount: 0, inflightCount: 0, failedCount: 0 });
  });

  it('not again within 15 s of a failure', async () => {
    create({ maxConversations: 2 });
    requestPrime.mockResolvedValue({ ok: false });
    resolveMeta.mockRejectedValueOnce(new Error('offline'));
    for (const id of ['a', 'b', 'c', 'c']) await expect(cache.ensure(id)).resolves.toBeUndefined();
    expect(requestPrime).toHaveBeenCalledTimes(2);
    expect(cache.failedCount).toBe(2);
    vi.advanceTimersByTime(15_000);
    answerWith(true);
    await expect(cache.ensure('c')).resolves.toHaveProperty('size', 1);
  });

  it('and leaves nothing behind when the account changes at either wait', async () => {
    const beforeRequest = cache.ensure('c');
    cache.reset();
    await expect(beforeRequest).resolves.toBeUndefined();
    expect(requestPrime).not.toHaveBeenCalled();

    answerWith(true);
    const answer = requestPrime.getMockImplementation()!;
    requestPrime.mockImplementation(async (...conversation) => {
      const outcome = await answer(...conversation);
      cache.reset();
      return outcome;
    });
    const afterRequest = cache.ensure('c');
    await expect(afterRequest).resolves.toBeUndefined();
    expect(release).toHaveBeenCalledOnce();
    expect(cache).toMatchObject({ cachedCount: 0, inflightCount: 0, failedCount: 0, generationCount: 0 });
  });
});
