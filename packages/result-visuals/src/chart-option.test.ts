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
const bar = { key: 'y', type: 'bar' };

it('draws one series for each group, each over all rows, in the colour of its group', () => {
  const rows: Cell[][] = [
    [2024, 1, 'East'],
    [2025, 2, 'West'],
    [2026, 3, null]
  ];
  const { series, xAxis } = option([{ ...bar, label: 'Sales', stack: 's' }], rows, { colorBy: 'group' });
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

  const lines = option([{ key: 'y', type: 'line' }], rows, { colorBy: 'group' });
  expect(lines.series[1].data).toEqual([[1, 2]]);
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
  expect(option([bar], []).tooltip.valueFormatter(1234.56789)).toBe('1,234.5679');
  expect(option([bar], []).tooltip.valueFormatter(null)).toBe('—');
});
