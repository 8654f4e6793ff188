import { UploadError, type UploadSource } from '@halcyr/direct-r2-upload';
import { beforeEach, expect, it, vi } from 'vitest';
import type { AccountScope } from '../account/index.ts';
import { createExtractUploader } from './upload.ts';
import { workerFetchError } from './workerRequest.ts';

const send = vi.fn();
const fetchFreshJwt = vi.fn();
let scope: AccountScope | null;
const upload = createExtractUploader({
  extractsUrl: 'http://extracts',
  account: {
    get scope() {
      return scope;
    },
    tokens: { fetchFreshJwt } as never
  },
  uploadDirectToR2: send
});
const bytes = new Uint8Array([1, 2]);
const file: UploadSource = { kind: 'file', path: '/tmp/x', sizeBytes: 2 };

beforeEach(() => {
  scope = { sessionId: 's', isCurrent: () => true, left: new AbortController().signal };
  fetchFreshJwt.mockReset().mockResolvedValue('token');
  send.mockReset().mockResolvedValue({ storageKey: 'key', sizeBytes: 2 });
});

it('uploads the bytes of the window, and files for the host alone', async () => {
  await expect(upload({ extractId: 'e', bytes })).resolves.toEqual({
    ok: true,
    storageKey: 'key',
    sizeBytes: 2
  });
  await upload({ extractId: 'e', source: file }, { allowFile: true });
  const request = { extractsUrl: 'http://extracts', authorization: 'token', extractId: 'e' };
  expect(send.mock.calls).toMatchObject([
    [{ ...request, source: { kind: 'bytes', bytes } }],
    [{ ...request, source: file }]
  ]);
});

it.each<[string, Parameters<typeof upload>]>([
  ['missing_extract_id', [{ bytes }]],
  ['invalid_bytes', [{ extractId: 'e', bytes: [1, 2] }]],
  ['invalid_upload_source', [{ extractId: 'e', bytes, source: file }]],
  ['invalid_upload_source', [{ extractId: 'e', source: { ...file, sizeBytes: 1.5 } }, { allowFile: true }]],
  ['invalid_upload_source', [{ extractId: 'e', source: { ...file, sizeBytes: -1 } }, { allowFile: true }]]
])('refuses with %s', async (error, args) => {
  await expect(upload(...args)).resolves.toEqual({ ok: false, error });
  expect(send).not.toHaveBeenCalled();
});

it('reports what went wrong on the way', async () => {
  send.mockRejectedValueOnce(new UploadError('storage: http_403', 403));
  await expect(upload({ extractId: 'e', bytes })).resolves.toEqual({
    ok: false,
    status: 403,
    error: 'storage: http_403'
  });
  fetchFreshJwt.mockRejectedValue(new Error('session_revoked'));
  await expect(upload({ extractId: 'e', bytes })).resolves.toEqual({
    ok: false,
    error: 'auth_failed: session_revoked'
  });
  scope = null;
  await expect(upload({ extractId: 'e', bytes })).resolves.toEqual({ ok: false, error: 'not_signed_in' });
});

it.each([
  [new DOMException('late', 'TimeoutError'), 'timeout_after_30000ms'],
  [new TypeError('fetch failed'), 'network_error: fetch failed'],
  [new TypeError('fetch failed', { cause: new Error('refused') }), 'network_error: fetch failed (refused)'],
  [
    new TypeError('fetch failed', { cause: new AggregateError([new Error('refused'), new Error('lost')]) }),
    'network_error: fetch failed (refused; lost)'
  ],
  ['odd', 'network_error: odd']
])('words the failure of a request: %s', (error, text) => {
  expect(workerFetchError(error)).toBe(text);
});
