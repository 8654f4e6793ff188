import type { Table } from '../../../catalogue.ts';
import { isNameOf, nameOf } from '../../conventions/labels.ts';
import { isAmount, isSpending, moneyOf, pricePlace } from '../../conventions/money.ts';
import { isState } from '../../conventions/states.ts';
import { dateOf, isDoneOn } from '../../conventions/times.ts';
import type { Measure } from '../intent.ts';
import { isOfSize, isPast, isWord, placesOf, rawIs, type Phrase, type Question } from '../question.ts';
import { COST, type Rule } from '../rule.ts';
import { amountOf, earning, figure, isEarned, isMany, OFTEN, rowsOf, tablesIn } from './topic.ts';

/** What came in, was spent, or is asked for a thing. */
export const MONEY: Rule<Question>[] = [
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
      const price = isNameOf(place) && pricePlace(place.table);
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

  /** "Revenue by country", "how much did we sell", "top 5 customers", "how is business going" */
  (question) => {
    const isRanked = question.words('most', 'least').some((word) => !rawIs(word, OFTEN) && !isOfSize(word));
    const isEarned = question.says('money') || question.words('sell').some(isPast);
    // "Cancellations in May vs June" are a number of them, as are imports vs exports where jobs have no amounts.
    const isOfState = question
      .all('value')
      .some((phrase) =>
        placesOf(phrase).some(
          ({ table, column }) => isState(column) || (!nameOf(table) && dateOf(table) && !moneyOf(table))
        )
      );
    const isTrend = question.all('table').length === 0 && !isOfState && question.says('compare', 'grow');
    // "How much did we get in donations", which are a kind of payments; "how much do clients owe us", which isn't paid yet
    const isDue = ({ lead, ...phrase }: Phrase) =>
      phrase.is === 'column' && lead === 'not' && phrase.places.some(isDoneOn);
    const isPart =
      question.says('amount') && (question.all('value').length > 0 || question.phrases.some(isDue));
    return isRanked || isEarned || isTrend || isPart
      ? earning(question).flatMap(({ table, cost }) => amountOf(question, table, [], cost + COST.money))
      : [];
  },

  /** "Average order", "total payments", "how much did we invoice", "top customers by payments" */
  (question) =>
    question.all('table').flatMap((phrase) => {
      // "Who donated the most", but not "the most donations", nor "the most unpaid invoices".
      const isRanking = question
        .words('most', 'least')
        .some(({ after }) => (after?.lead === 'not' ? after.after : after) !== phrase);
      const isDone = /ed$/.test(phrase.form) && !question.says('count');
      const isTotal =
        isEarned(phrase, question) ||
        (isAmount(phrase.table) && (isRanking || isDone || question.says('total')));
      // "Revenue per parcel" is no total.
      const isEach = /^per$/i.test(phrase.said[0]) && !question.says('average');
      return !isEach && (isTotal || question.says('average', 'amount'))
        ? amountOf(question, phrase.table, [phrase], 0)
        : [];
    }),

  /** "Expenses by category", "waste by reason": amounts, and not how many there were */
  (question) => {
    const isNamed = question.all('table').length + question.all('value').length > 0;
    return (isNamed && !question.says('count') ? rowsOf(question) : [])
      .filter(
        ({ table, topic }) => isSpentOrGiven(table) || (isSpending(table) && !isMany(topic[0], question))
      )
      .flatMap(({ table, topic, cost }) => amountOf(question, table, topic, cost + COST.usual - COST.step));
  },

  /** "Average invoice", where only its lines have amounts */
  (question) =>
    (question.says('average') ? question.all('table') : []).flatMap((phrase) =>
      question.schema.references.flatMap(({ from, to }) => {
        // "Average tickets per booking" is about their number.
        const isNamed = phrase.lead === 'by' || question.all('table').some(({ table }) => table === from);
        const columns = to === phrase.table && !isNamed && !moneyOf(to) ? moneyOf(from) : null;
        const measure: Measure = { how: 'avg', columns: columns ?? [], once: to };
        return columns && columns.length > 1
          ? { ...figure(from, measure, [phrase], COST.step), isSale: true }
          : [];
      })
    )
];

const isSpentOrGiven = ({ meaning }: Table): boolean => /\b(expense|donation|refund|payment)$/.test(meaning);
