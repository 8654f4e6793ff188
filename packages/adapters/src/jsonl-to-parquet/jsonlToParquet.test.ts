import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest';
import { takeRows } from '../../test/extracted.ts';
import { storeRecords } from '../extract/storeRecords.ts';
import { createJsonlWriter, jsonlToParquet } from './index.ts';

let folder: string;
// As in the process of an extract.
const umask = process.umask(0o077);
afterAll(() => void process.umask(umask));
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'jsonl-'))));
afterEach(() => rmSync(folder, { recursive: true }));

async function convert(lines: string[]) {
  const jsonlPath = join(folder, 'in.jsonl');
  const parquetPath = join(folder, 'out.parquet');
  const writer = createJsonlWriter(jsonlPath);
  for (const line of lines) await writer.write(`${line}\n`);
  await writer.close();
  expect(statSync(jsonlPath).mode & 0o777).toBe(0o600);
  const content = await jsonlToParquet(jsonlPath, parquetPath);
  const { size: sizeBytes } = statSync(parquetPath);
  return { content, rows: () => takeRows({ parquetPath, sizeBytes }) };
}

test('a column gets its type from all rows, and nothing is lost', async () => {
  const rows: object[] = Array.from({ length: 80_000 }, (_, i) => ({
    i,
    late: null,
    ratio: 1,
    mixed: i,
    '': 'x'
  }));
  rows.push({
    i: 80_000,
    late: 'z',
    ratio: 2.5,
    mixed: { a: 1 },
    A: true,
    a: ['ü', '\ud83d'],
    day: '2024-02-29',
    'q"x': 'half \ud83d'
  });
  const { content, rows: stored } = await convert(rows.map((row) => JSON.stringify(row)));
  expect(content.rowCount).toBe(80_001);
  expect(content.columnDescriptors).toEqual([
    { key: 'i', type: 'integer' },
    { key: 'late', type: 'string' },
    { key: 'ratio', type: 'number' },
    { key: 'mixed', type: 'unknown' },
    { key: 'column', type: 'string' },
    { key: 'A', type: 'boolean' },
    { key: 'a_2', type: 'object' },
    { key: 'day', type: 'date' },
    { key: 'q"x', type: 'string' }
  ]);
  expect(content.columns).toEqual(content.columnDescriptors.map(({ key }) => key));
  const found = await stored();
  expect(found.every(({ i }, index) => i === BigInt(index))).toBe(true);
  expect(readdirSync(folder)).toEqual(['in.jsonl']);
  expect(found.at(-1)).toEqual({
    i: 80_000n,
    late: 'z',
    ratio: 2.5,
    mixed: '{"a":1}',
    column: null,
    A: true,
    a_2: '["ü","\\ud83d"]',
    day: '2024-02-29',
    'q"x': 'half \ufffd'
  });
});

test('a field without a value turns no figures into text', async () => {
  const { columnDescriptors } = await storeRecords(join(folder, 'out.parquet'), async (add) => {
    for (const total of [5, undefined]) add({ total });
  });
  expect(columnDescriptors).toEqual([{ key: 'total', type: 'integer' }]);
});

test('a result without rows still gives a file', async () => {
  const { content, rows } = await convert([]);
  expect(content).toEqual({ columnDescriptors: [], columns: [], rowCount: 0 });
  expect(await rows()).toEqual([]);
});

test('a value of many megabytes fits', async () => {
  const { rows } = await convert([JSON.stringify({ text: 'x'.repeat(35_000_000) })]);
  expect((await rows())[0].text).toHaveLength(35_000_000);
});

test('a malformed line fails without repeating it, and leaves nothing behind', async () => {
  await expect(convert(['{"a":1}', '{"secret'])).rejects.toThrow(/^malformed_row:2$/);
  expect(readdirSync(folder)).toEqual(['in.jsonl']);
});

test('a file that cannot be written fails the write or the close', async () => {
  const writer = createJsonlWriter(join(folder, 'missing', 'in.jsonl'));
  await expect(writer.write('x').then(() => writer.close())).rejects.toThrow('ENOENT');
});
