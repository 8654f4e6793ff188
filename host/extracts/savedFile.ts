import { createWriteStream } from 'node:fs';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { errorMessage } from '../base/logs.ts';
import { saveWhole } from '../base/saveWhole.ts';
import type { WorkerFailure } from '../bridge/types.ts';

/** Fills a new file piece by piece. */
export const writeNew = (content: Readable, path: string): Promise<void> =>
  pipeline(content, createWriteStream(path, { flags: 'wx', mode: 0o600 }));

/** The open answer of the object storage, or why there is none. */
export async function openStored(
  url: string,
  unwanted?: AbortSignal
): Promise<{ ok: true; body: Readable } | WorkerFailure> {
  const response = await fetch(url, { signal: unwanted });
  if (response.ok && response.body) return { ok: true, body: Readable.fromWeb(response.body as never) };
  const { status } = response;
  const text = await response.text().catch(() => '');
  return { ok: false, status, error: text || `r2_download_failed: http_${status}` };
}

/** Saves a stored extract of any size at `target`; never fails but by its answer. */
export async function streamExtractToFile(
  url: string,
  target: string,
  unwanted?: AbortSignal
): Promise<{ ok: true; sizeBytes: number } | WorkerFailure> {
  try {
    const stored = await openStored(url, unwanted);
    if (!stored.ok) return stored;
    const write = (path: string) => writeNew(stored.body, path);
    return { ok: true, sizeBytes: await saveWhole(target, write, unwanted) };
  } catch (error) {
    return { ok: false, error: `download_failed: ${errorMessage(error)}` };
  }
}
