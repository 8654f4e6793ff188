import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { uploadDirectToR2, type UploadSource } from './index.ts';

let server: Server;
let address: string;
let calls: { call: string; authorization?: string; length?: string; body: string }[];
/** Statuses to answer with instead, by the call. */
let failures: Record<string, number[]>;

beforeEach(async () => {
  calls = [];
  failures = {};
  server = createServer(async (request, response) => {
    const call = `${request.method} ${request.url}`;
    const { authorization, 'content-length': length } = request.headers;
    calls.push({ call, authorization, length, body: await text(request) });
    const status = failures[call]?.shift();
    if (status) return response.writeHead(status).end('no');
    const answers: Record<string, object> = {
      'POST /extracts/a%2Fb/upload-url': { url: `${address}/put` },
      'POST /extracts/a%2Fb/upload-complete': { storageKey: 'key', sizeBytes: 5 }
    };
    response.end(JSON.stringify(answers[call] ?? {}));
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterEach(() => void server.close());

const upload = (source: UploadSource) =>
  uploadDirectToR2({ extractsUrl: address, authorization: 'token', extractId: 'a/b', source });
const bytes: UploadSource = { kind: 'bytes', bytes: new TextEncoder().encode('hello') };

test('a file goes to storage by the address that the service mints, and only the service sees the token', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'upload-'));
  const path = join(folder, 'file');
  writeFileSync(path, 'hello');
  await expect(upload({ kind: 'file', path, sizeBytes: 5 })).resolves.toEqual({
    storageKey: 'key',
    sizeBytes: 5
  });
  await expect(upload({ kind: 'file', path, sizeBytes: 6 })).rejects.toThrow('changed');
  rmSync(folder, { recursive: true });
  expect(calls).toMatchObject([
    { call: 'POST /extracts/a%2Fb/upload-url', authorization: 'Bearer token', body: '{"sizeBytes":5}' },
    { call: 'PUT /put', authorization: undefined, length: '5', body: 'hello' },
    { call: 'POST /extracts/a%2Fb/upload-complete', authorization: 'Bearer token' }
  ]);
});

test('an upload that outlives its token goes on with a new one', async () => {
  let count = 0;
  const renewAuthorization = vi.fn(async () => `token ${++count}`);
  renewAuthorization.mockRejectedValueOnce(new Error('offline'));
  const request = { extractsUrl: address, authorization: 'token', extractId: 'a/b', source: bytes };
  await uploadDirectToR2({ ...request, renewAuthorization });
  expect(calls.map(({ authorization }) => authorization)).toEqual([
    'Bearer token',
    undefined,
    'Bearer token 1'
  ]);
});

test('a busy storage is tried again with a new address', async () => {
  failures['PUT /put'] = [503];
  await expect(upload(bytes)).resolves.toMatchObject({ storageKey: 'key' });
  expect(calls.map(({ call }) => call.split('/').at(-1))).toEqual([
    'upload-url',
    'put',
    'upload-url',
    'put',
    'upload-complete'
  ]);
});

test('a refusal is told at once, with its status', async () => {
  failures['PUT /put'] = [403];
  await expect(upload(bytes)).rejects.toMatchObject({ status: 403, message: 'storage: http_403 no' });
  expect(calls).toHaveLength(2);
});
