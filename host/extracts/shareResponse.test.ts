import { createServer, type IncomingHttpHeaders, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { AccountScope } from '../account/index.ts';
import { createShareResponse } from './shareResponse.ts';
import { createWorkerRequest } from './workerRequest.ts';

const SHARED = { sharedCount: 1, shareIds: ['s1'] };
const share = { conversationId: 'c', messageId: 'm', recipientIds: ['u1', 'u2'] };

let server: Server;
let reply: { status?: number; body?: string };
const requests: { method?: string; url?: string; headers: IncomingHttpHeaders; body: unknown }[] = [];
const fetchFreshJwt = vi.fn();
let scope: AccountScope | null;
let shareResponse: ReturnType<typeof createShareResponse>;

beforeAll(async () => {
  server = createServer(async (request, response) => {
    const { method, url, headers } = request;
    requests.push({ method, url, headers, body: await json(request) });
    response.writeHead(reply.status ?? 200).end(reply.body ?? JSON.stringify(SHARED));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  const account = {
    get scope() {
      return scope;
    },
    tokens: { fetchFreshJwt } as never
  };
  shareResponse = createShareResponse(
    createWorkerRequest({ extractsUrl: `http://127.0.0.1:${port}`, account })
  );
});
afterAll(() => void server.close());

beforeEach(() => {
  reply = {};
  requests.length = 0;
  scope = { sessionId: 's', isCurrent: () => true, left: new AbortController().signal };
  fetchFreshJwt.mockReset().mockResolvedValue('token');
});

it('shares as the signed-in user, with a note that says something', async () => {
  await expect(shareResponse({ ...share, note: '  see May \n' })).resolves.toEqual({ ok: true, ...SHARED });
  await shareResponse({ ...share, note: ' \n' });
  expect(requests.map(({ body }) => body)).toEqual([{ ...share, note: 'see May' }, share]);
  expect(requests[0]).toMatchObject({
    method: 'POST',
    url: '/shares',
    headers: { authorization: 'Bearer token', 'content-type': 'application/json' }
  });
});

it('names who did not get it', async () => {
  const partial = { ...SHARED, failedRecipientIds: ['u2'] };
  reply = { body: JSON.stringify(partial) };
  await expect(shareResponse(share)).resolves.toEqual({ ok: true, ...partial });
});

it.each([
  [{ ...share, conversationId: '' }, 'missing_conversation_id'],
  [{ ...share, messageId: undefined }, 'missing_message_id'],
  [{ ...share, recipientIds: [] }, 'missing_recipients'],
  [undefined, 'missing_conversation_id']
])('sends nothing for %j', async (incomplete, error) => {
  await expect(shareResponse(incomplete as never)).resolves.toEqual({ ok: false, error });
  expect(fetchFreshJwt).not.toHaveBeenCalled();
});

it('needs a user, and a token', async () => {
  fetchFreshJwt.mockRejectedValue(new Error('session_revoked'));
  await expect(shareResponse(share)).resolves.toEqual({ ok: false, error: 'auth_failed: session_revoked' });
  scope = null;
  await expect(shareResponse(share)).resolves.toEqual({ ok: false, error: 'not_signed_in' });
  expect(requests).toEqual([]);
});

it.each([
  [
    { status: 403, body: 'not yours' },
    { status: 403, error: 'not yours' }
  ],
  [
    { status: 502, body: '' },
    { status: 502, error: 'Bad Gateway' }
  ],
  [{ body: '<html>' }, { error: expect.stringMatching(/^network_error: /) }],
  [{ body: '[]' }, { error: 'invalid_share_response' }],
  [{ body: '{"sharedCount":-1}' }, { error: 'invalid_shared_count' }],
  [{ body: '{"sharedCount":1,"shareIds":[1]}' }, { error: 'invalid_share_ids' }],
  [
    { body: '{"sharedCount":1,"shareIds":[],"failedRecipientIds":null}' },
    { error: 'invalid_failed_recipients' }
  ]
])('answers a failure for %j', async (answer, failure) => {
  reply = answer;
  await expect(shareResponse(share)).resolves.toEqual({ ok: false, ...failure });
});
