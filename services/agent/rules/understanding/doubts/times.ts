import { firstNameOf, nameOf } from '../../conventions/labels.ts';
import { isParty, isWorker } from '../../conventions/people.ts';
import { isState } from '../../conventions/states.ts';
import { bornOf, isDue, LATER, yearOf } from '../../conventions/times.ts';
import { isAlike } from '../../periods.ts';
import { isDone, statesOf } from '../intent.ts';
import { isNumeric, rawIs } from '../question.ts';
import type { Doubt } from '../rule.ts';

/** Which time is meant, and of what. */
export const TIMES: Doubt[] = [
  /** "Which events in May have no staff yet", "planned for May": the May to come */
  ({ question, periods, filters }) =>
    (question.says('yet') ||
      filters.some((filter) => filter.is === 'one of' && /^(plan|schedul)/i.test(filter.values.join()))) &&
    periods.some(
      ({ to, relative }) =>
        relative !== undefined && 'named' in relative && to !== undefined && to < question.today
    ),

  /** "Made in 1900" is told by a mere number, and a birthday this week is in another year than the birth. */
  ({ question, periods }) =>
    periods.length > 0 &&
    question
      .all('column')
      .some((phrase) =>
        phrase.places.some(
          ({ table, column }) => column === (rawIs(phrase, /^birthday/) ? bornOf : yearOf)(table)
        )
      ),

  /** "Orders delivered in October" were perhaps ordered before, and "failed payments" have no day of payment. */
  ({ periods, date, filters }) =>
    periods.length > 0 &&
    date !== undefined &&
    filters.some((filter) => {
      if (filter.is !== 'one of' || filter.isNegated || !isState(filter.place.column)) return false;
      const states = statesOf(filter).join();
      const isLater = isDone(filter) || /^(finish|repair|sent)/i.test(states);
      return /^cancel/i.test(states)
        ? LATER.test(date.column.meaning) && !/^cancel/.test(date.column.meaning)
        : isLater !== LATER.test(date.column.meaning);
    }),

  /** "Is Owen in tomorrow", "who leaves today": hardly anybody asks on which day somebody was hired. */
  ({ table, periods, filters, question }) => {
    const isOne = filters.some(({ place }) =>
      [nameOf(table), firstNameOf(table)].includes(place.column.name)
    );
    return (
      isWorker(table, question.schema) &&
      (periods.some(({ relative }) => isOne || (relative && 'unit' in relative && relative.unit === 'day')) ||
        (isOne && question.phrases.some((phrase) => rawIs(phrase, /^work\w* on$/))))
    );
  },

  /** "How much does it bring in a year" asks for no table of years. */
  ({ group, question }) =>
    group !== undefined && question.says('amount') && question.all('unit').some(({ lead }) => !lead),

  /** "Credit given for returns this year" is no list of returns. */
  ({ measure, periods, question }) => !measure && periods.length > 0 && isNumeric(question.phrases[0]),

  /** "What has to be delivered this week" was ordered before. */
  ({ topic, date, filters }) =>
    topic.length === 0 &&
    date !== undefined &&
    !isDue(date.column) &&
    filters.some(({ is, isNegated }) => is === 'set' && isNegated),

  /** "Students who passed this year" have registered before. */
  ({ table, periods, date, filters, question }) =>
    periods.length > 0 &&
    isParty(table) &&
    date?.table === table &&
    !question.says('newest') &&
    question.all('column').every(({ places }) => places.every(({ column }) => column !== date.column)) &&
    filters.some(
      ({ is, isNegated, place }) =>
        is === 'one of' && !isNegated && place.table === table && isState(place.column)
    ),

  /** "Bookings for next month" are not those that will be made then, nor those of the busiest day, or travellers in July. */
  ({ periods, date, question, table, group }) =>
    (periods.some(({ from }) => from !== undefined && from > question.today) ||
      (group !== undefined &&
        'unit' in group &&
        question.words('most').some(({ form }) => /^bus/.test(form))) ||
      (isParty(table) && date?.table !== table)) &&
    /^(booked|ordered?|bought|created|registered|joined|signed|issued)\b/.test(date?.column.meaning ?? ''),

  /** "December compared to last year": a month says nothing beside a year. */
  ({ periods }) => periods.length > 2 || (periods.length === 2 && !isAlike(periods[0], periods[1]))
];
