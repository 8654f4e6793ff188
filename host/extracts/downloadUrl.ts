import type { WorkerFailure } from '../bridge/types.ts';
import { isFilled, type WorkerRequest } from './workerRequest.ts';

/** An address that opens one stored file for some minutes. */
export interface ExtractDownloadUrl {
  ok: true;
  url: string;
  filename: string;
}

type Minted = Promise<ExtractDownloadUrl | WorkerFailure>;

const MAX_ARTIFACT_ID = 128;

export function createDownloadUrls(request: WorkerRequest) {
  const mint = async (kind: string, id: string, shared: boolean): Minted => {
    const path = `/${shared ? 'shared-' : ''}${kind}/${encodeURIComponent(id)}/download-url`;
    const answer = await request(path, {}, { withStatusText: kind === 'extracts' });
    return answer.ok ? parseDownloadUrlResponse(answer.data) : answer;
  };

  return {
    async mintExtractDownloadUrl(extractId: unknown, shared = false): Minted {
      if (!isFilled(extractId)) return { ok: false, error: 'missing_extract_id' };
      return mint('extracts', extractId, shared);
    },

    async mintArtifactDownloadUrl(artifactId: unknown, shared = false): Minted {
      if (!isFilled(artifactId) || artifactId.length > MAX_ARTIFACT_ID)
        return { ok: false, error: 'missing_artifact_id' };
      const minted = await mint('artifacts', artifactId, shared);
      return minted.ok ? { ...minted, filename: `report-${artifactId.slice(0, 12)}.pdf` } : minted;
    }
  };
}

export function parseDownloadUrlResponse(data: unknown): ExtractDownloadUrl | WorkerFailure {
  if (typeof data !== 'object' || data === null || Array.isArray(data))
    return { ok: false, error: 'invalid_download_response' };
  const { url, filename } = data as Record<string, unknown>;
  if (!isFilled(url)) return { ok: false, error: 'no_download_url' };
  if (!isFilled(filename)) return { ok: false, error: 'invalid_download_filename' };
  return { ok: true, url, filename };
}
