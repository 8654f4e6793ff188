import { inferColumnTypes } from '$lib/utils/columnTypes';
import {
  downloadRowsAsExcel,
  downloadRowsAsParquet,
  parquetColumnTypes,
  type ExportRequest
} from '$lib/utils/exportRows';
import { formatCell } from '$lib/utils/table';
import type { ResultCard } from './resultCard.svelte';

export type FileFormat = 'parquet' | 'excel';

const WRITERS: Record<FileFormat, (request: ExportRequest) => Promise<void>> = {
  excel: downloadRowsAsExcel,
  parquet: (request) =>
    downloadRowsAsParquet({ ...request, columnTypes: parquetColumnTypes(request.rows, request.columnTypes) })
};

/** Saves a card's rows as files, one of each kind at a time. */
export class RowDownloads {
  readonly running = $state<Record<FileFormat, boolean>>({ parquet: false, excel: false });
  readonly isBusy = $derived(this.running.parquet || this.running.excel);

  async save(format: FileFormat, { rows, columns, toolName }: ResultCard): Promise<void> {
    if (!rows || this.running[format]) return;
    this.running[format] = true;
    try {
      const columnTypes = inferColumnTypes(rows, columns);
      await WRITERS[format]({ filename: toolName || 'extract', columns, rows, columnTypes, formatCell });
    } catch (error) {
      console.error(`[ToolResultBlock] ${format} export failed:`, error);
    } finally {
      this.running[format] = false;
    }
  }
}
