import { expect, test } from 'vitest';
import { readableCells } from './readableCells';

const shown = (key: string, values: unknown[]) => {
  const format = readableCells(
    values.map((value) => ({ [key]: value })),
    [key]
  );
  return values.map((value) => format(value, key));
};

test.each<[string, unknown[], string[]]>([
  ['revenue', [205534.7, 1000, null, -12], ['205,534.70', '1,000.00', '', '-12.00']],
  ['total', ['12345678901234567.891', 2], ['12,345,678,901,234,567.891', '2.000']],
  ['orders', [1234567, 8], ['1,234,567', '8']],
  ['ratio', [1 / 3, 1500.5], ['0.3333333333333333', '1,500.5']],
  ['customer_id', [10234], ['10234']],
  ['customerId', [10234], ['10234']],
  ['رقم الطلب', [10234], ['10234']],
  ['عدد الطلبات', [10234], ['10,234']],
  ['رقم الأعمال', [10234], ['10,234']],
  ['total_paid', [10234], ['10,234']],
  ['conversions', [10234.5], ['10,234.50']],
  ['y', [2024, 2025], ['2024', '2025']],
  ['code', ['10115', '20095'], ['10115', '20095']],
  ['app_version', ['1.9', '1.10'], ['1.9', '1.10']],
  ['tiny', [1e-9], ['1e-9']],
  ['month', ['2025-10-01T00:00:00Z', '2025-11-01'], ['2025-10-01', '2025-11-01']],
  ['at', ['2025-10-01T00:00:00Z', '2025-10-01T14:30:00Z'], ['2025-10-01 00:00', '2025-10-01 14:30']],
  ['at', ['2025-10-01T14:30:05+02:00'], ['2025-10-01 14:30:05+02:00']],
  ['mixed', [1, 'a', { b: 1 }], ['1', 'a', '{"b":1}']]
])('%s: %j', (key, values, expected) => {
  expect(shown(key, values)).toEqual(expected);
});

test('what comes later and is unlike the first rows loses nothing', () => {
  const format = readableCells(
    [{ total: 1234.5, day: '2025-10-01', at: '2025-10-01T14:30:00Z' }],
    ['total', 'day', 'at']
  );
  expect([
    ['AB12345', { a: 1 }, 0.12345].map((value) => format(value, 'total')),
    format('2025-10-01T09:00:00', 'day'),
    format('2025-10-01T09:00:07Z', 'at')
  ]).toEqual([['AB12345', '{"a":1}', '0.12345'], '2025-10-01T09:00:00', '2025-10-01 09:00:07']);
});
