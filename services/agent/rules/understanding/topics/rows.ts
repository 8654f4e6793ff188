import { isNameOf, marksRow } from '../../conventions/labels.ts';
import { findPath } from '../../conventions/paths.ts';
import { isParty, isService } from '../../conventions/people.ts';
import { isPart } from '../../conventions/stock.ts';
import { dueOf, isDoneOn } from '../../conventions/times.ts';
import { goingOn } from '../filters.ts';
import { placesOf, type Question } from '../question.ts';
import { COST, type Rule } from '../rule.ts';
import { COUNT, figure, isEarned, isMany, isOfPieces, rowsOf } from './topic.ts';

/** Rows that are counted or listed. */
export const ROWS: Rule<Question>[] = [
  /** "Customers in Germany", "how many customers", "what percentage of orders is cancelled" */
  (question) =>
    rowsOf(question)
      .filter(({ topic }) => !topic.some((phrase) => isEarned(phrase, question)))
      // "How many people are on each plan" counts no plans.
      .filter(({ topic: [named] }) => named?.lead !== 'by' || question.all('table').length > 1)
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
        phrase.is === 'column' && phrase.lead === 'not' ? phrase.places.filter(isDoneOn) : []
      )
    ];
    const tables = [...new Set(places.map(({ table }) => table))].filter((table) => !named.includes(table));
    const ties = question.schema.tables.filter(
      ({ belongsTo }) =>
        question.all('table').some(({ table, raw }) => belongsTo.includes(table) && !/s$/i.test(raw)) &&
        places.some((place) => marksRow(place) && belongsTo.includes(place.table))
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

  /** "What's in the lemon tart", "what's on the summer menu": what belongs to it, where that is one thing */
  (question) => {
    const parts = question.says('inside') ? question.all('value').flatMap(placesOf).filter(isNameOf) : [];
    return parts.flatMap(({ table: whole }) => {
      const found = question.schema.tables.filter(
        (table) => table.belongsTo.includes(whole) && isPart(table)
      );
      return found.length === 1 ? { table: found[0], topic: question.words('inside'), cost: 0 } : [];
    });
  },

  /** "Which books are overdue": loans that should be back */
  (question) =>
    (question.says('late') ? question.all('table') : []).flatMap((phrase) => {
      const things = phrase.table;
      const services = question.schema.tables.filter(
        (table) => isService(table) && dueOf(table) && findPath(question.schema, table, things)?.length
      );
      if (phrase.lead || isParty(things) || dueOf(things) || services.length !== 1) return [];
      const [table] = services;
      return [
        { table, topic: [phrase], cost: COST.use },
        figure(table, COUNT, [phrase], COST.use + COST.usual)
      ];
    })
];
