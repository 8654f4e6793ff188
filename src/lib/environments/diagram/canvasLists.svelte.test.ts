import type { ErNode } from '@halcyr/shared/dataService';
import { flushSync } from 'svelte';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createCanvasLists } from './canvasLists.svelte';
import type { LayoutGraph, Point } from './erDiagram';

const table = (name: string, position?: Point): ErNode => ({
  table: name,
  position,
  columns: [{ name: 'id', isPrimaryKey: true, isNullable: false }]
});
const relation = (id: string, fromTable: string, toTable: string) =>
  ({ id, fromTable, fromColumn: 'id', toTable, toColumn: 'id', source: 'user', reason: '' }) as const;

function openCanvas(first: ErNode[]) {
  let diagram = $state.raw({ nodes: first, edges: [relation('r', 'a', 'b')] });
  const layout = vi.fn((graph: LayoutGraph, tell: (places: Map<string, Point>) => void) => {
    tell(new Map(graph.nodes.map(({ id }, index) => [id, { x: index, y: 0 }])));
    return () => {};
  });
  const stored: (() => void)[] = [];
  const store = vi.fn((_id: string, _place: Point) => new Promise<void>((resolve) => stored.push(resolve)));
  let lists!: ReturnType<typeof createCanvasLists>;
  const close = $effect.root(() => {
    lists = createCanvasLists(() => diagram, store, layout);
  });
  onTestFinished(close);
  flushSync();
  return {
    lists,
    layout,
    store,
    stored,
    show(nodes: ErNode[], edges = diagram.edges) {
      diagram = { nodes, edges };
      flushSync();
    },
    places: () => Object.fromEntries(lists.nodes.map(({ data, position }) => [data.table, position.x]))
  };
}

it('lays tables out that nobody has moved, and anew only when tables or relations change', () => {
  const canvas = openCanvas([table('a'), table('b', { x: 50, y: 0 })]);
  expect(canvas.places()).toEqual({ a: 0, b: 50 });
  canvas.show([table('a'), table('b', { x: 60, y: 0 })]);
  expect(canvas.places()).toEqual({ a: 0, b: 60 });
  expect(canvas.layout).toHaveBeenCalledOnce();
  canvas.show([table('a'), table('b', { x: 60, y: 0 }), table('c')], []);
  expect(canvas.places()).toEqual({ a: 0, b: 60, c: 2 });
  expect(canvas.layout).toHaveBeenCalledTimes(2);
});

it('needs no layout where every table has its place', () => {
  const canvas = openCanvas([table('a', { x: 1, y: 0 }), table('b', { x: 2, y: 0 })]);
  expect(canvas.lists.isPlaced).toBe(true);
  expect(canvas.layout).not.toHaveBeenCalled();
});

it('moves nothing under a drag, and keeps dropped tables where they are while they are being stored', async () => {
  const at = (a: number, b: number) => [table('a', { x: a, y: 0 }), table('b', { x: b, y: 0 })];
  const canvas = openCanvas(at(1, 2));
  canvas.lists.nodes = canvas.lists.nodes.map((node) => ({ ...node, selected: true }));
  canvas.lists.startDrag();
  canvas.show(at(1, 3));
  expect(canvas.places()).toEqual({ a: 1, b: 2 });

  const [a, b] = canvas.lists.nodes;
  canvas.lists.endDrag([
    { ...a, position: { x: 10, y: 0 } },
    { ...b, position: { x: 20, y: 0 } }
  ]);
  flushSync();
  expect(canvas.store.mock.calls.map(([id, { x }]) => [id, x])).toEqual([
    ['::a', 10],
    ['::b', 20]
  ]);
  // The first of the two is stored, the second still on its way.
  canvas.show(at(10, 3));
  expect(canvas.places()).toEqual({ a: 10, b: 20 });
  expect(canvas.lists.nodes.every(({ selected }) => selected)).toBe(true);

  canvas.stored.forEach((settle) => settle());
  await Promise.resolve().then(() => {});
  await new Promise((resolve) => setTimeout(resolve));
  canvas.show(at(10, 21));
  expect(canvas.places()).toEqual({ a: 10, b: 21 });
});
