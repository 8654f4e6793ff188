import { uploadDirectToR2, type UploadSource } from '@halcyr/direct-r2-upload';
import type { ExtractUploadResult, WorkerFailure } from '../bridge/types.ts';
import { authorize, workerFetchError, type WorkerOptions } from './workerRequest.ts';

export interface UploadOptions extends WorkerOptions {
  uploadDirectToR2?: typeof uploadDirectToR2;
}

interface Upload {
  extractId?: unknown;
  /** The whole Parquet file, from the window. */
  bytes?: unknown;
  /** A file that the host wrote. */
  source?: unknown;
}

/** Uploads an extract's Parquet file; never fails. Only the host's own callers may name a file. */
export type ExtractUploader = (
  upload: Upload,
  options?: { allowFile?: boolean }
) => Promise<ExtractUploadResult | WorkerFailure>;

export function createExtractUploader(options: UploadOptions): ExtractUploader {
  const { extractsUrl, account, uploadDirectToR2: send = uploadDirectToR2 } = options;

  return async function uploadExtractParquet(upload, { allowFile = false } = {}) {
    const { extractId } = upload ?? {};
    if (typeof extractId !== 'string' || !extractId) return { ok: false, error: 'missing_extract_id' };
    const source = readSource(upload, allowFile);
    if (typeof source === 'string') return { ok: false, error: source };
    const { scope, tokens } = account;
    const authorized = await authorize(account);
    if (!authorized.ok) return authorized;
    try {
      const { storageKey, sizeBytes } = await send({
        extractsUrl,
        authorization: authorized.token,
        // Never with the token of whoever signed in meanwhile.
        renewAuthorization: async () => (scope?.isCurrent() ? tokens.fetchFreshJwt('') : authorized.token),
        extractId,
        source
      });
      return { ok: true, storageKey, sizeBytes };
    } catch (error) {
      const status = statusOf(error) ?? statusOf((error as Error | undefined)?.cause);
      const text = error instanceof Error ? error.message : workerFetchError(error);
      return { ok: false, ...(status !== undefined && { status }), error: text };
    }
  };
}

/** The source to upload, or the code of what is wrong with it. */
function readSource({ bytes, source }: Upload, allowFile: boolean): UploadSource | string {
  if (source !== undefined) return allowFile && isFile(source) ? source : 'invalid_upload_source';
  const isBytes = bytes instanceof ArrayBuffer || ArrayBuffer.isView(bytes);
  return isBytes ? { kind: 'bytes', bytes } : 'invalid_bytes';
}

function isFile(source: unknown): source is Extract<UploadSource, { kind: 'file' }> {
  const { kind, path, sizeBytes } = (source ?? {}) as Record<string, unknown>;
  return (
    kind === 'file' && typeof path === 'string' && Number.isSafeInteger(sizeBytes) && Number(sizeBytes) >= 0
  );
}

function statusOf(error: unknown): number | undefined {
  const status = (error as { status?: unknown } | null | undefined)?.status;
  return typeof status === 'number' ? status : undefined;
}
