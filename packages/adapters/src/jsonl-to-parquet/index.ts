import { runInProcess } from '../extract/runInProcess.ts';
import type { ParquetContent } from '../shared/contract.ts';

export { createJsonlWriter, type JsonlWriter } from './createJsonlWriter.ts';

/**
 * Turns a file of one JSON object a line into a Parquet file. Lists and records are stored as JSON text, and a
 * column of mixed kinds as text. A malformed line fails the conversion, which then leaves no file behind.
 */
export function jsonlToParquet(jsonlPath: string, parquetPath: string): Promise<ParquetContent> {
  return runInProcess({ kind: 'jsonl', jsonlPath }, parquetPath);
}
