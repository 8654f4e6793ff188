import type { ExtractColumnType } from '@halcyr/shared/extracts';
import { KPIVisualSchema } from '@halcyr/shared/python-visuals';
import { expect, it } from 'vitest';
import { formatKpi } from './kpi-format.ts';
import { makeTableCellFormatter } from './table-format.ts';

const kpi = (fields: object) =>
  KPIVisualSchema.parse({ kind: 'kpi', title: 'x', value: null, format: 'number', ...fields });
const comparison = { value: 0.1, format: 'percent', decimals: 0, label: 'than 2024' };

it.each<[object, string, string | null]>([
  [{ value: 1234.5 }, '1,234.50', null],
  [{ value: 1234.5, format: 'currency', currency: 'JPY' }, '¥1,234.50', null],
  [{ value: 0.256, format: 'percent', decimals: 1 }, '25.6%', null],
  [{ comparison: { ...comparison, value: -0.001 } }, '—', '0% than 2024'],
  [{ comparison: { ...comparison, label: '', value: null } }, '—', '—']
])('a key figure of %j reads %s', (fields, value, compared) => {
  expect(formatKpi(kpi(fields))).toMatchObject({ value, comparison: compared });
});

it('writes a key figure plainly for a locale that nobody knows', () => {
  expect(formatKpi(kpi({ value: 0.5, format: 'percent' }), 'no_such').value).toBe('0.5');
});

const cell = (type: ExtractColumnType, value: unknown, format?: object, key = 'a') =>
  makeTableCellFormatter({
    columns: [{ key: 'a', type }],
    ...(format && { columnFormats: { a: format } as never }),
    locale: 'en'
  })(value, key);

it.each<[ExtractColumnType, unknown, string, object?]>([
  ['integer', 12345678, '12,345,678'],
  ['number', 1234.567, '1,234.57'],
  ['number', 0.000123456, '0.0001235'],
  ['number', 1e21, '1e+21'],
  ['string', 5, '5'],
  ['boolean', true, 'true'],
  ['object', { a: [1] }, '{"a":[1]}'],
  ['number', null, '—', { format: 'number', suffix: ' kg' }],
  ['number', 3.5, '3.5 kg', { format: 'number', suffix: ' kg' }],
  ['number', 0.256, '25.6%', { format: 'percent', decimals: 1 }],
  ['number', 2, '€2.00', { format: 'currency', currency: 'EUR' }],
  ['integer', 7, '#7', { format: 'text', prefix: '#' }]
])('a cell of type %s with %j reads %s', (type, value, text, format) => {
  expect(cell(type, value, format)).toBe(text);
});

it.each([
  ['USD', /^\u200e-5/],
  ['EGP', /^\u200f/]
])('an Arabic amount in %s is read from the side of its currency', (currency, beginning) => {
  const columnFormats = { a: { format: 'currency' as const, currency } };
  const columns = [{ key: 'a', type: 'number' as const }];
  expect(makeTableCellFormatter({ columns, columnFormats, locale: 'ar-u-nu-latn' })(-5, 'a')).toMatch(
    beginning
  );
});

it('leaves cells of an unknown column as they are, and refuses formats without a column', () => {
  expect(cell('number', 1234, { format: 'number', prefix: '#' }, 'b')).toBe('1234');
  const columns = [{ key: 'a', type: 'number' as const }];
  const unknown = { columns, columnFormats: { b: { format: 'text' as const } }, locale: 'en' };
  expect(() => makeTableCellFormatter(unknown)).toThrow('Invalid dashboard column formats');
});
