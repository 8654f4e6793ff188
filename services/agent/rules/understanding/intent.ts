import type { Column, Reference, Schema, Table } from '../../catalogue.ts';
import { singular } from '../lexicon.ts';
import type { Period, Recurring, Unit } from '../periods.ts';
import type { Place } from '../mentions.ts';
import { isNameOf } from '../conventions/labels.ts';
import { moneyOf } from '../conventions/money.ts';
import { findPath } from '../conventions/paths.ts';
import { isState, type Open } from '../conventions/states.ts';

/** What a question asks for, in terms of the tables that are there. */
export interface Intent {
  /** Whose rows are counted, summed up or listed. */
  table: Table;
  /** Absent, the rows themselves are wanted. */
  measure?: Measure;
  group?: Group;
  filters: Filter[];
  /** Two are compared. */
  periods: Period[];
  /** What the periods apply to. */
  date?: Place;
  order?: { place: Place | 'measure'; isRising: boolean };
  /** How many rows were asked for. */
  limit?: number;
  /** It is about what was sold, to which a cancelled order adds nothing. */
  isSale?: boolean;
  isChart: boolean;
  /** Nobody named the rows that are counted, so that none of them may mean another thing. */
  isSupposed?: true;
  /** What a list has to tell of its rows: "the phone number of …". */
  asked: Column[];
}

export interface Measure {
  how: 'count' | 'sum' | 'avg' | 'share';
  /** How many days lie between two moments of a row. */
  between?: [from: Column, to: Column];
  /** Number columns of the table; two are multiplied. Of a column that is counted, each value counts once. */
  columns: string[];
  /** What a share is asked of; the other filters say among which rows. */
  part?: Filter;
  /** Counts each row of this table once, however many of the other table's rows belong to it; on average, how many do. */
  once?: Table;
}

/** "How many students does a course have on average" */
export const isPerEach = ({ how, once, columns }: Measure): boolean =>
  how === 'avg' && once !== undefined && columns.length === 0;

export const isDistinct = ({ how, once, columns }: Measure): boolean =>
  how === 'count' && (once !== undefined || columns.length > 0);

export type Group =
  | { unit: Unit | Recurring }
  | { place: Place }
  /** The rows of a table, by their names. */
  | { table: Table };

export type Filter = { place: Place; isNegated?: boolean } & (
  | { is: 'one of'; values: string[] }
  | { is: 'over' | 'under' | 'exactly'; number: number }
  | { is: 'true' }
  | { is: 'set' }
  /** Denied, it may never come. */
  | { is: 'before'; day: string }
  /** More than another column of the same row, or later. */
  | { is: 'above'; other: Column }
  /** It has begun by a day, and ends no sooner than another. */
  | { is: 'now'; day: string; end: Column; until: string; period?: Period }
  /** Cancelled orders brought nothing in, and deleted rows are no more: neither counts unless asked for. What is open isn't over, either. */
  | { is: 'not gone'; open?: Open }
  /** Rows to which none of another table's rows belong, or so many; the path begins at those, of which more may be asked. */
  | { is: 'without'; path: Reference[]; of: Filter[]; period?: Period; date?: Place; many?: Many }
);

/** "More than 5 orders" */
export interface Many {
  than: 'over' | 'under' | 'exactly';
  number: number;
}

/** What the values of a filter are, where codes stand for them. */
export const statesOf = ({ place, values }: Extract<Filter, { is: 'one of' }>): string[] =>
  values.map((value) => place.column.codes?.get(value) ?? value);

/** Whether rows are chosen by whether something has been done with them. */
export const isDone = (filter: Filter): boolean =>
  filter.is === 'one of' &&
  isState(filter.place.column) &&
  statesOf(filter).some((state) =>
    /^(paid|settled|returned|back|shipped|delivered|solved|resolved|closed)/i.test(state)
  );

/** What each of the groups is: "month", or "class" for the names of classes whose bookings are counted. */
export function labelOfGroup(group: Group, counted: Table): string {
  if ('unit' in group) return group.unit;
  if ('table' in group) return singular(group.table.label);
  const { table, column } = group.place;
  return isNameOf(group.place) && table !== counted ? singular(table.label) : column.name;
}

/** The table that a group needs besides the rows themselves. */
export const tablesOf = (group: Group | undefined): Table[] =>
  !group || 'unit' in group ? [] : ['place' in group ? group.place.table : group.table];

/** Whether a measure is the amount of money of the rows. */
export const isMoney = ({ table, measure }: Pick<Intent, 'table' | 'measure'>): boolean =>
  measure !== undefined && measure.columns.length > 0 && moneyOf(table)?.join() === measure.columns.join();

/** The steps that only lead to what rows should not be: an order without a customer is none from Germany, either. */
export function looseJoinsOf(schema: Schema, intent: Intent): Reference[] {
  const isFirm = (filter: Filter) => !filter.isNegated && filter !== intent.measure?.part;
  const firm = joinsOf(schema, { ...intent, filters: intent.filters.filter(isFirm) });
  return joinsOf(schema, intent).filter((step) => !firm.includes(step));
}

/** The ways from the rows that are asked to what else is needed of other tables, each step once. */
export function joinsOf(schema: Schema, { table, measure, group, filters, date }: Intent): Reference[] {
  const needed = [...tablesOf(group), ...filters.map(({ place }) => place.table)];
  if (date) needed.push(date.table);
  if (measure?.once) needed.push(measure.once);
  return [...new Set(needed.flatMap((other) => findPath(schema, table, other) ?? []))];
}
