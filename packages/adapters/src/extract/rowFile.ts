import { closeSync, openSync, writeFileSync } from 'node:fs';

/** Rows on their way into a Parquet file: JSON lists of rows, each a list of plain values. */
export interface RowFile {
  /** In the order of the rows. */
  paths: string[];
  rowCount: number;
  bytes: number;
  /** No row takes more bytes than this. */
  longestRow: number;
}

export interface RowFileWriter {
  /** Keeps the row, and mends its texts. */
  add(row: (string | number | null)[]): void;
  close(): RowFile;
}

/** Turning some rows into text at once takes much less time than one by one. */
const BATCH_ROWS = 64;
const BATCH_LENGTH = 64 * 1024;
/** The conversion engine holds a good piece of each file in memory at once, or all of a small one. */
const PART_BYTES = 2 * 1024 * 1024;

/**
 * Writes at once instead of in the background: the process has nothing else to do, and while it writes, the
 * database waits with further rows.
 */
export function createRowFile(path: string): RowFileWriter {
  let handle = openSync(path, 'wx', 0o600);
  const file: RowFile = { paths: [path], rowCount: 0, bytes: 0, longestRow: 0 };
  const buffer = Buffer.allocUnsafe(1024 * 1024);
  let used = 0;
  let partBytes = 0;
  let batch: (readonly unknown[])[] = [];
  let batchLength = 0;

  const flush = () => {
    writeFileSync(handle, buffer.subarray(0, used));
    used = 0;
  };
  const write = (text: string) => {
    const longest = 3 * text.length;
    if (longest > buffer.length - used) flush();
    const bytes = longest > buffer.length ? Buffer.from(text) : null;
    if (bytes) writeFileSync(handle, bytes);
    const written = bytes?.length ?? buffer.write(text, used);
    if (!bytes) used += written;
    return written;
  };
  const endPart = () => {
    write(']');
    flush();
    closeSync(handle);
    partBytes = 0;
  };
  const writeBatch = () => {
    if (batch.length === 0) return;
    if (partBytes > PART_BYTES) {
      endPart();
      file.paths.push(`${path}.${file.paths.length}`);
      handle = openSync(file.paths.at(-1)!, 'wx', 0o600);
      write('[');
    } else if (partBytes > 0) write(',');
    const written = write(JSON.stringify(batch).slice(1, -1));
    file.bytes += written;
    partBytes += written;
    file.longestRow = Math.max(file.longestRow, written);
    batch = [];
    batchLength = 0;
  };

  write('[');
  return {
    add(row) {
      file.rowCount++;
      batch.push(row);
      row.forEach((value, index) => {
        if (typeof value !== 'string') return;
        // One half of a surrogate pair would make the whole file unreadable.
        row[index] = value.toWellFormed();
        batchLength += value.length;
      });
      if (batch.length === BATCH_ROWS || batchLength > BATCH_LENGTH) writeBatch();
    },
    close() {
      writeBatch();
      endPart();
      return file;
    }
  };
}
