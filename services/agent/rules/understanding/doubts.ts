import type { Table } from '../../catalogue.ts';
import { isAlike } from '../periods.ts';
import {
  hiddenIncome,
  isIncome,
  isNameOf,
  isOneOfTwo,
  isPayer,
  isSpending,
  isState,
  isWhere,
  LATER,
  moneyOf
} from '../schema.ts';
import { hasNoun } from './groups.ts';
import { isMoney, joinsOf, tablesOf, type Intent } from './intent.ts';
import { isNumeric, isPast, rawIs, type Question } from './phrases.ts';

interface Doubtful extends Intent {
  question: Question;
  /** Whether the question names the rows that are counted. */
  isTold: boolean;
  /** Whom it counts, or counts for, by rows that belong to them: "who was absent". */
  owner?: Table;
}

/** What the words leave open, though each has a part. Such a question is refused, since a figure would be a guess. */
const DOUBTS: ((reading: Doubtful) => boolean)[] = [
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

  /** "The most active member" is not the best of those who are active. */
  ({ question }) =>
    question
      .words('most')
      .some((word) => rawIs(word, /^most$/) && word.after?.is === 'value' && !hasNoun(word.before)),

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
  ({ measure, group, isSale, question }) => {
    const isEach = question.words('money').some((word) => rawIs(word, /value|worth|قيم/));
    const isOne =
      !question.says('money') && question.all('table').some(({ lead, raw }) => !lead && !/s$/i.test(raw));
    return measure?.how === 'avg' && isSale === true && group !== undefined && !isEach && !isOne;
  },

  /** "Revenue by trainer" of lessons alone, where what members paid is kept apart from them. */
  ({ question, table, isSale, measure }) => {
    const isNamed = question.phrases.some((phrase) =>
      phrase.is === 'column'
        ? phrase.places.some(({ column }) => measure?.columns.includes(column.name))
        : phrase.is === 'table' && phrase.table === table
    );
    if (!isSale || isNamed || isSpending(table) || !isMoney({ table, measure })) return false;
    const { schema } = question;
    const [main] = schema.tables
      .filter((each) => moneyOf(each) && isIncome(each))
      .sort((one, other) => hiddenIncome(one) - hiddenIncome(other));
    return main !== undefined && !isPartOf(main, table) && !isPartOf(table, main);
  },

  /** "How many items did we sell": pieces, or kinds of them? */
  ({ measure, table, question }) =>
    measure?.once !== undefined &&
    !isPayer(measure.once) &&
    question.says('count', 'howMany') &&
    !question.says('different') &&
    question.words('sell').some((word) => isPast(word) && rawIs(word, /sell|sold/)) &&
    table.columns.some(({ meaning }) => meaning === 'quantity'),

  /** "Total rent this year": what is due each month adds up to no year. */
  ({ measure, periods }) =>
    measure?.how === 'sum' &&
    periods.length > 0 &&
    measure.columns.some((name) => /(^|_)rent|salary|wage/i.test(name)),

  /** "Failed payments this month" have no time at which they were paid. */
  ({ periods, date, filters }) =>
    periods.length > 0 &&
    date !== undefined &&
    date.column.isNullable &&
    LATER.test(date.column.meaning) &&
    filters.some(({ is, place }) => is === 'one of' && isState(place.column)),

  /** "December compared to last year": a month says nothing beside a year. */
  ({ periods }) => periods.length > 2 || (periods.length === 2 && !isAlike(periods[0], periods[1])),

  /** "Students who were never late" are not those who once came in time. */
  ({ owner, filters, isTold }) =>
    filters.some(({ is, place, isNegated }) =>
      is === 'without' ? !isTold : isNegated && owner && place.table !== owner
    ),

  /** An "employee in Vienna" is not one who deals with somebody there. */
  ({ owner, filters, group, isTold }) => {
    const places = [
      ...filters.map(({ place }) => place),
      ...(group && 'place' in group ? [group.place] : [])
    ];
    return !isTold && places.some((place) => owner && place.table !== owner && isWhere(place));
  },

  /** "Flights by airport": those that they come from, or that they go to? */
  ({ question: { schema }, ...intent }) => joinsOf(schema, intent).some((step) => isOneOfTwo(step, schema)),

  /** "Students per teacher", by way of detentions, which most of them never had. */
  ({ owner, table, filters, isTold }) =>
    !isTold && filters.length === 0 && owner !== undefined && (table.rowCount ?? 0) < (owner.rowCount ?? 0),

  /** "Students in 7A": who belonged to what in one year may not any more. */
  ({ owner, table, measure, isTold }) =>
    (owner !== undefined || (!isTold && measure?.how === 'count')) &&
    table.columns.some(({ meaning }) => /\b(school year|term|season|semester)\b/.test(meaning))
];

/** Lines and invoices are of one order, but payments and lessons only of one member. */
const isPartOf = (one: Table, other: Table): boolean =>
  one === other ||
  one.belongsTo.some((owner) => owner === other || (!isPayer(owner) && other.belongsTo.includes(owner)));

export function isInDoubt(intent: Intent, question: Question): boolean {
  const { table, measure, group } = intent;
  const isTold =
    question.says('sell') ||
    question.phrases.some((phrase) => phrase.is === 'table' && phrase.table === table);
  const owner = measure?.once ?? (measure?.how === 'count' && !isTold ? tablesOf(group)[0] : undefined);
  return DOUBTS.some((rule) => rule({ ...intent, question, isTold, owner }));
}
