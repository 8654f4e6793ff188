import { isDeepStrictEqual } from 'node:util';
import type { Column, Schema, Table } from '../../catalogue.ts';
import type { Mention, Place } from '../reading.ts';
import { dateOf, deletedOf, distance, isNameOf, isState } from '../schema.ts';
import { conditionOf } from './conditions.ts';
import { COSTS } from './costs.ts';
import { findDate, timesOf } from './dates.ts';
import { isInDoubt } from './doubts.ts';
import { partingsOf, type Parting } from './groups.ts';
import { tablesOf, type Filter, type Intent } from './intent.ts';
import { orderOf } from './order.ts';
import { ask, type Phrase, type Question } from './phrases.ts';
import { topicsOf, type Topic } from './topics.ts';
import { fits } from './words.ts';

export interface Understanding {
  /** Null when nothing can be made of it. */
  intent: Intent | null;
  /** Words that had to be left out, as they were typed. */
  missing: string[];
}

interface Reading {
  intent: Intent;
  left: Phrase[];
  cost: number;
}

/** Nobody asks in more pieces, and each would have to be tried with all others. */
const MOST_PHRASES = 16;

/**
 * Reads the pieces of a question in every way that the rules of this folder know, and takes the one that goes least
 * beyond its words. What finds no place in it is told, and never dropped.
 */
export function understand(mentions: Mention[], schema: Schema, today: string): Understanding {
  const question = ask(mentions, schema, today);
  if (question.phrases.length > MOST_PHRASES) return { intent: null, missing: [] };
  const [best, ...others] = topicsOf(question)
    .flatMap((topic) =>
      partingsOf(question, topic).flatMap((parting) => read(question, topic, parting) ?? [])
    )
    .sort((a, b) => a.cost - b.cost);
  if (!best)
    return { intent: null, missing: mentions.flatMap(({ is, raw }) => (is === 'unknown' ? raw : [])) };
  const { intent, left, cost } = best;
  // Two that are as likely would be a guess: "who" may be a customer or an employee.
  const isGuess =
    left.length === 0 &&
    others.some((other) => other.cost - cost < 0.01 && !isDeepStrictEqual(other.intent, intent));
  const missing = left.flatMap(({ said }) => said);
  return { intent: isGuess || isInDoubt(intent, question) ? null : intent, missing };
}

/** Null where the rows of the topic can't tell what is asked of them. */
function read(question: Question, topic: Topic, parting: Parting): Reading | null {
  const { phrases, schema } = question;
  const { table } = topic;
  const { group } = parting;
  const named = [...topic.said, ...parting.said];
  const conditions = phrases.flatMap((phrase) => {
    const filter = named.includes(phrase) ? null : conditionOf(phrase, table, question);
    return filter ? [{ phrase, filter }] : [];
  });
  const filters = join(conditions.map(({ filter }) => filter));
  const measure =
    topic.measure?.how === 'share' ? { ...topic.measure, part: partOf(filters, table) } : topic.measure;
  const times = timesOf(question, topic, parting, filters);
  const needed = [
    ...filters.map(({ place }) => place.table),
    ...tablesOf(group),
    times?.date?.table ?? table
  ];
  const steps = distance(schema, table, needed);
  // "How many beverages" counts products, and not the category of that name.
  const isItself = topic.said.length === 0 && !group && measure?.how === 'count' && !measure.once;
  if (!times || steps === Infinity || (measure?.how === 'share' && !measure.part)) return null;
  if (
    isItself &&
    filters.some(({ is, place }) => is === 'one of' && place.table === table && isNameOf(place))
  )
    return null;

  const { order, limit, said, isSale = topic.isSale } = orderOf(question, topic, parting, filters);
  const used = [...named, ...conditions.map(({ phrase }) => phrase), ...times.said, ...said];
  const left = phrases.filter(
    (phrase) => !used.includes(phrase) && !fits(phrase, { question, topic, group, filters })
  );
  const { periods, date } = times;
  const isChart = question.says('chart');
  const unlikely = [table.rowCount === 0, table.isView, !dateOf(table)].filter(Boolean).length;
  const words = left.reduce((sum, phrase) => sum + phrase.said.length, 0);
  const mentioned = question.all('column').flatMap(({ places, lead }) => (lead ? [] : places));
  const asked = mentioned.flatMap((place) => (place.table === table && !measure ? place.column : []));
  const intent: Intent = {
    table,
    measure,
    group,
    filters,
    periods,
    date,
    order,
    limit,
    isSale,
    isChart,
    asked
  };
  const told = [...filters.map(({ place }) => place.column), date?.column];
  for (const place of marksOf(intent, question))
    if (!told.includes(place.column)) filters.push({ place, is: 'not gone' });
  return {
    intent,
    left,
    cost:
      topic.cost +
      parting.cost +
      times.cost +
      COSTS.step * steps +
      COSTS.unlikely * unlikely +
      COSTS.leftOut * words
  };
}

/** "Germany and France" are two values of one filter. */
const join = (filters: Filter[]): Filter[] =>
  filters.reduce<Filter[]>((joined, filter) => {
    const same = joined.find(
      (each) =>
        each.is === 'one of' &&
        each.place.column === filter.place.column &&
        each.isNegated === filter.isNegated
    );
    if (same?.is !== 'one of' || filter.is !== 'one of') return [...joined, filter];
    const both = { ...same, values: [...same.values, ...filter.values] };
    return joined.map((each) => (each === same ? both : each));
  }, []);

/** "The percentage of cancelled orders in Germany": being cancelled, among those in Germany. */
function partOf(filters: Filter[], table: Table): Filter | undefined {
  const own = filters.length === 1 ? filters : filters.filter(({ place }) => place.table === table);
  return own.length === 1 ? own[0] : undefined;
}

/** What tells of rows that don't count: deleted ones never do, and sales that came to nothing brought nothing in. */
function marksOf({ table, measure, isSale }: Intent, question: Question): Place[] {
  const sold = isSale ? [table, findDate(table, question)?.table] : [];
  return [...new Set([table, measure?.once, ...sold])].flatMap((owner) =>
    (owner?.columns ?? [])
      .filter((column) => column === deletedOf(owner!) || (sold.includes(owner) && isUndone(column)))
      .map((column) => ({ table: owner!, column }))
  );
}

const isUndone = (column: Column): boolean =>
  isState(column) || (/date|flag/.test(column.kind) && /^(cancelled|refunded|voided)\b/.test(column.meaning));
