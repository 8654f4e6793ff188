import { randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parquetToXlsx } from '@halcyr/adapters/parquet-to-xlsx';
import { errorMessage } from '../base/logs.ts';
import { removeAtExit } from '../base/removeAtExit.ts';
import { saveWhole } from '../base/saveWhole.ts';
import type { WorkerFailure } from '../bridge/types.ts';
import { openStored, writeNew } from './savedFile.ts';

/** Builds a workbook from a stored extract and saves it at `target`; never fails but by its answer. */
export async function saveWorkbook(
  url: string,
  target: string,
  unwanted?: AbortSignal,
  convert: typeof parquetToXlsx = parquetToXlsx
): Promise<{ ok: true } | WorkerFailure> {
  const source = join(tmpdir(), `halcyr-xlsx-src-${randomUUID()}.parquet`);
  const workbook = join(tmpdir(), `halcyr-xlsx-out-${randomUUID()}.xlsx`);
  const callOff = removeAtExit(source, workbook);
  try {
    const stored = await openStored(url, unwanted);
    if (!stored.ok) return stored;
    await writeNew(stored.body, source);
    await convert(source, workbook, unwanted);
    // Copied by the system it would bring its rights along, which a network share may refuse.
    await saveWhole(target, (path) => writeNew(createReadStream(workbook), path), unwanted);
    return { ok: true };
  } catch (error) {
    return { ok: false, error: `excel_failed: ${errorMessage(error)}` };
  } finally {
    for (const path of [source, workbook]) await rm(path, { force: true }).catch(() => {});
    callOff();
  }
}
