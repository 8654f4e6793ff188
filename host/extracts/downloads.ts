import type { Account } from '../account/index.ts';
import { errorMessage } from '../base/logs.ts';
import type { RequestHandlers } from '../bridge/channels.ts';
import type { SaveFileResult } from '../bridge/types.ts';
import type { SaveDialogOptions, ShellWindow } from '../desktop/types.ts';
import { runArtifactSaveFlow, saveArtifactAtomically, type ArtifactSources } from './artifact.ts';
import type { createDownloadUrls } from './downloadUrl.ts';
import { saveWorkbook } from './excel.ts';
import { streamExtractToFile } from './savedFile.ts';

export interface DownloadOptions {
  window(): Pick<ShellWindow, 'showSaveDialog'> | null;
  account: Pick<Account, 'scope'>;
  urls: ReturnType<typeof createDownloadUrls>;
  reports: ArtifactSources;
}

type Downloads = Pick<
  RequestHandlers,
  'extracts:download' | 'extracts:download-excel' | 'artifacts:download'
>;

/** Saves stored files where the user says; none lands there once that user has signed out. */
export function createDownloads({ window, account, urls, reports }: DownloadOptions): Downloads {
  /** Asks with a dialog on the window, which may not be there. */
  async function withWindow(
    title: string,
    filter: [name: string, extension: string],
    save: (
      choosePath: (filename: string) => Promise<string | null>,
      unwanted: AbortSignal | undefined
    ) => Promise<SaveFileResult>
  ): Promise<SaveFileResult> {
    const shown = window();
    if (!shown) return { ok: false, error: 'main_window_unavailable' };
    const options: SaveDialogOptions = { title, filters: [{ name: filter[0], extensions: [filter[1]] }] };
    const unwanted = account.scope?.left;
    try {
      const saved = await save(async (defaultPath) => {
        const { canceled, filePath } = await shown.showSaveDialog({ ...options, defaultPath });
        return canceled ? null : filePath || null;
      }, unwanted);
      // Whoever comes next needn't hear of it.
      return unwanted?.aborted ? { ok: false, cancelled: true } : saved;
    } catch (error) {
      return { ok: false, error: errorMessage(error) };
    }
  }

  return {
    'extracts:download': (file) =>
      withWindow('Save extract as Parquet', ['Parquet', 'parquet'], (choosePath, unwanted) =>
        runArtifactSaveFlow({
          mint: () => urls.mintExtractDownloadUrl(file?.extractId, file?.shared === true),
          choosePath,
          save: (url, path) => streamExtractToFile(url, path, unwanted)
        })
      ),

    'extracts:download-excel': (file) =>
      withWindow('Save extract as Excel', ['Excel', 'xlsx'], (choosePath, unwanted) =>
        runArtifactSaveFlow({
          mint: () => urls.mintExtractDownloadUrl(file?.extractId, file?.shared === true),
          choosePath: (filename) => choosePath(filename.replace(/\.parquet$/i, '.xlsx')),
          save: (url, path) => saveWorkbook(url, path, unwanted)
        })
      ),

    'artifacts:download': (file) =>
      withWindow('Save report as PDF', ['PDF', 'pdf'], (choosePath, unwanted) =>
        runArtifactSaveFlow({
          mint: () => urls.mintArtifactDownloadUrl(file?.artifactId, file?.shared === true),
          choosePath,
          save: (url, path) => saveArtifactAtomically(url, path, reports, unwanted)
        })
      )
  };
}
