import type { ChartVisual, KPIVisual } from '@halcyr/shared/python-visuals';
import type { ToolResult } from './toolResult';

type Cell = string | number | null;

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
/** The same figures on every visit. */
const figure = (row: number, column: number) =>
  Math.round(900 + 500 * Math.sin(row / 3 + column) + ((row * 7919 + column * 104_729) % 90));

function chart(
  title: string,
  columns: string[],
  rows: Cell[][],
  { type = 'bar', ...fields }: Partial<ChartVisual> & { type?: 'bar' | 'line' | 'scatter' } = {}
): object {
  const [x, ...names] = columns;
  return {
    kind: 'chart',
    title,
    xAxis: x,
    series: names.filter((name) => name !== fields.colorBy).map((key) => ({ key, type })),
    columns: columns.map((name, index) => ({
      name,
      type: typeof rows[0]?.[index] === 'string' ? 'string' : 'number'
    })),
    data: rows.map((row) => Object.fromEntries(columns.map((name, index) => [name, row[index]]))),
    ...fields
  };
}

const months = (count: number) =>
  MONTHS.map((month, row) => [month, ...Array.from({ length: count }, (_, column) => figure(row, column))]);
const kpi = (fields: Partial<KPIVisual>): object => ({
  kind: 'kpi',
  title: 'Revenue',
  value: 1_234_567.8,
  format: 'currency',
  currency: 'USD',
  decimals: 0,
  ...fields
});
const run = (result: object): ToolResult => ({
  toolName: 'run_code',
  text: JSON.stringify({ ok: true, durationMs: 840, ...result })
});
const visuals = (...items: object[]) => run({ visuals: items });

const REGIONS = [
  'North',
  'South',
  'East',
  'West',
  'Centre',
  'Coast',
  'Hills',
  'Lakes',
  'Islands',
  'Border',
  'Capital',
  null
];

/** Every kind of chart, small, usual and full. */
export const charts: Record<string, ToolResult> = {
  bars: visuals(chart('Revenue by month', ['month', 'revenue'], months(1), { yAxisLabel: 'USD' })),
  one: visuals(chart('A single bar', ['month', 'revenue'], months(1).slice(0, 1))),
  lines: visuals(
    chart('Orders by channel', ['month', 'Web', 'Phone', 'Partners'], months(3), {
      type: 'line',
      xAxisLabel: 'Month'
    })
  ),
  ten: visuals(
    chart(
      'Ten product lines over a thousand days',
      ['day', ...Array.from({ length: 10 }, (_, n) => `Line ${n + 1}`)],
      Array.from({ length: 1000 }, (_, row) => [
        row + 1,
        ...Array.from({ length: 10 }, (_, column) => figure(row / 20, column) * (column + 1))
      ]),
      { type: 'line' }
    )
  ),
  groups: visuals(
    chart(
      'Revenue by region, as the sales team names them',
      ['month', 'revenue', 'region'],
      MONTHS.flatMap((month, row) =>
        REGIONS.map((region, column) => [month, figure(row, column), region])
      ).slice(0, 48),
      { colorBy: 'region', series: [{ key: 'revenue', type: 'bar', label: 'Revenue', stack: 'all' }] }
    )
  ),
  points: visuals(
    chart(
      'Price and quantity',
      ['price', 'quantity'],
      Array.from({ length: 200 }, (_, row) => [
        row * 3.7 + (figure(row, 2) % 40),
        3000 - row * 9 + figure(row, 4)
      ]),
      { type: 'scatter', xAxisLabel: 'Price', yAxisLabel: 'Quantity' }
    )
  ),
  negative: visuals(
    chart(
      'Profit and loss, with two months missing',
      ['month', 'profit'],
      months(1).map(([month, value], index) => [month, index % 5 === 3 ? null : Number(value) - 1000])
    ),
    chart('Nothing at all', ['month', 'profit'], [])
  ),
  long: visuals(
    chart(
      'عملاء بأسماء طويلة جدًا',
      ['customer', 'revenue'],
      [
        ['شركة الأفق الجديد للتجارة والتوزيع المحدودة', 9120],
        ['Kaffeerösterei Schmidt & Söhne GmbH und Co. KG, Niederlassung Nord', 7400],
        ['A', 5100],
        ['Café Central', 2200]
      ]
    )
  ),
  figures: visuals(
    kpi({
      comparison: {
        value: 0.182,
        format: 'percent',
        decimals: 1,
        label: 'than in 2024',
        sentiment: 'positive'
      }
    }),
    kpi({
      title: 'Returns',
      value: 0.034,
      format: 'percent',
      decimals: 1,
      currency: undefined,
      comparison: { value: 0.011, format: 'percent', decimals: 1, label: 'more', sentiment: 'negative' }
    }),
    kpi({ title: 'Not known yet', value: null, format: 'number', currency: undefined })
  )
};
