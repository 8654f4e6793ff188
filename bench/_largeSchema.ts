import type { ErEdge, ErNode } from '@halcyr/shared/dataService';

const HUBS = 8;

/** A schema as they grow: hundreds of tables, most of which point at the same few. */
export function largeSchema(tables: number, relations: number): { nodes: ErNode[]; edges: ErEdge[] } {
  const name = (index: number) => (index % 10 === 9 ? `جدول_${index}` : `table_${index}`);
  const nodes = Array.from({ length: tables }, (_, index): ErNode => {
    const columns = Array.from({ length: 6 + (index % 9) }, (_, column) => ({
      name: column === 0 ? 'id' : `column_${column}`,
      type: ['integer', 'text', 'numeric(12,2)', 'timestamptz'][column % 4],
      isPrimaryKey: column === 0,
      isNullable: column % 3 === 2
    }));
    return { schema: 'public', table: name(index), columns };
  });
  const edges = Array.from({ length: relations }, (_, index): ErEdge => {
    const from = HUBS + ((index * 7) % (tables - HUBS));
    const to = index % 3 === 2 ? (index * 31) % from : index % HUBS;
    return {
      id: String(index),
      fromSchema: 'public',
      fromTable: name(from),
      fromColumn: `column_${1 + (index % 5)}`,
      toSchema: 'public',
      toTable: name(to),
      toColumn: 'id',
      source: (['ai_declared', 'ai_inferred', 'user'] as const)[index % 3],
      reason: ''
    };
  });
  return { nodes, edges };
}
