import type { ChartVisual, KPIVisual } from '@halcyr/shared/python-visuals';
import type { ToolResult } from './toolResult';

type Cell = string | number | null;

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
/** The same figures on every visit. */
const figure = (row: number, column: number) =>
  Math.round(900 + 500 * Math.sin(row / 3 + column) + ((row * 7919 + column * 104_729) % 90));

const smooth = (row: number, column: number) =>
  Math.round((column + 2) * (400 + 250 * Math.sin(row / 120 + column) + 40 * Math.sin(row * 2.399)));

interface ChartFields extends Partial<ChartVisual> {
  type?: 'bar' | 'line' | 'scatter';
  /** Its first column holds days. */
  isDated?: boolean;
}

export function chart(
  title: string,
  columns: string[],
  rows: Cell[][],
  { type = 'bar', isDated, ...fields }: ChartFields = {}
): object {
  const [x, ...names] = columns;
  return {
    kind: 'chart',
    title,
    xAxis: x,
    series: names.filter((name) => name !== fields.colorBy).map((key) => ({ key, type })),
    columns: columns.map((name, index) => ({
      name,
      type: index === 0 && isDated ? 'date' : typeof rows[0]?.[index] === 'string' ? 'string' : 'number'
    })),
    data: rows.map((row) => Object.fromEntries(columns.map((name, index) => [name, row[index]]))),
    ...fields
  };
}

export const months = (count: number) =>
  MONTHS.map((month, row) => [month, ...Array.from({ length: count }, (_, column) => figure(row, column))]);
export const kpi = (fields: Partial<KPIVisual>): object => ({
  kind: 'kpi',
  title: 'Revenue',
  value: 1_234_567.8,
  format: 'currency',
  currency: 'USD',
  decimals: 0,
  ...fields
});
export const run = (result: object): ToolResult => ({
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

/** Every kind of chart with few, some and many rows, as one series and as ten: "line-12-10". */
const kinds = (['bar', 'line', 'scatter'] as const).flatMap((type) =>
  [1, 12, 1000].flatMap((count) =>
    [1, 10].map((width): [string, ToolResult] => {
      const names = Array.from({ length: width }, (_, n) => (width === 1 ? 'Orders' : `Branch ${n + 1}`));
      const day = (row: number) => new Date(Date.UTC(2023, 0, 1 + row)).toISOString().slice(0, 10);
      const rows = Array.from({ length: count }, (_, row) => [
        type === 'scatter' ? row + (figure(row, 3) % 9) : day(row * (count === 12 ? 31 : 1)),
        ...names.map((_, column) => smooth(row * (count === 12 ? 80 : 1), column))
      ]);
      const fields = type === 'scatter' ? { type } : { type, isDated: true };
      return [`${type}-${count}-${width}`, visuals(chart('Orders', ['day', ...names], rows, fields))];
    })
  )
);

/** Every kind of chart, small, usual and full. */
export const charts: Record<string, ToolResult> = {
  ...Object.fromEntries(kinds),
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
  countries: visuals(
    chart(
      'Revenue by country',
      ['country', 'revenue'],
      [
        'United Kingdom',
        'Germany',
        'France',
        'Egypt',
        'Jordan',
        'United Arab Emirates',
        'Canada',
        'Japan'
      ].map((country, row) => [country, 48_200_000 / (row + 1)]),
      { yAxisLabel: 'EUR' }
    )
  ),
  named: visuals(
    chart(
      'Revenue by country',
      ['country', 'revenue'],
      ['United Kingdom', 'Germany', 'France', 'Egypt', 'United Arab Emirates', 'Canada'].map((name, row) => [
        name,
        48_200 / (row + 1)
      ]),
      {
        xAxisLabel: 'Where the customer has the seat',
        yAxisLabel: 'Revenue in thousands of euros, without what was cancelled or sent back'
      }
    ),
    chart(
      'Revenue by customer',
      ['customer', 'revenue'],
      Array.from({ length: 14 }, (_, row) => [`Customer number ${row * 977}`, 48_200 / (row + 1)]),
      { xAxisLabel: 'Customer' }
    )
  ),
  gaps: visuals(
    chart(
      'A line with gaps, and a value that stands alone',
      ['month', 'profit'],
      months(1).map(([month, value], row) => [month, row === 3 || row === 5 ? null : Number(value) - 1000]),
      { type: 'line' }
    )
  ),
  figures: visuals(
    kpi({
      comparison: {
        value: 0.182,
        format: 'percent',
        decimals: 1,
        label: 'more than in 2024',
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
