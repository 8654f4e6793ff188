import type { Column, Table } from '../../catalogue.ts';
import { singular } from '../lexicon.ts';
import type { Place } from '../mentions.ts';

/** How the conventions look at the columns of a table. */

/** A question is read in many ways, and each asks the same of the tables. */
export function remember<Told>(tell: (table: Table) => Told): (table: Table) => Told {
  const known = new WeakMap<Table, Told>();
  return (table) => {
    if (!known.has(table)) known.set(table, tell(table));
    return known.get(table)!;
  };
}

/** `UnitPrice` and `unit_price` are one. */
const plain = (name: string) => name.toLowerCase().replaceAll('_', '');

export const find = (table: Table, ...names: string[]) =>
  names.map((name) => table.columns.find((column) => plain(column.name) === plain(name))?.name).find(Boolean);

/** A time without the words that only tell that it is one: `left_on`, `LeftAt` and `date_left` are "left". */
export const momentOf = ({ name, meaning }: Pick<Column, 'name' | 'meaning'>): string =>
  (/^[\w ]+$/.test(name) ? name : meaning)
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .replaceAll('_', ' ')
    .replace(/^date (?!of\b)(?=.)|(?<=.)( (on|at|for|date|time|day|datetime|timestamp|utc))+$/g, '');

/** Whether a time is called by one of these words: "lease start" is the start of a lease. */
export const isCalled = (words: string) => {
  const called = new Set(words.trim().split(/,\s+/));
  return (table: Table, column: Column): boolean => {
    if (column.kind !== 'date') return false;
    const moment = momentOf(column);
    const own = singular(table.label.replaceAll('_', ' ')).toLowerCase();
    return called.has(moment) || (moment.startsWith(`${own} `) && called.has(moment.slice(own.length + 1)));
  };
};

/** How columns are called that refer to somebody or something. */
export const keysOf = (name: string): string[] => [`${name}_id`, `${name}_number`];

export const numberIn = (table: Table, fits: (name: string) => boolean): Place | null => {
  const column = table.columns.find(({ name, kind }) => kind === 'number' && fits(name));
  return column ? { table, column } : null;
};
