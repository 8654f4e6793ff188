import { expect, it } from 'vitest';
import { parsePythonVisualSummary } from './python-visual-summary.ts';
import { isoDate, PythonVisualSchema } from './python-visuals.ts';

it.each([
  ['2020-02-29', true],
  ['2019-02-29', false],
  ['0050-03-01', true],
  ['0000-01-01', false],
  ['2020-13-01', false],
  ['2020-01-01T24:00:00Z', true],
  ['2020-01-01T24:00:01Z', false],
  ['2020-01-01T10:00:00.123456+0530', true],
  ['2020-01-01T10:00:00+24:00', false],
  ['2020-01-01 10:00:00', false],
  ['2020-01-01T10:00Z', false]
])('%s is a date: %s', (text, expected) => expect(isoDate(text)).toBe(expected));

const chart = (fields: object = {}) => ({
  kind: 'chart',
  title: 'Sales',
  xAxis: 'region',
  series: [{ key: 'amount', type: 'bar' }],
  columns: [
    { name: 'region', type: 'string' },
    { name: 'amount', type: 'number' }
  ],
  data: [{ region: 'East', amount: 1 }],
  ...fields
});
const kpi = (fields: object = {}) => ({ kind: 'kpi', title: 'Total', value: 6, format: 'number', ...fields });
const rows = (...amounts: unknown[]) =>
  chart({ data: amounts.map((amount) => ({ region: 'East', amount })) });
const colored = (groups: unknown[]) =>
  chart({ colorBy: 'region', data: groups.map((region) => ({ region, amount: 1 })) });
const letters = (count: number) => Array.from({ length: count }, (_, index) => `group ${index}`);

it.each<[string, object, string | null]>([
  ['a chart without rows', chart({ data: [] }), null],
  ['numbers as large as they are exact', rows(2 ** 53 - 1, 0.5, null), null],
  ['a larger number', rows(2 ** 53), 'not a row of cells'],
  ['a text in a number column', rows('6'), 'column type mismatch'],
  [
    'a text that is too long',
    chart({ data: [{ region: 'x'.repeat(1001), amount: 1 }] }),
    'not a row of cells'
  ],
  ['a missing cell', chart({ data: [{ region: 'East' }] }), 'row shape mismatch'],
  [
    'a key that an object hides',
    chart({ data: [JSON.parse('{"region":"East","amount":1,"__proto__":1}')] }),
    'unknown cell'
  ],
  [
    'a series of texts',
    chart({ series: [{ key: 'region', type: 'bar' }] }),
    'series columns must be numeric'
  ],
  ['a column that is not there', chart({ xAxis: 'city' }), 'referenced column missing'],
  ['twelve colors', colored(letters(12)), null],
  ['thirteen colors', colored(letters(13)), 'too many color groups'],
  ['an empty stack of bars', chart({ series: [{ key: 'amount', type: 'bar', stack: '' }] }), null],
  [
    'stacked points',
    chart({ series: [{ key: 'amount', type: 'scatter', stack: '' }] }),
    'points cannot be stacked'
  ],
  ['an unknown key', chart({ theme: 'dark' }), 'Unrecognized key: "theme"'],
  ['an amount without its currency', kpi({ format: 'currency' }), 'a currency belongs to an amount'],
  ['a number with a currency', kpi({ currency: 'EUR' }), 'a currency belongs to an amount']
])('%s: %o', (_, visual, message) => {
  const messages = PythonVisualSchema.safeParse(visual).error?.issues.map((issue) => issue.message) ?? [];
  if (message === null) expect(messages).toEqual([]);
  else expect(messages.join()).toContain(message);
});

it('fills in what a key figure leaves open', () => {
  const comparison = { value: 0.1, format: 'percent', decimals: 0, label: '' };
  expect(PythonVisualSchema.parse(kpi({ comparison }))).toMatchObject({
    decimals: 2,
    comparison: { sentiment: 'neutral' }
  });
});

const broken = { kind: 'chart' };
const error = (index: number, code: string) => ({ index, code });
const tooLarge = (index: number) => error(index, 'visual_too_large');
const hostile = {
  get kind() {
    throw new Error('looked at');
  }
};

it.each<[string, unknown, unknown, number[], object[]]>([
  [
    'gives each visual the place that no error claims',
    [kpi(), broken, kpi()],
    [tooLarge(1)],
    [0, 3],
    [tooLarge(1), error(2, 'visual_invalid')]
  ],
  [
    'looks at five at most',
    Array(7).fill(kpi()),
    undefined,
    [0, 1, 2, 3, 4],
    [error(-1, 'visual_count_exceeded')]
  ],
  [
    'drops claims for more places than there are',
    Array(3).fill(kpi()),
    [0, 1, 2].map(tooLarge),
    [0, 1, 2],
    [...[0, 1, 2].map(tooLarge), error(-1, 'visuals_invalid')]
  ],
  ['reports what is no list', 'none', [], [], [error(-1, 'visuals_invalid')]],
  [
    'keeps to known errors, the first five',
    null,
    [tooLarge(5), tooLarge(1.5), error(0, 'other'), null, tooLarge(4), tooLarge(0)],
    [],
    [tooLarge(4)]
  ],
  ['survives what fails when it is read', [hostile], undefined, [], [error(0, 'visual_invalid')]]
])('%s', (_, visuals, errors, positions, expected) => {
  const summary = parsePythonVisualSummary(visuals, errors);
  expect(summary.positions).toEqual(positions);
  expect(summary.visuals).toHaveLength(positions.length);
  expect(summary.errors).toEqual(expected);
});
