import { describe, expect, it } from 'vitest';
import { countRows, parseCategorizeResult, summarizeCategorize } from './categorize';
import { targetOfKey } from './dashboard';
import { fitsOpenTree, treeText } from './openTree';
import { classifyRunCodeError, listedOutputs, parseRunCodeResult, summarizeRunCode } from './runCode';

const run = (result: object) => parseRunCodeResult(result)!;
const output = (extractId: string, fields: object = {}) => ({
  extractId,
  filename: `${extractId}.PARQUET`,
  rowCount: 1200,
  ...fields
});
const table = (fig: number, extractId: string) => ({
  fig,
  kind: 'table',
  filename: `t${fig}.parquet`,
  columns: [{ key: 'a', type: 'number' }],
  rowCount: 1,
  extractId
});
const dashboard = {
  kind: 'dashboard',
  title: 'Year',
  tabs: ['a', 'b'].map((id, index) => ({
    id,
    label: id,
    grids: [{ id: `${id}g`, boxes: [{ id: `${id}b`, span: 4, figs: [index + 1] }] }]
  })),
  sections: [table(1, 'one'), table(2, 'two')]
};

describe('an analysis', () => {
  it.each<[object, string]>([
    [{}, 'Finished with no output'],
    [{ outputs: [output('sales')] }, '1 table created · 1,200 rows'],
    [
      { outputs: [output('a'), output('b'), { filename: 'no id' }], result: { x: 1 } },
      '2 tables created · 1 value returned'
    ],
    [
      { exitCode: 1, stderr: 'Traceback\n  KeyError: region\n\n' },
      'The code hit an error · KeyError: region'
    ],
    [{ exitCode: '1', stderr: 'odd' }, 'Finished with no output'],
    [{ exitCode: 1, error: 'Extract not found' }, "Couldn't load the data for this analysis"],
    [{ visuals: [{ kind: 'odd' }] }, '1 visual results could not be shown'],
    [{ reports: [{ kind: 'report', title: 'Year' }] }, 'Report unavailable'],
    [{ dashboard: null }, 'Dashboard unavailable: invalid result.'],
    [
      { dashboard, dashboardError: 'dashboard_run_budget_exceeded' },
      'Dashboard unavailable: run result limit exceeded.'
    ],
    [
      { dashboard, outputs: [output('one'), output('three', { rowCount: 10 })] },
      'Dashboard · 2 tabs · 2 figures · 1 table created · 10 rows'
    ]
  ])('%j says "%s"', (result, summary) => expect(summarizeRunCode(run(result))).toBe(summary));

  it.each([
    ['Execution timeout after 60s', 'timeout'],
    ['read_timeout', 'unknown'],
    ['Job LIMIT Reached', 'limitReached'],
    ['extract not found', 'unknown'],
    ['Service Unavailable', 'unavailable']
  ])('the error "%s" is of the kind %s', (error, kind) => expect(classifyRunCodeError(error)).toBe(kind));

  it('names its tables by their files, and lists none that a dashboard shows', () => {
    const view = run({
      dashboard,
      outputs: [output('one'), output('x', { filename: undefined, rowCount: '3' })]
    });
    expect(listedOutputs(view)).toEqual([{ extractId: 'x', name: 'x', rowCount: 0 }]);
    expect(parseRunCodeResult([])).toBeNull();
  });
});

describe('a categorization', () => {
  const parse = (result: object, input?: unknown) =>
    parseCategorizeResult({ ok: true, rowCount: 80, ...result }, input)!;

  it('accounts for every row of the source table', () => {
    const view = parse({ sourceRowCount: 100, undecidedRows: 5, counts: { a: 0, c: 40, b: 40 } });
    expect(countRows(view).map(({ label, count, share }) => [label, count, share])).toEqual([
      ['b', 40, 0.4],
      ['c', 40, 0.4],
      ['Unlabelled', 5, 0.05],
      ['Not selected', 20, 0.2]
    ]);
    expect(summarizeCategorize(view)).toBe('80 rows · 2 categories · 0 low confidence');
  });

  it('takes from the question what an older result lacks, but nothing in place of what is malformed', () => {
    const input = { labels: { good: 'Praise', bad: 1 }, column: 'review', input_extract_id: 'e' };
    expect(parse({}, input)).toMatchObject({
      labels: [{ label: 'good' }, { label: 'other', description: 'None of the other options fits.' }],
      contextColumns: ['review'],
      sourceExtractId: 'e'
    });
    expect(parse({ contextColumns: 'review' }, input).contextColumns).toBeNull();
    expect(parseCategorizeResult({ ok: 'yes', rowCount: 1 }, null)).toBeNull();
    expect(parseCategorizeResult({ ok: true }, null)).toBeNull();
  });
});

it.each([
  ['ArrowRight', 2, false, 0],
  ['ArrowRight', 0, true, 2],
  ['ArrowLeft', 0, false, 2],
  ['End', 0, true, 2],
  ['ArrowDown', 0, false, null]
])('%s leads from tab %i (right to left: %s) to %s', (key, index, isRtl, target) => {
  expect(targetOfKey(key, index, 3, isRtl)).toBe(target);
});

it('opens only what can be drawn at once', () => {
  let deep: unknown = 1;
  for (let level = 0; level < 20_000; level++) deep = [deep];
  const long = Array(100).fill('x'.repeat(9000));
  const values = [{ a: [1, 2] }, deep, Array(5000).fill(1), long];
  expect(values.map(fitsOpenTree)).toEqual([true, false, false, false]);
  expect(treeText(deep)).toMatch(/^\[{100,}"…"\]+$/);
});
