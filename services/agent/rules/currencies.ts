import { isDeepStrictEqual } from 'node:util';
import type { Column, Table } from '../catalogue.ts';
import { isCurrency, isInOneCurrency } from './conventions/money.ts';
import type { Database } from './database.ts';
import type { Place } from './mentions.ts';
import type { Group, Intent } from './understanding/intent.ts';

const AMOUNT = /amount|total|price|cost|fee|fare|rate|salary|wage|balance|budget|revenue|income|value|spent/i;

/** What an intent adds up, ranks or compares. */
function figuresIn({ table, measure, order, filters }: Intent): Place[] {
  const isAdded = measure?.how === 'sum' || measure?.how === 'avg';
  const columns = isAdded ? table.columns.filter(({ name }) => measure.columns.includes(name)) : [];
  return [
    ...columns.map((column) => ({ table, column })),
    ...(order && order.place !== 'measure' ? [order.place] : []),
    ...filters.flatMap((filter) => ('number' in filter ? filter.place : []))
  ];
}

/** What tells the currency of a row's amounts: its own column, or that of the order that a line is of. */
function currencyOf(table: Table): Group | undefined {
  const owners = [table, ...table.belongsTo.filter(({ meaning }) => meaning !== 'country')];
  const named = owners.find(({ meaning }) => meaning === 'currency');
  const places = owners.flatMap((owner) =>
    owner.columns.filter(isCurrency).map((column: Column) => ({ table: owner, column }))
  );
  return named ? { table: named } : places[0] && { place: places[0] };
}

/** By what the amounts of an intent would have to be parted, if there is more than one currency. */
export function currencyIn(intent: Intent): Group | undefined {
  const amount = figuresIn(intent).find(
    ({ column }) => column.kind === 'number' && AMOUNT.test(column.name) && !isInOneCurrency(column)
  );
  return amount && currencyOf(amount.table);
}

/** Whether each figure is in a currency of its own, and none the highest. */
export const isByCurrency = (intent: Intent): boolean =>
  intent.group !== undefined && isDeepStrictEqual(currencyIn(intent), intent.group);

/** Amounts in several currencies make no sum, and none is the highest: they are told apart, or not at all. */
export async function keepCurrenciesApart(
  { read, writer }: Database,
  intent: Intent
): Promise<Intent | { currencies: string[] } | { error: string }> {
  const group = currencyIn(intent);
  if (!group) return intent;
  const counted = { ...intent, measure: { how: 'count' as const, columns: [] }, limit: undefined };
  const held = await read(writer!.write({ ...counted, group, order: undefined }));
  if ('error' in held) return held;
  if (held.records.length < 2) return intent;
  const currencies = held.records.map((row) => String(Object.values(row)[0]));
  return intent.measure && !intent.group ? { ...intent, group } : { currencies };
}
