import { isCode } from '../../codes.ts';
import { isNameOf } from '../../conventions/labels.ts';
import { isAmount } from '../../conventions/money.ts';
import { findPath, isOneOfTwo } from '../../conventions/paths.ts';
import { isAbsence } from '../../conventions/people.ts';
import { isState, isUndone } from '../../conventions/states.ts';
import { dateOf, spanOf } from '../../conventions/times.ts';
import { joinsOf, statesOf, tablesOf } from '../intent.ts';
import { isNumeric, isWord, rawIs } from '../question.ts';
import type { Doubt } from '../rule.ts';

/** Which rows are meant, and which of them. */
export const ROWS: Doubt[] = [
  /** "Top customers by city", "top 10 customers with their country", "the highest salary per team": which are ranked? */
  ({ group, question }) =>
    question.words('most', 'least').some(({ after }) => {
      const ranked = after?.is === 'number' ? after.after : after;
      const isParted = question.phrases.some(({ is, lead }) => lead === 'by' && /unit|column|table/.test(is));
      const isOfRows = group && ('table' in group || ('place' in group && isNameOf(group.place)));
      const isRanked = isOfRows && ranked?.is === 'table' && tablesOf(group).includes(ranked.table);
      const isNoun = isNumeric(ranked) || ranked?.is === 'table';
      return group !== undefined && (after?.is === 'number' || isParted) && isNoun && !isRanked;
    }),

  /** "Is Lantern Café our best customer": among itself alone everybody is. */
  ({ order, group, filters }) =>
    order !== undefined &&
    filters.some((filter) => {
      if (!group || 'unit' in group || filter.is !== 'one of' || filter.values.length > 1) return false;
      const { place } = filter;
      return 'place' in group
        ? group.place.column === place.column
        : group.table === place.table && isNameOf(place);
    }),

  /** What was sold, or not paid yet, where nobody knows which of the states "A" and "C" mean that it came to nothing. */
  ({ filters }) =>
    filters.some(
      ({ is, place }) => is === 'not gone' && isState(place.column) && !place.column.codes && isCode(place)
    ),

  /** "Who borrowed the most" is told by the name of a borrower, and by no table. */
  ({ question, group, table }) =>
    group !== undefined &&
    'table' in group &&
    question.says('who') &&
    question
      .all('table')
      .every(({ table: named, before }) => named !== group.table || isWord(before, 'who')) &&
    table.columns.some(
      ({ kind, meaning }) =>
        kind === 'text' &&
        /[a-z]{3}(er|or)$/.test(meaning) &&
        !/(gender|color|number|order|weather)$/.test(meaning)
    ),

  /** "The most popular room type" is that which is booked most, and not that of the most rooms. */
  ({ group, measure, table, question }) =>
    group !== undefined &&
    'place' in group &&
    group.place.table === table &&
    measure?.how === 'count' &&
    !dateOf(table) &&
    question.words('most', 'least').some((word) => rawIs(word, /popular/)),

  /** "Open complaints", which are closed one day, are not those about open orders. */
  ({ table, filters, question }) =>
    filters.some(
      ({ is, place }) =>
        (is === 'one of' ? isState(place.column) : is === 'true' && isUndone(place.column)) &&
        place.table !== table &&
        question.all('table').every((phrase) => phrase.table !== place.table) &&
        table.columns.some((column) => isState(column) || column === dateOf(table))
    ),

  /** "Not delivered yet", "not finished": of the other states, some come after that, or never lead there. */
  ({ table, filters }) =>
    filters.some(
      (filter) =>
        filter.is === 'one of' &&
        filter.isNegated &&
        isState(filter.place.column) &&
        statesOf(filter).some((state) => PASSED.test(state) || (/^paid/i.test(state) && !isAmount(table)))
    ),

  /** "Who has a lease", "who is sick": asks for those who have one now, or are so today. */
  ({ question, table, periods, filters }) =>
    periods.length === 0 &&
    spanOf(table) !== null &&
    filters.every(({ is }) => is !== 'now') &&
    (question.all('table').some((phrase) => phrase.table === table && phrase.isHad) ||
      (isAbsence(table) && question.says('who') && !question.says('most', 'least'))),

  /** "Which teachers teach guitar" asks for teachers, and not for their lessons. */
  ({ group, table, question: { phrases } }) => {
    const asked = phrases.find(({ is }) => !/value|column/.test(is));
    return (
      !group &&
      asked?.is === 'table' &&
      asked.table !== table &&
      /s$/i.test(asked.raw) &&
      phrases.some((phrase) => phrase.is === 'table' && phrase.table === table && !/s$/i.test(phrase.raw))
    );
  },

  /** "German students" are from there, and no students of German. */
  ({ question, filters }) =>
    question.all('value').some((phrase) => {
      const { after } = phrase;
      const filter = filters.find(
        ({ is, place }) => is === 'one of' && phrase.found.some((each) => each.place.column === place.column)
      );
      return (
        filter !== undefined &&
        !phrase.lead &&
        after?.is === 'table' &&
        !after.lead &&
        !rawIs(after, /ed$/) &&
        !findPath(question.schema, after.table, filter.place.table)
      );
    }),

  /** "Surgeries by Dr Kivi" are no vets of that name, and "how many iPhones" says nothing of what has to do with them. */
  ({ measure, topic, table, filters, periods }) =>
    measure?.how === 'count' &&
    topic.length === 0 &&
    filters.some(
      ({ is, place }) =>
        is === 'one of' &&
        isNameOf(place) &&
        (place.table === table ? filters.length > 1 : periods.length === 0)
    ),

  /** "Customers who didn't buy tea" are not those who once bought something else, and "the most lessons" are no courses. */
  ({ measure, filters, question }) =>
    measure?.once !== undefined &&
    (filters.some(({ isNegated, place }) => isNegated && place.table !== measure.once) ||
      question
        .words('most', 'least')
        .some(({ after }) => after?.is === 'table' && after.table !== measure.once)),

  /** "Flights by airport": those that they come from, or that they go to? */
  ({ question: { schema }, ...intent }) => joinsOf(schema, intent).some((step) => isOneOfTwo(step, schema)),

  /** "Projects per account manager": that of the client, and not whoever leads the project */
  ({ question, ...intent }) => {
    const roles = joinsOf(question.schema, intent).map(({ role }) => role);
    return question
      .all('table')
      .some(({ table, form }) =>
        question.schema.references.some(
          ({ to, role }) =>
            to === table && role === form && !to.meaning.endsWith(role) && !roles.includes(role)
        )
      );
  },

  /** "Clients by revenue" are told one by one. */
  ({ question, measure, group }) =>
    measure !== undefined &&
    !group &&
    question.phrases.some((phrase) => phrase.lead === 'by' && (isNumeric(phrase) || isWord(phrase, 'money')))
];

/** States that others follow. */
const PASSED =
  /^(pick|pack|ship|sent|deliver|finish|complet|done|ready|repair|approv|accept|confirm|start|schedul|order|book)/i;
