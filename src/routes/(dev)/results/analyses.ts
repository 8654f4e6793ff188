import { chart, kpi, months, run } from './charts';
import type { ToolResult } from './toolResult';

const box = (id: string, span: number, ...figs: number[]) => ({ id, span, figs });
const tab = (id: string, label: string, ...boxes: object[]) => ({
  id,
  label,
  grids: [{ id: `${id}-grid`, boxes }]
});

const countries = ['Germany', 'United Kingdom', 'France', 'Egypt', 'Jordan'].map((name, row) => [
  name,
  9_400_000 / (row + 2)
]);
const figures = [
  kpi({}),
  kpi({ title: 'Orders', value: 18_204, format: 'number', currency: undefined }),
  kpi({
    title: 'Returns',
    value: 0.034,
    format: 'percent',
    decimals: 1,
    currency: undefined,
    comparison: { value: -0.011, format: 'percent', decimals: 1, label: 'on 2024', sentiment: 'positive' }
  }),
  kpi({ title: 'Customers who ordered more than once in the last twelve months', value: null })
];
const drawn = [
  chart('Revenue by month', ['month', '2024', '2025'], months(2), { type: 'line', yAxisLabel: 'USD' }),
  chart('Revenue by country', ['country', 'revenue'], countries),
  chart('What makes up a month', ['month', 'Coffee', 'Tea', 'Cups'], months(3)),
  chart('Three months', ['month', 'orders'], months(1).slice(0, 3))
];
const tables = ['table_unavailable', 'table_registration_failed', 'table_copy_failed', 'table_unavailable'];

const dashboard = {
  kind: 'dashboard',
  title: 'Year in review',
  tabs: [
    tab('year', 'The year', box('figures', 4, 1, 2, 3, 4), box('months', 2, 5), box('countries', 2, 6)),
    tab('range', 'Products', box('parts', 4, 7), {
      id: 'more',
      span: 4,
      tabs: [tab('first', 'First months', box('f', 4, 8)), tab('stock', 'Stock', box('s', 4, 9))]
    }),
    tab('rest', 'Tables', box('a', 2, 10), box('b', 1, 11), box('c', 1, 12))
  ],
  sections: [
    ...figures.map((item, index) => ({ fig: index + 1, kind: 'kpi', item })),
    ...drawn.map((item, index) => ({ fig: index + 5, kind: 'chart', item })),
    ...tables.map((tableError, index) => ({
      fig: index + 9,
      kind: 'table',
      filename: `table_${index}.parquet`,
      tableError
    }))
  ]
};

const HOSTILE = '<img src=x onerror=alert(1)>{head|}{name|';

/** What analyses give back besides charts. */
export const analyses: Record<string, ToolResult> = {
  dashboard: run({ dashboard }),
  report: run({
    reports: [{ kind: 'report', title: 'Year in review', artifactId: 'a1', pages: 3, sizeBytes: 48_210 }]
  }),
  unsaved: run({
    stderr: 'DeprecationWarning: use frames instead',
    failedOutputs: [{ filename: 'orders.parquet', error: 'disk full' }],
    visuals: [{ kind: 'pie' }],
    reports: [{ kind: 'report', title: 'Year in review', reportError: 'render_timeout' }],
    dashboard: {}
  }),
  categorize: {
    toolName: 'categorize',
    text: JSON.stringify({
      ok: true,
      rowCount: 180,
      sourceRowCount: 200,
      labels: { praise: 'Says what was good.', complaint: 'Says what went wrong.' },
      counts: { praise: 120, complaint: 48, other: 7 },
      undecidedRows: 5,
      lowConfidenceRows: 6,
      durationMs: 5200,
      decisionCost: 0.0132
    })
  },
  hostileChart: run({
    visuals: [
      chart(
        HOSTILE,
        ['x', HOSTILE],
        ['}{a|b}\n\n', HOSTILE, 'x'.repeat(900)].map((name, row) => [name, row + 1])
      )
    ]
  }),
  deep: {
    toolName: 'run_code',
    text: `{"ok":true,"result":${'{"a":'.repeat(5000)}1${'}'.repeat(5000)},"exitCode":1,"stderr":"${'line of a long text\\n'.repeat(100_000)}"}`
  }
};
