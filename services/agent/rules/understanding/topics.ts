import type { Table } from '../../catalogue.ts';
import * as told from '../conventions.ts';
import type { Place } from '../mentions.ts';
import { goingOn } from './conditions.ts';
import { partsOf } from './groups.ts';
import type { Measure } from './intent.ts';
import {
  isNumeric,
  isOfSize,
  isPast,
  isWord,
  placesOf,
  rawIs,
  type Phrase,
  type Question
} from './question.ts';
import { COST, type Part, type Rule } from './rule.ts';

/** Rows, or a figure of them, and the phrases that name it. */
export interface Topic extends Part {
  table: Table;
  topic: Phrase[];
  cost: number;
}

const COUNT: Measure = { how: 'count', columns: [] };

/** How often, and not how much. */
const OFTEN = /^(most|fewest|least)$|popular|busiest|frequent|common/;

/** What a question is about. What the other rules make of each decides which one was meant. */
export const TOPICS: Rule<Question>[] = [
  /** "Customers in Germany", "how many customers", "what percentage of orders is cancelled" */
  (question) =>
    rowsOf(question)
      .filter(({ topic }) => !topic.some((phrase) => isEarned(phrase, question)))
      .flatMap((rows) => [
        // "When does the insurance end on each car"
        ...(rows.topic[0]?.lead === 'by' && !question.says('when') ? [] : [rows]),
        // "Orders by status" are a number of them, though nobody says so. A line of an order may be many pieces.
        ...(isOfPieces(rows.table, rows.topic[0]) || !isMany(rows.topic[0], question)
          ? []
          : [{ ...rows, measure: COUNT, cost: rows.cost + COST.usual }]),
        ...(question.says('share') ? [{ ...rows, measure: { ...COUNT, how: 'share' as const } }] : [])
      ]),

  /**
   * "Who is the form teacher of 9B", "which artists have cancelled", "which vendors haven't paid yet": rows that belong to
   * those who are asked for, and tell their names. "Who is the tenant of flat 4C": what ties the one to the other.
   */
  (question) => {
    const named = question.all('table').map(({ table }) => table);
    const places = [
      ...question.all('value').flatMap(placesOf),
      ...question.phrases.flatMap((phrase) =>
        phrase.is === 'column' && phrase.lead === 'not' ? phrase.places.filter(told.isDoneOn) : []
      )
    ];
    const tables = [...new Set(places.map(({ table }) => table))].filter((table) => !named.includes(table));
    const ties = question.schema.tables.filter(
      ({ belongsTo }) =>
        named.some((table) => belongsTo.includes(table)) &&
        places.some((place) => told.marksRow(place) && belongsTo.includes(place.table))
    );
    return [
      ...tables
        .filter(({ belongsTo }) => named.some((table) => belongsTo.includes(table)))
        .map((table) => ({ table, topic: [], cost: COST.rows })),
      ...ties.map((table) => {
        // Who lives in a flat is not whoever did once.
        const now =
          question.all('period').length > 0 || question.says('when') ? null : goingOn(table, question.today);
        return { table, topic: [], filters: now ? [now] : [], cost: COST.use };
      })
    ];
  },

  /** "How much is a root canal", "how much does the hot desk plan cost": its price, and not what it brought in */
  (question) => {
    const [amount, ...others] = question.phrases;
    // "How much do we sell a hot dog for"
    const costs = others.filter(
      (each) =>
        (each.is === 'column' && rawIs(each, /^(price|cost)s?$/)) || (isWord(each, 'sell') && !isPast(each))
    );
    const isAsked = isWord(amount, 'amount') && (rawIs(amount, / (is|are|for)$/) || costs.length > 0);
    const places = others.filter(({ is }) => is === 'value').flatMap(placesOf);
    return (isAsked ? places : []).flatMap((place) => {
      const price = told.isNameOf(place) && told.pricePlace(place.table);
      if (!price) return [];
      const { meaning } = price.column;
      // "The PA system per day"
      const units = others.filter((each) => each.is === 'unit' && meaning.split(' ').includes(each.unit));
      const isOfIt = (each: Phrase) =>
        each.is === 'value' || tablesIn(each).includes(place.table) || [...costs, ...units].includes(each);
      return others.every(isOfIt)
        ? { table: place.table, topic: [amount, ...costs, ...units], asked: [price.column], cost: 0 }
        : [];
    });
  },

  /** "What's in the lemon tart", "what's on the summer menu": what belongs to it, where that is one thing */
  (question) => {
    const parts = question.says('inside')
      ? question.all('value').flatMap(placesOf).filter(told.isNameOf)
      : [];
    return parts.flatMap(({ table: whole }) => {
      const found = question.schema.tables.filter(
        (table) => table.belongsTo.includes(whole) && told.isPart(table)
      );
      return found.length === 1 ? { table: found[0], topic: question.words('inside'), cost: 0 } : [];
    });
  },

  /** "How many countries do we sell to" */
  (question) =>
    question
      .all('column')
      .filter(({ before }) => isWord(before, 'count', 'different'))
      .flatMap((phrase) =>
        phrase.places
          .filter((place) => place.column.kind === 'text' && !told.isFreeText(place))
          .map(({ table, column }) => figure(table, { how: 'count', columns: [column.name] }, [phrase]))
      ),

  /** "How many customers ordered", "how many products did they buy": each of them once. */
  (question) => {
    const isSold = question.words('sell').some(isPast);
    const tables = question.all('table');
    return (question.says('count', 'most', 'more') ? tables : []).flatMap((owner) =>
      question.schema.tables.flatMap((table) => {
        const named = tables.filter((phrase) => phrase.table === table && !phrase.lead);
        // What was paid for time at a telescope sold none, nor does the repair of a car.
        const isLine =
          told.isPayer(owner.table) || (table.belongsTo.includes(owner.table) && !told.isService(table));
        const isThere =
          question.says('now') && told.isStaying(owner.table, question.schema) && told.spanOf(table);
        const isTold =
          named.length > 0 || isThere || (isSold && isLine && told.moneyOf(table) && told.isRevenue(table));
        const path = told.findPath(question.schema, table, owner.table) ?? [];
        // Of one title, many books may be lent.
        const isCopied = path.length > 1 && /\b(copy|item|unit|piece)$/.test(path[0].to.meaning);
        return table !== owner.table && isTold && path.length > 0
          ? [
              figure(
                table,
                isCopied ? COUNT : { ...COUNT, once: owner.table },
                [owner, ...named],
                COST.people + told.hidden(table)
              )
            ]
          : [];
      })
    );
  },

  /** "How many students does a course have on average", "average lessons per student" */
  (question) => {
    const [counted, ...others] = question.all('table');
    const isAsked = question.says('average') && (question.says('count') || others[0]?.lead === 'by');
    if (!isAsked || others.length !== 1 || counted.lead) return [];
    // An average mark is no number of marks.
    if (!question.says('count') && (!/s$/i.test(counted.raw) || told.moneyOf(counted.table))) return [];
    const [{ table: one }] = others;
    const { tables } = question.schema;
    const rows = told.findPath(question.schema, counted.table, one)?.length
      ? counted.table
      : tables.find(({ belongsTo }) => belongsTo.includes(counted.table) && belongsTo.includes(one));
    return rows
      ? [
          figure(
            rows,
            { how: 'avg', columns: [], once: one },
            [counted, ...others, ...question.words('count')],
            COST.people
          )
        ]
      : [];
  },

  /** "How many days does it take to deliver", "how long do guests stay" */
  (question) => {
    const isAsked = question.phrases.some((phrase) => rawIs(phrase, /^(how long|days|nights)$/));
    const isMere = (phrase: Phrase) =>
      isWord(phrase, 'count', 'before') ||
      rawIs(phrase, /^(how long|days|nights|takes?|needs?|lasts?|until)$/);
    return (isAsked ? question.schema.tables : []).flatMap((table) => {
      const done = question.phrases.filter(
        (phrase) =>
          !phrase.lead &&
          /unknown|column/.test(phrase.is) &&
          !isMere(phrase) &&
          told.endedBy(table, phrase.form)
      );
      const span = told.lastsOf(table, done[0]?.form);
      const named = question.all('table').filter((phrase) => !phrase.lead && phrase.table === table);
      const payers = question
        .all('table')
        .filter(
          (phrase) =>
            !phrase.lead &&
            told.isPayer(phrase.table) &&
            told.findPath(question.schema, table, phrase.table)?.length
        );
      return span && done.length + named.length > 0
        ? figure(
            table,
            { how: 'avg', columns: [], between: span },
            [...question.phrases.filter(isMere), ...done, ...named, ...payers],
            COST.usual
          )
        : [];
    });
  },

  /** "The most popular products", "the busiest teacher": those that most was done with for somebody */
  (question) =>
    question
      .all('table')
      .filter(({ before }) => isWord(before, 'most', 'least') && rawIs(before, /popular|busiest/))
      .flatMap((phrase) =>
        question.schema.tables
          .filter((table) => told.findPath(question.schema, table, phrase.table)?.length === 1)
          .filter((table) => !told.isSpending(table))
          .toSorted((a, b) => (b.rowCount ?? 0) - (a.rowCount ?? 0))
          .map((table, index) => ({
            ...figure(table, COUNT, [phrase], COST.use + COST.step * index),
            group: partsOf(phrase.table)
          }))
      ),

  /** "Which room type gets booked the most": what was done most often */
  (question) =>
    question.says('most', 'least')
      ? question
          .all('column')
          .flatMap((phrase) =>
            phrase.places.flatMap(({ table, column }) =>
              column.kind === 'date' ? figure(table, COUNT, [phrase], COST.use) : []
            )
          )
      : [],

  /** "How many olive trees do we have in stock", "which products are sold out", "what do we need to reorder" */
  (question) => {
    const things = question.all('value').flatMap(placesOf).filter(told.isNameOf);
    // "How many olive trees do we have"
    const isHeld = question.says('count') && things.some(({ table }) => told.stockOf(table));
    const words = question.words('stocked', 'soldOut', 'scarce', ...(isHeld ? ['had'] : []));
    const isAmount = (isHeld || question.says('stocked')) && question.all('value').length > 0;
    return (words.length > 0 ? question.schema.tables : []).flatMap((table) => {
      const stock = told.stockOf(table);
      const topic = question
        .all('table')
        .filter((phrase) => table === phrase.table || table.belongsTo.includes(phrase.table));
      if (!stock) return [];
      if (isAmount) return figure(table, { how: 'sum', columns: [stock.held.name] }, [...words, ...topic]);
      return [
        { table, topic, cost: 0 },
        { ...figure(table, COUNT, topic), cost: COST.usual }
      ];
    });
  },

  /** "Which books are overdue": loans that should be back */
  (question) =>
    (question.says('late') ? question.all('table') : []).flatMap((phrase) => {
      const things = phrase.table;
      const services = question.schema.tables.filter(
        (table) =>
          told.isService(table) && told.dueOf(table) && told.findPath(question.schema, table, things)?.length
      );
      if (phrase.lead || told.isParty(things) || told.dueOf(things) || services.length !== 1) return [];
      const [table] = services;
      return [
        { table, topic: [phrase], cost: COST.use },
        figure(table, COUNT, [phrase], COST.use + COST.usual)
      ];
    }),

  /** "What is everything in stock worth": what it cost, or else its price */
  (question) => {
    const worth = question.words('money').filter((word) => rawIs(word, /^(worth|value)$/));
    const stock = question.phrases.filter((phrase) => isWord(phrase, 'stocked') || rawIs(phrase, /^stock$/));
    return (worth.length > 0 && stock.length > 0 ? question.schema.tables : []).flatMap((table) => {
      const held = told.stockOf(table)?.held;
      const price =
        table.columns.find(
          ({ kind, meaning }) => kind === 'number' && /\b(cost|buying price)$/.test(meaning)
        ) ?? told.pricePlace(table)?.column;
      const named = question.all('table').filter((phrase) => phrase.table === table);
      return held && price
        ? figure(table, { how: 'sum', columns: [held.name, price.name] }, [...worth, ...stock, ...named])
        : [];
    });
  },

  /** "Revenue by country", "how much did we sell", "top 5 customers", "how is business going" */
  (question) => {
    const isRanked = question.words('most', 'least').some((word) => !rawIs(word, OFTEN) && !isOfSize(word));
    const isEarned = question.says('money') || question.words('sell').some(isPast);
    const isTrend = question.all('table').length === 0 && question.says('compare', 'grow');
    // "How much did we get in donations", which are a kind of payments; "how much do clients owe us", which isn't paid yet
    const isDue = ({ lead, ...phrase }: Phrase) =>
      phrase.is === 'column' && lead === 'not' && phrase.places.some(told.isDoneOn);
    const isPart =
      question.says('amount') && (question.all('value').length > 0 || question.phrases.some(isDue));
    return isRanked || isEarned || isTrend || isPart
      ? earning(question).flatMap(({ table, cost }) => amountOf(question, table, [], cost + COST.money))
      : [];
  },

  /** "How many tickets", "how many espresso cups did we sell": pieces, and not lines */
  (question) => {
    const isSold =
      question
        .words('sell')
        .some((word) => isPast(word) && (question.says('most', 'least') || rawIs(word, /sell|sold/))) ||
      question.all('table').some((phrase) => rawIs(phrase, /^ordered$/));
    // "Tickets sold by channel"
    const isNoun = question
      .words('sell')
      .some(({ before, form }) => before?.is === 'table' && form === 'sold');
    return (question.says('count', 'most', 'least') || isNoun ? question.phrases : []).flatMap((phrase) => {
      const things = phrase.is === 'table' || question.says('count') ? tablesIn(phrase) : [];
      return question.schema.tables.flatMap((table) => {
        const pieces = told.isSpending(table) ? undefined : told.piecesOf(table);
        const isOf =
          isSold &&
          things.some((thing) => {
            // What an order is for, or a repair, isn't sold with it.
            const [step, ...more] = told.findPath(question.schema, table, thing) ?? [];
            return !told.isPayer(thing) && step && !(more.length > 0 && !told.nameOf(step.to));
          });
        return pieces && (isOf || (things.includes(table) && isOfPieces(table, phrase)))
          ? {
              ...figure(table, { how: 'sum', columns: [pieces.name] }, phrase.is === 'table' ? [phrase] : []),
              isSale: true
            }
          : [];
      });
    });
  },

  /** "Average grade per subject", "the best reviews": what each is worth */
  (question) =>
    question.all('table').flatMap((phrase) => {
      const worth = told.worthPlace(phrase.table);
      const isBest = isWord(phrase.before, 'most', 'least') && rawIs(phrase.before, /best|worst/);
      return worth && (isBest || question.says('average'))
        ? figure(phrase.table, { how: 'avg', columns: [worth.column.name] }, [phrase], COST.worth)
        : [];
    }),

  /** "Average order", "total payments", "how much did we invoice", "top customers by payments" */
  (question) =>
    question.all('table').flatMap((phrase) => {
      // "Who donated the most", but not "the most donations".
      const isRanking = question.words('most', 'least').some(({ after }) => after !== phrase);
      const isDone = /ed$/.test(phrase.form) && !question.says('count');
      const isTotal =
        isEarned(phrase, question) ||
        (told.isAmount(phrase.table) && (isRanking || isDone || question.says('total')));
      return isTotal || question.says('average', 'amount')
        ? amountOf(question, phrase.table, [phrase], 0)
        : [];
    }),

  /** "Expenses by category", "waste by reason": amounts, and not how many there were */
  (question) => {
    const isNamed = question.all('table').length + question.all('value').length > 0;
    return (isNamed && !question.says('count') ? rowsOf(question) : [])
      .filter(
        ({ table, topic }) => isSpentOrGiven(table) || (told.isSpending(table) && !isMany(topic[0], question))
      )
      .flatMap(({ table, topic, cost }) => amountOf(question, table, topic, cost + COST.usual - COST.step));
  },

  /** "Average invoice", where only its lines have amounts */
  (question) =>
    (question.says('average') ? question.all('table') : []).flatMap((phrase) =>
      question.schema.references.flatMap(({ from, to }) => {
        // "Average tickets per booking" is about their number.
        const isNamed = phrase.lead === 'by' || question.all('table').some(({ table }) => table === from);
        const columns = to === phrase.table && !isNamed && !told.moneyOf(to) ? told.moneyOf(from) : null;
        const measure: Measure = { how: 'avg', columns: columns ?? [], once: to };
        return columns && columns.length > 1
          ? { ...figure(from, measure, [phrase], COST.step), isSale: true }
          : [];
      })
    ),

  /** "Average salary", "total hours", "clients by hours". "The longest" is one of them, and no sum. */
  (question) =>
    question
      .all('column')
      .filter((phrase) => isNumeric(phrase) && !phrase.isHad)
      .flatMap((phrase) => phrase.places.map((place) => ({ phrase, ...place })))
      .flatMap(({ phrase, table, column: { name } }) => {
        // What single things cost or weigh adds up to nothing, and "how many ratings" asks for no average.
        const isSingle =
          /price|cost|weight|rat(e|ing)|score|stars|grade|discount|satisf|temperature|humidity|percent|level|speed/i.test(
            name
          ) ||
          (/fee$/i.test(name) && told.nameOf(table) !== undefined);
        if (isSingle && question.says('count') && !question.says('average')) return [];
        // A discount may be a share, or an amount.
        if (/discount$/i.test(name) && question.says('amount', 'total')) return [];
        // What one piece costs adds up to nothing, however many there are.
        if (/(^|_)(unit|each)(_|[A-Z])|_per_|Per[A-Z]/.test(name) && !question.says('average')) return [];
        // What each repair cost adds up, as nobody buys it by the piece.
        const isSpent =
          /cost$/i.test(name) &&
          told.dateOf(table) !== undefined &&
          (told.nameOf(table) === undefined || question.says('amount'));
        const isAverage =
          question.says('average') || (isSingle && !isSpent && !told.moneyOf(table)?.includes(name));
        const isAsked = question.says('average', 'total', 'amount', 'count');
        const measure: Measure = { how: isAverage ? 'avg' : 'sum', columns: [name] };
        const cost = isAsked ? 0 : /cents|amount|total|revenue|balance/i.test(name) ? COST.usual : COST.sum;
        return {
          ...figure(table, measure, [phrase], cost),
          isSale: told.moneyOf(table) !== null
        };
      })
];

/** "Ticket revenue", and "ticket sales" too, is what `ticket_sales` brought in, unless it is asked how many there were. */
const isEarned = (phrase: Phrase, question: Question): boolean =>
  phrase.is === 'table' &&
  / money$/.test(phrase.table.meaning) &&
  !rawIs(phrase, /^\S+$/) &&
  !question.says('count');

/** A line of an order may be many pieces, and so may a sale of tickets, unless sales are asked for. */
const isOfPieces = (table: Table, named: Phrase | undefined): boolean =>
  told.piecesOf(table) !== undefined &&
  (!told.dateOf(table) || (/ money$/.test(table.meaning) && named !== undefined && rawIs(named, /^\S+$/)));

const isSpentOrGiven = ({ meaning }: Table): boolean => /\b(expense|donation|refund|payment)$/.test(meaning);

/** "Fuel per vehicle" asks for no number of rows. */
const isMany = (named: Phrase | undefined, question: Question): boolean =>
  !named ||
  !/^[a-z ]*[a-rt-z]$/i.test(named.raw) ||
  /people|staff|children/i.test(named.raw) ||
  question.says('count', 'most', 'least', 'more');

const figure = (table: Table, measure: Measure, topic: Phrase[], cost = 0): Topic => ({
  table,
  measure,
  topic,
  cost
});

/** The rows that are named, else those that tell what is said: "what tea do we sell", "who joined last". */
function rowsOf(question: Question): Topic[] {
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
        told.isNameOf(place) &&
        asked.length > 0 &&
        asked.every(({ places }) => places.some(({ table }) => table === place.table))
    );
  if (own.length > 0)
    return [...new Set(own.map(({ table }) => table))].map((table) => ({
      table,
      topic: [],
      cost: COST.rows
    }));
  const people = tables.filter(told.isPerson);
  // "Drills" are a category, and the tools of it.
  const ownersOf = (place: Place) =>
    told.isNameOf(place)
      ? question.schema.references.flatMap(({ from, to }) =>
          to === place.table && from !== to && told.nameOf(from) ? from : []
        )
      : [place.table];
  const telling = [
    ...question.phrases.flatMap((phrase) =>
      phrase.is === 'value' && question.says('count')
        ? placesOf(phrase).flatMap(ownersOf)
        : placesOf(phrase).map(({ table }) => table)
    ),
    ...(question.says('who') ? (people.length > 0 ? people : tables.filter(told.isParty)) : [])
  ];
  // "How many sales" are as many as there are orders.
  const sales = question.says('count') ? question.words('money') : [];
  return [
    ...[...new Set(telling)].map((table) => ({ table, topic: [], cost: COST.rows })),
    ...(sales.length > 0 ? earning(question).map((rows) => ({ ...rows, topic: sales })) : [])
  ];
}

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

const tablesIn = (phrase: Phrase): Table[] =>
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
    ) && !question.phrases.some((phrase) => tablesIn(phrase).some(told.isPayer));
  return question.schema.tables
    .filter((table) => told.moneyOf(table) && told.isSpending(table) === isSpent && !told.isPlanned(table))
    .map((table) => ({
      table,
      topic: [],
      cost: isSpent ? 0 : told.hiddenIncome(table) - (isNamed(table, question) ? COST.unlikely : 0)
    }));
}

/** Donors are called by their donations, and subscribers by what they subscribe. What is raised are donations, too. */
const isNamed = ({ meaning }: Table, question: Question): boolean =>
  (/donation$/.test(meaning) && question.words('money').some((word) => rawIs(word, /^rais/))) ||
  question
    .all('table')
    .some(({ table }) => told.isPayer(table) && table.meaning.slice(0, 3) === meaning.slice(0, 3));

function amountOf(question: Question, table: Table, topic: Phrase[], cost: number): Topic[] {
  const how = question.says('average') ? 'avg' : 'sum';
  const columns = told.moneyOf(table);
  // An average of lines is no average of orders.
  if (!columns || (how === 'avg' && columns.length > 1)) return [];
  return [{ ...figure(table, { how, columns }, topic, cost), isSale: true }];
}
