import type { Schema, Table } from '../../catalogue.ts';
import { isNameOf, nameOf } from '../conventions/labels.ts';
import { isAmount, isSpending, moneyOf } from '../conventions/money.ts';
import { pathsFrom } from '../conventions/paths.ts';
import { isParty, isPayer, isPerson, isStaying } from '../conventions/people.ts';
import { isState } from '../conventions/states.ts';
import { dateOf, endOf } from '../conventions/times.ts';
import type { Place } from '../mentions.ts';
import { isAboutOne, tellsOwners } from './details.ts';
import { isMoney, tablesOf } from './intent.ts';
import { isNumeric, isPaidBy, isPast, isWord, rawIs, type Of, type Phrase } from './question.ts';
import { closest } from './places.ts';
import type { Reading, Rule } from './rule.ts';

/** These words find their part where they agree with a reading, and add nothing to it. */
const agree =
  (words: string[], fits: (reading: Reading, phrase: Of<'word'>) => boolean): Rule =>
  (reading) => [{ used: reading.question.words(...words).filter((phrase) => fits(reading, phrase)) }];

export const SMALL_WORDS: Rule[] = [
  agree(['count'], (reading, phrase) => !isMoney(reading) && counts(reading, phrase)),
  agree(['different'], ({ measure }) => measure?.how === 'count'),
  agree(['amount'], ({ measure }) => measure !== undefined && measure.how !== 'count'),
  agree(['average'], ({ measure }) => measure?.how === 'avg'),
  // "How long does a rental last on average"
  agree(['last'], ({ measure, question }) => measure?.how === 'avg' && question.says('average')),
  agree(
    ['total'],
    ({ measure, question, topic, table }) =>
      measure !== undefined &&
      (measure.how !== 'avg' || question.says('average')) &&
      // "Total due" and "sum of overdue invoices" are amounts, and no number of invoices.
      (measure.how !== 'count' || question.says('count') || (topic.length > 0 && !isAmount(table)))
  ),
  agree(['share'], ({ measure }) => measure?.how === 'share'),
  // Who is a member need not be here.
  agree(['here'], ({ table, filters }) => !isPayer(table) || filters.some(({ is }) => is === 'now')),
  // "Gross revenue" is not what fuel cost.
  agree(
    ['money'],
    (reading, phrase) =>
      isMoney(reading) && (!isSpending(reading.table) || rawIs(phrase, /^money$|spen|value|worth/))
  ),
  agree(['chart'], (_, phrase) => !phrase.lead),
  // "The average monthly rent"
  agree(
    ['month'],
    ({ measure, asked }) =>
      measure?.how !== 'sum' &&
      [...(measure?.columns ?? []), ...asked.map(({ name }) => name)].some((name) =>
        /^(monthly_)?(rent|salary|wage|fee|premium)$/i.test(name)
      )
  ),

  /** "How much did we sell", "customers who bought tea", "tickets sold". "What did they buy" asks for no amount. */
  agree(['sell'], ({ table, measure, group, question }, phrase) => {
    // "How many tracks do we sell": all of them, where none is marked otherwise.
    if (!moneyOf(table)) return !isPast(phrase) && measure?.how !== 'sum';
    const isAsked = question.says('amount', 'total', 'average', 'grow', 'compare');
    const isTimed = question.all('period').length > 0 && question.all('table').length === 0;
    return !isMoney({ table, measure }) || group !== undefined || isAsked || isTimed;
  }),

  /** "Who works in sales", "how many people joined" */
  agree(['who'], (reading, phrase) => {
    const { lead } = phrase;
    const { table, measure, group, question } = reading;
    // "Hours per person" are parted, and "how many persons stayed" are more than stays.
    if (lead || (measure && table.columns.some(({ meaning }) => meaning === 'who'))) return false;
    // "How much do people owe us" is about everybody.
    if (rawIs(phrase, /^people$/) && measure?.how === 'sum' && isMoney(reading) && !isSpending(table))
      return !question.says('count', 'most', 'least');
    // "How many people fit in the hall"
    const isHeld = ({ table: owner, column }: Place) => owner === table && /\bcapacity$/.test(column.meaning);
    if (!measure && question.all('column').some(({ places }) => places.some(isHeld))) return true;
    const [asked] = group ? tablesOf(group) : [measure?.once ?? table];
    // Who is on tour is no tour, who worked the most hours none of the entries, and who runs a shop no shop.
    return (
      asked !== undefined &&
      isParty(asked) &&
      (!isAboutOne(reading) || isPerson(asked) || question.all('column').length > 0)
    );
  }),

  /** "How many orders did we have in May". Of employees it would be those of that time, and not those hired then. */
  agree(['had'], ({ table, periods }) => periods.length === 0 || (!isParty(table) && !endOf(table))),

  /** "Revenue for 2025", but not "bookings for June", where only the time is known at which they were made */
  agree(
    ['for'],
    ({ date, periods }) => periods.length === 1 && !/^(booked|reserved)\b/.test(date?.column.meaning ?? '')
  ),

  /** "Sales paid in cash": the way of payment, of those that were shipped since, too */
  ({ question }) => [{ used: question.phrases.filter(isPaidBy) }],

  /** "More in April or in May" */
  agree(['more'], ({ question }) => question.all('period').length > 1),

  /** "How many students do we have now", "how many tools are out right now". Orders are of some time, and none is now. */
  agree(
    ['now'],
    ({ table, filters, question: { schema } }) =>
      ((!dateOf(table) || isParty(table) || nameOf(table) !== undefined) && !isStaying(table, schema)) ||
      filters.some(({ is, place }) => (is === 'one of' && isState(place.column)) || is === 'set')
  ),

  /** "What's on next week", but what is in a tart is no tart */
  agree(['inside'], ({ table, filters }) =>
    filters.every(({ place }) => place.table !== table || !isNameOf(place))
  ),

  /** "Still open", "not shipped yet" */
  agree(['yet'], ({ filters }) => filters.length > 0),

  /** "New customers in 2025" are all of that year, and "new customers per year" those of each. */
  agree(
    ['newest'],
    ({ measure, periods, group }) =>
      measure?.how === 'count' &&
      // Those who ordered in 2025 may be old ones.
      !measure.once &&
      (periods.length > 0 || (group !== undefined && 'unit' in group))
  ),

  /** "Revenue from customers in Germany", "how much did guests spend", "average value per order" */
  (reading) => {
    const { question, table: rows, topic, measure, group, filters, order, isSale } = reading;
    const isCount = measure?.how === 'count';
    const payers =
      isSale && measure?.how === 'sum' ? [...pathsFrom(question.schema, rows).keys()].filter(isPayer) : [];
    // "The last 5 products we threw away" are told with what was thrown away, and "volunteer hours" are all hours.
    const isLatest = order !== undefined && order.place !== 'measure' && order.place.column.kind === 'date';
    const isOne = ({ raw, after }: Of<'table'>) =>
      after !== undefined && topic.includes(after) && !/s$/i.test(raw);
    // "Room bookings" are all bookings, where each is of a room, and what the rooms earned is what those brought in.
    const isOfEach = (phrase: Of<'table'>) =>
      alwaysHas(rows, phrase.table, question.schema) &&
      (isOne(phrase) ||
        (measure?.how === 'sum' && isMoney(reading) && !isSpending(rows) && !isParty(phrase.table)));
    const isMere = (phrase: Of<'table'>) =>
      rows.belongsTo.includes(phrase.table) &&
      ((measure ? !isCount && isOne(phrase) : isLatest) || isOfEach(phrase));
    const known = [
      rows,
      measure?.once,
      ...payers,
      // "In which branch is Nora Keller": the list of rows tells.
      ...(tellsOwners(reading) ? rows.belongsTo : []),
      ...tablesOf(group),
      ...filters.map(({ place }) => place.table)
    ];
    const isEach = ({ table, said }: Of<'table'>) =>
      !/^by$/i.test(said[0]) && table === rows && measure?.how === 'avg';
    // "Who's handling the cases" asks for no list of them.
    const whoElse = isAboutOne(reading) ? /^who$/ : /ing$/;
    const isKnown = (phrase: Of<'table'>) =>
      phrase.lead
        ? isEach(phrase)
        : isMere(phrase) ||
          (known.includes(phrase.table) &&
            !(phrase.table !== rows && isParty(phrase.table) && rawIs(phrase, whoElse)));
    return [{ used: question.all('table').filter(isKnown) }];
  },

  /** "How many flats do we manage": what is known of all says nothing of some. */
  ({ question, table }) => {
    const isOfAll = ({ lead, places }: Of<'column'>) =>
      !lead &&
      question.all('period').length === 0 &&
      places.every(({ table, column }) => column === dateOf(table) && !column.isNullable) &&
      closest(places, table, question.schema) !== null;
    return [{ used: question.all('column').filter(isOfAll) }];
  },

  /** "Who hasn't paid the rent" is about rent payments. */
  ({ question, table }) => {
    const words = table.meaning.split(' ');
    const isPartOfName = (phrase: Phrase) =>
      !phrase.lead &&
      (words.includes(phrase.form) || (phrase.is === 'unknown' && words.includes(phrase.meaning)));
    return [{ used: [...question.all('column'), ...question.all('unknown')].filter(isPartOfName) }];
  },

  /** "How many hours has Liam worked" */
  ({ question, measure }) => {
    const isOfHours = /(^|_)(hours?|minutes?|duration)$/i.test(measure?.columns.join() ?? '');
    return [
      { used: isOfHours ? question.phrases.filter((phrase) => !phrase.lead && rawIs(phrase, SPENT_ON)) : [] }
    ];
  },

  /** "From the city of Paris", "in which country is Harbour Hotel" */
  (reading) => {
    const { question, table, filters } = reading;
    const values = filters.flatMap(({ is, place }) => (/one of|before/.test(is) ? place : []));
    const isOne = isAboutOne(reading);
    const isTold = ({ lead, places }: Of<'column'>) =>
      !lead &&
      places.some(
        (each) => values.some(({ column }) => column === each.column) || (isOne && each.table === table)
      );
    return [{ used: question.all('column').filter(isTold) }];
  }
];

/** What is done with hours. */
const SPENT_ON =
  /^(work(s|ed)?|log(s|ged)?|clocked|recorded|booked|billed|do(es|ne)?|did|spen[dt]|took|taken?)$/;

/** Whether each of the rows belongs to one of that table. */
const alwaysHas = (rows: Table, owner: Table, { references }: Schema): boolean =>
  references.some(
    ({ from, to, column }) =>
      from === rows &&
      to === owner &&
      rows.columns.some(({ name, isNullable }) => name === column && !isNullable)
  );

/** "How many students were late" counts students, and not their minutes. "By number of bedrooms" would part them. */
function counts({ measure, group, topic: [topic] }: Reading, phrase: Of<'word'>): boolean {
  const rest: Phrase[] = [];
  for (let next = phrase.after; next; next = next.after) rest.push(next);
  const counted =
    rest.find((each) => each === topic && isWord(each.before, 'different', phrase.word)) ??
    rest.find((each) => each.is === 'table' || isNumeric(each)) ??
    rest.find(
      (each) =>
        each.is === 'column' && !each.lead && each.places.every(({ column }) => column.kind === 'text')
    );
  // "How many days does a loan last on average"
  if (!measure || (measure.how === 'avg' && !isNumeric(topic)) || (phrase.lead && !group)) return false;
  const isOfPieces = /^(quantity|qty)$/i.test(measure.columns[0]);
  return !counted || (counted === topic && (isOfPieces || (measure.how !== 'count') === isNumeric(counted)));
}
