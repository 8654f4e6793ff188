import { DuckDBInstance } from '@duckdb/node-api';
import ExcelJS from 'exceljs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { inferColumnTypes } from './columnTypes';
import {
  downloadRowsAsExcel,
  downloadRowsAsParquet,
  parquetColumnTypes,
  sanitizeDownloadName,
  type ExportRequest
} from './exportRows';
import type { RowRecord } from './table';

const link = { href: '', download: '', click: vi.fn() };
let files: Blob[];

beforeEach(() => {
  files = [];
  vi.stubGlobal('document', { createElement: () => link });
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => `blob:${files.push(file as Blob)}`);
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation(() => {});
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const formatCell = (value: unknown) =>
  value === null || value === undefined
    ? ''
    : typeof value === 'object'
      ? JSON.stringify(value)
      : String(value);

function requestFor(rows: RowRecord[]): ExportRequest {
  const columns = [...new Set(rows.flatMap(Object.keys))];
  return { filename: 'read', columns, rows, columnTypes: inferColumnTypes(rows, columns), formatCell };
}

/** The saved file's columns as DuckDB reads them, each with its type. */
async function readParquet(): Promise<Record<string, [type: string, values: unknown[]]>> {
  const folder = await mkdtemp(join(tmpdir(), 'rows-'));
  try {
    const path = join(folder, 'rows.parquet');
    await writeFile(path, Buffer.from(await files[0].arrayBuffer()));
    const connection = await (await DuckDBInstance.create()).connect();
    const result = await connection.runAndReadAll(`select * from '${path}'`);
    const columns = result.getColumns();
    return Object.fromEntries(
      result.columnNames().map((name, at) => [name, [String(result.columnTypes()[at]), columns[at]]])
    );
  } finally {
    await rm(folder, { recursive: true });
  }
}

async function openSheet(): Promise<ExcelJS.Worksheet> {
  const workbook = new ExcelJS.Workbook();
  await workbook.xlsx.load(await files[0].arrayBuffer());
  return workbook.worksheets[0];
}

async function readExcel(): Promise<unknown[][]> {
  const rows: unknown[][] = [];
  const sheet = await openSheet();
  sheet.eachRow({ includeEmpty: true }, (row) => {
    rows.push(Array.from({ length: sheet.columnCount }, (_, at) => row.getCell(at + 1).value));
  });
  return rows;
}

const ROWS: RowRecord[] = [
  {
    id: 1,
    wide: '9007199254740993',
    price: 12.5,
    paid: true,
    at: '2024-01-02 10:30:00',
    note: '=1+1',
    tags: ['a', { b: 1 }]
  },
  {
    id: 2,
    wide: '-9223372036854775808',
    price: 3,
    paid: null,
    at: '2024-06-30T10:30:00+02',
    note: 'ليلى <b>'
  },
  { id: null, wide: null, price: null, paid: false, at: '2024-02-30', note: '' }
];

test('a Parquet file holds the same values in other software', async () => {
  await downloadRowsAsParquet(requestFor(ROWS));
  expect(link.download).toBe('read.parquet');
  expect(await readParquet()).toEqual({
    id: ['BIGINT', [1n, 2n, null]],
    wide: ['VARCHAR', ['9007199254740993', '-9223372036854775808', null]],
    price: ['DOUBLE', [12.5, 3, null]],
    paid: ['BOOLEAN', [true, null, false]],
    at: ['VARCHAR', ROWS.map((row) => row.at)],
    note: ['VARCHAR', ROWS.map((row) => row.note)],
    tags: ['VARCHAR', ['["a",{"b":1}]', null, null]]
  });
});

test('a workbook holds the same values in other software', async () => {
  const long = 'x'.repeat(40_000);
  const request = requestFor([
    ...ROWS,
    { id: 4111111111111111, at: '0001-01-01', note: long },
    { note: '_x0041_', at: '2024-12-31 23:59:59.999999' }
  ]);
  await downloadRowsAsExcel({ ...request, columnTypes: { ...request.columnTypes, at: 'date' } });
  expect(link.download).toBe('read.xlsx');
  const [header, ...rows] = await readExcel();
  expect(header).toEqual(Object.keys(ROWS[0]));
  expect(rows.slice(0, 3)).toEqual([
    [1, '9007199254740993', 12.5, true, new Date('2024-01-02T10:30:00Z'), '=1+1', '["a",{"b":1}]'],
    [2, '-9223372036854775808', 3, null, new Date('2024-06-30T08:30:00Z'), 'ليلى <b>', null],
    [null, null, null, false, '2024-02-30', expect.toBeOneOf([null, '']), null]
  ]);
  expect([rows[3][0], rows[3][4]]).toEqual(['4111111111111111', '0001-01-01']);
  expect(rows[4][4]).toEqual(new Date('2024-12-31T23:59:59.999Z'));
  expect(rows[3][5]).toHaveLength(32_767);
  expect(rows[4][5]).toBe('_x0041_');
  // Room for every digit of a date.
  expect((await openSheet()).getColumn(5).width).toBeGreaterThan('2024-12-31 23:59:59.999'.length);
});

test('a workbook shows every digit of a barcode', async () => {
  await downloadRowsAsExcel(requestFor([{ barcode: 4006381333931 }]));
  const sheet = await openSheet();
  expect(sheet.getCell('A2')).toMatchObject({ value: 4006381333931, numFmt: '0' });
  expect(sheet.getColumn(1).width).toBeGreaterThan(13);
});

test('what is called as something that every object has is a name and a text like others', async () => {
  const rows = JSON.parse('[{"__proto__":"constructor","toString":"__proto__","constructor":"toString"}]');
  const names = ['__proto__', 'toString', 'constructor'];
  const texts = ['constructor', '__proto__', 'toString'];
  await downloadRowsAsExcel(requestFor(rows));
  expect(await readExcel()).toEqual([names, texts]);
  files = [];
  await downloadRowsAsParquet(requestFor(rows));
  expect(Object.entries(await readParquet())).toEqual(
    names.map((name, at) => [name, ['VARCHAR', [texts[at]]]])
  );
});

describe('a later value that the inferred type cannot hold', () => {
  test.each<[later: unknown, type: string, value: unknown]>([
    [2.5, 'DOUBLE', 2.5],
    ['9007199254740993', 'BIGINT', 9007199254740993n],
    [1e20, 'DOUBLE', 1e20],
    ['007', 'VARCHAR', '007'],
    ['', 'VARCHAR', ''],
    [true, 'VARCHAR', 'true'],
    [null, 'BIGINT', null]
  ])('after integers: %j', async (later, type, value) => {
    const rows = [...Array.from({ length: 60 }, (_, n) => ({ n })), { n: later }];
    const request = requestFor(rows);
    expect(request.columnTypes.n).toBe('integer');
    await downloadRowsAsParquet({ ...request, columnTypes: parquetColumnTypes(rows, request.columnTypes) });
    const { n } = await readParquet();
    expect([n[0], n[1].at(-1)]).toEqual([type, value]);
  });

  test('left at that type, it is converted as far as it goes', async () => {
    const values = [' 12 ', '12.9', '', 'abc', 2.5, true, '99999999999999999999', [5], null];
    const rows = values.map((n) => ({ n, yes: 'true' }));
    await downloadRowsAsParquet({ ...requestFor(rows), columnTypes: { n: 'integer', yes: 'boolean' } });
    const { n, yes } = await readParquet();
    expect(n[1]).toEqual([12n, 12n, 0n, null, 2n, 1n, null, null, null]);
    expect(yes[1][0]).toBeNull();
  });
});

test.each([
  [' report: Q1?.. ', 'report Q1'],
  ['a/b\\c\u0007 \t d', 'abc d'],
  ['?*', 'extract']
])('a file name of %j', (name, expected) => {
  expect(sanitizeDownloadName(name)).toBe(expected);
});
