import type { ErDiagram } from '@halcyr/shared/dataService';
import { untrack } from 'svelte';
import { createAutomaticLayout } from './automaticLayout.svelte';
import {
  CARD,
  erNodeHeight,
  erNodeId,
  mergeTables,
  relationEdges,
  tableNodes,
  type Point,
  type RelationEdge,
  type TableNode
} from './erDiagram';
import { layoutInThread } from './layoutInThread';

/** So many elements come onto the canvas in one frame: the window never stands still for a large diagram. */
const PORTION = 60;

/** What stands on the canvas: the stored diagram, and what the user has just done to it. */
export function createCanvasLists(
  stored: () => Pick<ErDiagram, 'nodes' | 'edges'>,
  /** Settles when the place is stored, or can't be. */
  store: (nodeId: string, place: Point) => Promise<unknown>,
  layout = layoutInThread
) {
  const merged = $derived({ nodes: mergeTables(stored().nodes), edges: stored().edges });
  const diagram = () => merged;
  const automatic = createAutomaticLayout(diagram, layout);

  let nodes = $state.raw<TableNode[]>([]);
  let edges = $state.raw<RelationEdge[]>([]);
  let isDragging = $state(false);
  let room = $state(PORTION);
  /** Places that are being stored, by table; the diagram still has the old ones. */
  const moved: Record<string, Point | undefined> = {};
  const placeOf = (id: string, saved: Point | undefined) => moved[id] ?? saved ?? automatic.places?.get(id);

  const total = $derived(diagram().nodes.length + diagram().edges.length);
  // A table that comes later is missing until it is laid out; the others stay.
  const isPlaced = $derived(
    automatic.places !== null ||
      diagram().nodes.every(({ position }) => position) ||
      untrack(() => nodes.length > 0)
  );

  /** Of the tables and, after them, the relations: those from one place in the row to another. */
  function portion(from: number, to: number) {
    const { nodes, edges } = diagram();
    const ofEdges = (place: number) => Math.max(0, place - nodes.length);
    return { nodes: nodes.slice(from, to), edges: edges.slice(ofEdges(from), ofEdges(to)) };
  }

  $effect.pre(() => {
    if (isDragging || !isPlaced) return;
    const all = diagram().nodes;
    const before = untrack(() => ({ nodes, edges }));
    const shown = portion(
      0,
      untrack(() => room)
    );
    nodes = tableNodes(shown.nodes, placeOf, before.nodes);
    edges = relationEdges({ nodes: all, edges: shown.edges }, before.edges);
  });

  /** Leaves what is there alone: comparing all of it at each step takes longer than drawing it. */
  function drawMore(): void {
    const more = portion(room, room + PORTION);
    room += PORTION;
    if (more.nodes.length > 0) nodes = [...nodes, ...tableNodes(more.nodes, placeOf, [])];
    if (more.edges.length > 0)
      edges = [...edges, ...relationEdges({ nodes: diagram().nodes, edges: more.edges }, [])];
  }

  $effect(() => {
    if (isDragging || !isPlaced || room >= total) return;
    const frame = requestAnimationFrame(drawMore);
    return () => cancelAnimationFrame(frame);
  });

  return {
    get nodes() {
      return nodes;
    },
    set nodes(next) {
      nodes = next;
    },
    get edges() {
      return edges;
    },
    set edges(next) {
      edges = next;
    },
    /** The tables have their places. */
    get isPlaced() {
      return isPlaced;
    },
    get isComplete() {
      return isPlaced && room >= total;
    },
    /** The middle of all tables together. */
    get centre(): Point {
      const corners = diagram().nodes.flatMap(({ schema, table, columns, position }) => {
        const { x, y } = placeOf(erNodeId(schema, table), position) ?? { x: 0, y: 0 };
        return [
          { x, y },
          { x: x + CARD.width, y: y + erNodeHeight(columns.length) }
        ];
      });
      const middle = (values: number[]) => (Math.min(...values) + Math.max(...values)) / 2;
      return { x: middle(corners.map(({ x }) => x)), y: middle(corners.map(({ y }) => y)) };
    },
    /** Until the end of the drag nothing else moves. */
    startDrag(): void {
      isDragging = true;
    },
    endDrag(dragged: { id: string; position: Point }[]): void {
      for (const { id, position } of dragged) {
        moved[id] = position;
        void store(id, position).finally(() => {
          if (moved[id] === position) delete moved[id];
        });
      }
      isDragging = false;
    }
  };
}
