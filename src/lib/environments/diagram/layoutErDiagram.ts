import dagre from '@dagrejs/dagre';
import type { LayoutGraph, Point } from './erDiagram';

const BETWEEN_TABLES = 60;
const BETWEEN_RANKS = 120;
const MARGIN = 40;
/** From here on ranks are found the quick way, which takes a tenth of the time and a little more room. */
const MANY_TABLES = 500;
/** A higher diagram is a tower of which one sees a few tables at a time: its ranks go on beside themselves. */
const HIGH = 5_000;

type Place = Point & { id: string; height: number };

/** The top left corner of each table, in ranks from left to right. Takes seconds for thousands of tables. */
export function layoutErDiagram({ nodes, edges }: LayoutGraph): Map<string, Point> {
  const graph = new dagre.graphlib.Graph();
  graph.setGraph({
    rankdir: 'LR',
    nodesep: BETWEEN_TABLES,
    ranksep: BETWEEN_RANKS,
    marginx: MARGIN,
    marginy: MARGIN,
    ...(nodes.length > MANY_TABLES && { ranker: 'tight-tree' })
  });
  graph.setDefaultEdgeLabel(() => ({}));
  for (const { id, width, height } of nodes) graph.setNode(id, { width, height });
  // An edge would bring a table that isn't there into being.
  for (const { source, target } of edges)
    if (graph.hasNode(source) && graph.hasNode(target)) graph.setEdge(source, target);
  dagre.layout(graph);
  const places = nodes.map(({ id, width, height }): Place => {
    const { x, y } = graph.node(id);
    return { id, x: x - width / 2, y: y - height / 2, height };
  });
  const isHigh = places.some(({ y, height }) => y + height > HIGH);
  return new Map((isHigh ? foldRanks(places, nodes[0].width) : places).map(({ id, x, y }) => [id, { x, y }]));
}

/** The same ranks in the same order, each in as many columns as it needs. */
function foldRanks(places: Place[], width: number): Place[] {
  const inOrder = places.toSorted((a, b) => a.x - b.x || a.y - b.y);
  const area = places.reduce(
    (sum, { height }) => sum + (height + BETWEEN_TABLES) * (width + BETWEEN_RANKS),
    0
  );
  /** About as high as wide. */
  const limit = Math.sqrt(area);
  const columns: { rank: number; height: number; places: Place[] }[] = [];
  for (const place of inOrder) {
    let column = columns.at(-1);
    const height = place.height + BETWEEN_TABLES;
    if (column?.rank !== place.x || column.height + height > limit)
      columns.push((column = { rank: place.x, height: 0, places: [] }));
    column.places.push({ ...place, y: column.height });
    column.height += height;
  }
  const highest = Math.max(...columns.map(({ height }) => height));
  return columns.flatMap(({ height, places }, index) => {
    const x = MARGIN + index * (width + BETWEEN_RANKS);
    const top = MARGIN + (highest - height) / 2;
    return places.map((place) => ({ ...place, x, y: top + place.y }));
  });
}
