import { createReadStream, readdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { storeRecords } from '../extract/storeRecords.ts';
import type { ParquetContent } from '../shared/contract.ts';

/**
 * Turns a file of one JSON object a line into a Parquet file. A malformed line fails the conversion, which then
 * leaves no file behind. The work keeps its process busy: an extract's own is the place for it.
 */
export async function jsonlToParquet(jsonlPath: string, parquetPath: string): Promise<ParquetContent> {
  try {
    return await storeRecords(parquetPath, async (add) => {
      let line = 0;
      for await (const text of linesOf(jsonlPath)) {
        line++;
        if (text.trim()) add(parseRow(text, line));
      }
    });
  } catch (error) {
    rmSync(parquetPath, { force: true });
    throw error;
  } finally {
    const folder = dirname(parquetPath);
    for (const name of readdirSync(folder)) if (name.startsWith('rows.json')) rmSync(join(folder, name));
  }
}

/** Node's own line reader searches a long line from its start with every piece that arrives of it. */
async function* linesOf(path: string): AsyncGenerator<string> {
  let pieces: Buffer[] = [];
  for await (const chunk of createReadStream(path, { highWaterMark: 1024 * 1024 })) {
    let start = 0;
    for (let end; (end = chunk.indexOf('\n', start)) >= 0; start = end + 1) {
      pieces.push(chunk.subarray(start, end));
      yield Buffer.concat(pieces).toString();
      pieces = [];
    }
    pieces.push(chunk.subarray(start));
  }
  yield Buffer.concat(pieces).toString();
}

function parseRow(text: string, line: number): object {
  let row: unknown;
  try {
    row = JSON.parse(text);
  } catch {
    // The parser's own message would repeat a part of the row.
  }
  if (typeof row !== 'object' || row === null || Array.isArray(row)) throw new Error(`malformed_row:${line}`);
  return row;
}
