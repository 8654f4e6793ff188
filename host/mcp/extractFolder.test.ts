import { mkdtempSync, readdirSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createExtractFolder } from './extractFolder.ts';

const MB = 1024 * 1024;
let folder: string;
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'halcyr-extracts-'))));
afterEach(() => rmSync(folder, { recursive: true, force: true }));

function open(filename: string, sizeBytes = 1) {
  const streamExtractToFile = vi.fn(async (_url: string, path: string) => {
    writeFileSync(path, '');
    truncateSync(path, sizeBytes);
    return { ok: true as const, sizeBytes };
  });
  const mintExtractDownloadUrl = async () => ({ ok: true as const, url: 'u', filename });
  return {
    streamExtractToFile,
    ...createExtractFolder(folder, { mintExtractDownloadUrl, streamExtractToFile })
  };
}

it('keeps to 512 MiB with the newest file, whose size counts too', async () => {
  const { download } = open('a', 200 * MB);
  for (const id of ['1', '2', '3']) await download(id);
  expect(readdirSync(folder)).toEqual(['2-a', '3-a']);
  await open('b', 600 * MB).download('4');
  expect(readdirSync(folder)).toEqual(['4-b']);
});

it('loads an extract once for all who ask at the same time', async () => {
  const { download, streamExtractToFile } = open('a');
  const [first, second] = await Promise.all([download('1'), download('1')]);
  expect(second).toEqual(first);
  expect(streamExtractToFile).toHaveBeenCalledOnce();
});

it('cuts a name that would be too long for a file, at its beginning', async () => {
  const { filename } = await open(`${'قائمة '.repeat(40)}.parquet`).download('j57'.padEnd(32, 'x'));
  expect(Buffer.byteLength(filename)).toBeLessThan(180);
  expect(filename).toMatch(/قائمة \.parquet$/);
});
