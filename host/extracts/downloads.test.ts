import { MAX_PDF_BYTES } from '@halcyr/shared/reportLimits';
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import fs from 'node:fs/promises';
import { createServer, type ServerResponse } from 'node:http';
import { syncBuiltinESMExports } from 'node:module';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { fetchArtifact, isAllowedArtifactUrl, saveArtifactAtomically } from './artifact.ts';
import { createDownloads } from './downloads.ts';
import { createDownloadUrls } from './downloadUrl.ts';
import { saveWorkbook } from './excel.ts';
import { createExtractRows } from './extractRows.ts';
import { removeLeftRows } from './leftovers.ts';
import { streamExtractToFile } from './savedFile.ts';
import { createWorkerRequest } from './workerRequest.ts';

type Reply = (response: ServerResponse) => void;

const server = createServer((request, response) => {
  asked.push(request.url!);
  (replies.get(request.url!) ?? replies.get('*')!)(response);
});
const asked: string[] = [];
const replies = new Map<string, Reply>();
let base: string;
let folder: string;

const json =
  (value: unknown): Reply =>
  (response) =>
    response.end(JSON.stringify(value));
const status =
  (code: number, text = '', headers = {}): Reply =>
  (response) =>
    response.writeHead(code, headers).end(text);
const pdf = (bytes: Buffer | string, headers = {}): Reply =>
  status(200, bytes as string, { 'Content-Type': 'Application/PDF; charset=x', ...headers });

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => void server.close());
beforeEach(() => {
  asked.length = 0;
  replies.clear();
  folder = mkdtempSync(join(tmpdir(), 'halcyr-downloads-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const request = () =>
  createWorkerRequest({
    extractsUrl: base,
    account: { scope: {}, tokens: { fetchFreshJwt: async () => 'token' } } as never
  });
const local = { hosts: ['.storage.example'], allowLocal: true };

it("makes an own extract's page fit, and checks a colleague's", async () => {
  const rows = createExtractRows(request());
  replies.set('*', json({ rows: [{ a: 1 }], offset: '10', limit: 5, total: 20 }));
  await expect(rows.fetchExtractRows({ extractId: 'a/b', offset: 10 })).resolves.toEqual({
    ok: true,
    rows: [{ a: 1 }],
    offset: 10,
    limit: 5,
    total: 20
  });
  const shared = await rows.fetchSharedExtractRows({ sharedExtractId: 's', limit: 5 });
  expect(shared).toEqual({ ok: false, error: 'invalid_offset' });
  expect(asked).toEqual(['/extracts/a%2Fb/rows?offset=10', '/shared-extracts/s/rows?limit=5']);
});

it('compares by every key column in its order, and hands on why it could not', async () => {
  const rows = createExtractRows(request());
  replies.set(
    '*',
    json({ strategy: 'key', keyColumns: ['region', 'id'], counts: { added: 2 }, changes: null })
  );
  const versions = { aId: 'old', bId: 'new', keyColumns: ['region', 'id'] };
  await expect(rows.fetchExtractDiff(versions)).resolves.toEqual({
    ok: true,
    strategy: 'key',
    keyColumns: ['region', 'id'],
    counts: { added: 2, removed: 0, changed: 0 },
    changes: [],
    truncated: false
  });
  expect(asked).toEqual(['/extracts/old/diff/new?key=region&key=id']);
  replies.set('*', status(413, 'Too many rows.'));
  const refused = await rows.fetchExtractDiff({ aId: 'a', bId: 'b' });
  expect(refused).toEqual({ ok: false, status: 413, error: 'Too many rows.' });
});

it.each([
  ['https://x.storage.example/a', true, true],
  ['https://x.storage.example.evil/a', false, false],
  ['https://me:secret@x.storage.example/a', false, false],
  ['http://x.storage.example/a', false, false],
  ['http://127.0.0.1:1/a', false, true],
  ['http://[::1]:1/a', false, true],
  ['/a', false, false]
])('a report may come from %s: %s, with services of this computer: %s', (url, usually, locally) => {
  expect(isAllowedArtifactUrl(url, { hosts: local.hosts })).toBe(usually);
  expect(isAllowedArtifactUrl(url, local)).toBe(locally);
});

it('saves a report that proves to be one, over redirects', async () => {
  const target = join(folder, 'report.pdf');
  const largest = Buffer.alloc(MAX_PDF_BYTES, '%PDF-');
  replies.set('/a', status(302, '', { Location: '/b' })).set('/b', pdf(largest));
  await expect(saveArtifactAtomically(`${base}/a`, target, local)).resolves.toEqual({
    ok: true,
    sizeBytes: MAX_PDF_BYTES
  });
  expect(asked).toEqual(['/a', '/b']);
  expect(readFileSync(target).equals(largest)).toBe(true);
});

it.each<[string, Reply]>([
  ['artifact_download_host_not_allowed', status(302, '', { Location: 'http://evil.example/' })],
  ['artifact_download_redirect_missing_location', status(307)],
  ['artifact_download_too_many_redirects', status(301, '', { Location: '/again' })],
  ['artifact_download_failed_http_403', status(403, 'expired')],
  ['artifact_download_invalid_mime', status(200, '%PDF-', { 'Content-Type': 'text/plain' })],
  ['artifact_download_too_large', pdf('%PDF-', { 'Content-Length': MAX_PDF_BYTES + 1 })],
  [
    'artifact_download_too_large',
    (response) => {
      response.writeHead(200, { 'Content-Type': 'application/pdf' });
      response.end(Buffer.alloc(MAX_PDF_BYTES + 1));
    }
  ],
  ['artifact_download_invalid_pdf', pdf('%PDF')]
])('refuses another answer with %s and leaves nothing behind', async (error, reply) => {
  replies.set('*', reply);
  await expect(saveArtifactAtomically(base, join(folder, 'a.pdf'), local)).resolves.toEqual({
    ok: false,
    error
  });
  expect(readdirSync(folder)).toEqual([]);
  if (error.endsWith('redirects')) expect(asked).toHaveLength(5);
  else await expect(fetchArtifact('http://evil.example/', { hosts: [] })).rejects.toThrow('not_allowed');
});

it('puts an extract in its place only when it is whole', async () => {
  const name = `${'ص'.repeat(120)}.parquet`;
  const target = join(folder, name);
  writeFileSync(target, 'old');
  replies.set('*', (response) => {
    response.writeHead(200, { 'Content-Length': 100 });
    response.write('PAR1', () => response.destroy());
  });
  expect(await streamExtractToFile(base, target)).toMatchObject({
    error: expect.stringMatching(/^download_failed: /)
  });
  replies.set('*', status(403));
  const refused = { ok: false, status: 403, error: 'r2_download_failed: http_403' };
  await expect(streamExtractToFile(base, target)).resolves.toEqual(refused);
  expect(readdirSync(folder)).toEqual([name]);
  expect(readFileSync(target, 'utf8')).toBe('old');

  replies.set('*', status(200, 'PAR1'));
  await expect(streamExtractToFile(base, target)).resolves.toEqual({ ok: true, sizeBytes: 4 });
  expect(readFileSync(target, 'utf8')).toBe('PAR1');
  if (process.platform !== 'win32') expect(statSync(target).mode & 0o777).toBe(0o666 & ~process.umask());
});

it('leaves nothing of a download that the end of the application breaks off', async () => {
  const before = process.listeners('exit');
  replies.set('*', (response) => void response.write('half'));
  const saving = streamExtractToFile(base, join(folder, 'rows.parquet'));
  await vi.waitFor(() => expect(readdirSync(folder)).toHaveLength(1));
  const [removeUnfinished] = process.listeners('exit').filter((listener) => !before.includes(listener));
  removeUnfinished(0);
  expect(readdirSync(folder)).toEqual([]);
  server.closeAllConnections();
  await expect(saving).resolves.toMatchObject({ ok: false });
});

it('leaves no workbook and no copy of the rows where the conversion fails', async () => {
  replies.set('*', status(200, 'PAR1'));
  let source = '';
  const convert = async (from: string) => {
    source = from;
    expect(statSync(from).mode & 0o077).toBe(0);
    throw new Error('broken');
  };
  const answer = await saveWorkbook(base, join(folder, 'a.xlsx'), undefined, convert);
  expect(answer).toEqual({ ok: false, error: 'excel_failed: broken' });
  expect(readdirSync(folder)).toEqual([]);
  expect(() => statSync(source)).toThrow('ENOENT');
});

it('saves on a network share too, where nobody may set the rights of a file', async () => {
  for (const name of ['chmod', 'copyFile'] as const)
    vi.spyOn(fs, name).mockRejectedValue(new Error('EPERM: operation not permitted'));
  syncBuiltinESMExports();
  try {
    replies.set('*', status(200, 'PAR1'));
    const convert = async (_: string, workbook: string) => writeFileSync(workbook, 'PK');
    expect(await streamExtractToFile(base, join(folder, 'a.parquet'))).toEqual({ ok: true, sizeBytes: 4 });
    expect(await saveWorkbook(base, join(folder, 'a.xlsx'), undefined, convert)).toEqual({ ok: true });
    expect(readFileSync(join(folder, 'a.xlsx'), 'utf8')).toBe('PK');
  } finally {
    vi.restoreAllMocks();
    syncBuiltinESMExports();
  }
});

it('clears away the rows that a killed host has left, and nothing else', async () => {
  const names = ['halcyr-extract-a.parquet', 'halcyr-xlsx-src-b.parquet', 'halcyr-notes', 'halcyr-xlsx-new'];
  for (const name of names) writeFileSync(join(folder, name), '');
  for (const name of names.slice(0, 3)) utimesSync(join(folder, name), 0, 0);
  await removeLeftRows(folder);
  expect(readdirSync(folder).sort()).toEqual(['halcyr-notes', 'halcyr-xlsx-new']);
});

it('asks where to save before it fetches, and fetches nothing when dismissed', async () => {
  const showSaveDialog = vi.fn().mockResolvedValue({ canceled: true, filePath: '' });
  let window: { showSaveDialog: typeof showSaveDialog } | null = { showSaveDialog };
  const urls = createDownloadUrls(request());
  const downloads = createDownloads({ window: () => window, account: { scope: null }, urls, reports: local });
  replies.set('*', json({ url: `${base}/file`, filename: 'Orders.PARQUET' }));

  const cancelled = { ok: false, cancelled: true };
  expect(await downloads['extracts:download']({ extractId: 'e', shared: 'yes' as never })).toEqual(cancelled);
  expect(await downloads['extracts:download-excel']({ extractId: 'e', shared: true })).toEqual(cancelled);
  expect(await downloads['artifacts:download']({ artifactId: 'a1234567890123' })).toEqual(cancelled);
  expect(showSaveDialog.mock.calls.map(([{ title, defaultPath }]) => [title, defaultPath])).toEqual([
    ['Save extract as Parquet', 'Orders.PARQUET'],
    ['Save extract as Excel', 'Orders.xlsx'],
    ['Save report as PDF', 'report-a12345678901.pdf']
  ]);
  expect(asked).toEqual([
    '/extracts/e/download-url',
    '/shared-extracts/e/download-url',
    '/artifacts/a1234567890123/download-url'
  ]);
  expect(await downloads['artifacts:download']({ artifactId: 'x'.repeat(129) })).toEqual({
    ok: false,
    error: 'missing_artifact_id'
  });
  window = null;
  expect(await downloads['extracts:download']({ extractId: 'e' })).toEqual({
    ok: false,
    error: 'main_window_unavailable'
  });
});

it('saves nothing for somebody who has signed out meanwhile', async () => {
  const leaving = new AbortController();
  const account = { scope: { sessionId: 's', isCurrent: () => true, left: leaving.signal } };
  const filePath = join(folder, 'rows.parquet');
  const showSaveDialog = async () => ({ canceled: false, filePath });
  const urls = createDownloadUrls(request());
  const downloads = createDownloads({ window: () => ({ showSaveDialog }), account, urls, reports: local });
  replies.set('*', json({ url: `${base}/file`, filename: 'rows.parquet' }));
  replies.set('/file', (response) => void response.write('half'));
  const saving = downloads['extracts:download']({ extractId: 'e' });
  await vi.waitFor(() => expect(readdirSync(folder)).toHaveLength(1));
  leaving.abort();
  await expect(saving).resolves.toEqual({ ok: false, cancelled: true });
  expect(readdirSync(folder)).toEqual([]);
});
