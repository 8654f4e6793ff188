import { runInProcess } from '../extract/runInProcess.ts';

/** Makes a workbook with one sheet of all rows; fails with the engine's error, and then leaves nothing at `target`. */
export async function parquetToXlsx(source: string, target: string, signal?: AbortSignal): Promise<void> {
  await runInProcess({ workbookOf: source }, target, signal);
}
