import type { ErDiagram, ErEdge, ErNode } from '@halcyr/shared/dataService';
import type { Edge, Node } from '@xyflow/svelte';
import type { ErdPdfEdge, ErdPdfNode } from '$bridge/types';
import { cutText } from '$lib/utils/cutText';

export interface Point {
  x: number;
  y: number;
}

/** Of a table's card, in canvas units; its styles keep to them. */
export const CARD = { width: 240, header: 40, row: 24, padding: 6 };

export type TableData = Pick<ErNode, 'schema' | 'table' | 'columns'> & Record<string, unknown>;
export type TableNode = Node<TableData, 'table'>;
export type RelationEdge = Edge<Pick<ErEdge, 'source' | 'reason'> & Record<string, unknown>, 'relation'>;

/** The canvas looks for its elements by their ids in quotes, which no name may end. */
// eslint-disable-next-line no-control-regex
const toId = (name: string): string => name.replace(/["\\%\u0000-\u001f]/g, encodeURIComponent);

export const erNodeId = (schema: string | undefined, table: string): string =>
  `${toId(schema ?? '')}::${toId(table)}`;

export function parseErNodeId(id: string): { schema?: string; table: string } {
  const end = id.indexOf('::');
  if (end < 0) return { table: decodeURIComponent(id) };
  const table = decodeURIComponent(id.slice(end + 2));
  return end > 0 ? { schema: decodeURIComponent(id.slice(0, end)), table } : { table };
}

/** Of the points at which a column's relations begin and end. */
export const erHandleId = toId;
export const parseErHandleId = decodeURIComponent;

/** Databases of one environment may have tables of the same name: they share a card, as they share their place. */
export function mergeTables(nodes: ErNode[]): ErNode[] {
  const tables = new Map<string, ErNode>();
  for (const node of nodes) {
    const id = erNodeId(node.schema, node.table);
    const known = tables.get(id);
    const columns = new Map<string, ErNode['columns'][number]>();
    for (const column of [...(known?.columns ?? []), ...node.columns])
      if (!columns.has(column.name)) columns.set(column.name, column);
    tables.set(id, { ...node, ...known, columns: [...columns.values()] });
  }
  return [...tables.values()];
}

const SHORT_TYPES: [RegExp, string][] = [
  [/^character varying/i, 'varchar'],
  [/^character/i, 'char'],
  [/^(time(?:stamp)?)(.*) without time zone/i, '$1$2'],
  [/^(time(?:stamp)?)(.*) with time zone/i, '$1tz$2'],
  [/^double precision/i, 'double']
];

/** As people write it, where a database spells it out: a card has no room for both that and the column's name. */
export function shortType(type: string): string {
  const [spelt, short] = SHORT_TYPES.find(([spelt]) => spelt.test(type)) ?? [];
  return spelt ? type.replace(spelt, short!) : type;
}

export const erNodeHeight = (columnCount: number): number =>
  CARD.header + 2 * CARD.padding + CARD.row * columnCount;

/** What the automatic layout depends on, and nothing else: equal graphs are laid out once. */
export interface LayoutGraph {
  nodes: { id: string; width: number; height: number }[];
  edges: { source: string; target: string }[];
}

export function layoutGraphOf({ nodes, edges }: Pick<ErDiagram, 'nodes' | 'edges'>): LayoutGraph {
  return {
    nodes: nodes.map(({ schema, table, columns }) => ({
      id: erNodeId(schema, table),
      width: CARD.width,
      height: erNodeHeight(columns.length)
    })),
    edges: edges.map((edge) => ({
      source: erNodeId(edge.fromSchema, edge.fromTable),
      target: erNodeId(edge.toSchema, edge.toTable)
    }))
  };
}

/** Where a column's line begins and ends: its row is known without measuring the card. */
function handlesOf(columns: ErNode['columns']): TableNode['handles'] {
  const size = 8;
  return columns.flatMap(({ name }, index) => {
    const id = erHandleId(name);
    const y = CARD.header + CARD.padding + (index + 0.5) * CARD.row - size / 2;
    const place = { id, y, width: size, height: size };
    return [
      { ...place, type: 'target', position: 'left', x: -size / 2 },
      { ...place, type: 'source', position: 'right', x: CARD.width - size / 2 }
    ] as NonNullable<TableNode['handles']>;
  });
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** The tables that have a place, as the canvas takes them. One that is as before stays, and isn't drawn anew. */
export function tableNodes(
  nodes: ErNode[],
  placeOf: (id: string, saved: Point | undefined) => Point | undefined,
  previous: TableNode[]
): TableNode[] {
  const known = new Map(previous.map((node) => [node.id, node]));
  return nodes.flatMap(({ schema, table, columns, position: saved }): TableNode[] => {
    const id = erNodeId(schema, table);
    const position = placeOf(id, saved);
    if (!position) return [];
    const before = known.get(id);
    const data = { schema, table, columns };
    if (before && isSame([before.position, before.data], [position, data])) return [before];
    return [
      {
        id,
        type: 'table',
        position: { x: position.x, y: position.y },
        data,
        ariaLabel: table,
        handles: handlesOf(columns),
        measured: { width: CARD.width, height: erNodeHeight(columns.length) },
        selected: before?.selected
      }
    ];
  });
}

/** The relations whose both columns are in the diagram, as the canvas takes them. */
export function relationEdges(
  { nodes, edges }: Pick<ErDiagram, 'nodes' | 'edges'>,
  previous: RelationEdge[]
): RelationEdge[] {
  const known = new Map(previous.map((edge) => [edge.id, edge]));
  const tables = new Map(nodes.map(({ schema, table, columns }) => [erNodeId(schema, table), columns]));
  const isThere = (table: string, column: string) =>
    tables.get(table)?.some(({ name }) => name === column) ?? false;
  return edges.flatMap((edge): RelationEdge[] => {
    const source = erNodeId(edge.fromSchema, edge.fromTable);
    const target = erNodeId(edge.toSchema, edge.toTable);
    if (!isThere(source, edge.fromColumn) || !isThere(target, edge.toColumn)) return [];
    const ends = {
      source,
      sourceHandle: erHandleId(edge.fromColumn),
      target,
      targetHandle: erHandleId(edge.toColumn)
    };
    const data = { source: edge.source, reason: edge.reason };
    const before = known.get(edge.id);
    if (before && isSame({ ...before, ...ends, data }, before)) return [before];
    const ariaLabel = `${edge.fromTable}.${edge.fromColumn} → ${edge.toTable}.${edge.toColumn}`;
    return [{ id: edge.id, type: 'relation', ...ends, ariaLabel, data, selected: before?.selected }];
  });
}

export const pdfNodes = (nodes: TableNode[]): ErdPdfNode[] =>
  nodes.map(({ id, position, measured, data }) => ({
    id,
    ...position,
    width: measured?.width ?? CARD.width,
    schema: typeof data.schema === 'string' ? data.schema : undefined,
    table: data.table ?? '',
    columns: (data.columns ?? []).map(({ name, type, isPrimaryKey, isNullable }) => ({
      name: name ?? '',
      type,
      isPrimaryKey: isPrimaryKey === true,
      isNullable: isNullable === true
    }))
  }));

export const pdfEdges = (edges: RelationEdge[]): ErdPdfEdge[] =>
  edges.map(({ source, target, sourceHandle, targetHandle, data }) => ({
    sourceId: source,
    sourceHandle: parseErHandleId(sourceHandle ?? ''),
    targetId: target,
    targetHandle: parseErHandleId(targetHandle ?? ''),
    source: data?.source === 'ai_declared' || data?.source === 'ai_inferred' ? data.source : 'user'
  }));

const RESERVED = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])$/i;

/** A file name that every system takes. */
export function erPdfFilename(diagramName: string): string {
  const safe = diagramName
    // eslint-disable-next-line no-control-regex
    .replace(/[<>:"/\\|?*\u0000-\u001f]/g, '-')
    .replace(/\s+/g, '-')
    .replace(/^\.+|[. ]+$/g, '');
  const name = cutText(safe, 80);
  return `${RESERVED.test(name) ? '_' : ''}${name || 'er-diagram'}-diagram.pdf`;
}
