import type { Table } from '../../catalogue.ts';
import { firstNameOf, isNameOf, marksRow, nameOf } from '../conventions/labels.ts';
import { isAmount, isIncome, isSpending, moneyOf, pricePlace } from '../conventions/money.ts';
import { findPath, isOneOfTwo } from '../conventions/paths.ts';
import { isAbsence, isHappening, isParty, isPayer, isWorker } from '../conventions/people.ts';
import { isState, isUndone } from '../conventions/states.ts';
import { bornOf, dateOf, isDoneOn, isDue, LATER, spanOf, yearOf } from '../conventions/times.ts';
import { isCode } from '../codes.ts';
import { isAlike } from '../periods.ts';
import { isDone, isMoney, joinsOf, statesOf, tablesOf } from './intent.ts';
import { isNumeric, isWord, rawIs } from './question.ts';
import type { Reading } from './rule.ts';
import { earning, tablesIn } from './topics/topic.ts';

/** What the words leave open, though each has its part. Such a question is refused, since a figure would be a guess. */
export const DOUBTS: ((reading: Reading) => boolean)[] = [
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

  /** "Average revenue per month", "average trips per driver": what comes in, or how many, is no average of each. */
  ({ measure, group, table, question }) => {
    const isEach = question.words('money').some((word) => rawIs(word, /value|worth/));
    const isOne =
      !question.says('money') && question.all('table').some(({ lead, raw }) => !lead && !/s$/i.test(raw));
    return measure?.how === 'avg' && isMoney({ table, measure }) && group !== undefined && !isEach && !isOne;
  },

  /** "Revenue by trainer" of lessons alone, where what members paid is kept apart from them. */
  ({ question, topic, table, isSale, measure, filters, group }) => {
    // "Donations" among the payments are clear, and so is what isn't paid yet.
    if (filters.some(({ is, place }) => (is === 'one of' || is === 'set') && place.table === table))
      return false;
    if (!isSale || topic.length > 0 || isSpending(table) || !isMoney({ table, measure })) return false;
    // Nor is revenue that of invoices alone, where visitors pay without one.
    const isOfAll = (!group || 'unit' in group) && question.phrases.flatMap(tablesIn).length === 0;
    return earning(question)
      .filter((each) => isIncome(each.table) || each.table.meaning === 'money')
      .sort((one, other) => one.cost - other.cost)
      .some(
        ({ table: other, cost }, index) =>
          !isPartOf(other, table) &&
          !isPartOf(table, other) &&
          (index === 0 || (isOfAll && (cost < 0.06 || other.meaning === 'money')))
      );
  },

  /** What was sold, or not paid yet, where nobody knows which of the states "A" and "C" mean that it came to nothing. */
  ({ filters }) =>
    filters.some(
      ({ is, place }) => is === 'not gone' && isState(place.column) && !place.column.codes && isCode(place)
    ),

  /** "How much milk came in" may be about milk deliveries, and not about the milk that was sold. */
  ({ question, isSale, ...intent }) =>
    isSale === true &&
    !question.says('sell') &&
    intent.filters.some(
      (filter) =>
        filter.is === 'one of' &&
        question.schema.tables.some(
          (table) =>
            table !== intent.table &&
            table !== filter.place.table &&
            moneyOf(table) &&
            statesOf(filter).some((thing) => table.meaning.startsWith(`${thing.toLowerCase()} `))
        )
    ),

  /** "Total rent this year": what is due each month adds up to no year. */
  ({ measure, periods, group }) =>
    measure?.how === 'sum' &&
    (periods.length > 0 || (group !== undefined && 'unit' in group)) &&
    measure.columns.some((name) => /(^|_)rent|Rent|salary|wage|monthly/i.test(name)),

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

  /** "The best students" pay no more than others, nor do those of the best class. */
  ({ question, group, topic, ...intent }) =>
    group !== undefined &&
    'table' in group &&
    joinsOf(question.schema, { ...intent, group }).some(({ to }) =>
      /\b(student|patient)$/.test(to.meaning)
    ) &&
    topic.length === 0 &&
    isMoney(intent) &&
    !question.says('money', 'sell'),

  /** "The most popular room type" is that which is booked most, and not that of the most rooms. */
  ({ group, measure, table, question }) =>
    group !== undefined &&
    'place' in group &&
    group.place.table === table &&
    measure?.how === 'count' &&
    !dateOf(table) &&
    question.words('most', 'least').some((word) => rawIs(word, /popular/)),

  /** "How much is a student ticket", or the annual pass, asks for its price, and not for what all of them brought in. */
  ({ question, periods, filters, ...intent }) =>
    periods.length === 0 &&
    isMoney(intent) &&
    !question.says('money', 'total') &&
    // "How much is claim 7259 for" asks for its amount.
    (filters.some(
      ({ is, place }) =>
        is === 'one of' && !isPayer(place.table) && !(place.table === intent.table && marksRow(place))
    ) ||
      question.all('unit').some(({ lead, after }) => !lead && after?.is === 'table')) &&
    question.words('amount').some((word) => rawIs(word, /^how much( is| are| for)?$/)),

  /** "The average frame price": of the frames that there are, or of those that orders were for? */
  ({ measure, table, question: { schema } }) =>
    measure?.how === 'avg' &&
    table.columns.some(
      ({ name, meaning }) =>
        measure.columns.includes(name) &&
        schema.tables.some(
          (other) => other !== table && meaning === `${other.meaning} price` && pricePlace(other) !== null
        )
    ),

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

  /** "The value of accepted quotes" is no revenue that came of them. */
  ({ question, ...intent }) =>
    isMoney(intent) &&
    question.words('money').some((word) => rawIs(word, /value|worth/)) &&
    question
      .all('table')
      .some(
        ({ lead, table }) =>
          !lead && table !== intent.table && moneyOf(table) && !isPartOf(intent.table, table)
      ),

  /** "Who has a lease", "who is sick": asks for those who have one now, or are so today. */
  ({ question, table, periods, filters }) =>
    periods.length === 0 &&
    spanOf(table) !== null &&
    filters.every(({ is }) => is !== 'now') &&
    (question.all('table').some((phrase) => phrase.table === table && phrase.isHad) ||
      (isAbsence(table) && question.says('who') && !question.says('most', 'least'))),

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

  /** "How much does it bring in a year" asks for no table of years. */
  ({ group, question }) =>
    group !== undefined && question.says('amount') && question.all('unit').some(({ lead }) => !lead),

  /** "Credit given for returns this year" is no list of returns. */
  ({ measure, periods, question }) => !measure && periods.length > 0 && isNumeric(question.phrases[0]),

  /** "Average order value" is not that of its lines. */
  ({ measure, table, topic }) =>
    measure?.how === 'avg' && !measure.once && topic.length === 0 && /\b(line|item)$/.test(table.meaning),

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

  /** What is owed on an invoice is less where a part of it was paid. */
  ({ filters, table, ...intent }) =>
    isMoney({ table, ...intent }) &&
    filters.some(
      (filter) =>
        filter.place.table === table &&
        (filter.is === 'set'
          ? filter.isNegated && isDoneOn(filter.place)
          : filter.is === 'one of' && isState(filter.place.column) && !filter.isNegated !== isDone(filter))
    ) &&
    table.columns.some(({ kind, meaning }) => kind === 'number' && /\bpaid\b/.test(meaning)),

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

  /** "Bookings for next month" are not those that will be made then, nor those of the busiest day, or travellers in July. */
  ({ periods, date, question, table, group }) =>
    (periods.some(({ from }) => from !== undefined && from > question.today) ||
      (group !== undefined &&
        'unit' in group &&
        question.words('most').some(({ form }) => /^bus/.test(form))) ||
      (isParty(table) && date?.table !== table)) &&
    /^(booked|ordered?|bought|created|registered|joined|signed|issued)\b/.test(date?.column.meaning ?? ''),

  /** "December compared to last year": a month says nothing beside a year. */
  ({ periods }) => periods.length > 2 || (periods.length === 2 && !isAlike(periods[0], periods[1])),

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

/** Lines and invoices are of one order, but payments and lessons only of one member. */
const isPartOf = (one: Table, other: Table): boolean =>
  one === other ||
  one.belongsTo.some((owner) => owner === other || (isHappening(owner) && other.belongsTo.includes(owner)));
