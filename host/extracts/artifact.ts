import { MAX_PDF_BYTES } from '@halcyr/shared/reportLimits';
import { writeFile } from 'node:fs/promises';
import { saveWhole } from '../base/saveWhole.ts';
import type { SaveFileResult, WorkerFailure } from '../bridge/types.ts';
import type { ExtractDownloadUrl } from './downloadUrl.ts';

const REDIRECTS = [301, 302, 303, 307, 308];
const MAX_REDIRECTS = 4;
const LOOPBACK = ['127.0.0.1', 'localhost', '[::1]'];

/** Where a report may be fetched from. */
export interface ArtifactSources {
  /** Endings of host names, each beginning with a dot. */
  hosts: string[];
  /** Plain HTTP to this computer, for services that run on it. */
  allowLocal?: boolean;
}

export function isAllowedArtifactUrl(text: string, { hosts, allowLocal = false }: ArtifactSources): boolean {
  const url = URL.canParse(text) ? new URL(text) : null;
  if (!url || url.username || url.password) return false;
  if (url.protocol === 'https:') return hosts.some((ending) => url.hostname.endsWith(ending));
  return allowLocal && url.protocol === 'http:' && LOOPBACK.includes(url.hostname);
}

/** Follows redirects by hand, so that each address is checked before it is asked. */
export async function fetchArtifact(
  start: string,
  sources: ArtifactSources,
  unwanted?: AbortSignal
): Promise<Response> {
  let url = start;
  for (let hop = 0; ; hop++) {
    if (!isAllowedArtifactUrl(url, sources)) throw new Error('artifact_download_host_not_allowed');
    const response = await fetch(url, { redirect: 'manual', signal: unwanted });
    if (!REDIRECTS.includes(response.status)) return response;
    await response.body?.cancel();
    if (hop === MAX_REDIRECTS) throw new Error('artifact_download_too_many_redirects');
    const location = response.headers.get('location');
    if (!location) throw new Error('artifact_download_redirect_missing_location');
    url = new URL(location, url).href;
  }
}

async function readPdf(response: Response): Promise<Buffer> {
  const { status, headers, body } = response;
  if (!response.ok || !body) throw new Error(`artifact_download_failed_http_${status}`);
  const type = headers.get('content-type')?.split(';')[0].trim().toLowerCase();
  if (type !== 'application/pdf') throw new Error('artifact_download_invalid_mime');
  if (Number(headers.get('content-length')) > MAX_PDF_BYTES) throw new Error('artifact_download_too_large');

  const pieces: Uint8Array[] = [];
  let size = 0;
  for await (const piece of body as unknown as AsyncIterable<Uint8Array>) {
    size += piece.length;
    if (size > MAX_PDF_BYTES) throw new Error('artifact_download_too_large');
    pieces.push(piece);
  }
  const bytes = Buffer.concat(pieces);
  if (bytes.subarray(0, 5).toString('latin1') !== '%PDF-') throw new Error('artifact_download_invalid_pdf');
  return bytes;
}

/** Saves a report at `target` once it has proved to be one; never fails but by its answer. */
export async function saveArtifactAtomically(
  url: string,
  target: string,
  sources: ArtifactSources,
  unwanted?: AbortSignal
): Promise<{ ok: true; sizeBytes: number } | WorkerFailure> {
  let response: Response | undefined;
  try {
    response = await fetchArtifact(url, sources, unwanted);
    const bytes = await readPdf(response);
    await saveWhole(target, (path) => writeFile(path, bytes, { flag: 'wx', mode: 0o600 }), unwanted);
    return { ok: true, sizeBytes: bytes.length };
  } catch (error) {
    // What was refused is not read to its end.
    if (response?.body && !response.bodyUsed) await response.body.cancel().catch(() => {});
    return { ok: false, error: (error instanceof Error && error.message) || 'artifact_download_failed' };
  }
}

export interface ArtifactSaveSteps {
  mint(): Promise<ExtractDownloadUrl | WorkerFailure>;
  /** Null when the user dismissed the dialog. */
  choosePath(filename: string): Promise<string | null>;
  save(url: string, path: string): Promise<{ ok: true } | WorkerFailure>;
}

/** Fetches nothing before the user has chosen where it goes. */
export async function runArtifactSaveFlow({
  mint,
  choosePath,
  save
}: ArtifactSaveSteps): Promise<SaveFileResult> {
  const minted = await mint();
  if (!minted.ok) return minted;
  const filePath = await choosePath(minted.filename);
  if (!filePath) return { ok: false, cancelled: true };
  const saved = await save(minted.url, filePath);
  return saved.ok ? { ok: true, filePath } : saved;
}
