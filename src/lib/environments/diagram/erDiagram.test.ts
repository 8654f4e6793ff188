import { expect, it } from 'vitest';
import { erNodeId, erPdfFilename, layoutGraphOf, parseErNodeId, pdfEdges, relationEdges } from './erDiagram';
import { layoutErDiagram } from './layoutErDiagram';

const column = (name: string) => ({ name, isPrimaryKey: false, isNullable: false });
const table = (name: string, schema?: string) => ({ schema, table: name, columns: [column('id')] });
const relation = (id: string, fromTable: string, toTable: string, source = 'user') =>
  ({ id, fromTable, fromColumn: 'id', toTable, toColumn: 'id', source, reason: '' }) as never;

it.each([
  ['public', 'orders', 'public::orders'],
  [undefined, 'orders', '::orders'],
  ['public', 'a::b', 'public::a::b']
])('a table is found again by its id: %s %s', (schema, table, id) => {
  expect(erNodeId(schema, table)).toBe(id);
  expect(parseErNodeId(id)).toEqual(schema ? { schema, table } : { table });
});

it.each([
  ['Sales DB', 'Sales-DB-diagram.pdf'],
  ['Prod:  EU west', 'Prod--EU-west-diagram.pdf'],
  ['a/b:c', 'a-b-c-diagram.pdf'],
  ['nul', '_nul-diagram.pdf'],
  ['..', 'er-diagram-diagram.pdf'],
  ['', 'er-diagram-diagram.pdf'],
  ['المبيعات', 'المبيعات-diagram.pdf'],
  ['x'.repeat(90), `${'x'.repeat(80)}-diagram.pdf`]
])('suggests a file name that every system takes: %j', (name, filename) => {
  expect(erPdfFilename(name)).toBe(filename);
});

it('draws only relations between columns that are there', () => {
  const diagram = {
    nodes: [table('a'), table('b')],
    edges: [
      relation('kept', 'a', 'b', 'guessed'),
      relation('gone', 'a', 'c'),
      { ...(relation('cut', 'a', 'b') as object), toColumn: 'dropped' } as never
    ]
  };
  const edges = relationEdges(diagram, []);
  expect(edges.map(({ id }) => id)).toEqual(['kept']);
  expect(pdfEdges(edges)).toEqual([
    { sourceId: '::a', sourceHandle: 'id', targetId: '::b', targetHandle: 'id', source: 'user' }
  ]);
});

it('ranks the tables from left to right, whatever their relations point at', () => {
  const diagram = {
    nodes: [table('a'), table('b'), table('alone')],
    edges: [relation('1', 'a', 'b'), relation('2', 'b', 'gone'), relation('3', 'a', 'a')]
  };
  const places = layoutErDiagram(layoutGraphOf(diagram));
  expect([...places.keys()]).toEqual(['::a', '::b', '::alone']);
  expect(places.get('::b')!.x - places.get('::a')!.x).toBe(240 + 120);
  expect(Math.min(...[...places.values()].map(({ y }) => y))).toBe(40);
});

it('a schema of hundreds of tables is no tower: all of it can be seen at once', () => {
  const nodes = Array.from({ length: 300 }, (_, index) => table(`t${index}`));
  const edges = Array.from({ length: 100 }, (_, index) => relation(`${index}`, `t${index + 1}`, 't0'));
  const places = layoutErDiagram(layoutGraphOf({ nodes, edges }));
  const spots = [...places.values()];
  expect(Math.max(...spots.map(({ y }) => y))).toBeLessThan(10_000);
  expect(new Set(spots.map(({ x, y }) => `${x} ${y}`)).size).toBe(300);
  expect(places.get('::t0')!.x).toBeGreaterThan(places.get('::t100')!.x);
});
