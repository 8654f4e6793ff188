import { closeSync, openSync, writeFileSync } from 'node:fs';

/** Rows on their way into a Parquet file: each line a JSON list of plain values. */
export interface RowFile {
  path: string;
  rowCount: number;
  bytes: number;
  longestLine: number;
}

export interface RowFileWriter {
  add(row: readonly (string | number | null)[]): void;
  close(): RowFile;
}

/**
 * Writes at once instead of in the background: the process has nothing else to do, and while it writes, the
 * database waits with further rows.
 */
export function createRowFile(path: string): RowFileWriter {
  const handle = openSync(path, 'wx', 0o600);
  const file: RowFile = { path, rowCount: 0, bytes: 0, longestLine: 0 };
  // Lines go into bytes one by one: joining thousands of short texts first takes several times as long.
  const buffer = Buffer.allocUnsafe(1024 * 1024);
  let used = 0;
  const flush = () => {
    writeFileSync(handle, buffer.subarray(0, used));
    used = 0;
  };
  return {
    add(row) {
      const line = `${JSON.stringify(row)}\n`;
      const longest = 3 * line.length;
      if (longest > buffer.length - used) flush();
      if (longest > buffer.length) writeFileSync(handle, line);
      else used += buffer.write(line, used);
      file.rowCount++;
      file.bytes += line.length;
      if (line.length > file.longestLine) file.longestLine = line.length;
    },
    close() {
      flush();
      closeSync(handle);
      return file;
    }
  };
}
