import type { Column, Reference, Schema, Table } from '../catalogue.ts';

/** What can be told of tables by the usual names of their columns. */

const find = (table: Table, ...names: string[]) =>
  names.map((name) => table.columns.find((column) => column.name.toLowerCase() === name)?.name).find(Boolean);

export const dateOf = (table: Table): string | undefined =>
  table.columns.find((column) => column.kind === 'date')?.name;

/** The column that people know a row by. */
export const nameOf = (table: Table): string | undefined =>
  find(
    table,
    'name',
    'title',
    'label',
    'full_name',
    'display_name',
    'company_name',
    `${table.label.toLowerCase().replace(/s$/, '')}_name`,
    'username',
    'email'
  );

/** The columns of an amount of money; two are multiplied. */
export function moneyOf(table: Table): string[] | null {
  const total = find(table, 'total', 'total_amount', 'grand_total', 'amount', 'revenue', 'total_price');
  const [quantity, price] = [find(table, 'quantity', 'qty'), find(table, 'unit_price', 'price')];
  // What was taken off the price can be a share or an amount.
  const isReduced = table.columns.some(({ name }) => /discount|rebate/i.test(name));
  return total ? [total] : quantity && price && !isReduced ? [quantity, price] : null;
}

export const keyOf = (table: Table): string =>
  table.primaryKey[0] ?? find(table, 'id', '_id') ?? table.columns[0].name;

/** The shortest way from rows to the one that each belongs to; null when there is none. */
export function findPath({ references }: Schema, from: Table, to: Table): Reference[] | null {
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

/** How many steps it takes from rows to all of these tables; infinite when one is out of reach. */
export const distance = (schema: Schema, from: Table, to: Table[]): number =>
  to.reduce((sum, table) => sum + (findPath(schema, from, table)?.length ?? Infinity), 0);

const SINGULAR = /note|comment|description|url|email|phone|password|token|hash|reference|_number$/i;

/** Names and notes, which say something else of nearly every row. */
export const isFreeText = ({ table, column }: { table: Table; column: Column }): boolean =>
  column.name === nameOf(table) || SINGULAR.test(column.name);

/** What is worth showing of a table's rows: no keys, no long or nested values. */
export function columnsToShow(table: Table): Column[] {
  const [name, key] = [nameOf(table), keyOf(table)];
  const isPlain = (column: Column) =>
    column.kind !== 'other' &&
    column.name !== key &&
    !isFreeText({ table, column }) &&
    !/_id$/i.test(column.name);
  const first = table.columns.filter((column) => column.name === (name ?? key));
  return [...first, ...table.columns.filter(isPlain)].slice(0, 6);
}
