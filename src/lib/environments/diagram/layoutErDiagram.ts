import dagre from '@dagrejs/dagre';
import type { LayoutGraph, Point } from './erDiagram';

/** The top left corner of each table, in ranks from left to right. Takes seconds for hundreds of tables. */
export function layoutErDiagram({ nodes, edges }: LayoutGraph): Map<string, Point> {
  const graph = new dagre.graphlib.Graph();
  graph.setGraph({ rankdir: 'LR', nodesep: 60, ranksep: 120, marginx: 40, marginy: 40 });
  graph.setDefaultEdgeLabel(() => ({}));
  for (const { id, width, height } of nodes) graph.setNode(id, { width, height });
  // An edge would bring a table that isn't there into being.
  for (const { source, target } of edges)
    if (graph.hasNode(source) && graph.hasNode(target)) graph.setEdge(source, target);
  dagre.layout(graph);
  return new Map(
    nodes.map(({ id, width, height }) => {
      const { x, y } = graph.node(id);
      return [id, { x: x - width / 2, y: y - height / 2 }];
    })
  );
}
