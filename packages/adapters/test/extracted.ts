import { readFileSync, rmSync, statSync } from 'node:fs';
import { parquetReadObjects } from 'hyparquet';
import type { ExtractFileResult } from '../src/shared/index.ts';

/** The rows of an extract's file, which only its owner may read; the file is deleted. */
export async function takeRows({
  parquetPath,
  sizeBytes
}: Pick<ExtractFileResult, 'parquetPath' | 'sizeBytes'>): Promise<Record<string, any>[]> {
  const { mode, size } = statSync(parquetPath);
  if ((mode & 0o777) !== 0o600 || size !== sizeBytes) throw new Error(`mode ${mode}, ${size} bytes`);
  const bytes = readFileSync(parquetPath);
  rmSync(parquetPath);
  return parquetReadObjects({ file: bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.length) });
}
