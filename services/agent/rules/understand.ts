import { readReferences, type Reference, type Table } from '../catalogue.ts';
import { wordsOf } from './words.ts';

const TIME_UNITS = ['day', 'week', 'month', 'quarter', 'year'] as const;
export type TimeUnit = (typeof TIME_UNITS)[number];

/** What a question asks for, in terms of the tables that are there. */
export interface Intent {
  /** Whose rows are counted, summed up or listed. */
  table: Table;
  /** Absent, the rows themselves are wanted. */
  measure?: Measure;
  group?: Group;
  year?: string;
  /** How many rows were asked for. */
  wanted?: number;
  newestFirst: boolean;
  /** Words that no table, column or figure answers to. */
  ignored: string[];
}

export interface Measure {
  how: 'count' | 'sum' | 'avg' | 'max';
  label: string;
  /** Number columns of the table; two are multiplied. */
  columns: string[];
}

export type Group =
  | { unit: TimeUnit; column: string }
  /** A column of the table itself or of one that its rows belong to. */
  | { unit?: undefined; table: Table; column: string; label: string; path: Reference[] };

const MONEY = ['revenue', 'sale', 'turnover', 'income', 'earning', 'spending'];
const COUNTING = ['many', 'count', 'number'];
const AVERAGE = ['average', 'mean', 'avg'];
const RANKING = ['top', 'best', 'most', 'biggest', 'highest', 'largest'];
const RECENT = ['latest', 'newest', 'recent', 'last'];
const GROUPING = ['per', 'by', 'each', 'every'];
const FILLERS =
  `how what which who is are was were the a an of in on for from to at there has have had do does did we our i me my
  you and or with total sum all give tell ask show list find please can could order value selling it sql`.split(
    /\s+/
  );

export function understand(question: string, tables: Table[]): Intent | null {
  const words = wordsOf(
    question.replace(
      /\b(dai|week|month|quarter|year)ly\b/gi,
      (_, unit) => `per ${unit === 'dai' ? 'day' : unit}`
    )
  );
  const has = (list: readonly string[]) => list.some((word) => words.includes(word));
  const isGrouped = has(GROUPING);
  const references = readReferences(tables);
  const named = findNamed(tables, words);

  const unit = isGrouped ? TIME_UNITS.find((each) => words.includes(each)) : undefined;
  const target = unit ? null : findTarget();
  if (isGrouped && !unit && !target) return null;
  const found = findMeasured();
  if (!found) return null;
  const { table, measure } = found;
  const date = dateOf(table);
  if (unit && !date) return null;
  const path = target && measure ? findPath(references, table, target.table) : null;
  if (target && measure && !path) return null;

  const intent: Intent = {
    table,
    measure,
    group: unit ? { unit, column: date! } : target && path ? { ...target, path } : undefined,
    year: date && words.find(isYear),
    wanted: Number(words.find((word) => /^\d{1,3}$/.test(word))) || (has(RANKING) ? 10 : undefined),
    newestFirst: has(RECENT),
    ignored: []
  };
  return { ...intent, ignored: findIgnored(intent) };

  /** What the result is sorted into: a text column that is named, or the rows of a named table by their names. */
  function findTarget(): { table: Table; column: string; label: string } | null {
    if (!isGrouped && !has(RANKING)) return null;
    const among = isGrouped ? words.slice(words.findIndex((word) => GROUPING.includes(word)) + 1) : words;
    for (const table of new Set([...named, ...tables])) {
      const column = table.columns.find(
        ({ kind, name }) => kind === 'text' && name !== 'name' && isNamed(name, among)
      );
      if (column) return { table, column: column.name, label: column.name };
    }
    const table = findNamed(tables, among).find(hasNames);
    return table ? { table, column: 'name', label: table.words.join(' ') } : null;
  }

  function findMeasured(): { table: Table; measure?: Measure } | null {
    const others = named.filter((table) => target?.column !== 'name' || table !== target.table);
    const afterMost = words[words.indexOf('most') + 1];
    const counted = has(COUNTING)
      ? others[0]
      : others.find((table) => has(['most']) && table.words[0] === afterMost);
    if (counted) return count(counted);

    const how = has(AVERAGE) ? 'avg' : has(RANKING) && !target ? 'max' : 'sum';
    if (!has(MONEY)) {
      for (const table of new Set([...named, ...tables])) {
        const column = table.columns.find(
          ({ kind, name }) => kind === 'number' && !['id', 'total'].includes(name) && isNamed(name, words)
        );
        if (column) return { table, measure: { how, label: column.name, columns: [column.name] } };
      }
    }
    if (has(MONEY) || has(AVERAGE) || (has(RANKING) && target)) {
      const table = findMoney();
      return table && { table, measure: { how, label: 'revenue', columns: moneyOf(table)! } };
    }
    if (others.length === 0) return null;
    return isGrouped ? count(others[0]) : { table: others[0] };
  }

  /** The table with amounts whose rows are closest to what they are sorted into. */
  function findMoney(): Table | null {
    const distance = (table: Table) =>
      (target ? (findPath(references, table, target.table)?.length ?? Infinity) : 0) +
      (dateOf(table) ? 0 : 0.5);
    const candidates = tables.filter((table) => moneyOf(table) && distance(table) < Infinity);
    return candidates.sort((a, b) => distance(a) - distance(b))[0] ?? null;
  }

  function findIgnored({ table, measure, group }: Intent): string[] {
    const known = [
      ...[MONEY, COUNTING, AVERAGE, RANKING, GROUPING, FILLERS].flat(),
      // "Orders last year" are neither the latest rows nor sorted by year.
      ...(measure ? [] : RECENT),
      group?.unit,
      ...[table.label, measure?.label, target?.label, target?.table.label].flatMap((name) =>
        wordsOf(name ?? '')
      )
    ];
    return words.filter((word) =>
      isYear(word) ? !dateOf(table) : !known.includes(word) && !/^\d+$/.test(word)
    );
  }
}

const count = (table: Table) => ({
  table,
  measure: { how: 'count', label: table.label, columns: [] } satisfies Measure
});

const isYear = (word: string) => /^(19|20)\d\d$/.test(word);
const isNamed = (name: string, words: string[]) => wordsOf(name).every((word) => words.includes(word));
const hasNames = (table: Table) => table.columns.some((column) => column.name === 'name');
export const dateOf = (table: Table) => table.columns.find((column) => column.kind === 'date')?.name;

function moneyOf(table: Table): string[] | null {
  const find = (...names: string[]) => table.columns.find((column) => names.includes(column.name))?.name;
  const total = find('total', 'amount', 'total_amount', 'revenue');
  const [quantity, price] = [find('quantity', 'qty'), find('unit_price', 'price')];
  return total ? [total] : quantity && price ? [quantity, price] : null;
}

/** Tables whose whole name stands in the question; "order items" does not name "orders" too. */
function findNamed(tables: Table[], words: string[]): Table[] {
  const found = tables.filter((table) => table.words.every((word) => words.includes(word)));
  const isPart = (table: Table) =>
    found.some((other) => other !== table && table.words.every((word) => other.words.includes(word)));
  return found
    .filter((table) => !isPart(table))
    .sort((a, b) => words.indexOf(a.words[0]) - words.indexOf(b.words[0]));
}

/** The shortest way from rows to the one that each belongs to; null when there is none. */
function findPath(references: Reference[], from: Table, to: Table): Reference[] | null {
  const paths: Reference[][] = [[]];
  const seen = new Set([from]);
  for (const path of paths) {
    const end = path.at(-1)?.to ?? from;
    if (end === to) return path;
    for (const reference of references)
      if (reference.from === end && !seen.has(reference.to)) {
        seen.add(reference.to);
        paths.push([...path, reference]);
      }
  }
  return null;
}
