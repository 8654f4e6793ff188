import { isDeepStrictEqual } from 'node:util';
import type { Column, Schema } from '../../catalogue.ts';
import { isPlanned, isRefund, isSpending } from '../conventions/money.ts';
import { isNameOf } from '../conventions/labels.ts';
import { distance } from '../conventions/paths.ts';
import { isParty, isPayment } from '../conventions/people.ts';
import { deletedOf, isState, isUndone, signsOfGone } from '../conventions/states.ts';
import { dateOf, endOf, isExpiry } from '../conventions/times.ts';
import { numbersWithin } from '../days.ts';
import type { Mention, Place } from '../mentions.ts';
import { CONDITIONS } from './conditions.ts';
import { DOUBTS } from './doubts.ts';
import { DETAILS, isAboutOne } from './details.ts';
import { notOver } from './filters.ts';
import { GROUPS } from './groups.ts';
import { isDone, statesOf, tablesOf, type Filter, type Intent } from './intent.ts';
import { ORDER } from './order.ts';
import { findDate } from './places.ts';
import { ask, isNumeric, rawIs, type Phrase, type Question } from './question.ts';
import { add, COST, type Part, type Reading, type Rule } from './rule.ts';
import { SMALL_WORDS } from './smallWords.ts';
import { TIMES } from './times.ts';
import { TOPICS } from './topics.ts';
import type { Topic } from './topics/topic.ts';

interface Understanding {
  /** Null when nothing can be made of it. */
  intent: Intent | null;
  /** Words that had to be left out, as they were typed. */
  missing: string[];
}

/** Nobody asks in more pieces, and each would have to be tried with all others. */
const MOST_PHRASES = 16;

/** Each rule tells other ways to go on, and one of them is taken. */
const oneOf = (rules: Rule[]) => (reading: Reading) =>
  rules.flatMap((rule) => rule(reading)).map((part) => add(reading, part));
const oneOrNone = (rules: Rule[]) => (reading: Reading) => [reading, ...oneOf(rules)(reading)];
/** All that the rules tell is true together. Each sees what those before it have used. */
const allOf = (rules: Rule[]) => (reading: Reading) => [
  rules.reduce((read, rule) => rule(read).reduce(add, read), reading)
];

/** The way of every reading, from what a question is about to the words that only ask. */
const STEPS: ((reading: Reading) => Reading[])[] = [
  (reading) => (reading.measure && !reading.group ? oneOrNone(GROUPS)(reading) : [reading]),
  allOf(CONDITIONS),
  oneOf(TIMES),
  allOf(ORDER),
  allOf(DETAILS),
  allOf(SMALL_WORDS),
  oneOf([weigh])
];

/**
 * Reads the pieces of a question in every way that the rules know, and takes the one that goes least beyond its words.
 * What finds no place in it is told, and never dropped.
 */
export function understand(mentions: Mention[], schema: Schema, today: string): Understanding {
  const question = ask(mentions, schema, today);
  if (question.phrases.length > MOST_PHRASES) return { intent: null, missing: [] };
  const begun = TOPICS.flatMap((rule) => rule(question)).map((topic) => begin(question, topic as Topic));
  const [best, ...others] = STEPS.reduce((readings, step) => readings.flatMap(step), begun).sort(
    (a, b) => a.cost - b.cost
  );
  if (!best)
    return { intent: null, missing: mentions.flatMap(({ is, raw }) => (is === 'unknown' ? raw : [])) };
  const missing = leftOf(best).flatMap(({ said }) => said);
  // Two that are as likely would be a guess: "who" may be a customer or an employee.
  const isGuess = others.some(
    (other) => other.cost - best.cost < 0.01 && !isDeepStrictEqual(intentOf(other), intentOf(best))
  );
  const isOpen = missing.length === 0 && isGuess;
  return { intent: isOpen || DOUBTS.some((doubt) => doubt(best)) ? null : intentOf(best), missing };
}

const begin = (question: Question, topic: Topic): Reading => ({
  question,
  filters: [],
  periods: [],
  asked: [],
  isChart: question.says('chart'),
  ...topic,
  used: topic.topic
});

const intentOf = ({ question: _, topic, used: __, cost: ___, ...intent }: Reading): Intent =>
  topic.length === 0 && intent.measure?.how === 'count' ? { ...intent, isSupposed: true } : intent;

const leftOf = ({ question, used }: Reading): Phrase[] =>
  question.phrases.filter((phrase) => !used.includes(phrase));

/** What a whole reading costs, and what it leaves aside; none where the rows can't tell what is asked of them. */
function weigh(reading: Reading): Part[] {
  const { question, table, measure, group, filters, periods, date } = reading;
  const needed = [...filters.map(({ place }) => place.table), ...tablesOf(group), date?.table ?? table];
  const steps = distance(question.schema, table, needed);
  // What things of one name cost or weigh is told of each, and neither averaged nor added up unasked.
  const isOfNamed =
    !group &&
    reading.topic.some(isNumeric) &&
    !question.says('average', 'total', 'money') &&
    filters.some(({ is }) => is === 'one of') &&
    (/price|weight|salary|wage|rate|fee/i.test(measure?.columns.join() ?? '') ||
      (reading.periods.length === 0 && !question.says('amount', 'count')));
  if (isOfNamed) return [];
  // "Which employee worked the most hours" asks for all of them, and not for the longest entry.
  const [asked] = question.phrases;
  const isOfEach =
    !measure &&
    asked?.is === 'table' &&
    asked.table !== table &&
    question.words('most', 'least').some((word) => rawIs(word, /^(most|fewest|least)$/));
  if (isOfEach) return [];
  // What was sold is in no purchase.
  const isBought = isSpending(table) && question.words('sell').some((word) => rawIs(word, /^s(ell|old)/));
  // What is summed up by months tells of no day.
  const isTooLong =
    /^date\(YYYYMM\)/.test(date?.column.type ?? '') &&
    periods.some((period) => period.from && period.to && !numbersWithin(date!.column.type, period));
  if (steps === Infinity || isBought || isTooLong || (measure?.how === 'share' && (!measure.part || group)))
    return [];
  // Of each name there is one.
  if (
    measure?.how === 'count' &&
    group &&
    'place' in group &&
    group.place.table === table &&
    isNameOf(group.place)
  )
    return [];
  const isAwaited = filters.some(isUnset);
  const unlikely = [table.rowCount === 0, !dateOf(table)].filter(Boolean).length;
  const words = leftOf(reading).reduce((sum, phrase) => sum + phrase.said.length, 0);
  const mentioned = question.all('column').flatMap(({ places, lead }) => (lead ? [] : places));
  // What isn't paid may have been cancelled.
  const told = [
    ...filters.flatMap((filter) => (filter.isNegated && isDone(filter) ? [] : filter.place.column)),
    date?.column
  ];
  return [
    {
      filters: [
        ...marksOf(reading).flatMap((place) =>
          told.includes(place.column)
            ? []
            : place.column === endOf(place.table)
              ? notOver(place, question.today)
              : { place, is: 'not gone' as const, ...(isAwaited && { open: 'awaited' as const }) }
        ),
        ...paidOf(reading),
        ...chargedOf(reading)
      ],
      asked: [
        ...reading.asked,
        ...mentioned.flatMap((place) => (place.table === table && !measure ? place.column : []))
      ],
      cost: COST.step * steps + COST.unlikely * unlikely + COST.leftOut * words
    }
  ];
}

/** What tells of rows that don't count: deleted ones never do, and sales that came to nothing brought nothing in. */
function marksOf(reading: Reading): Place[] {
  const { table, measure, group, isSale, question, date, filters, periods } = reading;
  // What was cancelled is not to be paid or shipped any more.
  const isAwaited = filters.some(
    (filter) =>
      isUnset(filter) || (filter.is === 'without' && isPayment(filter.path[0].from)) || filter.is === 'now'
  );
  // "The reasons for cancelling" are those of what was cancelled.
  const isOfThem =
    filters.some(isOfGone) ||
    /^cancelled\b/.test(date?.column.meaning ?? '') ||
    (group &&
      'place' in group &&
      /^(status|cancel|refund|void|reject|return|leav|left|terminat)/.test(group.place.column.meaning));
  // Nor does anybody travel whose booking was.
  const rows = findDate(table, question)?.table;
  const isGoing = isParty(table) && rows !== undefined && rows !== table;
  const sold = (isSale || isAwaited || isGoing) && !isOfThem ? [table, rows] : [];
  // Who has left is none of those that one has, though one of those who joined last year, and known by name.
  // Nor does a contract run out this month that was terminated before, unless only those have an end.
  const isNow =
    !isOfThem &&
    (!date || (isExpiry(date.column) && !date.column.isNullable)) &&
    (!isSale || measure?.how === 'count') &&
    !isAboutOne(reading);
  // Books that were lent in May count, though they are gone by now, and so do customers who came 5 times last year.
  const once = periods.length === 0 ? measure?.once : undefined;
  const hadMany = filters.some((filter) => filter.is === 'without' && filter.many && filter.period);
  return [...new Set([hadMany ? undefined : table, once, ...sold])].flatMap((owner) =>
    (owner?.columns ?? [])
      .filter(
        (column) =>
          column === deletedOf(owner!) ||
          (isNow && owner === table && column === endOf(table)) ||
          (sold.includes(owner) && !isPlanned(owner!) && isNothing(column, !isSale || isRefund(owner!)))
      )
      .map((column) => ({ table: owner!, column }))
      // No code may stand for it.
      .filter((place) => signsOfGone(place, filters.some(isUnset) ? 'awaited' : undefined).length > 0)
  );
}

const isUnset = (filter: Filter): boolean =>
  filter.isNegated === true &&
  ((filter.is === 'set' && filter.place.column.kind === 'date') || isDone(filter));

/** What was cancelled is asked for, whichever column tells it. */
const isOfGone = (filter: Filter): boolean =>
  !filter.isNegated &&
  (filter.is === 'set' || filter.is === 'true'
    ? isUndone(filter.place.column)
    : filter.is === 'one of' && /^(cancel|refund|void|laps|terminat)/i.test(statesOf(filter).join()));

/** A payment that is only due has brought nothing in yet. */
function paidOf({ table, isSale, periods, date, filters }: Reading): Filter[] {
  const column = table.columns.find(
    ({ kind, isNullable, meaning }) => kind === 'date' && isNullable && /^paid\b/.test(meaning)
  );
  const isTold =
    (periods.length > 0 && date?.column === column) || filters.some(({ place }) => place.column === column);
  return isSale && isPayment(table) && column && !isTold ? [{ place: { table, column }, is: 'set' }] : [];
}

/** The average fare is that of trips that had one, where some are known to have none. */
function chargedOf({ table, isSale, measure }: Reading): Filter[] {
  const column = table.columns.find(({ name }) => measure?.columns.join() === name);
  const isPartly = measure?.how === 'avg' && isSale && column?.facts && column.facts.filled < 1;
  return isPartly ? [{ place: { table, column }, is: 'over', number: 0 }] : [];
}

const isNothing = (column: Column, isAwaited: boolean): boolean =>
  isState(column) || (isUndone(column) && !(isAwaited && /^refunded/.test(column.meaning)));
