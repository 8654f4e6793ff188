import type { Table } from '../../catalogue.ts';
import { periodBefore, resolve, type Period } from '../periods.ts';
import type { Place } from '../reading.ts';
import { dateOf, pathsFrom } from '../schema.ts';
import { closest } from './conditions.ts';
import { COSTS } from './costs.ts';
import type { Parting } from './groups.ts';
import type { Filter } from './intent.ts';
import type { Phrase, Question } from './phrases.ts';
import type { Topic } from './topics.ts';

/** The times of a question, what they are about, and the phrases that say so. */
export interface Times {
  periods: Period[];
  date?: Place;
  said: Phrase[];
  cost: number;
}

/** Null where the rows have no time, or the one that they are compared with can't be told. */
export function timesOf(question: Question, topic: Topic, parting: Parting, filters: Filter[]): Times | null {
  const { schema, today } = question;
  const told = question.all('period');
  // "Who hasn't ordered since May" may have come long before.
  if (filters.some((filter) => filter.is === 'without' && filter.period))
    return { periods: [], said: told, cost: 0 };

  const isParted = parting.group !== undefined && 'unit' in parting.group;
  const compared = question.words('compare', 'grow').filter((word) => !parting.said.includes(word));
  let periods: Period[] | null = told.map(({ period }) => period);
  if (compared.length > 0) periods = compare(periods, question.says('grow'), isParted, today);
  // Rows of two times would be one list.
  if (!periods || (periods.length > 1 && !topic.measure)) return null;
  if (periods.length === 0 && !isParted) return { periods, said: [], cost: 0 };

  // "Shipped in May" is about when that was.
  const named = question.all('column').flatMap((phrase) => {
    const place = phrase.lead ? null : closest(phrase.places, topic.table, schema);
    return place?.column.kind === 'date' && told.length > 0 ? [{ phrase, place }] : [];
  })[0];
  const date = named?.place ?? findDate(topic.table, question);
  const said = [...told, ...compared, ...(named ? [named.phrase] : [])];
  const inOrder = periods.toSorted((a, b) => (a.from ?? '').localeCompare(b.from ?? ''));
  // Where nobody told a time, one had to be added.
  return date ? { periods: inOrder, date, said, cost: told.length > 0 || isParted ? 0 : COSTS.time } : null;
}

/** Makes two times of what is compared; null where the other one can't be told. */
function compare(periods: Period[], isGrowth: boolean, isParted: boolean, today: string): Period[] | null {
  const [period] = periods;
  // Month by month, those between the two are wanted too.
  if (periods.length > 1 || (isGrowth && period?.ends && isParted)) return periods;
  if (isGrowth && period?.ends) return period.ends;
  const relative = period ? period.relative : ({ unit: 'year', offset: 0 } as const);
  if (relative && 'offset' in relative) {
    // "Than last year" is said of this one.
    const { unit, offset } = relative;
    const first = offset === 0 ? -1 : offset;
    return [resolve({ unit, offset: first }, today), resolve({ unit, offset: first + 1 }, today)];
  }
  const { from, to } = period;
  return isGrowth && from && to ? [periodBefore({ from, to }), period] : null;
}

/** The time of the rows, else that of the closest ones that they belong to. */
export function findDate(table: Table, { schema }: Question): Place | undefined {
  const found = [...pathsFrom(schema, table).keys()].find(dateOf);
  return found && { table: found, column: found.columns.find(({ name }) => name === dateOf(found))! };
}
