import type { Table } from '../../catalogue.ts';
import type { Place } from '../reading.ts';
import { bornOf, dateOf, isPerson, moneyPlace, pricePlace, salaryPlace, sizePlace } from '../schema.ts';
import { closest } from './conditions.ts';
import type { Parting } from './groups.ts';
import type { Filter, Intent } from './intent.ts';
import { isNumeric, isWord, RANKING, rawIs, type Phrase, type Question } from './phrases.ts';
import type { Topic } from './topics.ts';

/** Which come first, how many of them, and the phrases that say so. */
export interface Order extends Pick<Intent, 'order' | 'limit' | 'isSale'> {
  said: Phrase[];
}

export function orderOf(
  question: Question,
  topic: Topic,
  { group, said }: Parting,
  filters: Filter[]
): Order {
  if (topic.measure && !group) return { said: [] };
  const isRising = question.says('least', 'cheap', 'oldest');
  const number = limitOf(question, [...topic.said, ...said]);
  const numbers = number ? [number] : [];
  if (group) {
    const ranking = question.words('most', 'least');
    const isRanked = ranking.length > 0;
    const order = isRanked || !('unit' in group) ? { place: 'measure' as const, isRising } : undefined;
    return { order, limit: number?.number ?? (isRanked ? 5 : undefined), said: [...ranking, ...numbers] };
  }
  const column = question.all('column').find((phrase) => isNumeric(phrase) && !topic.said.includes(phrase));
  const named = column ? closest(column.places, topic.table, question.schema) : null;
  const columns = named ? [column!] : [];
  for (const [words, placeOf] of ORDERS) {
    const ranking = question.words(...words);
    const place = ranking.length > 0 && placeOf(topic.table, ranking, named);
    if (!place) continue;
    // The new ones of a year are all of that year.
    const isAll = place.column.kind === 'date' && question.all('period').length > 0;
    const isSale = place !== named && place.column === moneyPlace(topic.table)?.column;
    const limit = number?.number ?? (isAll ? undefined : 10);
    return { order: { place, isRising }, limit, isSale, said: [...ranking, ...columns, ...numbers] };
  }
  // What rows were chosen by is worth seeing.
  const place = named ?? filters.find(({ is }) => is === 'over' || is === 'under')?.place;
  return {
    order: place && { place, isRising: false },
    limit: number?.number,
    said: [...columns, ...numbers]
  };
}

type Ranking = (table: Table, ranking: Phrase[], named: Place | null) => Place | null;

/** What rows are put in order by. No question has words of two lines. */
const ORDERS: [words: string[], Ranking][] = [
  /** "The most expensive product", "the cheapest coffee" */
  [['expensive', 'cheap'], pricePlace],
  /** "The highest paid employee" */
  [['wellPaid'], salaryPlace],
  /** "The project with the biggest budget", "our biggest orders", "the largest venue". "The most repairs" are many, and not dear ones. */
  [
    ['most', 'least'],
    (table, [word], named) => {
      if (named) return named.table === table ? named : null;
      if (rawIs(word, /^(most|fewest)$/)) return null;
      return moneyPlace(table) ?? (rawIs(word, /(larg|bigg|small)est/) ? sizePlace(table) : null);
    }
  ],
  /** "The latest orders", "the oldest student": of people, the oldest are not those who came first. */
  [
    ['newest', 'last', 'oldest'],
    (table, [word]) => {
      const isYoung = rawIs(word, /^youngest$/);
      const isAge = isYoung || isWord(word, 'oldest');
      const name =
        (isAge && bornOf(table)) || (isYoung || (isAge && isPerson(table)) ? undefined : dateOf(table));
      const column = table.columns.find((each) => each.name === name);
      return column ? { table, column } : null;
    }
  ]
];

/** "Top 5", "5 customers". "Reservations for 4 people" are more than four. */
const limitOf = (question: Question, named: Phrase[]) =>
  question
    .all('number')
    .find(
      ({ number, before, after }) =>
        Number.isInteger(number) &&
        (isWord(before, ...RANKING) || isWord(after, ...RANKING) || (after && named.includes(after)))
    );
