import { isAbsence, isParty } from '../conventions/people.ts';
import { isState } from '../conventions/states.ts';
import { doneOf, dueOf, spanOf } from '../conventions/times.ts';
import { meaningOf } from '../lexicon.ts';
import type { Place } from '../mentions.ts';
import { isRecurring, periodBefore, resolve, startOf, type Period } from '../periods.ts';
import { statesOf, type Filter } from './intent.ts';
import { closest, findDate } from './places.ts';
import { rawIs, type Of } from './question.ts';
import { COST, type Rule } from './rule.ts';

/** When it was. Where the rows have no time, or the one that they are compared with can't be told, there is no way on. */
export const TIMES: Rule[] = [
  (reading) => {
    const { question, table, measure, group, filters } = reading;
    // "Who hasn't ordered since May" may have come long before.
    const isOfOthers = ({ period }: Of<'period'>) =>
      filters.some((filter) => filter.is === 'without' && filter.period === period);
    const others = question.all('period').filter(isOfOthers);
    const told = question.all('period').filter((phrase) => !isOfOthers(phrase));

    const isParted = group !== undefined && 'unit' in group;
    // "Imports vs exports this year" are no two times.
    const compared = question
      .words('compare', 'grow')
      .filter(
        (word) => !reading.used.includes(word) && !(word.before?.is === 'value' && word.after?.is === 'value')
      );
    let periods: Period[] | null = told.map(({ period }) => period);
    if (compared.length > 0) periods = compare(periods, question.says('grow'), isParted, question.today);
    // Rows of two times would be one list.
    if (!periods || (periods.length > 1 && !measure)) return [];
    // "The next workshop" is yet to come.
    const next = question.words('next').filter((word) => !measure || rawIs(word, /up/));
    if (next.length > 0 && periods.length === 0) periods = [{ from: question.today }];
    // The month that has only begun is not the worst, nor one that is yet to come.
    if (isParted && !isRecurring(group.unit) && question.says('least') && periods.length < 2) {
      const [{ from, to } = {}] = periods;
      const begun = startOf(group.unit, question.today);
      if (!to || to > begun) periods = [{ from, to: begun }];
    }
    if (periods.length === 0 && !isParted) return [{ used: others }];

    // "Shipped in May" is about when that was.
    const named = question.all('column').flatMap((phrase) => {
      const place = phrase.lead ? null : closest(phrase.places, table, question.schema);
      // When a teacher left is not when his students did.
      const isOfOther =
        place &&
        (isParty(place.table) || told.length === 0) &&
        ![table, measure?.once, ...question.all('table').map((each) => each.table)].includes(place.table);
      return place?.column.kind === 'date' && !isOfOther ? { phrase, place } : [];
    })[0];
    const date = dueInstead(
      filters.map(happenedOn).find(Boolean) ?? named?.place ?? findDate(table, question),
      filters,
      !named && periods.some(({ to }) => to !== undefined && to > question.today)
    );
    const used = [...told, ...others, ...next, ...compared, ...(named ? [named.phrase] : [])];
    const away = date && isAbsence(date.table) && spanOf(date.table);
    const [{ from, to }] = periods.length > 0 ? periods : [{}];
    if (away && date.column === away.start && periods.length === 1 && !isParted && from && to) {
      const going: Filter = {
        place: date,
        is: 'now',
        day: startOf('day', to, -1),
        end: away.end,
        until: from,
        period: periods[0]
      };
      return [{ filters: [going], used }];
    }
    periods = periods.toSorted((a, b) => (a.from ?? '').localeCompare(b.from ?? ''));
    // A mere day knows no hour.
    if (isParted && group.unit === 'hour of day' && !/time/i.test(date?.column.type ?? '')) return [];
    // "Did sales grow" leaves open since when.
    return date
      ? [{ periods, date, used, cost: told.length > 0 || next.length > 0 || isParted ? 0 : COST.usual }]
      : [];
  }
];

/** "Bookings that were cancelled in July" were perhaps made before. */
function happenedOn(filter: Filter): Place | undefined {
  const { table, column: state } = filter.place;
  const states =
    filter.is === 'one of' && !filter.isNegated && isState(state) ? statesOf(filter).map(meaningOf) : [];
  // A case is won when it is closed.
  const isOutcome = filter.is === 'one of' && /^(outcome|result|verdict|decision)$/.test(state.meaning);
  const column = isOutcome
    ? doneOf(table)
    : table.columns.find(({ kind, meaning }) => kind === 'date' && states.includes(meaning));
  return column && { table, column };
}

/** What hasn't been paid has no day on which it was, but one on which it was due. What is to be done this week is due then. */
function dueInstead(date: Place | undefined, filters: Filter[], isAhead: boolean): Place | undefined {
  const undone = filters.flatMap((filter) =>
    filter.is === 'set' && filter.isNegated ? filter.place.column : []
  );
  const due = date && dueOf(date.table);
  const isDue = due && undone.includes(due.done) && (isAhead || due.done === date.column);
  if (isDue) return { table: date.table, column: due.due };
  return date && undone.includes(date.column) ? undefined : date;
}

/** Makes two times of what is compared; null where the other one can't be told, as of "cases against the council". */
function compare(periods: Period[], isGrowth: boolean, isParted: boolean, today: string): Period[] | null {
  const [period] = periods;
  if (!period && !isGrowth) return null;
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
