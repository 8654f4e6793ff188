import { columnsOf } from '@halcyr/shared/rowColumns';
import { describe, expect, test } from 'vitest';
import { formatCell } from '$lib/utils/table';
import { createSqlPrettifier, describeQuery, queryPreview } from './nativeQuery';
import { fitsTree, resultRows } from './resultRows';
import { durationOf, summarizeResult } from './summary';
import { toolTitle, toolViewOf } from './toolViews';

const mongo = (databases: unknown, rest = {}) => ({ provider: 'mongodb', databases, ...rest });

test.each<[result: unknown, summary: string, isError?: boolean]>([
  [{ error: 'read_failed: timeout expired', extractId: 'e' }, 'read_failed: timeout expired', true],
  [{ ok: false }, 'Failed', true],
  [{ extractId: 'e', rowCount: 1234567, columns: [1, 2] }, '1,234,567 rows · 2 columns'],
  [{ extractId: 'e', rowCount: '7' }, 'Preparing table'],
  [{ extractId: '' }, '16 chars'],
  [
    { catalogStub: true, provider: 'postgres', databases: [1], collectionCount: 4200, columnsOmitted: 60000 },
    '1 databases · 4,200 tables · 60,000 columns in the ER diagram'
  ],
  [mongo(null, { catalogStub: true }), '0 databases · 0 collections · 0 fields in the ER diagram'],
  [mongo([{ collections: [{}] }]), '1 database · 1 collection'],
  [mongo([{}, null, { collections: 'many' }]), '3 databases · 0 collections'],
  [{ provider: 'postgres', databases: [] }, '38 chars'],
  [[1, 2], '5 chars']
])('%j is summed up as %j', (result, summary, isError = false) => {
  expect(summarizeResult(JSON.stringify(result), result, isError)).toBe(summary);
});

test('only a number is a duration', () => {
  expect([342, 45_000, -1, '9', null].map((durationMs) => durationOf({ durationMs }))).toEqual([
    '342ms',
    '45.0s',
    '',
    '',
    ''
  ]);
});

describe('the input', () => {
  const shown = (input: unknown, toolName = 'read') =>
    describeQuery(input, JSON.stringify(input), toolName, createSqlPrettifier());

  test.each<[input: object, language: string, text: string, toolName?: string]>([
    [{ operation: 'query', sql: ' select a from t ', collection: 'c' }, 'sql', 'SELECT\n  a\nFROM\n  t'],
    [{ operation: 'query', sql: ' select a::int from t ' }, 'sql', 'select a::int from t'],
    [{ operation: 'query', sql: "select a->>'b' from t" }, 'sql', "select a->>'b' from t"],
    [{ operation: 'query', sql: 'select a>=-1||b' }, 'sql', 'SELECT\n  a >= -1 || b'],
    [
      { operation: 'query', sql: "select now(), group_concat(x) from member where y in(1) and z = E'a'" },
      'sql',
      "SELECT\n  now(),\n  group_concat(x)\nFROM\n  member\nWHERE\n  y IN (1)\n  AND z = E'a'"
    ],
    [{ operation: 'query', sql: "select 'it\\'s  (a)'  as b" }, 'sql', "select 'it\\'s  (a)'  as b"],
    [{ code: 'print(1)', operation: 'query', sql: '' }, 'python', 'print(1)', 'run_code'],
    [
      { collection: 'users', filter: { a: 1 }, skip: 0, limit: 0 },
      'javascript',
      'db.users.find({\n  "a": 1\n}).limit(0)'
    ],
    [
      { operation: 'find', collection: 'users', projection: { a: 1 }, sort: { a: -1 }, skip: 5 },
      'javascript',
      'db.users.find({}, {\n  "a": 1\n}).sort({"a":-1}).skip(5)'
    ],
    [{ operation: 'aggregate', collection: 'users', pipeline: [] }, 'javascript', 'db.users.aggregate([])'],
    [
      { operation: 'explain', collection: 'u' },
      'json',
      '{\n  "operation": "explain",\n  "collection": "u"\n}'
    ],
    [{ operation: 'aggregate', pipeline: [] }, 'json', '{\n  "operation": "aggregate",\n  "pipeline": []\n}']
  ])('%j reads as %s', (input, language, text, toolName) => {
    expect(shown(input, toolName)).toEqual({ language, text });
  });

  test('stays as it came when it is no container', () => {
    expect(describeQuery(null, '{"sql": "sel', 'read', String)).toEqual({
      language: 'json',
      text: '{"sql": "sel'
    });
  });

  test.each([
    ['select a,\n  b from t', 'select a, b from t'],
    [
      "select customer_name, sum(total) as total, 'taken from ' || city from orders where x",
      'select … from orders where x'
    ]
  ])('%j tells in a line what is asked', (sql, line) => {
    expect(queryPreview({ operation: 'query', sql }, 'read')).toBe(line);
  });
});

test('rows are the first list of nothing but objects', () => {
  const row = { a: 1 };
  expect(resultRows({ rows: [], documents: [row, [2]], records: [row] })).toEqual([row]);
  expect(resultRows([row])).toEqual([row]);
  for (const other of [null, 'text', [1], [], { rows: [null] }, { rows: row }])
    expect(resultRows(other)).toBeNull();
});

test('a cell and a column have the name and text of the data', () => {
  const [row] = JSON.parse('[{"b":{"x":[1]},"__proto__":null,"2":false}]');
  expect(columnsOf([row, { constructor: 1, '01': 2 }])).toEqual(['b', '__proto__', 'constructor', '01', '2']);
  expect([row.b, null, undefined, false, 1e21, 'a\n'].map(formatCell)).toEqual([
    '{"x":[1]}',
    '',
    '',
    'false',
    '1e+21',
    'a\n'
  ]);
  const deep = JSON.parse('['.repeat(50_000) + ']'.repeat(50_000));
  expect(formatCell(deep)).toMatch(/^\[{100,}"…"\]+$/);
});

test('a list too long to unfold is no tree, however deep it lies', () => {
  expect(fitsTree({ a: [{ b: Array(100).fill({}) }] })).toBe(true);
  expect(fitsTree({ a: [{ b: Array(50_000).fill(1) }] })).toBe(false);
});

test('a tool called like a member of every object has neither view nor title of its own', () => {
  expect(toolViewOf('constructor')).toBeUndefined();
  expect(['toString', 'extract', 'foo', '', undefined].map(toolTitle)).toEqual([
    'Result from toString',
    'Extract',
    'Result from foo',
    'Tool result',
    'Tool result'
  ]);
});
