import { expect, it } from 'vitest';
import { parseReportSummaries, PythonReportSchema } from './python-reports.ts';

const target = { artifactId: 'a-1', pages: 2, sizeBytes: 1000 };
const entry = (fields: object = {}) => ({ kind: 'report', title: 'Year', ...target, ...fields });
const untargeted = { kind: 'report', title: 'Year' };

it.each<[string, unknown, object[]]>([
  ['none', undefined, []],
  ['the first alone', [{ title: 'x' }, entry()], []],
  ['a file', [entry({ other: 1 })], [entry()]],
  [
    'an error before a file',
    [entry({ reportError: 'render_failed' })],
    [{ ...untargeted, reportError: 'render_failed' }]
  ],
  ['an unknown error', [entry({ reportError: 'odd' })], [entry()]],
  ['a long title', [entry({ title: 'x'.repeat(300) })], [entry({ title: 'x'.repeat(200) })]],
  ['a strange id', [entry({ artifactId: 'a.b' })], [untargeted]],
  ['too many pages', [entry({ pages: 21 })], [untargeted]],
  ['half a byte', [entry({ sizeBytes: 1.5 })], [untargeted]],
  ['a huge file', [entry({ sizeBytes: 10 * 1024 * 1024 + 1 })], [untargeted]]
])('reads of the stored reports: %s', (_, reports, expected) => {
  expect(parseReportSummaries(reports)).toEqual(expected);
});

const table = (rows: unknown[][]) => ({
  kind: 'table',
  columns: [
    { key: 'day', label: 'Day', type: 'date' },
    { key: 'total', label: 'Total', type: 'number' }
  ],
  rows
});
const report = (...sections: object[]) => ({ kind: 'report', title: 'Year', sections });

it.each<[string, object, string | null]>([
  ['an empty one', report(), null],
  [
    'a table',
    report(
      table([
        ['2024-02-29', 1],
        [null, null]
      ])
    ),
    null
  ],
  [
    'a day that never was',
    report(table([['2023-02-29', 1]])),
    'sections.0.rows.0.0: table cell type mismatch'
  ],
  ['a cell too many', report(table([['2024-02-29', 1, 2]])), 'sections.0.rows.0: table row width mismatch'],
  [
    'too much to look at',
    report(...Array.from({ length: 13 }, () => table([]))),
    'sections: report supports at most 12 chart/table sections'
  ],
  [
    'an address',
    report({ kind: 'text', paragraphs: ['See HTTPS://x.y'] }),
    'sections.0.paragraphs.0: report text cannot contain URLs'
  ]
])('checks a report: %s', (_, value, expected) => {
  const issues = PythonReportSchema.safeParse(value).error?.issues ?? [];
  const messages = issues.map(({ path, message }) => `${path.join('.')}: ${message}`);
  if (expected) expect(messages).toContain(expected);
  else expect(messages).toEqual([]);
});
