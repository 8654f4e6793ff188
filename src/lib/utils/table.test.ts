import { expect, test } from 'vitest';
import { inferColumnType, inferColumnTypes } from './columnTypes';
import { padRowIndex, pageRangeFor, pageSpanFor, scrollProgressPct } from './table';
import { rowsToTsv } from './tsv';

test('row numbers, progress and pages', () => {
  expect([padRowIndex(7, 9), padRowIndex(12, 545), padRowIndex(5, 4_000_000), padRowIndex(123, 99)]).toEqual([
    '07',
    '012',
    '0000005',
    '123'
  ]);
  expect([scrollProgressPct(545, 545), scrollProgressPct(600, 545), scrollProgressPct(1, 0)]).toEqual([
    100, 100, 0
  ]);
  expect([pageRangeFor(0, 0, 500), pageRangeFor(499, 501, 500), pageRangeFor(-20, 10, 500)]).toEqual([
    { first: 0, last: -1 },
    { first: 0, last: 1 },
    { first: 0, last: 0 }
  ]);
  expect([
    pageSpanFor(130, 160, 128, 1000),
    pageSpanFor(900, 2000, 128, 1000),
    pageSpanFor(5, 5, 128, 1000),
    pageSpanFor(0, 5, 128, 0)
  ]).toEqual([
    { start: 128, end: 256 },
    { start: 896, end: 1000 },
    { start: 0, end: 0 },
    { start: 0, end: 0 }
  ]);
});

test.each([
  ['integer', [1, 2, null]],
  ['number', [1, 2.5]],
  ['boolean', [true, false]],
  ['date', ['2024-01-02', '2024-01-02 10:30', '2024-01-02T10:30:00.5+05:30']],
  ['string', ['2024-01-02', '2024-01-02Z']],
  ['string', ['2024-1-5', '05/01/2024']],
  ['object', [{ a: 1 }, [2]]],
  ['unknown', [1, 'a']],
  ['unknown', [null, undefined]],
  ['integer', [...Array(50).fill(1), 'a later text']]
])('a column of the type %s', (type, values) => {
  expect(inferColumnType([undefined, ...values.map((value) => ({ value }))], 'value')).toBe(type);
});

test('columns may be called what every object has', () => {
  const rows = [JSON.parse('{"__proto__": 1, "a\\tb": "x\\"y"}'), { constructor: 2 }];
  const keys = ['__proto__', 'constructor', 'toString', 'a\tb'];
  expect(Object.entries(inferColumnTypes(rows, keys))).toEqual([
    ['__proto__', 'integer'],
    ['constructor', 'integer'],
    ['toString', 'unknown'],
    ['a\tb', 'string']
  ]);
  const text = rowsToTsv(keys, rows, (value) => String(value ?? ''));
  expect(text).toBe('__proto__\tconstructor\ttoString\t"a\tb"\n1\t\t\t"x""y"\n\t2\t\t');
});
