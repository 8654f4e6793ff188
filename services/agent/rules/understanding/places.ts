import type { Schema, Table } from '../../catalogue.ts';
import { isNameOf, nameOf } from '../conventions/labels.ts';
import { findPath, pathsFrom } from '../conventions/paths.ts';
import { isParty, isWhere } from '../conventions/people.ts';
import { dateOf, isOccasion } from '../conventions/times.ts';
import type { Place } from '../mentions.ts';
import type { Of, Question } from './question.ts';

/** Which of several columns is meant, and when rows took place. */

/** Of columns with one name, that of the rows in question, or of what they belong to. */
export function closest(places: Place[], table: Table, schema: Schema): Place | null {
  const steps = ({ table: other }: Place) => findPath(schema, table, other)?.length ?? Infinity;
  const reached = places.filter((place) => steps(place) < Infinity);
  return reached.sort((a, b) => steps(a) - steps(b))[0] ?? null;
}

/** Where a value stands that several columns have; null for a town where two kinds of rows are. */
export function placeOf({ found, before }: Of<'value'>, table: Table, schema: Schema): Place | null {
  // What something is called comes before what else is written of it.
  const owner = before?.is === 'table' ? before.table : table;
  const rank = (place: Place) =>
    20 * Number(isNameOf(place)) +
    10 * Number(place.table === owner) -
    (findPath(schema, table, place.table)?.length ?? Infinity);
  const reached = [...new Map(found.map(({ place }) => [place.column, place])).values()]
    .filter((place) => rank(place) > -Infinity)
    .sort((a, b) => rank(b) - rank(a));
  const [first, second] = reached;
  return second && isWhere(first) && rank(first) === rank(second) ? null : (first ?? null);
}

/** What is made once, and then sold or shown again and again */
const isReleased = (table: Table): boolean =>
  /^(published|released?|launched|introduced|built|made|produced|acquired|bought|created|added)\b/.test(
    dateOf(table)?.meaning ?? ''
  );

/** The time of the rows, else that of the closest ones that they belong to: a line's order, but not an animal's owner. */
export function findDate(table: Table, question: Question): Place | undefined {
  const reached = [...pathsFrom(question.schema, table).keys()];
  // Lessons in May took place then, whenever they were booked.
  const named = /^(booked|reserved)\b/.test(dateOf(table)?.meaning ?? '')
    ? reached.find(
        (each) => isOccasion(each) && question.all('table').some((phrase) => phrase.table === each)
      )
    : undefined;
  // When a book came out is not when it was sold.
  const tells = (each: Table) => each === table || (!isParty(each) && !(nameOf(each) && isReleased(each)));
  const found = named ?? reached.find((each) => dateOf(each) && tells(each));
  return found && { table: found, column: dateOf(found)! };
}
