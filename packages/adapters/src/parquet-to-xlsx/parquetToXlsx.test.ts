import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DuckDBInstance } from '@duckdb/node-api';
import exceljs from 'exceljs';
import { afterAll, expect, it } from 'vitest';
import { parquetToXlsx } from './index.ts';

const folder = mkdtempSync(join(tmpdir(), 'halcyr-xlsx-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** The sheet of the workbook made from the rows of an SQL query. */
async function openSheet(query: string, name = 'rows.parquet') {
  const source = join(folder, name);
  const target = join(folder, 'rows.xlsx');
  const engine = await (await DuckDBInstance.create(':memory:')).connect();
  await engine.run(`copy (${query}) to '${source.replaceAll("'", "''")}' (format parquet)`);
  engine.closeSync();
  rmSync(target, { force: true });
  await parquetToXlsx(source, target);
  const workbook = new exceljs.Workbook();
  await workbook.xlsx.readFile(target);
  return workbook.worksheets[0];
}

/** The same, row by row. */
async function sheetOf(query: string, name?: string) {
  const rows: unknown[][] = [];
  (await openSheet(query, name)).eachRow((row) => rows.push((row.values as unknown[]).slice(1)));
  return rows;
}

it('writes each value as the kind of cell that keeps it whole', async () => {
  const cases: [sql: string, cell: unknown][] = [
    ['7::integer as \'say "hi"\'', 7],
    ['9007199254740993::bigint as wide', '9007199254740993'],
    ['4111111111111111::decimal(16,0) as card', '4111111111111111'],
    ['-1200::bigint as amount', -1200],
    ['1234.5::decimal(18,2) as money', 1234.5],
    ['1234567890123456.78::decimal(20,2) as fortune', '1234567890123456.78'],
    ['66.6666666666666667::decimal(18,16) as percent', 200 / 3],
    ['true as flag', true],
    ["'nan'::double as nothing", 'nan'],
    ["date '2024-02-29' as day", new Date('2024-02-29')],
    ["date '1900-01-01' as never", '1900-01-01'],
    ["date 'infinity' as forever", 'infinity'],
    ["timestamp '2024-12-31 23:59:59.999999' as late", new Date('2024-12-31T23:59:59.999Z')],
    ["timestamp '1969-12-31 23:59:59.999999' as earlier", new Date('1969-12-31T23:59:59.999Z')],
    ["{'a': 1, 'b': ['x']} as record", '{"a":1,"b":["x"]}'],
    ['[9007199254740993::bigint] as list', '[9007199254740993]'],
    ["'=1+1 <&> عميل' as formula", '=1+1 <&> عميل'],
    // The reader leaves such codes as they are.
    ["'a' || chr(11) || chr(65535) || '_x0041_x0042_' as odd", 'a_x000B__xFFFF__x005F_x0041_x005F_x0042_'],
    ["length(repeat('x', 40000)) as size", 40000]
  ];
  const [names, values] = await sheetOf(`select ${cases.map(([sql]) => sql)}`, "it's rows.parquet");
  expect(names.slice(0, 2)).toEqual(['say "hi"', 'wide']);
  expect(values).toEqual(cases.map(([, cell]) => cell));
});

it('shows every digit of a barcode, and leaves large amounts to be added up', async () => {
  const sheet = await openSheet('select 4006381333931 as barcode, 250000000000::decimal(12,0) as rupiah');
  expect(sheet.getCell('A2')).toMatchObject({ value: 4006381333931, numFmt: '0' });
  expect(sheet.getCell('B2').value).toBe(250_000_000_000);
  expect(sheet.getColumn(1).width).toBeGreaterThan(13);
});

it('cuts a text where every program would refuse it, between two characters', async () => {
  const [, texts] = await sheetOf(
    `select repeat('x', 40000), repeat('😀', 20000), repeat('ع', 32767), repeat('😀', 16383) || 'x'`
  );
  const lengths = texts.map((text) => String(text).length);
  expect(lengths).toEqual([32_767, 32_765, 32_767, 32_767]);
  expect(texts.map((text) => String(text).endsWith('…'))).toEqual([true, true, false, false]);
  expect(String(texts[1]).isWellFormed()).toBe(true);
});

it('keeps the order of many rows, and the place of those without a value, whatever the columns are called', async () => {
  const rows = await sheetOf(
    'select i::integer as n, case when i % 2 = 0 then i::integer end as file_row_number from range(50000) r(i)'
  );
  expect(rows).toHaveLength(50_001);
  expect(rows.slice(1).every(([id], index) => id === index)).toBe(true);
  expect(rows[50_000]).toEqual([49_999]);
});

it('leaves nothing behind when the file is no Parquet file', async () => {
  const target = join(folder, 'none.xlsx');
  await expect(parquetToXlsx(import.meta.filename, target)).rejects.toThrow();
  expect(existsSync(target)).toBe(false);
});
