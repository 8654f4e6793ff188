import type { ErEdge, ErNode, Id } from '../documents.ts';
import type { Store } from '../store.ts';
import { wordsOf } from './rules/words.ts';
import type { Turn } from './turn.ts';

/** What the desktop's `get_database_info` tells of a database. */
export interface DatabaseInfo {
  provider: string;
  databases: {
    name: string;
    collections: {
      name: string;
      kind?: string;
      estimatedCount?: number | null;
      schema?: {
        fields: { name: string; types: string[] }[];
        primaryKey?: string[];
        foreignKeys?: { columns: string[]; references: string; referencedColumns: string[] }[];
      };
    }[];
  }[];
}

export interface Column {
  name: string;
  type: string;
  kind: 'number' | 'date' | 'text' | 'other';
  isNullable: boolean;
}

export interface Table {
  /** As a statement names it, with its schema when the database gives one. */
  name: string;
  /** The last part of the name. */
  label: string;
  words: string[];
  rowCount: number | null;
  columns: Column[];
}

/** A column that holds the ids of another table's rows. */
export interface Reference {
  from: Table;
  column: string;
  to: Table;
}

/** Has the desktop list the tables. The first look at an environment gives it its diagram. */
export async function lookUpTables(
  turn: Turn,
  store: Store,
  connectionId: Id
): Promise<DatabaseInfo | { error: string }> {
  const info = await turn.callDesktop<DatabaseInfo>('get_database_info', { connectionId });
  const { connectionListId } = turn.conversation;
  const known = store.list('erDiagrams', (diagram) => diagram.connectionListId === connectionListId);
  if (!('error' in info) && known.length === 0)
    store.insert('erDiagrams', { connectionListId, ...drawDiagram(readTables(info)) });
  return info;
}

export function readTables(info: DatabaseInfo): Table[] {
  return info.databases
    .flatMap((database) => database.collections)
    .map(({ name, estimatedCount, schema }) => {
      const label = name.split('.').at(-1)!;
      return {
        name,
        label,
        words: wordsOf(label),
        rowCount: estimatedCount ?? null,
        columns: (schema?.fields ?? []).map((field) => {
          const type = field.types.join('|');
          return { name: field.name, type, kind: kindOf(type), isNullable: /\bnull\b/i.test(type) };
        })
      };
    });
}

function kindOf(type: string): Column['kind'] {
  if (/json|\[\]|array|bytea|blob/i.test(type)) return 'other';
  if (/date|time/i.test(type)) return 'date';
  if (/int|num|dec|real|double|float|money/i.test(type)) return 'number';
  return 'text';
}

/** Told by names alone: `customer_id` points at `customers`. */
export function readReferences(tables: Table[]): Reference[] {
  return tables.flatMap((from) =>
    from.columns.flatMap(({ name }) => {
      const words = wordsOf(name);
      if (words.length < 2 || words.at(-1) !== 'id') return [];
      const target = words.slice(0, -1).join(' ');
      const to = tables.find((table) => table !== from && table.words.join(' ') === target && hasId(table));
      return to ? [{ from, column: name, to }] : [];
    })
  );
}

const hasId = (table: Table) => table.columns.some((column) => column.name === 'id');

export function drawDiagram(tables: Table[]): { nodes: ErNode[]; edges: ErEdge[] } {
  const place = (table: Table) => ({ schema: table.name.split('.').at(-2), table: table.label });
  return {
    nodes: tables.map((table) => ({
      ...place(table),
      columns: table.columns.map(({ name, type, isNullable }) => ({
        name,
        type: type.replace(/\|null$/, ''),
        isPrimaryKey: name === 'id',
        isNullable
      }))
    })),
    edges: readReferences(tables).map(({ from, column, to }) => ({
      id: `${from.name}.${column}`,
      fromSchema: place(from).schema,
      fromTable: from.label,
      fromColumn: column,
      toSchema: place(to).schema,
      toTable: to.label,
      toColumn: 'id',
      source: 'ai_inferred',
      reason: `The name of ${column} points at ${to.label}.`
    }))
  };
}
