import type { Column, Table } from '../../catalogue.ts';
import {
  isAmount,
  moneyPlace,
  pricePlace,
  salaryPlace,
  valuePlace,
  worthPlace
} from '../conventions/money.ts';
import { isPerson } from '../conventions/people.ts';
import { sizePlace } from '../conventions/stock.ts';
import { bornOf, dateOf, dueOf, isOwnTime, spanOf, yearOf } from '../conventions/times.ts';
import type { Place } from '../mentions.ts';
import { isRecurring, startOf } from '../periods.ts';
import { closest } from './places.ts';
import { isNumeric, isOfSize, isWord, RANKING, rawIs, RISING, type Phrase } from './question.ts';
import type { Reading, Rule } from './rule.ts';

/** Which come first, and how many of them. */
export const ORDER: Rule[] = [
  /** "Top 5 customers", "the best month", and groups without such words by their figures too */
  (reading) => {
    const { question, group } = reading;
    if (!group) return [];
    const ranking = question.words('most', 'least');
    const number = limitOf(reading);
    const isRanked = ranking.length > 0;
    const order =
      isRanked || !('unit' in group) || isRecurring(group.unit)
        ? { place: 'measure' as const, isRising: isRising(reading) }
        : undefined;
    const limit = number?.number ?? (isRanked ? 5 : undefined);
    return [{ order, limit, used: [...ranking, ...(number ? [number] : [])] }];
  },

  /** "The most expensive product", "the latest orders", "5 customers" */
  (reading) => {
    const { question, table, filters } = reading;
    if (reading.measure) return [];
    const column = question
      .all('column')
      .find((phrase) => isNumeric(phrase) && !reading.used.includes(phrase));
    const closestOne = column ? closest(column.places, table, question.schema) : null;
    // The longest stay is not that of the longest boat.
    const isOther = column && rawIs(column, /^(long|short)est$/) && spanOf(table);
    const named = closestOne?.table === table && !isOther ? closestOne : null;
    const number = limitOf(reading);
    const used: Phrase[] = [...(named ? [column!] : []), ...(number ? [number] : [])];
    for (const [words, placeOf] of RANKINGS) {
      const ranking = question.words(...words);
      const place = ranking.length > 0 && placeOf(reading, ranking[0], named);
      if (!place) continue;
      // The new ones of a year are all of that year, and the last one is not.
      const isAll =
        place.column.kind === 'date' && question.all('period').length > 0 && !isWord(ranking[0], 'last');
      const isNext = words.includes('next');
      // What was returned is not due any more.
      const due = isNext ? dueOf(table) : null;
      const isDue = due !== null && place.column === due.due;
      const isOne = isNext && question.all('table').some(({ raw }) => /[a-rt-z]$/i.test(raw));
      return [
        {
          order: { place, isRising: isRising(reading) },
          limit: number?.number ?? (isOne ? 1 : isAll ? undefined : 10),
          // The last visit is none that is yet to come.
          filters: isDue
            ? [{ place: { table, column: due.done }, is: 'set', isNegated: true }]
            : words.includes('newest') && liesAhead(place)
              ? [{ place, is: 'before', day: startOf('day', question.today, 1) }]
              : // The smallest payment is none that was paid back.
                words.includes('least') && isRising(reading) && place.column === moneyPlace(table)?.column
                ? [{ place, is: 'over', number: 0 }]
                : [],
          isSale: reading.isSale || isNext || (place !== named && place.column === moneyPlace(table)?.column),
          used: [...ranking, ...used]
        }
      ];
    }
    // What rows were chosen by is worth seeing.
    const place = named ?? filters.find((filter) => 'number' in filter)?.place;
    return [{ order: place && { place, isRising: false }, limit: number?.number, used }];
  }
];

const isRising = ({ question }: Reading) => question.says(...RISING);

/** What rows are put in order by, for each word of RANKING. No question has words of two lines. */
const RANKINGS: [
  words: string[],
  placeOf: (reading: Reading, word: Phrase, named: Place | null) => Place | null
][] = [
  /** "The most expensive product", "the cheapest coffee" */
  [
    ['expensive', 'cheap'],
    ({ table }, word, named) => {
      if (rawIs(word, /valuable/)) return valuePlace(table);
      return named && /cost|price|fee/i.test(named.column.name)
        ? named
        : (pricePlace(table) ?? moneyPlace(table));
    }
  ],
  /** "The highest paid employee" */
  [['wellPaid'], ({ table }) => salaryPlace(table)],
  /** "The project with the biggest budget", "our biggest orders". "The most repairs" are many, and not dear ones. */
  [
    ['most', 'least'],
    ({ table }, word, named) => {
      // The worst delay is the longest, and the worst rating the lowest.
      const isClear = !rawIs(word, /best|worst/) || worthPlace(table)?.column === named?.column;
      if (named) return isClear ? named : null;
      // The best selling ticket is none of the sales.
      if (rawIs(word, /^(most|fewest|least)$|sell|popular|common|frequent|often/)) return null;
      return (isOfSize(word) && !isAmount(table) ? sizePlace(table) : null) ?? moneyPlace(table);
    }
  ],
  /** "The next workshop": one that is cancelled is none. */
  [['next'], ({ table, date }) => (date?.table === table ? date : placeIn(table, dateOf(table)))],
  /** "The latest orders", "the oldest student": of people, the oldest are not those who came first. */
  [
    ['newest', 'last', 'oldest'],
    ({ table, question }, word) => {
      const isAge =
        rawIs(word, /^youngest$/) ||
        (isWord(word, 'oldest') &&
          !rawIs(word, /^earliest$/) &&
          (isPerson(table) || bornOf(table) !== undefined));
      // "The last quotes that we sent"
      const told = question
        .all('column')
        .flatMap(({ places }) => places)
        .find((place) => place.table === table && place.column.kind === 'date');
      return placeIn(table, isAge ? bornOf(table) : (told?.column ?? yearOf(table) ?? dateOf(table)));
    }
  ]
];

/** Times that are planned, and not merely written down once something was done. */
const liesAhead = ({ table, column }: Place): boolean =>
  isOwnTime(table, column) ||
  /^(in|out|scheduled|held|performed|starts?|begins|opens|opening|departs|arrives)\b/.test(column.meaning);

const placeIn = (table: Table, column: Column | undefined): Place | null =>
  column ? { table, column } : null;

/** "Top 5", "5 customers". "Reservations for 4 people" are more than four. */
const limitOf = ({ question, used }: Reading) =>
  question
    .all('number')
    .find(
      (phrase) =>
        !used.includes(phrase) &&
        Number.isInteger(phrase.number) &&
        (isWord(phrase.before, ...RANKING) ||
          isWord(phrase.after, ...RANKING) ||
          (phrase.after?.is === 'table' && used.includes(phrase.after)))
    );
