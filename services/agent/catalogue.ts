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
      /** As one would say it. */
      label?: string;
      /** What it was read from, where that was short. */
      short?: string;
      kind?: string;
      estimatedCount?: number | null;
      schema?: {
        /** `stored` is what statements call it, where that is another name. */
        fields: { name: string; stored?: string; types: string[] }[];
        primaryKey?: string[];
        foreignKeys?: { columns: string[]; references: string; referencedColumns: string[] }[];
      };
    }[];
  }[];
}

export interface Column {
  name: string;
  /** As a statement names it. */
  stored: string;
  type: string;
  kind: 'number' | 'date' | 'text' | 'flag' | 'other';
  isNullable: boolean;
  /** What its name says. */
  meaning: string;
  /** What its values stand for, where another table tells. */
  codes?: Map<string, string>;
  /** What says yes in it, where that is a text. */
  yes?: string;
  /** Nothing is written there as blanks. */
  hasBlanks?: boolean;
  /** What its values are like, where its name leaves that open. */
  facts?: ColumnFacts;
}

/** As far as a good part of the rows tells. */
export interface ColumnFacts {
  /** The share of rows that have something there: neither nothing, nor 0, nor a no. */
  filled: number;
  distinct: number;
  /** Of numbers; null for all else. */
  least: number | null;
  greatest: number | null;
}

export interface Table {
  /** As a statement names it, with its schema when the database gives one. */
  name: string;
  database: string;
  /** The last part of the name. */
  label: string;
  meaning: string;
  /** The short name that the label was read from: another word may be meant. */
  short?: string;
  rowCount: number | null;
  /** Repeats what other tables hold, often summed up. */
  isView: boolean;
  columns: Column[];
  primaryKey: string[];
  /** Its rows are known by their keys, as what describes them repeats. */
  isNumbered?: boolean;
  /** The tables that its rows refer to. */
  belongsTo: Table[];
  /** Rows of other tables refer to its own. */
  isReferredTo?: boolean;
}

/** A column that holds the keys of another table's rows. */
export interface Reference {
  from: Table;
  column: string;
  to: Table;
  toColumn: string;
  /** What the column's name says of them: an order's "sales rep" is one of the employees. */
  role: string;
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
  const tables = collections.map(
    ({ name, kind: relation, database, estimatedCount, schema, ...collection }) => {
      const label = collection.label ?? name.split('.').at(-1)!;
      return {
        name,
        database,
        label,
        meaning: meaningOf(label),
        short: collection.short,
        rowCount: estimatedCount ?? null,
        isView: /view/.test(relation ?? ''),
        primaryKey: schema?.primaryKey ?? [],
        belongsTo: [] as Table[],
        columns: (schema?.fields ?? []).map((field) => {
          const type = field.types.join('|');
          // "Invoice no" is a number, and neither a denial nor an invoice.
          const [, numbered] = /^(.*[a-z])(?:_?(?:no|number)|No|Number)$/.exec(field.name) ?? [];
          const said = meaningOf(field.name);
          const meaning = numbered && !said.endsWith(' number') ? `${meaningOf(numbered)} number` : said;
          // Many keep yes and no as 1 and 0.
          const isFlag = /int|num|bit/i.test(type) && FLAG.test(field.name);
          const kind = isFlag ? 'flag' : kindOf(type);
          return {
            name: field.name,
            stored: field.stored ?? field.name,
            type,
            kind,
            isNullable: /\bnull\b/i.test(type),
            meaning
          };
        })
      };
    }
  );
  const declared = collections.flatMap(({ schema }, index) =>
    (schema?.foreignKeys ?? []).flatMap(({ columns, references, referencedColumns }): Reference[] => {
      const to = tables.find(({ name }) => name === references);
      const [column, toColumn] = [columns[0], referencedColumns[0]];
      return to && columns.length === 1
        ? [{ from: tables[index], column, to, toColumn, role: roleOf(column), isDeclared: true }]
        : [];
    })
  );
  const isDeclared = (from: Table, column: string) =>
    declared.some((reference) => reference.from === from && reference.column === column);
  const guessed = guessReferences(tables).filter(({ from, column }) => !isDeclared(from, column));
  const references = [...declared, ...guessed];
  // Numbers that stand for other rows are nothing to add up or to show.
  for (const { from, column, to } of references) {
    from.belongsTo.push(to);
    to.isReferredTo = true;
    const key = from.columns.find(({ name }) => name === column);
    if (key?.kind === 'number') key.kind = 'other';
  }
  return { tables, references };
}

const FLAG = /^(is|has)_|^(active|inactive|enabled|disabled|discontinued|deleted|archived)$/i;

/** Whole words, since a "CandidateStatus" is no date, and a "PrintMode" no integer. */
const MOMENT = /\b(small)?(date|time)(time|stamp)?(offset|_?l?n?tz)?\d*\b/i;
const NUMBER =
  /\b((u|tiny|small|medium|big|huge)?int(eger)?\d*|num(eric|ber)?|dec(imal)?\d*|real|double|float\d*|(small)?money|long)\b/i;

function kindOf(type: string): Column['kind'] {
  if (/^enum\b/i.test(type)) return 'text';
  if (/json|\[\]|array|bytea|blob|binary|object/i.test(type)) return 'other';
  if (/bool|^bit\b/i.test(type)) return 'flag';
  // An hour is of no day.
  if (/^time\b/i.test(type)) return 'other';
  if (MOMENT.test(type)) return 'date';
  if (NUMBER.test(type)) return 'number';
  return 'text';
}

/** How columns end that hold the keys of other rows. */
const KEY = /_?(id|number|code|key)$/i;
const roleOf = (column: string) => meaningOf(column.replace(KEY, ''));

/** Told by names alone: `customer_id` points at `customers`. */
function guessReferences(tables: Table[]): Reference[] {
  const byMeaning = new Map<string, Table[]>();
  for (const table of tables) byMeaning.set(table.meaning, [...(byMeaning.get(table.meaning) ?? []), table]);
  return tables.flatMap((from) =>
    from.columns.flatMap(({ name }) => {
      const target = KEY.test(name) ? name.replace(KEY, '') : '';
      const to = target && byMeaning.get(meaningOf(target))?.find((table) => table !== from && !table.isView);
      const toColumn = to && idOf(to, name);
      return toColumn ? [{ from, column: name, to, toColumn, role: roleOf(name), isDeclared: false }] : [];
    })
  );
}

/** Documents have theirs with a stroke; others call it the same in both tables. */
const idOf = ({ columns }: Table, same: string) =>
  columns.find(({ name }) => (/id$/i.test(same) && /^_?id$/.test(name)) || name === same)?.name;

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
