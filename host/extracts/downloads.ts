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
  urls: ReturnType<typeof createDownloadUrls>;
  reports: ArtifactSources;
}

type Downloads = Pick<
  RequestHandlers,
  'extracts:download' | 'extracts:download-excel' | 'artifacts:download'
>;

/** Saves stored files where the user says. */
export function createDownloads({ window, urls, reports }: DownloadOptions): Downloads {
  /** Asks with a dialog on the window, which may not be there. */
  async function withWindow(
    title: string,
    filter: [name: string, extension: string],
    save: (choosePath: (filename: string) => Promise<string | null>) => Promise<SaveFileResult>
  ): Promise<SaveFileResult> {
    const shown = window();
    if (!shown) return { ok: false, error: 'main_window_unavailable' };
    const options: SaveDialogOptions = { title, filters: [{ name: filter[0], extensions: [filter[1]] }] };
    try {
      return await save(async (defaultPath) => {
        const { canceled, filePath } = await shown.showSaveDialog({ ...options, defaultPath });
        return canceled ? null : filePath || null;
      });
    } catch (error) {
      return { ok: false, error: errorMessage(error) };
    }
  }

  return {
    'extracts:download': (file) =>
      withWindow('Save extract as Parquet', ['Parquet', 'parquet'], (choosePath) =>
        runArtifactSaveFlow({
          mint: () => urls.mintExtractDownloadUrl(file?.extractId, file?.shared === true),
          choosePath,
          save: streamExtractToFile
        })
      ),

    'extracts:download-excel': (file) =>
      withWindow('Save extract as Excel', ['Excel', 'xlsx'], (choosePath) =>
        runArtifactSaveFlow({
          mint: () => urls.mintExtractDownloadUrl(file?.extractId, file?.shared === true),
          choosePath: (filename) => choosePath(filename.replace(/\.parquet$/i, '.xlsx')),
          save: saveWorkbook
        })
      ),

    'artifacts:download': (file) =>
      withWindow('Save report as PDF', ['PDF', 'pdf'], (choosePath) =>
        runArtifactSaveFlow({
          mint: () => urls.mintArtifactDownloadUrl(file?.artifactId, file?.shared === true),
          choosePath,
          save: (url, path) => saveArtifactAtomically(url, path, reports)
        })
      )
  };
}
