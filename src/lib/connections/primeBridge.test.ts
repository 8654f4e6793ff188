import { getFunctionName, type FunctionReference } from 'convex/server';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PrimeRequest } from '$bridge/types';
import { answerPrimeRequests } from './primeBridge';

let ask: (request: PrimeRequest) => void;
let account: { userId: string; organizationId: string };
let missingReason: string | null;
let firstLoad: Promise<void>;
const unsubscribe = vi.fn();
const primeDone = vi.fn();
const query = vi.fn();
const prepareConversation = vi.fn();
const documents: Record<string, unknown> = {
  'conversations:get': { organizationId: 'org', connectionListId: 'env' },
  'connectionLists:get': { connectionIds: ['db'] },
  'connections:list': [{ _id: 'db', type: 'postgres', uris: [{ encryptedUri: 'sealed' }] }]
};
const request = { requestId: 'r', conversationId: 'c', clerkOrgId: 'clerk' };

beforeEach(() => {
  vi.resetAllMocks();
  account = { userId: 'u', organizationId: 'o' };
  missingReason = null;
  firstLoad = Promise.resolve();
  query.mockImplementation(async (name: FunctionReference<'query'>) => documents[getFunctionName(name)]);
  prepareConversation.mockResolvedValue({ ok: true, hit: true });
});

function mount(): () => void {
  return answerPrimeRequests({
    client: { query, action: vi.fn() },
    capabilities: {
      capabilities: { as400: { available: false, drivers: [] } },
      missingReasonForConnections: () => missingReason,
      firstLoad
    },
    host: {
      connections: { prepareConversation } as never,
      mcp: {
        primeDone,
        onPrimeRequest(listener: typeof ask) {
          ask = listener;
          return unsubscribe;
        }
      } as never
    },
    account: () => account
  });
}

it('primes what the host asks for, each request by itself and once', async () => {
  mount();
  ask(request);
  ask(request);
  ask({ ...request, requestId: 's', conversationId: 'd' });
  await vi.waitFor(() => expect(primeDone).toHaveBeenCalledTimes(2));
  expect(primeDone).toHaveBeenCalledWith({ requestId: 'r', ok: true, count: 1 });
  expect(prepareConversation).toHaveBeenLastCalledWith(
    expect.objectContaining({ conversationId: 'd', owner: 'mcp', requestId: 's' })
  );
});

it('waits right after the start until it is known which drivers there are', async () => {
  missingReason = 'Not known yet.';
  firstLoad = new Promise((resolve) =>
    setTimeout(() => {
      missingReason = null;
      resolve();
    })
  );
  mount();
  ask(request);
  await vi.waitFor(() => expect(primeDone).toHaveBeenCalledWith({ requestId: 'r', ok: true, count: 1 }));
});

it.each<[string, () => unknown]>([
  ['local_driver_unavailable: Install it.', () => (missingReason = 'Install it.')],
  ['conversation_not_found', () => query.mockResolvedValue(null)],
  ['offline', () => query.mockRejectedValue('offline')]
])('reports %s', async (error, happen) => {
  happen();
  mount();
  ask(request);
  await vi.waitFor(() => expect(primeDone).toHaveBeenCalledWith({ requestId: 'r', ok: false, error }));
});

it.each<[string, (unmount: () => void) => unknown]>([
  ['another organization is chosen', () => (account = { ...account, organizationId: 'other' })],
  ['the user signs out', (unmount) => unmount()]
])('keeps silent when %s meanwhile', async (_, happen) => {
  const unmount = mount();
  ask(request);
  happen(unmount);
  await new Promise((resolve) => setTimeout(resolve));
  expect(query).toHaveBeenCalledOnce();
  expect(primeDone).not.toHaveBeenCalled();
});
