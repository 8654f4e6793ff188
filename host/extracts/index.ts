import type { Account } from '../account/index.ts';
import type { Settings } from '../base/settings.ts';
import type { RequestHandlers } from '../bridge/channels.ts';
import type { ShellWindow } from '../desktop/types.ts';
import { createDownloads } from './downloads.ts';
import { createDownloadUrls } from './downloadUrl.ts';
import { createExtractRows } from './extractRows.ts';
import { streamExtractToFile } from './savedFile.ts';
import { createShareResponse } from './shareResponse.ts';
import { createExtractUploader, type ExtractUploader } from './upload.ts';
import { createWorkerRequest } from './workerRequest.ts';

export interface ExtractsOptions {
  settings: Pick<Settings, 'extractsBaseUrl' | 'storageHosts'>;
  isDev: boolean;
  account: Pick<Account, 'scope' | 'tokens'>;
  /** The window that save dialogs belong to, or null while there is none. */
  window(): Pick<ShellWindow, 'showSaveDialog'> | null;
}

/** The extracts service, downloads and exports. */
export interface ExtractsRoom
  extends
    Pick<ReturnType<typeof createExtractRows>, 'fetchExtractRows'>,
    Pick<ReturnType<typeof createDownloadUrls>, 'mintExtractDownloadUrl'> {
  handlers: Partial<RequestHandlers>;
  uploadExtractParquet: ExtractUploader;
  streamExtractToFile: typeof streamExtractToFile;
}

/** Services on this computer speak plain HTTP, and their storage does too. */
const isOnThisComputer = (url: string) => /^http:\/\/(127\.0\.0\.1|localhost|\[::1\])[:/]/.test(`${url}/`);

export function createExtracts({ settings, isDev, account, window }: ExtractsOptions): ExtractsRoom {
  const worker = { extractsUrl: settings.extractsBaseUrl, account };
  const request = createWorkerRequest(worker);
  const uploadExtractParquet = createExtractUploader(worker);
  const rows = createExtractRows(request);
  const urls = createDownloadUrls(request);
  const reports = {
    hosts: settings.storageHosts,
    allowLocal: isDev || isOnThisComputer(settings.extractsBaseUrl)
  };
  return {
    handlers: {
      'extracts:upload': (file) => uploadExtractParquet(file),
      'extracts:get-rows': rows.fetchExtractRows,
      'extracts:get-shared-rows': rows.fetchSharedExtractRows,
      'extracts:diff': rows.fetchExtractDiff,
      'extracts:share-response': createShareResponse(request),
      ...createDownloads({ window, account, urls, reports })
    },
    uploadExtractParquet,
    fetchExtractRows: rows.fetchExtractRows,
    mintExtractDownloadUrl: urls.mintExtractDownloadUrl,
    streamExtractToFile
  };
}
