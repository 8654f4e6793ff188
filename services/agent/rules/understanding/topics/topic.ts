import type { Table } from '../../../catalogue.ts';
import { isNameOf, nameOf } from '../../conventions/labels.ts';
import { hiddenIncome, isPlanned, isSpending, moneyOf, piecesOf } from '../../conventions/money.ts';
import { isParty, isPayer, isPerson } from '../../conventions/people.ts';
import { dateOf, isDoneOn } from '../../conventions/times.ts';
import type { Place } from '../../mentions.ts';
import type { Measure } from '../intent.ts';
import { isWord, placesOf, rawIs, type Phrase, type Question } from '../question.ts';
import { COST, type Part } from '../rule.ts';

/** Rows, or a figure of them, and the phrases that name it. */
export interface Topic extends Part {
  table: Table;
  topic: Phrase[];
  cost: number;
}

export const COUNT: Measure = { how: 'count', columns: [] };

/** How often, and not how much. */
export const OFTEN = /^(most|fewest|least)$|popular|busiest|frequent|common|often/;

/** "Ticket revenue", and "ticket sales" too, is what `ticket_sales` brought in, unless it is asked how many there were. */
export const isEarned = (phrase: Phrase, question: Question): boolean =>
  phrase.is === 'table' &&
  / money$/.test(phrase.table.meaning) &&
  !rawIs(phrase, /^\S+$/) &&
  !question.says('count');

/** A line of an order may be many pieces, and so may a sale of tickets, unless sales are asked for. */
export const isOfPieces = (table: Table, named: Phrase | undefined): boolean =>
  piecesOf(table) !== undefined &&
  (!dateOf(table) || (/ money$/.test(table.meaning) && named !== undefined && rawIs(named, /^\S+$/)));

/** "Fuel per vehicle" asks for no number of rows. */
export const isMany = (named: Phrase | undefined, question: Question): boolean =>
  !named ||
  !/^[a-z ]*[a-rt-z]$/i.test(named.raw) ||
  /people|staff|children/i.test(named.raw) ||
  question.says('count', 'most', 'least', 'more');

export const figure = (table: Table, measure: Measure, topic: Phrase[], cost = 0): Topic => ({
  table,
  measure,
  topic,
  cost
});

/** The rows that are named, else those that tell what is said: "what tea do we sell", "who joined last". */
export function rowsOf(question: Question): Topic[] {
  const named = [
    ...countedSales(question),
    ...question.all('table').map((phrase) => ({ phrase, table: phrase.table }))
  ].map(({ phrase, table }, index) => ({
    table,
    topic: [phrase],
    cost: phrase.lead === 'by' ? COST.usual : index * COST.step
  }));
  if (named.length > 0) return named;
  const { tables } = question.schema;
  // "The price of a stout" is its own, and not that of each that was sold.
  const asked = question.all('column');
  const own = question
    .all('value')
    .flatMap(placesOf)
    .filter(
      (place) =>
        isNameOf(place) &&
        asked.length > 0 &&
        asked.every(({ places }) => places.some(({ table }) => table === place.table))
    );
  if (own.length > 0)
    return [...new Set(own.map(({ table }) => table))].map((table) => ({
      table,
      topic: [],
      cost: COST.rows
    }));
  const people = tables.filter(isPerson);
  // "Drills" are a category, and the tools of it.
  const ownersOf = (place: Place) =>
    isNameOf(place)
      ? question.schema.references.flatMap(({ from, to }) =>
          to === place.table && from !== to && nameOf(from) ? from : []
        )
      : [place.table];
  const telling = [
    ...question.phrases.flatMap((phrase) =>
      phrase.is === 'value' && question.says('count')
        ? placesOf(phrase).flatMap(ownersOf)
        : placesOf(phrase)
            .filter((place) => !(phrase.lead && question.says('who') && isOwedByUs(place)))
            .map(({ table }) => table)
    ),
    ...(question.says('who') ? (people.length > 0 ? people : tables.filter(isParty)) : [])
  ];
  // "How many sales" are as many as there are orders.
  const sales = question.says('count') ? question.words('money') : [];
  return [
    ...[...new Set(telling)].map((table) => ({ table, topic: [], cost: COST.rows })),
    ...(sales.length > 0 ? earning(question).map((rows) => ({ ...rows, topic: sales })) : [])
  ];
}

/** "Who hasn't paid" owes us something, and we owe it to those who work for us. */
const isOwedByUs = (place: Place): boolean => isDoneOn(place) && isSpending(place.table);

/** "How many sales", "number of sales by month", "the last 10 sales": the rows of a table called so, and no money */
function countedSales(question: Question) {
  const table = question.schema.tables.find(({ meaning }) => meaning === 'money');
  return question
    .words('money')
    .filter(({ before }) =>
      isWord(before?.is === 'number' ? before.before : before, 'count', 'last', 'newest')
    )
    .filter((phrase) => rawIs(phrase, /^sales?$/))
    .flatMap((phrase) => (table ? { phrase, table } : []));
}

export const tablesIn = (phrase: Phrase): Table[] =>
  phrase.is === 'table'
    ? [phrase.table]
    : phrase.is === 'value'
      ? placesOf(phrase).map(({ table }) => table)
      : [];

/** The tables with amounts that came in. What was spent is none of it, unless customers did. */
export function earning(question: Question): Topic[] {
  const isSpent =
    [...question.words('money'), ...question.words('sell')].some((word) =>
      rawIs(word, /spen|^buy|^bought/)
    ) && !question.phrases.some((phrase) => tablesIn(phrase).some(isPayer));
  return question.schema.tables
    .filter((table) => moneyOf(table) && isSpending(table) === isSpent && !isPlanned(table))
    .map((table) => ({
      table,
      topic: [],
      cost: isSpent ? 0 : hiddenIncome(table) - (isNamed(table, question) ? COST.unlikely : 0)
    }));
}

/** Donors are called by their donations, and subscribers by what they subscribe. What is raised are donations, and what is collected payments. */
const isNamed = ({ meaning }: Table, question: Question): boolean =>
  question
    .words('money')
    .some(({ form }) => /^(rais.*donation|collect.*payment)$/.test(`${form} ${meaning}`)) ||
  question
    .all('table')
    .some(({ table }) => isPayer(table) && table.meaning.slice(0, 3) === meaning.slice(0, 3));

export function amountOf(question: Question, table: Table, topic: Phrase[], cost: number): Topic[] {
  const how = question.says('average') ? 'avg' : question.says('share') ? 'share' : 'sum';
  const columns = moneyOf(table);
  // An average of lines is no average of orders.
  if (!columns || (how === 'avg' && columns.length > 1)) return [];
  return [{ ...figure(table, { how, columns }, topic, cost), isSale: true }];
}
