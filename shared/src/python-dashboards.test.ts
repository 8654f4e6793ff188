import { expect, it } from 'vitest';
import {
  DashboardColumnFormatsSchema,
  inputError,
  parsePythonDashboardResult,
  PERSISTED_BYTES_MAX,
  PythonDashboardResultSchema
} from './python-dashboards.ts';

const kpi = (fig: number, fields = {}) => ({
  fig,
  kind: 'kpi',
  item: { kind: 'kpi', title: 'Total', value: 6, format: 'number', ...fields }
});
const chart = (fig: number) => ({
  fig,
  kind: 'chart',
  item: {
    kind: 'chart',
    title: 'Sales',
    xAxis: 'x',
    series: [{ key: 'y', type: 'bar' }],
    columns: [
      { name: 'x', type: 'string' },
      { name: 'y', type: 'number' }
    ],
    data: [{ x: 'a', y: 1 }]
  }
});
const table = (fig: number, fields = {}) => ({
  fig,
  kind: 'table',
  filename: `t${fig}.parquet`,
  columns: [{ key: 'amount', type: 'number' }],
  rowCount: 3,
  extractId: 'e1',
  ...fields
});
const box = (id: string, ...figs: number[]) => ({ id, span: 2, figs });
const tab = (id: string, ...boxes: object[]) => ({ id, label: id, grids: [{ id: `${id}-grid`, boxes }] });
const dashboard = (
  sections: object[],
  tabs = sections.map((_, index) => tab(`t${index}`, box(`b${index}`, index + 1)))
) => ({
  kind: 'dashboard',
  title: 'Year',
  tabs,
  sections
});
const figures = (count: number, make: (fig: number) => object) =>
  Array.from({ length: count }, (_, index) => make(index + 1));
const oneTab = (sections: object[]) =>
  dashboard(sections, [tab('all', ...sections.map((_, index) => box(`b${index}`, index + 1)))]);

it.each<[string, object, string | null]>([
  ['a figure of each kind', dashboard([kpi(1), chart(2), table(3)]), null],
  ['key figures on one card', dashboard([kpi(1), kpi(2)], [tab('a', box('b', 1, 2))]), null],
  [
    'a chart on such a card',
    dashboard([kpi(1), chart(2)], [tab('a', box('b', 1, 2))]),
    'cards must contain only KPIs'
  ],
  ['a figure without a place', dashboard([kpi(1), kpi(2)], [tab('a', box('b', 1))]), 'orphan figure'],
  [
    'a figure in two places',
    dashboard([kpi(1)], [tab('a', box('b', 1), box('c', 1))]),
    'figure appears more than once'
  ],
  ['a place without a figure', dashboard([kpi(1)], [tab('a', box('b', 1), box('c', 2))]), 'dangling figure'],
  ['a tab and a box of one id', dashboard([kpi(1)], [tab('a', box('a', 1))]), 'duplicate layout id'],
  ['two figures of one number', dashboard([kpi(1), kpi(1)], [tab('a', box('b', 1))]), 'duplicate figure'],
  ['five charts', oneTab(figures(5, chart)), 'too many charts'],
  [
    'two tables of one file',
    oneTab([table(1), table(2, { filename: 't1.parquet' })]),
    'invalid table file count or duplicate filename'
  ],
  [
    'a format without its column',
    dashboard([table(1, { columnFormats: { other: { format: 'text' } } })]),
    'unknown format column'
  ],
  [
    'nine tabs at all levels',
    dashboard(
      [kpi(1)],
      [tab('a', { id: 'b', span: 4, tabs: figures(8, (n) => tab(`n${n}`, box(`m${n}`, 1))) } as never)]
    ),
    'layout count exceeded'
  ],
  [
    'tabs within nested tabs',
    dashboard(
      [kpi(1)],
      [tab('a', { id: 'b', span: 4, tabs: [tab('c', { id: 'd', span: 4, tabs: [tab('e', box('f', 1))] })] })]
    ),
    ''
  ],
  ['a table that is and isn’t there', dashboard([table(1, { tableError: 'table_copy_failed' })]), ''],
  ['a table that is neither', dashboard([table(1, { extractId: undefined })]), ''],
  [
    'a table that could not be saved',
    dashboard([table(1, { extractId: undefined, tableError: 'table_copy_failed' })]),
    null
  ]
])('%s', (_, value, message) => {
  const plain = JSON.parse(JSON.stringify(value));
  const { error } = PythonDashboardResultSchema.safeParse(plain);
  if (message === null) expect(error).toBeUndefined();
  else expect(error?.issues.map((issue) => issue.message).join()).toContain(message);
  expect('dashboard' in parsePythonDashboardResult(plain)).toBe(message === null);
});

it('fills in what a key figure left out', () => {
  const { dashboard: parsed } = parsePythonDashboardResult(dashboard([kpi(1)]));
  expect(parsed?.sections[0]).toMatchObject({ item: { decimals: 2 } });
});

const nested = (levels: number): unknown => (levels === 0 ? 1 : [nested(levels - 1)]);
const cyclic: Record<string, unknown> = {};
cyclic.self = cyclic;

it.each<[string, unknown, string | undefined]>([
  ['exactly as large as it may be', 'x'.repeat(PERSISTED_BYTES_MAX - 2), undefined],
  ['a byte larger', 'x'.repeat(PERSISTED_BYTES_MAX - 1), 'dashboard_too_large'],
  ['20 levels', nested(20), undefined],
  ['21 levels', nested(21), 'dashboard_invalid'],
  ['a circle', cyclic, 'dashboard_invalid'],
  ['an unsafe name', JSON.parse('{"a":{"__proto__":1}}'), 'dashboard_invalid'],
  [
    'a getter',
    {
      get title() {
        throw new Error('read');
      }
    },
    'dashboard_invalid'
  ],
  ['a list with a hole', [1, , 2], 'dashboard_invalid'], // eslint-disable-line no-sparse-arrays
  ['what is no JSON', { a: new Date() }, 'dashboard_invalid'],
  ['no number', [Number.NaN], 'dashboard_invalid'],
  ['nothing in an object', { a: undefined }, undefined],
  ['the last fault first', { a: { prototype: 1 }, b: 'x'.repeat(40_000) }, 'dashboard_too_large']
])('looks at %s without being kept busy', (_, value, expected) => {
  expect(inputError(value, PERSISTED_BYTES_MAX)).toBe(expected);
});

it.each([
  [{ a: { format: 'currency', currency: 'EUR' } }, true],
  [{ a: { format: 'currency' } }, false],
  [{ a: { format: 'number', currency: 'EUR' } }, false],
  [Object.fromEntries(figures(129, (n) => [`c${n}`, { format: 'text' }] as never) as never), false],
  [JSON.parse('{"__proto__":{"format":"text"}}'), false],
  [[], false]
])('column formats', (formats, isValid) => {
  expect(DashboardColumnFormatsSchema.safeParse(formats).success).toBe(isValid);
});
