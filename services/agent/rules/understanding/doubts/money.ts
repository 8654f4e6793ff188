import type { Table } from '../../../catalogue.ts';
import { marksRow } from '../../conventions/labels.ts';
import { isIncome, isSpending, moneyOf, pricePlace } from '../../conventions/money.ts';
import { isHappening, isPayer } from '../../conventions/people.ts';
import { isState } from '../../conventions/states.ts';
import { isDoneOn } from '../../conventions/times.ts';
import { isDone, isMoney, joinsOf, statesOf } from '../intent.ts';
import { rawIs } from '../question.ts';
import type { Doubt } from '../rule.ts';
import { earning, tablesIn } from '../topics/topic.ts';

/** Which money is meant, and of what. */
export const MONEY: Doubt[] = [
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

  /** "Average order value" is not that of its lines. */
  ({ measure, table, topic }) =>
    measure?.how === 'avg' && !measure.once && topic.length === 0 && /\b(line|item)$/.test(table.meaning),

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
    table.columns.some(({ kind, meaning }) => kind === 'number' && /\bpaid\b/.test(meaning))
];

/** Lines and invoices are of one order, but payments and lessons only of one member. */
const isPartOf = (one: Table, other: Table): boolean =>
  one === other ||
  one.belongsTo.some((owner) => owner === other || (isHappening(owner) && other.belongsTo.includes(owner)));
