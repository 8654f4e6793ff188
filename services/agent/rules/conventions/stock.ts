import type { Column, Table } from '../../catalogue.ts';
import type { Place } from '../mentions.ts';
import { remember } from './columns.ts';
import { nameOf } from './labels.ts';
import { moneyOf } from './money.ts';
import { dateOf } from './times.ts';

/** How much there is of a thing, and how big it is. */

export const isLeast = ({ kind, name }: Column): boolean =>
  kind === 'number' &&
  /reorder|restock|^min(imum)?(_?(stock|qty|quantity|level|units))?$|safety|threshold|^(low|par|alert|critical)_?(stock|level|mark|qty|quantity)?$/i.test(
    name
  );

/** How much there is of a thing, and how much of it there should be at least. */
export const stockOf = remember((table): { held: Column; least?: Column } | null => {
  // What was counted day by day adds up to nothing.
  if (dateOf(table) && !nameOf(table)) return null;
  const numbers = table.columns.filter(({ kind }) => kind === 'number');
  const least = numbers.find(isLeast);
  const isKept = least !== undefined || /\b(stock|inventory)( level| product| balance)?$/.test(table.meaning);
  const held = numbers.find(
    (column) =>
      column !== least &&
      !/price|cost|value|max/i.test(column.name) &&
      (/stock|on_?hand|on_?shelf/i.test(column.name) ||
        (isKept &&
          /\b(quantity|available|balance|unit|piece|level|kilo|kg|ton|litre|metre)$/.test(column.meaning)))
  );
  return held ? { held, least } : null;
});

/** What a thing is made of, and no sale or stock of it. */
export const isPart = (table: Table): boolean => !dateOf(table) && !moneyOf(table) && !stockOf(table);

/** What tells how big things are, the surest first. */
const SIZES = [
  /\b(area|sqm|sq m|sqft|m2|surface|acre|hectare)\b/,
  /^(?!.*\b(minute|hour|day)).*\b(length|loa)\b/,
  /\b(size|capacity|seat|guest|person|place|volume|tonnage)\b/
];

/** How big a thing is, where that is told in one way. A boat is as big as it is long, and a hall may be by two measures. */
export const sizePlace = (table: Table): Place | null => {
  const numbers = table.columns.filter(
    ({ kind, meaning, name }) =>
      kind === 'number' && !/price|rate|fee|cost/.test(meaning) && !/_?id$|duration|time/i.test(name)
  );
  const [areas, lengths, rooms] = SIZES.map((size) => numbers.filter(({ meaning }) => size.test(meaning)));
  const sizes = lengths.length > 0 && areas.length === 0 ? lengths : [...areas, ...rooms];
  return sizes.length === 1 ? { table, column: sizes[0] } : null;
};
