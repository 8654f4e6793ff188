import { isFreeText, nameOf } from '../../conventions/labels.ts';
import { hidden, isRevenue, isSpending, moneyOf, piecesOf } from '../../conventions/money.ts';
import { findPath } from '../../conventions/paths.ts';
import { dealingsWith, isPayer, isService, isStaying } from '../../conventions/people.ts';
import { spanOf } from '../../conventions/times.ts';
import { isPast, isWord, placesOf, rawIs, type Question } from '../question.ts';
import { COST, type Rule } from '../rule.ts';
import { COUNT, figure, isOfPieces, tablesIn } from './topic.ts';

/** How many there were of what the rows tell: customers who ordered, pieces that were sold. */
export const COUNTS: Rule<Question>[] = [
  /** "How many countries do we sell to" */
  (question) =>
    question
      .all('column')
      .filter(({ before, lead }) => !lead && isWord(before, 'count', 'different'))
      .flatMap((phrase) =>
        phrase.places
          .filter((place) => place.column.kind === 'text' && !isFreeText(place))
          .map(({ table, column }) => figure(table, { how: 'count', columns: [column.name] }, [phrase]))
      ),

  /** "How many customers ordered", "how many products did they buy": each of them once. */
  (question) => {
    const isSold = question.words('sell').some(isPast);
    const tables = question.all('table');
    return (
      question.says('count') ? tables : tables.filter(({ before }) => isWord(before, 'most', 'more'))
    ).flatMap((owner) =>
      question.schema.tables.flatMap((table) => {
        const named = tables.filter((phrase) => phrase.table === table && !phrase.lead);
        // What was paid for time at a telescope sold none, nor does the repair of a car.
        const isLine = isPayer(owner.table) || (table.belongsTo.includes(owner.table) && !isService(table));
        const isThere = question.says('now') && isStaying(owner.table, question.schema) && spanOf(table);
        const isTold =
          named.length > 0 || isThere || (isSold && isLine && moneyOf(table) && isRevenue(table));
        const path = findPath(question.schema, table, owner.table) ?? [];
        // Of one title, many books may be lent, and of one model, many devices repaired.
        const isCopied =
          (path.length > 1 && /\b(copy|item|unit|piece)$/.test(path[0].to.meaning)) ||
          /\b(model|type|kind|category)$/.test(owner.table.meaning);
        return table !== owner.table && isTold && path.length > 0
          ? [
              figure(
                table,
                isCopied ? COUNT : { ...COUNT, once: owner.table },
                [owner, ...named],
                COST.people + hidden(table)
              )
            ]
          : [];
      })
    );
  },

  /** "Which therapist had the most patients", "patients per therapist", whom only appointments bring together */
  (question) => {
    const tables = question.all('table');
    const counted =
      tables.find(({ before }) => isWord(before, 'most', 'least', 'count')) ??
      tables.find(({ lead }) => !lead);
    const each = tables.find((phrase) => phrase !== counted);
    // "The most services that guests order" are none of theirs alone.
    const isAsked = each?.lead === 'by' || (each === tables[0] && question.says('most', 'least'));
    if (!counted || !each || !isAsked || tables.length > 2 || question.says('average')) return [];
    const { schema } = question;
    if (findPath(schema, counted.table, each.table) || findPath(schema, each.table, counted.table)) return [];
    const [rows] = dealingsWith([counted.table, each.table], schema);
    return rows ? [figure(rows, { ...COUNT, once: counted.table }, [counted], COST.people)] : [];
  },

  /** "How many students does a course have on average", "average lessons per student" */
  (question) => {
    const [counted, ...others] = question.all('table');
    const isAsked = question.says('average') && (question.says('count') || others[0]?.lead === 'by');
    // "How many patients do we treat per day on average" is about days.
    if (!isAsked || others.length !== 1 || counted.lead || question.all('unit').length > 0) return [];
    // An average mark is no number of marks.
    if (!question.says('count') && (!/s$/i.test(counted.raw) || moneyOf(counted.table))) return [];
    const [{ table: one }] = others;
    const { tables } = question.schema;
    const rows = findPath(question.schema, counted.table, one)?.length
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

  /** "The most popular products", "the busiest teacher", "our busiest day of the week": by what was done for customers */
  (question) => {
    const isAsked = question
      .words('most', 'least', 'more')
      .some((word) => rawIs(word, /popular|bus(y|ier|iest)$|demand|often|common|frequent/));
    const subjects = [
      ...question.all('table').map(({ table }) => table),
      ...question.all('value').flatMap((phrase) => placesOf(phrase).map(({ table }) => table))
    ];
    return isAsked
      ? dealingsWith(subjects, question.schema).map((table, index) =>
          figure(table, COUNT, [], COST.use + COST.step * index)
        )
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
      // "How many cafés ordered" counts cafés.
      const isNamed = (phrase.is === 'table' || question.says('count')) && !rawIs(phrase, /ed$/);
      const things = isNamed ? tablesIn(phrase) : [];
      return question.schema.tables.flatMap((table) => {
        const pieces = isSpending(table) ? undefined : piecesOf(table);
        const isOf =
          isSold &&
          things.some((thing) => {
            // What an order is for, or a repair, isn't sold with it.
            const [step, ...more] = findPath(question.schema, table, thing) ?? [];
            return !isPayer(thing) && step && !(more.length > 0 && !nameOf(step.to));
          });
        return pieces && (isOf || (things.includes(table) && isOfPieces(table, phrase)))
          ? {
              ...figure(table, { how: 'sum', columns: [pieces.name] }, phrase.is === 'table' ? [phrase] : []),
              isSale: true
            }
          : [];
      });
    });
  }
];
