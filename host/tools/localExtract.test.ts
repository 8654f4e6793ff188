import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DbAdapter } from '@halcyr/adapters/shared';
import { getFunctionName } from 'convex/server';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ExtractUploader } from '../extracts/upload.ts';
import { runLocalExtract } from './localExtract.ts';

let folder: string;
let parquetPath: string;
const upload = vi.fn<ExtractUploader>();
const mutation = vi.fn();
const createDataClient = vi.fn(async () => ({ mutation }) as never);
const trace = vi.fn();
const columnDescriptors = [{ key: 'n', type: 'integer' }];

beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
  folder = mkdtempSync(join(tmpdir(), 'halcyr-test-'));
  parquetPath = join(folder, 'extract.parquet');
  upload.mockReset().mockImplementation(async () => {
    expect(existsSync(parquetPath)).toBe(true);
    return { ok: true, storageKey: 'key', sizeBytes: 5 };
  });
  createDataClient.mockClear();
  mutation.mockReset().mockResolvedValue('extract_1');
  trace.mockReset();
});
afterEach(() => {
  expect(existsSync(parquetPath)).toBe(false);
  rmSync(folder, { recursive: true });
  vi.restoreAllMocks();
});

function run(fields = {}) {
  const adapter = {
    async extract() {
      writeFileSync(parquetPath, 'rows');
      return {
        provider: 'postgres',
        database: 'sales',
        columnDescriptors,
        rowCount: 3,
        sizeBytes: 4,
        parquetPath
      };
    }
  } as unknown as DbAdapter;
  return runLocalExtract(
    { entry: { uri: 'u' }, adapter, input: { connectionId: 'db' }, conversationId: 'c', trace, ...fields },
    { createDataClient, upload }
  );
}
const mutations = () => mutation.mock.calls.map(([reference, args]) => [getFunctionName(reference), args]);

it('records and uploads the file, and tells the agent what it holds', async () => {
  await expect(run({ nonce: 'call' })).resolves.toEqual({
    provider: 'postgres',
    database: 'sales',
    extractId: 'extract_1',
    columns: columnDescriptors,
    rowCount: 3,
    storageKey: 'key',
    sizeBytes: 5
  });
  const row = { conversationId: 'c', toolName: 'extract', columns: columnDescriptors, rowCount: 3 };
  expect(mutations()).toEqual([['src/routes/extracts/mutations:create', { ...row, nonce: 'call' }]]);
  const source = { kind: 'file', path: parquetPath, sizeBytes: 4 };
  expect(upload).toHaveBeenCalledExactlyOnceWith({ extractId: 'extract_1', source }, { allowFile: true });
  expect(trace.mock.calls.map(([phase]) => phase)).toEqual([
    'adapter_start',
    'adapter_complete',
    'extract_row_created',
    'extract_upload_start',
    'extract_upload_complete'
  ]);

  await run({ lineageId: 'root' });
  expect(mutations()[1][1]).toEqual({ ...row, lineageId: 'root' });
});

it.each([
  [{ error: 'x'.repeat(300) }, 'x'.repeat(300), 'x'.repeat(200)],
  [{ error: '', status: 502 }, 'http_502', 'upload_failed'],
  [{ error: '' }, 'http_unknown', 'upload_failed']
])('marks the extract of a failed upload %#', async (failure, told, marked) => {
  upload.mockResolvedValue({ ok: false, ...failure });
  mutation.mockResolvedValueOnce('extract_1').mockRejectedValueOnce(new Error('offline'));
  await expect(run()).rejects.toThrow(new Error(`extract_upload_failed: ${told}`));
  expect(mutations()[1]).toEqual([
    'src/routes/extracts/mutations:markFailed',
    { id: 'extract_1', error: marked }
  ]);
  // The first client's token may have expired during the upload.
  expect(createDataClient).toHaveBeenCalledTimes(2);
});

it('leaves no file when the extract cannot be recorded', async () => {
  mutation.mockRejectedValue(new Error('offline'));
  await expect(run()).rejects.toThrow('offline');
  expect(upload).not.toHaveBeenCalled();
});

it('leaves no file when the application ends during the upload', async () => {
  const before = process.listeners('exit');
  upload.mockImplementation(async () => {
    const [removeFile] = process.listeners('exit').filter((listener) => !before.includes(listener));
    removeFile(0);
    expect(existsSync(parquetPath)).toBe(false);
    return { ok: false, error: 'gone' };
  });
  await expect(run()).rejects.toThrow('gone');
  expect(upload).toHaveBeenCalledOnce();
});
