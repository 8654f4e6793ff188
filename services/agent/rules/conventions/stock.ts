import type { Column, Table } from '../../catalogue.ts';
import type { Place } from '../mentions.ts';
import { remember } from './columns.ts';
import { nameOf } from './labels.ts';
import { moneyOf } from './money.ts';
import { dateOf } from './times.ts';

/** How much there is of a thing, and how big it is. */

export const isLeast = ({ kind, name }: Column): boolean =>
  kind === 'number' && /reorder|^min(imum)?(_?(stock|qty|quantity|level))?$|safety|threshold/i.test(name);

/** How much there is of a thing, and how much of it there should be at least. */
export const stockOf = remember((table): { held: Column; least?: Column } | null => {
  // What was counted day by day adds up to nothing.
  if (dateOf(table) && !nameOf(table)) return null;
  const numbers = table.columns.filter(({ kind }) => kind === 'number');
  const least = numbers.find(isLeast);
  const isKept = least !== undefined || /\b(stock|inventory)$/.test(table.meaning);
  const held = numbers.find(
    (column) =>
      column !== least &&
      !/price|cost|value|max/i.test(column.name) &&
      (/stock|on_?hand/i.test(column.name) || (isKept && /\bquantity$/.test(column.meaning)))
  );
  return held ? { held, least } : null;
});

/** What a thing is made of, and no sale or stock of it. */
export const isPart = (table: Table): boolean => !dateOf(table) && !moneyOf(table) && !stockOf(table);

/** How big a thing is, where that is told in one way. */
export const sizePlace = (table: Table): Place | null => {
  const sizes = table.columns.filter(
    ({ kind, meaning }) =>
      kind === 'number' && /\b(area|sqm|size|capacity|surface|seat|guest|acre|hectare|volume)\b/.test(meaning)
  );
  return sizes.length === 1 ? { table, column: sizes[0] } : null;
};
