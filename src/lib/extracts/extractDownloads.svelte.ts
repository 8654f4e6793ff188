import { desktopBridge } from '$lib/desktopBridge';

export type ExtractFileFormat = 'excel' | 'parquet';

const FILES = {
  excel: { save: () => desktopBridge.extracts.downloadExcel, log: 'excel download failed:' },
  parquet: { save: () => desktopBridge.extracts.download, log: 'extract parquet download failed:' }
};

/** Saves a stored extract where the user says, one file of each kind at a time. */
export class ExtractDownloads {
  readonly running = $state<Record<ExtractFileFormat, boolean>>({ excel: false, parquet: false });
  readonly isBusy = $derived(this.running.excel || this.running.parquet);
  /** The last one couldn't be saved. */
  hasFailed = $state(false);

  async save(format: ExtractFileFormat, file: { extractId: string; shared: boolean }): Promise<void> {
    if (this.running[format]) return;
    const { save, log } = FILES[format];
    this.running[format] = true;
    this.hasFailed = false;
    try {
      const result = await save()(file);
      // The window says where it is, as of the files that its browser saves.
      if (result.ok) dispatchEvent(new CustomEvent('filesaved', { detail: result.filePath }));
      else if (!result.cancelled) throw result.error;
    } catch (error) {
      console.error(`[ToolResultBlock] ${log}`, error);
      this.hasFailed = true;
    } finally {
      this.running[format] = false;
    }
  }
}
