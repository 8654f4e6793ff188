import { openAsBlob } from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';

export type UploadSource =
  { kind: 'bytes'; bytes: ArrayBuffer | ArrayBufferView } | { kind: 'file'; path: string; sizeBytes: number };

export interface UploadRequest {
  /** Base address of the extracts service. */
  extractsUrl: string;
  /** The session token itself, without a scheme word. */
  authorization: string;
  /** Asked for the token of each call: a long upload may outlive the one it began with. */
  renewAuthorization?: () => Promise<string>;
  extractId: string;
  source: UploadSource;
}

export interface StoredObject {
  storageKey: string;
  sizeBytes: number;
}

export class UploadError extends Error {
  override name = 'UploadError';

  constructor(
    message: string,
    /** The HTTP status of the step that failed, when it got an answer. */
    readonly status?: number,
    options?: ErrorOptions
  ) {
    super(message, options);
  }
}

const RETRY_DELAYS_MS = [500, 2000];
const CALL_TIMEOUT_MS = 30_000;

/**
 * Puts an extract's file straight into object storage: the service mints an address, the bytes go there, and
 * the service then checks the stored object and marks the extract as uploaded.
 */
export async function uploadDirectToR2({
  extractsUrl,
  authorization,
  renewAuthorization = async () => authorization,
  extractId,
  source
}: UploadRequest): Promise<StoredObject> {
  const body = await bodyOf(source);
  const callService = async (step: string, content: object) => {
    const token = await renewAuthorization().catch(() => authorization);
    const response = await send(`${extractsUrl}/extracts/${encodeURIComponent(extractId)}/${step}`, step, {
      method: 'POST',
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: JSON.stringify(content),
      signal: AbortSignal.timeout(CALL_TIMEOUT_MS)
    });
    return (await response.json()) as Record<string, unknown>;
  };

  // Every try asks for an address of its own, since the last one may have expired meanwhile.
  await withRetries(async () => {
    const { url } = await callService('upload-url', { sizeBytes: body.size });
    if (typeof url !== 'string') throw new UploadError('upload-url: no address in the answer');
    const stored = await send(url, 'storage', { method: 'PUT', body });
    await stored.body?.cancel();
  });
  const { storageKey, sizeBytes } = await withRetries(() => callService('upload-complete', {}));
  if (typeof storageKey !== 'string') throw new UploadError('upload-complete: no storage key in the answer');
  return { storageKey, sizeBytes: typeof sizeBytes === 'number' ? sizeBytes : body.size };
}

async function withRetries<T>(run: () => Promise<T>): Promise<T> {
  for (let attempt = 0; ; attempt++) {
    try {
      return await run();
    } catch (error) {
      if (attempt === RETRY_DELAYS_MS.length || !isWorthRetrying(error)) throw error;
      await delay(RETRY_DELAYS_MS[attempt]);
    }
  }
}

/** A file is read while it is sent, so its size doesn't matter to the memory. */
async function bodyOf(source: UploadSource): Promise<Blob> {
  if (source.kind === 'bytes') return new Blob([source.bytes as BlobPart]);
  const file = await openAsBlob(source.path);
  if (file.size !== source.sizeBytes) throw new UploadError('The file has changed since it was measured');
  return file;
}

async function send(url: string, step: string, init: RequestInit): Promise<Response> {
  let response: Response;
  try {
    response = await fetch(url, init);
  } catch (cause) {
    throw new UploadError(`${step}: no answer`, undefined, { cause });
  }
  if (response.ok) return response;
  const text = (await response.text().catch(() => '')).trim().slice(0, 200);
  throw new UploadError(`${step}: http_${response.status}${text && ` ${text}`}`, response.status);
}

function isWorthRetrying(error: unknown): boolean {
  if (!(error instanceof UploadError)) return false;
  if (error.status === undefined) return error.cause !== undefined;
  return error.status === 408 || error.status === 429 || error.status >= 500;
}
