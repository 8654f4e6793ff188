import type { Schema, Table } from '../../catalogue.ts';
import type { Place } from '../reading.ts';
import { amountPlace, dateOf, findPath, hidden, isNameOf, moneyOf, numberOf } from '../schema.ts';
import type { Filter } from './intent.ts';
import { isPast, isWord, type Of, type Phrase, type Question } from './phrases.ts';

/** What a phrase demands of the rows of a table; null where it demands nothing, or where they can't tell. */
export function conditionOf(phrase: Phrase, table: Table, question: Question): Filter | null {
  const isNegated = phrase.lead === 'not';
  switch (phrase.is) {
    case 'value':
      return (
        isOneOf(phrase, table, question.schema) ??
        (ACTIVE.test(phrase.form) ? isCurrent(table, isNegated) : null)
      );
    case 'unknown':
      return /^inactive$/.test(phrase.form) ? isCurrent(table, !isNegated) : null;
    case 'bound': {
      const place = boundPlace(phrase, table, question.schema);
      return place && { place, is: phrase.isOver ? 'over' : 'under', number: phrase.number };
    }
    /** "Order 10248" */
    case 'number': {
      const { before } = phrase;
      const isOne = before?.is === 'table' && before.table === table && !/s$/i.test(before.raw);
      const column = isOne && numberOf(table);
      return column ? { place: { table, column }, is: 'one of', values: [phrase.raw] } : null;
    }
    case 'table':
      return isNegated ? isWithout(phrase.table, table, question) : null;
    case 'column':
      return isSaidOf(phrase, table, question);
    case 'word': {
      if (phrase.word === 'current') return isCurrent(table, isNegated);
      if (!isNegated) return phrase.word === 'sell' && !isPast(phrase) ? isCurrent(table) : null;
      // "Never sold", "without sales": in no sale.
      const [sales] = question.schema.tables
        .filter((each) => each !== table && moneyOf(each) && findPath(question.schema, each, table))
        .sort((a, b) => hidden(a) - hidden(b));
      return isWord(phrase, 'sell', 'money') && sales ? isWithout(sales, table, question) : null;
    }
    default:
      return null;
  }
}

/** Of columns with one name, that of the rows in question, or of what they belong to. */
export function closest(places: Place[], table: Table, schema: Schema): Place | null {
  // Nobody asks about an empty table while another one has the column too.
  const steps = ({ table: other }: Place) =>
    (findPath(schema, table, other)?.length ?? Infinity) + (other.rowCount === 0 || other.isView ? 0.5 : 0);
  const reached = places.filter((place) => steps(place) < Infinity);
  return reached.sort((a, b) => steps(a) - steps(b))[0] ?? null;
}

/** Where a value stands that several columns have. */
export function placeOf({ found, before }: Of<'value'>, table: Table, schema: Schema): Place | null {
  // What something is called comes before what else is written of it, and a table before a view.
  const owner = before?.is === 'table' ? before.table : table;
  const rank = (place: Place) =>
    2 * Number(isNameOf(place)) + Number(place.table === owner) - 4 * Number(place.table.isView);
  const reached = found.flatMap(({ place }) => (findPath(schema, table, place.table) ? place : []));
  return reached.sort((a, b) => rank(b) - rank(a))[0] ?? null;
}

/** "In Germany", "without Germany". "Orders by phone" came that way, but "revenue per hotel" is about each of them. */
function isOneOf(phrase: Of<'value'>, table: Table, schema: Schema): Filter | null {
  const place = placeOf(phrase, table, schema);
  if (!place || (phrase.lead === 'by' && !/^by$/i.test(phrase.said[0]))) return null;
  const values = phrase.found.flatMap(({ place: { column }, value }) =>
    column === place.column ? value : []
  );
  return { place, is: 'one of', values, isNegated: phrase.lead === 'not' };
}

/** "Revenue of orders over 1000" is about each order. "Customers with revenue over 1000" would be about a sum. */
function boundPlace({ places, before }: Of<'bound'>, table: Table, schema: Schema): Place | null {
  let owner = before;
  while (owner && !/table|word|column/.test(owner.is)) owner = owner.before;
  const rows = owner?.is === 'table' ? owner.table : owner ? null : table;
  const amount = rows && amountPlace(rows, schema);
  return closest(places.length > 0 ? places : amount ? [amount] : [], table, schema);
}

/** "Billable hours", "not yet shipped", "without a company" */
function isSaidOf({ places, lead }: Of<'column'>, table: Table, question: Question): Filter | null {
  const isNegated = lead === 'not';
  const place = closest(places, table, question.schema);
  if (lead === 'by') return null;
  if (place?.column.kind === 'flag') return { place, is: 'true', isNegated };
  // What was never booked is in no booking.
  const other = places.find((each) => each.column.name === dateOf(each.table))?.table;
  if (!place) return isNegated && other ? isWithout(other, table, question) : null;
  const isDate = place.column.kind === 'date';
  // "Shipped in May" is about when that was, and "shipped" about whether.
  const isMeant = isNegated
    ? isDate || place.column.isNullable
    : isDate && question.all('period').length === 0;
  return isMeant && place.table === table ? { place, is: 'set', isNegated } : null;
}

/** "Orders without an employee" have none; "customers without orders" are in none. */
function isWithout(other: Table, table: Table, { schema, all }: Question): Filter | null {
  const columnOf = (name: string): Place => ({
    table,
    column: table.columns.find((each) => each.name === name)!
  });
  const own = schema.references.find(({ from, to }) => from === table && to === other);
  if (own) return { place: columnOf(own.column), is: 'set', isNegated: true };
  // "Films without actors" are in none of the rows that link the two.
  const links = schema.tables.filter((link) =>
    [table, other].every((end) => link !== end && findPath(schema, link, end)?.length === 1)
  );
  const path =
    findPath(schema, other, table) ?? (links.length === 1 ? findPath(schema, links[0], table) : null);
  const period = all('period')[0]?.period;
  return path?.length ? { place: columnOf(path.at(-1)!.toColumn), is: 'without', path, period } : null;
}

const ACTIVE = /^(active|available)$/;
const OFFERED = /^(is_)?active$/i;
const NOT_OFFERED = /discontinued|inactive|archived|deleted|retired/i;

/** "What tea do we sell", "active users": only what is still there. */
function isCurrent(table: Table, isNegated = false): Filter | null {
  const column = table.columns.find(
    ({ kind, name }) => kind === 'flag' && (OFFERED.test(name) || NOT_OFFERED.test(name))
  );
  return column
    ? { place: { table, column }, is: 'true', isNegated: OFFERED.test(column.name) === isNegated }
    : null;
}
