import { ChartVisualSchema, type Cell } from '@halcyr/shared/python-visuals';
import { expect, it } from 'vitest';
import { buildChartOption, CHART_PALETTE } from './chart-option.ts';

const chart = (series: object[], rows: Cell[][], fields: object = {}) =>
  ChartVisualSchema.parse({
    kind: 'chart',
    title: 'Sales',
    xAxis: 'x',
    series,
    columns: [
      { name: 'x', type: 'number' },
      { name: 'y', type: 'number' },
      { name: 'group', type: 'string' }
    ],
    data: rows.map(([x, y, group = null]) => ({ x, y, group })),
    ...fields
  });
const option = (...args: Parameters<typeof chart>): Record<string, any> => buildChartOption(chart(...args));
/** Without the signs that nobody sees. */
const seen = (text: string) => text.replace(/[\u2068\u2069]/g, '');
const bar = { key: 'y', type: 'bar' };
const dayOf = (row: number) => new Date(Date.UTC(2024, 0, 1 + row)).toISOString().slice(0, 10);
const monthOf = (row: number) => new Date(Date.UTC(1950, row, 1)).toISOString().slice(0, 7);

it('draws one series for each group, each over all rows, in the colour of its group', () => {
  const rows: Cell[][] = [
    [2024, 1, 'East'],
    [2025, 2, 'West'],
    [2026, 3, null]
  ];
  const { series, xAxis, tooltip } = option([{ ...bar, label: 'Sales', stack: 's' }], rows, {
    colorBy: 'group'
  });
  expect(series.map(({ id, name, color }: any) => [id, name, color])).toEqual([
    ['python-series-0-0', 'Sales · East', CHART_PALETTE[0]],
    ['python-series-0-1', 'Sales · West', CHART_PALETTE[1]],
    ['python-series-0-2', 'Sales · (no group)', CHART_PALETTE[2]]
  ]);
  expect(series[1].data).toEqual([
    [0, null],
    [1, 2],
    [2, null]
  ]);
  expect(new Set(series.map(({ stack }: any) => stack)).size).toBe(3);
  expect(xAxis).toMatchObject({ type: 'category', data: ['2024', '2025', '2026'] });

  const told = series.map(({ name, data }: any) => ({ marker: '', seriesName: name, value: data[1] }));
  expect(seen(tooltip.formatter(told))).toBe('{head|2025}\n{name|Sales · West}{value|2}');
});

it('puts points at their values, unless another kind of series needs rows side by side', () => {
  const points = { key: 'y', type: 'scatter' };
  expect(option([points], [[5, 1]])).toMatchObject({
    xAxis: { type: 'value' },
    series: [{ data: [[5, 1]] }]
  });
  expect(option([points, { key: 'y', type: 'line' }], [[5, 1]])).toMatchObject({
    xAxis: { type: 'category' },
    series: [{ data: [[0, 1]] }, {}]
  });
});

it.each([
  [
    ['A', 'A', 'A (1)'],
    ['A (1)', 'A (2)', 'A (1) (1)']
  ],
  [
    ['A (1)', 'A', 'A'],
    ['A (1)', 'A (2)', 'A (3)']
  ],
  [
    ['', 'B'],
    ['', 'B']
  ]
])('names %j apart', (labels, names) => {
  const { series } = option(
    labels.map((label) => ({ ...bar, label })),
    []
  );
  expect(series.map(({ name }: any) => name)).toEqual(names);
});

it('says so when there is nothing to draw, and writes figures as the reader does', () => {
  expect(option([bar], [[1, null]]).graphic.style.text).toBe('No data');
  const drawn: Record<string, any> = buildChartOption(chart([bar], [[1, 0]]), {
    locale: 'ar-EG',
    theme: 'dark'
  });
  expect(drawn).toMatchObject({ textStyle: { color: '#e5e7eb' } });
  expect(drawn.graphic).toBeUndefined();
  const { formatter } = option([bar], [[7, 0]]).tooltip;
  const tell = (value: number | null) =>
    seen(formatter([{ marker: '{m|}', seriesName: 'a}{b|', value: [0, value] }]));
  expect(tell(1234.56789)).toBe('{head|7}\n{m|}{name|a❵{b|}{value|1,234.5679}');
  expect(tell(0.0000000912345)).toContain('{value|0.00000009123}');
  expect(tell(null)).toContain('{value|—}');
});

it('writes the figures along an axis apart, however close together they are', () => {
  const marks = (...values: number[]) => {
    const { formatter } = option(
      [bar],
      values.map((value) => [1, value])
    ).yAxis.axisLabel;
    return values.map((value) => seen(formatter(value)));
  };
  expect(marks(12_345_600, 12_345_700)).toEqual(['12.3456M', '12.3457M']);
  expect(marks(4e-12, 0.5)).toEqual(['0.000000000004', '0.5']);
});

it('leaves the words of names below a chart whole, and as much of a long one as has room', () => {
  const names = ['المستلزمات\nالمكتبية', 'الملابس والأحذية', 'الأثاث', 'الكتب', 'الأجهزة', 'أخرى'];
  const columns = [
    { name: 'x', type: 'string' },
    { name: 'y', type: 'number' }
  ];
  const products = chart([bar], [], { columns, data: names.map((x) => ({ x, y: 1 })) });
  const drawn = [1, 5, 9].map((letter): string => {
    const look = { measure: (text: string) => text.length * letter };
    const { xAxis }: Record<string, any> = buildChartOption(products, { look });
    return seen(xAxis.axisLabel.formatter(names[0]));
  });
  expect(drawn).toEqual(['المستلزمات المكتبية', 'المستلزمات\nالمكتبية', 'المستلزما…']);
});

it('cuts no name in the middle of a character', () => {
  const smiles = chart([{ ...bar, label: '😀'.repeat(99) }], [[1, 2]]);
  const look = { measure: (text: string) => text.length };
  const { legend, series }: Record<string, any> = buildChartOption(smiles, { look });
  expect(seen(legend.formatter(series[0].name))).toMatch(/^(😀)+…$/u);
});

it('marks a value of a line that has no neighbours, and takes only the rows of its group', () => {
  const line = { key: 'y', type: 'line' };
  const marked = (rows: Cell[][], fields?: object) =>
    option([line], rows, fields).series.map(({ data }: any) => data.map((point: any) => 'symbol' in point));
  expect(marked([1, 2, null, 3, null].map((y, x) => [x, y]))).toEqual([[false, false, false, true, false]]);
  const groups = [
    [1, 1, 'East'],
    [2, 2, 'West'],
    [3, 3, 'East']
  ];
  expect(marked(groups, { colorBy: 'group' })).toEqual([[false, false], [true]]);
});

it.each<[string, 'date' | 'string' | 'number', (row: number) => Cell, string[]]>([
  [
    'the halves of years',
    'date',
    dayOf,
    ['2024-01-01', '2024-07-01', '2025-01-01', '2025-07-01', '2026-01-01']
  ],
  ['every twentieth year', 'string', monthOf, ['1950-01', '1970-01', '1990-01', '2010-01']],
  [
    'round numbers',
    'number',
    (row) => row * 2 + 2,
    ['200', '400', '600', '800', '1000', '1200', '1400', '1600', '1800']
  ]
])('of a thousand places it names %s', (_, type, xOf, names) => {
  const columns = [
    { name: 'x', type },
    { name: 'y', type: 'number' }
  ];
  const data = Array.from({ length: 900 }, (_, row) => ({ x: xOf(row), y: row }));
  const { axisLabel, data: labels } = option([{ key: 'y', type: 'line' }], [], { columns, data }).xAxis;
  expect(labels.filter((_: string, index: number) => axisLabel.interval(index))).toEqual(names);
});
