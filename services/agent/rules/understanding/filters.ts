import type { Table } from '../../catalogue.ts';
import { findPath } from '../conventions/paths.ts';
import { isParty, isPayment } from '../conventions/people.ts';
import { deletedOf, isState, signsOfGone } from '../conventions/states.ts';
import { doneOf, dueOf, endOf, isForeseen, isLasting, spanOf } from '../conventions/times.ts';
import type { Place } from '../mentions.ts';
import { startOf, type Period } from '../periods.ts';
import type { Filter } from './intent.ts';
import { findDate } from './places.ts';
import type { Phrase, Question } from './question.ts';
import type { Reading } from './rule.ts';

/** What may be demanded of rows: that they are still there, or gone, or without others. */

/** "Who hasn't ordered this month", but not "catches of this month that haven't been sold" */
export const timeOfOthers = (table: Table, question: Question): Period | undefined =>
  question.all('period').find(({ before }) => before?.is !== 'table' || before.table !== table)?.period;

/** "Orders without an employee" have none; "customers without orders" are in none. */
export function isWithout(other: Table, reading: Reading): Filter | null {
  const { table, question } = reading;
  const { schema } = question;
  // "Accounts without an account manager" have an account.
  if (question.all('table').some((phrase) => phrase.table === other)) return null;
  const own = schema.references.find(({ from, to }) => from === table && to === other);
  const column = own && table.columns.find(({ name }) => name === own.column);
  if (column) return { place: { table, column }, is: 'set', isNegated: true };
  // Payments that are due are there before anybody pays, and who never bought anything owes none.
  if (isPayment(other) && (dueOf(other) || isParty(table))) return null;
  // Who leads no project may work on one.
  const path = findPath(schema, other, table);
  const isBetween = ({ belongsTo }: Table) => belongsTo.includes(table) && belongsTo.includes(other);
  // "Events without staff", whose shifts tell who works where
  const [between, ...more] = schema.tables.filter(isBetween);
  if (!path) return between && more.length === 0 ? belonging(between, table, question) : null;
  const isLoose = path?.length === 1 && path[0].role !== table.meaning;
  if (isLoose && between) return null;
  // "No project at the moment": none that is going on
  const now = question.says('now') ? stillOpen(other, question.today) : [];
  return belonging(other, table, question, timeOfOthers(table, question), now);
}

function stillOpen(table: Table, today: string): Filter[] {
  const state = table.columns.find(isState);
  if (state) return [{ place: { table, column: state }, is: 'not gone', open: 'undone' }];
  const end = endOf(table);
  return [
    goingOn(table, today) ?? notDone(table) ?? [],
    end ? notOver({ table, column: end }, today) : []
  ].flat();
}

/** Rows to which none of another table's rows belong, in a time where one is told. */
export function belonging(
  other: Table,
  table: Table,
  question: Question,
  period?: Period,
  of: Filter[] = []
): Extract<Filter, { is: 'without' }> | null {
  const path = findPath(question.schema, other, table);
  const column = path?.length ? table.columns.find(({ name }) => name === path.at(-1)!.toColumn) : undefined;
  const date = period && findDate(other, question);
  if (!path || !column || (period && !date)) return null;
  const deleted = deletedOf(other);
  const isThere: Filter[] = deleted ? [{ place: { table: other, column: deleted }, is: 'not gone' }] : [];
  return { place: { table, column }, is: 'without', path, period, date, of: [...isThere, ...of] };
}

/** What was cancelled didn't take place. */
export const cameAbout = (table: Table): Filter[] =>
  table.columns
    .filter((column) => isState(column) && signsOfGone({ table, column }).length > 0)
    .map((column) => ({ place: { table, column }, is: 'not gone' }));

export function isGone(reading: Reading): Filter | null {
  const { table } = reading;
  const end = endOf(table);
  if (!end) return isCurrent({ lead: 'not' }, reading);
  const place = { table, column: end };
  return isForeseen(end) ? { place, is: 'before', day: reading.question.today } : { place, is: 'set' };
}

/** Who hasn't left by today */
export const notOver = (place: Place, today: string): Filter =>
  isForeseen(place.column) ? { place, is: 'before', day: today, isNegated: true } : { place, is: 'not gone' };

/** Complaints that are not closed yet */
export function notDone(table: Table): Filter | null {
  const column =
    doneOf(table) ??
    table.columns.find(
      ({ kind, meaning }) => kind === 'flag' && /^(closed|completed|resolved|solved|paid)$/.test(meaning)
    );
  return column
    ? { place: { table, column }, is: column.kind === 'flag' ? 'true' : 'set', isNegated: true }
    : null;
}

/** What has begun, and is not over. */
export function goingOn(table: Table, today: string): Filter | null {
  const span = spanOf(table);
  if (!span) return null;
  // Who leaves today doesn't stay any more.
  const until = /out|departure/i.test(span.end.name) ? startOf('day', today, 1) : today;
  return { place: { table, column: span.start }, is: 'now', day: today, end: span.end, until };
}

const OFFERED = /^(is_?)?active$/i;
const NOT_OFFERED = /discontinued|inactive|archived|deleted|retired/i;

export function isCurrent({ lead }: Pick<Phrase, 'lead'>, { table, question }: Reading): Filter | null {
  const column = table.columns.find(
    ({ kind, name }) => kind === 'flag' && (OFFERED.test(name) || NOT_OFFERED.test(name))
  );
  const end = endOf(table);
  const now = isLasting(table) && lead !== 'not' ? goingOn(table, question.today) : null;
  if (!column && now) return now;
  if (!column && end && lead !== 'not') return notOver({ table, column: end }, question.today);
  if (!column) return lead === 'not' ? null : goingOn(table, question.today);
  return { place: { table, column }, is: 'true', isNegated: OFFERED.test(column.name) === (lead === 'not') };
}
