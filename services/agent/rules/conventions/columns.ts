import type { Table } from '../../catalogue.ts';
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

/** How columns are called that refer to somebody or something. */
export const keysOf = (name: string): string[] => [`${name}_id`, `${name}_number`];

export const numberIn = (table: Table, fits: (name: string) => boolean): Place | null => {
  const column = table.columns.find(({ name, kind }) => kind === 'number' && fits(name));
  return column ? { table, column } : null;
};
