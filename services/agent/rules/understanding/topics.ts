import type { Table } from '../../catalogue.ts';
import type { Place } from '../reading.ts';
import * as told from '../schema.ts';
import { COSTS } from './costs.ts';
import type { Measure } from './intent.ts';
import { isNumeric, isPast, isWord, rawIs, type Phrase, type Question } from './phrases.ts';

/** What a question may be about: rows, or a figure of them. */
export interface Topic {
  table: Table;
  measure?: Measure;
  isSale?: boolean;
  /** What the figure has to be parted by. */
  by?: Phrase;
  /** The phrases that name it. */
  said: Phrase[];
  cost: number;
}

const COUNT: Measure = { how: 'count', columns: [] };

/** How often, and not how much. */
const OFTEN = /^(most|fewest)$|popular|busiest|frequent|common/;

/** Each stands alone. What the rest of a question makes of a topic decides which one was meant. */
const TOPICS: ((question: Question) => Topic[])[] = [
  /** "Customers in Germany", "the latest orders", but "repair costs" are an amount */
  (question) =>
    rowsOf(question).filter(({ table, said: [named] }) => named?.lead !== 'by' && !isOfAmount(named, table)),

  /** "How many customers", "orders by status", "how many sales" */
  (question) => rowsOf(question).map((rows) => ({ ...rows, measure: COUNT, cost: rows.cost + COSTS.count })),

  /** "How many countries do we sell to" */
  (question) =>
    question
      .all('column')
      .filter(({ before }) => isWord(before, 'count', 'howMany', 'different'))
      .flatMap((phrase) => phrase.places.map((place) => ({ phrase, ...place })))
      .filter((place) => place.column.kind === 'text' && (!told.isFreeText(place) || told.isNameOf(place)))
      .map(({ phrase, table, column }) => topic(table, { how: 'count', columns: [column.name] }, [phrase])),

  /** "How many customers ordered", "how many products did they buy", "teachers by subject": each of them once. */
  (question) => {
    const isCounted =
      question.says('count', 'howMany', 'most') || question.phrases.some(({ lead }) => lead === 'by');
    const isSold = question.words('sell').some(isPast);
    return (isCounted ? rowsOf(question) : []).flatMap(({ table: once, said, cost }) =>
      belongingTo(once, question).map((table) => {
        const named = question.all('table').filter((phrase) => phrase.table === table && !phrase.lead);
        const isTold = named.length > 0 || (isSold && told.moneyOf(table));
        const added = isTold ? COSTS.once + told.hidden(table) : COSTS.otherRows;
        return topic(table, { ...COUNT, once }, [...said, ...named], cost + added);
      })
    );
  },

  /** "Students who were absent today", "who teaches physics", "the most popular class": what belongs to them tells it. */
  (question) => {
    const ranking = question.words('most', 'least');
    const isOften = ranking.some((word) => rawIs(word, OFTEN));
    return question.all('table').flatMap((by) =>
      belongingTo(by.table, question)
        .filter((table) => ranking.length === 0 || (isOften && (told.dateOf(table) || told.moneyOf(table))))
        .map((table) => ({ ...topic(table, COUNT, [], COSTS.otherRows + told.hidden(table)), by }))
    );
  },

  /** "What percentage of orders is cancelled" */
  (question) =>
    question.says('share')
      ? rowsOf(question).map((rows) => ({ ...rows, measure: { how: 'share', columns: [] } }))
      : [],

  /** "Revenue by country", "how much did we sell", "top 5 customers", "how is business going" */
  (question) => {
    const ranking = question.words('most', 'least');
    const isRanked = ranking.some((word) => !rawIs(word, OFTEN));
    const isEarned =
      question.words('money').some((word) => isEarning(word, question)) ||
      question.words('sell').some((word) => isPast(word) || isRanked);
    const isTrend = question.all('table').length === 0 && question.says('compare', 'grow');
    // "Who bought the most tickets" asks for their number.
    if (!question.says('money') && ranking.some((word) => rawIs(word, OFTEN) && word.after?.is === 'table'))
      return [];
    // "What tea do we sell" asks for teas.
    const added = isEarned || isTrend ? 0 : COSTS.unaskedMoney;
    return isEarned || isTrend || isRanked || question.says('sell')
      ? earning(question).flatMap(({ table, cost }) => amountOf(question, table, [], cost + added))
      : [];
  },

  /** "Average order", "total payments", "how much did we invoice", "top customers by payments" */
  (question) =>
    question.all('table').flatMap((phrase) => {
      // "Who donated the most", but not "the most donations".
      const isRanking = question.words('most', 'least').some(({ after }) => after !== phrase);
      // "Fuel cost", where no column is called so.
      const costs = question
        .all('unknown')
        .filter(({ meaning }) => meaning === 'cost' && told.isSpending(phrase.table));
      const isTotal = told.isAmount(phrase.table) && (isRanking || question.says('total'));
      // "What we invoiced" is money, and "how many were invoiced" are invoices.
      const isDone =
        told.isAmount(phrase.table) && /ed$/.test(phrase.form) && !question.says('count', 'howMany');
      return isTotal || isDone || costs.length > 0 || question.says('average', 'amount')
        ? amountOf(question, phrase.table, [phrase, ...costs], 0)
        : [];
    }),

  /** "Average salary", "total hours", "clients by hours" */
  (question) =>
    question
      .all('column')
      .filter(isNumeric)
      .flatMap((phrase) => phrase.places.map((place) => ({ phrase, ...place })))
      .map(({ phrase, table, column: { name } }) => {
        // What single things cost or weigh adds up to nothing.
        const isSingle = /price|cost|weight|rat(e|ing)|score|stars|grade|discount/i.test(name);
        const isAverage = question.says('average') || (isSingle && !told.moneyOf(table)?.includes(name));
        const isAsked = question.says('average', 'total', 'amount', 'count', 'howMany', 'sell');
        const cost = isAsked
          ? 0
          : /cents|amount|total|revenue|balance/i.test(name)
            ? COSTS.count
            : COSTS.unaskedSum;
        const measure: Measure = { how: isAverage ? 'avg' : 'sum', columns: [name] };
        return {
          ...topic(table, measure, [phrase], cost),
          isSale: question.says('sell') || (!isAverage && told.moneyOf(table) !== null)
        };
      }),

  /** "Average grade per subject", "the best reviews": by what each is worth. */
  (question) =>
    question.all('table').flatMap((phrase) => {
      const worth = told.worthPlace(phrase.table)?.column.name;
      const isBest = isWord(phrase.before, 'most') && rawIs(phrase.before, /best|افضل/);
      if (!worth || (!isBest && !question.says('average'))) return [];
      return [topic(phrase.table, { how: 'avg', columns: [worth] }, [phrase], COSTS.worth)];
    }),

  /** "How many espresso cups did we sell": pieces, where a product is named. */
  (question) =>
    (question.says('count') && question.words('sell').some(isPast) ? question.all('value') : [])
      .flatMap(placesOf)
      .flatMap((product) => belongingTo(product.table, question))
      .flatMap((table) => {
        const pieces = table.columns.find(({ name }) => /^(quantity|qty)$/i.test(name));
        return pieces ? [{ ...topic(table, { how: 'sum', columns: [pieces.name] }, []), isSale: true }] : [];
      })
];

/** Whether the name of a table only says of what an amount is. */
const isOfAmount = (phrase: Phrase | undefined, table: Table): boolean =>
  phrase !== undefined &&
  isNumeric(phrase.after) &&
  !phrase.after.lead &&
  /[^s]$/i.test(phrase.raw) &&
  /s$/i.test(phrase.after.raw) &&
  phrase.after.places.some(
    (place) => place.table === table && told.moneyOf(table)?.includes(place.column.name)
  );

export const topicsOf = (question: Question): Topic[] => TOPICS.flatMap((rule) => rule(question));

function topic(table: Table, measure: Measure, said: Phrase[], cost = 0): Topic {
  return { table, measure, said, cost };
}

const placesOf = (phrase: Phrase): Place[] =>
  phrase.is === 'value' ? phrase.found.map(({ place }) => place) : 'places' in phrase ? phrase.places : [];

/** The tables each of whose rows belongs to one of these. */
const belongingTo = (owner: Table, { schema }: Question): Table[] =>
  schema.tables.filter((table) => table !== owner && told.findPath(schema, table, owner));

/** The rows that are named, else those that tell what is said: "what tea do we sell", "who joined last". */
function rowsOf(question: Question): Topic[] {
  const named = question.all('table').map((phrase, index) => {
    return {
      table: phrase.table,
      said: [phrase],
      cost: phrase.lead === 'by' ? COSTS.rankedRows : index * COSTS.step
    };
  });
  if (named.length > 0) return named;
  const { tables, references } = question.schema;
  const places = question.phrases.flatMap(placesOf);
  const people = tables.filter(told.isPerson);
  // "Beverages" are a category, and the products of it.
  const called = places.flatMap((place) => (told.isNameOf(place) ? place.table : []));
  const telling = [
    ...places.map(({ table }) => table),
    ...references.flatMap(({ from, to }) => (called.includes(to) ? from : [])),
    ...(question.says('who') ? (people.length > 0 ? people : tables.filter(told.isParty)) : [])
  ];
  // "How many sales" are as many as there are orders.
  const sales = question.says('count') ? question.words('money') : [];
  return [
    ...[...new Set(telling)].map((table) => ({ table, said: [], cost: COSTS.unnamedRows })),
    ...(sales.length > 0 ? earning(question).map((rows) => ({ ...rows, said: sales })) : [])
  ];
}

/** The tables with amounts that came in. What was spent is none of it, unless customers did; of several, none is all. */
function earning(question: Question): Topic[] {
  const isSpent =
    (question.words('money').some((word) => rawIs(word, /spen|انفاق/)) ||
      (question.says('amount') && question.words('sell').some((word) => rawIs(word, /^(buy|bought)$/)))) &&
    !question.all('table').some(({ table }) => told.isPayer(table));
  return question.schema.tables
    .filter((table) => told.moneyOf(table))
    .filter((table) => told.isSpending(table) === isSpent || (isSpent && !told.isIncome(table)))
    .map((table) => ({ table, said: [], cost: isSpent ? 0 : told.hiddenIncome(table) }));
}

function amountOf(question: Question, table: Table, said: Phrase[], cost: number): Topic[] {
  const how = question.says('average') ? 'avg' : 'sum';
  const columns = told.moneyOf(table);
  // An average of lines is no average of orders.
  if (!columns || (how === 'avg' && columns.length > 1)) return [];
  return [{ ...topic(table, { how, columns }, said, cost), isSale: true }];
}

/** "How much did we make" is about money, and "vehicles made by Volvo" are not. */
export const isEarning = (word: Phrase, question: Question): boolean =>
  !rawIs(word, /^(make|made|raised?)$/) || question.says('amount', 'howMany', 'most', 'least');
