import type { ErEdge, ErNode, Id } from '../documents.ts';
import type { Store } from '../store.ts';
import { meaningOf } from './rules/lexicon.ts';
import type { Turn } from './turn.ts';

/** What the desktop's `get_database_info` tells of a database. */
export interface DatabaseInfo {
  provider: string;
  /** What is missing of a large one. */
  note?: string;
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
  kind: 'number' | 'date' | 'text' | 'flag' | 'other';
  isNullable: boolean;
  /** What its name says. */
  meaning: string;
}

export interface Table {
  /** As a statement names it, with its schema when the database gives one. */
  name: string;
  database: string;
  /** The last part of the name. */
  label: string;
  meaning: string;
  rowCount: number | null;
  columns: Column[];
  primaryKey: string[];
}

/** A column that holds the keys of another table's rows. */
export interface Reference {
  from: Table;
  column: string;
  to: Table;
  toColumn: string;
  isDeclared: boolean;
}

export interface Schema {
  tables: Table[];
  references: Reference[];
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
  if (!('error' in info) && known.length === 0) {
    const { tables, references } = readSchema(info);
    // Of a large database, names without columns would only fill the diagram.
    const drawn = info.note ? tables.filter(({ columns }) => columns.length > 0) : tables;
    store.insert('erDiagrams', { connectionListId, ...drawDiagram({ tables: drawn, references }) });
  }
  return info;
}

export function readSchema(info: DatabaseInfo): Schema {
  const collections = info.databases.flatMap(({ name: database, collections }) =>
    collections.map((collection) => ({ ...collection, database }))
  );
  const tables = collections.map(({ name, database, estimatedCount, schema }) => {
    const label = name.split('.').at(-1)!;
    return {
      name,
      database,
      label,
      meaning: meaningOf(label),
      rowCount: estimatedCount ?? null,
      primaryKey: schema?.primaryKey ?? [],
      columns: (schema?.fields ?? []).map((field) => {
        const type = field.types.join('|');
        const meaning = meaningOf(field.name);
        return { name: field.name, type, kind: kindOf(type), isNullable: /\bnull\b/i.test(type), meaning };
      })
    };
  });
  const declared = collections.flatMap(({ schema }, index) =>
    (schema?.foreignKeys ?? []).flatMap(({ columns, references, referencedColumns }): Reference[] => {
      const to = tables.find(({ name }) => name === references);
      const [column, toColumn] = [columns[0], referencedColumns[0]];
      return to && columns.length === 1
        ? [{ from: tables[index], column, to, toColumn, isDeclared: true }]
        : [];
    })
  );
  const isDeclared = (from: Table, column: string) =>
    declared.some((reference) => reference.from === from && reference.column === column);
  const guessed = guessReferences(tables).filter(({ from, column }) => !isDeclared(from, column));
  return { tables, references: [...declared, ...guessed] };
}

function kindOf(type: string): Column['kind'] {
  if (/json|\[\]|array|bytea|blob|binary|object/i.test(type)) return 'other';
  if (/bool|^bit\b/i.test(type)) return 'flag';
  if (/date|time/i.test(type)) return 'date';
  if (/int|num|dec|real|double|float|money/i.test(type)) return 'number';
  return 'text';
}

/** Told by names alone: `customer_id` points at `customers`. */
function guessReferences(tables: Table[]): Reference[] {
  const byMeaning = new Map<string, Table[]>();
  for (const table of tables) byMeaning.set(table.meaning, [...(byMeaning.get(table.meaning) ?? []), table]);
  return tables.flatMap((from) =>
    from.columns.flatMap(({ name }) => {
      const [, target] = /^(.+?)_?id$/i.exec(name) ?? [];
      const to = target && byMeaning.get(meaningOf(target))?.find((table) => table !== from);
      const toColumn = to && idOf(to);
      return toColumn ? [{ from, column: name, to, toColumn, isDeclared: false }] : [];
    })
  );
}

/** Documents have theirs with a stroke. */
const idOf = (table: Table) => table.columns.find(({ name }) => /^_?id$/.test(name))?.name;

export function drawDiagram({ tables, references }: Schema): { nodes: ErNode[]; edges: ErEdge[] } {
  const place = (table: Table) => ({ schema: table.name.split('.').at(-2), table: table.label });
  return {
    nodes: tables.map((table) => ({
      ...place(table),
      columns: table.columns.map(({ name, type, isNullable }) => ({
        name,
        type: type.replace(/\|null$/, ''),
        isPrimaryKey: table.primaryKey.length > 0 ? table.primaryKey.includes(name) : /^_?id$/.test(name),
        isNullable
      }))
    })),
    edges: references.map(({ from, column, to, toColumn, isDeclared }) => ({
      id: `${from.name}.${column}`,
      fromSchema: place(from).schema,
      fromTable: from.label,
      fromColumn: column,
      toSchema: place(to).schema,
      toTable: to.label,
      toColumn,
      source: isDeclared ? 'ai_declared' : 'ai_inferred',
      reason: isDeclared ? 'Declared as a foreign key.' : `The name of ${column} points at ${to.label}.`
    }))
  };
}
