import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PrimeRequest } from '../bridge/types.ts';
import { createConversationConnectionCache, type ConversationConnectionCache } from './connectionCache.ts';
import { createPriming, type Priming } from './priming.ts';

let cache: ConversationConnectionCache;
let priming: Priming;
let hasWindow: boolean;
let asked: PrimeRequest[];
const ask = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  hasWindow = true;
  asked = [];
  ask.mockReset().mockImplementation((request) => void asked.push(request));
  cache = createConversationConnectionCache({ resolveMeta: vi.fn(), requestPrime: vi.fn() });
  priming = createPriming({ cache, hasWindow: () => hasWindow, ask });
});
afterEach(() => vi.useRealTimers());

/** Does what the window does for a request, up to its answer. */
async function commitFor({ requestId, conversationId }: PrimeRequest) {
  const { handlers } = priming;
  const preparation = { conversationId, fingerprint: 'f', owner: 'mcp', requestId } as const;
  const prepared = await handlers['connections:prepareConversation'](preparation);
  const lease = 'lease' in prepared ? prepared.lease! : '';
  return handlers['connections:primeConversation']({ lease, entries: [{ connectionId: 'db', uri: 'u' }] });
}

it('keeps a primed conversation until its one release', async () => {
  const outcome = priming.requestConversationPrime('c', 'org');
  const [request] = asked;
  expect(request).toMatchObject({ conversationId: 'c', clerkOrgId: 'org' });
  await expect(commitFor(request)).resolves.toEqual({ ok: true, count: 1 });
  const answer = { requestId: request.requestId, ok: true, count: 1 };
  expect(priming.handlers['mcp:prime-done'](answer)).toEqual({ ok: true });
  expect(priming.handlers['mcp:prime-done'](answer)).toEqual({ ok: false });

  const { release, ...told } = await outcome;
  expect(told).toEqual({ ok: true, count: 1, error: undefined });
  expect(cache.cachedCount).toBe(1);
  release!();
  expect(cache.cachedCount).toBe(0);
  const releaseMcp = vi.spyOn(cache, 'releaseMcp');
  release!();
  expect(releaseMcp).not.toHaveBeenCalled();
});

it('asks until a page that was being loaded has answered', async () => {
  const outcome = priming.requestConversationPrime('c', 'org');
  vi.advanceTimersByTime(5000);
  const [first, ...others] = asked;
  expect(others).toEqual([first, first]);
  priming.handlers['mcp:prime-done']({ requestId: first.requestId, ok: true, count: 1 });
  await expect(outcome).resolves.toMatchObject({ ok: true });
  expect(vi.getTimerCount()).toBe(0);
});

describe('tells why a conversation was not primed, and keeps nothing', () => {
  it.each<[string, () => unknown]>([
    ['no_window', () => (hasWindow = false)],
    ['prime_dispatch_failed', () => ask.mockThrow(new Error('gone'))]
  ])('%s', async (error, happen) => {
    happen();
    await expect(priming.requestConversationPrime('c', 'org')).resolves.toMatchObject({ ok: false, error });
  });

  it.each<[string, (requestId: string) => unknown]>([
    ['prime_timeout', () => vi.advanceTimersByTime(20_000)],
    [
      'decrypt_failed',
      (requestId) => priming.handlers['mcp:prime-done']({ requestId, ok: false, error: 'decrypt_failed' })
    ],
    [
      'auth_transition',
      () => {
        cache.reset();
        priming.endRequests();
      }
    ]
  ])('%s', async (error, happen) => {
    const outcome = priming.requestConversationPrime('c', 'org');
    const [request] = asked;
    await commitFor(request);
    happen(request.requestId);
    await expect(outcome).resolves.toMatchObject({ ok: false, error });
    expect(cache).toMatchObject({ cachedCount: 0, generationCount: 0 });
    expect(priming.handlers['mcp:prime-done']({ ...request, ok: true })).toEqual({ ok: false });
    await expect(commitFor(request)).resolves.toEqual({ ok: false, error: 'stale_lease' });
    expect(vi.getTimerCount()).toBe(0);
  });
});

it('refuses calls that name no conversation', () => {
  const { handlers } = priming;
  const refusal = { ok: false, error: 'missing_conversationId' };
  expect(handlers['connections:releaseConversation']({} as never)).toEqual(refusal);
  expect(handlers['connections:clearConversation'](undefined as never)).toEqual(refusal);
  expect(handlers['connections:prepareConversation'](undefined as never)).toMatchObject({
    error: 'invalid_prepare'
  });
});
