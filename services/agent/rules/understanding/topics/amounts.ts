import { isNameOf, nameOf } from '../../conventions/labels.ts';
import { moneyOf, pricePlace, worthPlace } from '../../conventions/money.ts';
import { findPath } from '../../conventions/paths.ts';
import { isPayer } from '../../conventions/people.ts';
import { stockOf } from '../../conventions/stock.ts';
import { dateOf, endedBy, lastsOf } from '../../conventions/times.ts';
import type { Measure } from '../intent.ts';
import { isNumeric, isWord, placesOf, rawIs, type Phrase, type Question } from '../question.ts';
import { COST, type Rule } from '../rule.ts';
import { COUNT, figure } from './topic.ts';

/** Other amounts: days, stock, grades, and whatever a column holds. */
export const AMOUNTS: Rule<Question>[] = [
  /** "How many days does it take to deliver", "how long do guests stay" */
  (question) => {
    const isAsked = question.phrases.some((phrase) => rawIs(phrase, /^(how long|days|nights)$/));
    const isMere = (phrase: Phrase) =>
      isWord(phrase, 'count', 'before') ||
      rawIs(phrase, /^(how long|days|nights|takes?|needs?|lasts?|until)$/);
    return (isAsked ? question.schema.tables : []).flatMap((table) => {
      const done = question.phrases.filter(
        (phrase) =>
          !phrase.lead && /unknown|column/.test(phrase.is) && !isMere(phrase) && endedBy(table, phrase.form)
      );
      const span = lastsOf(table, done[0]?.form);
      const named = question.all('table').filter((phrase) => !phrase.lead && phrase.table === table);
      const payers = question
        .all('table')
        .filter(
          (phrase) =>
            !phrase.lead && isPayer(phrase.table) && findPath(question.schema, table, phrase.table)?.length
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

  /** "How many olive trees do we have in stock", "which products are sold out", "what do we need to reorder" */
  (question) => {
    const things = question.all('value').flatMap(placesOf).filter(isNameOf);
    // "How many olive trees do we have"
    const isHeld = question.says('count') && things.some(({ table }) => stockOf(table));
    const words = question.words('stocked', 'soldOut', 'scarce', ...(isHeld ? ['had'] : []));
    const isAmount = (isHeld || question.says('stocked')) && question.all('value').length > 0;
    return (words.length > 0 ? question.schema.tables : []).flatMap((table) => {
      const stock = stockOf(table);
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

  /** "What is everything in stock worth": what it cost, or else its price */
  (question) => {
    const worth = question.words('money').filter((word) => rawIs(word, /^(worth|value)$/));
    const stock = question.phrases.filter((phrase) => isWord(phrase, 'stocked') || rawIs(phrase, /^stock$/));
    return (worth.length > 0 && stock.length > 0 ? question.schema.tables : []).flatMap((table) => {
      const held = stockOf(table)?.held;
      const price =
        table.columns.find(
          ({ kind, meaning }) => kind === 'number' && /\b(cost|buying price)\b/.test(meaning)
        ) ?? pricePlace(table)?.column;
      const named = question.all('table').filter((phrase) => phrase.table === table);
      return held && price
        ? figure(table, { how: 'sum', columns: [held.name, price.name] }, [...worth, ...stock, ...named])
        : [];
    });
  },

  /** "Average grade per subject", "the best reviews": what each is worth */
  (question) =>
    question.all('table').flatMap((phrase) => {
      const worth = worthPlace(phrase.table);
      const isBest = isWord(phrase.before, 'most', 'least') && rawIs(phrase.before, /best|worst/);
      return worth && (isBest || question.says('average'))
        ? figure(phrase.table, { how: 'avg', columns: [worth.column.name] }, [phrase], COST.worth)
        : [];
    }),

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
          (/fee$/i.test(name) && nameOf(table) !== undefined);
        if (isSingle && question.says('count') && !question.says('average')) return [];
        // "How long does a job take" asks for hours, and not how far it went.
        const isFar = /distance|mileage|length|_k?m$|miles/i.test(name);
        if (isFar && rawIs(phrase, /^how long$/) && dateOf(table)) return [];
        // A discount may be a share, or an amount.
        if (/discount$/i.test(name) && question.says('amount', 'total')) return [];
        // What one piece costs adds up to nothing, however many there are.
        if (/(^|_)(unit|each)(_|[A-Z])|_per_|Per[A-Z]/.test(name) && !question.says('average')) return [];
        // What each repair cost adds up, as nobody buys it by the piece.
        const isSpent =
          /cost$/i.test(name) &&
          dateOf(table) !== undefined &&
          (nameOf(table) === undefined || question.says('amount'));
        // "Kilos landed": all of them, while an animal's weight stays its own.
        const isQuantity = rawIs(phrase, /^(kilos?|kg|tons?|tonnes?)$/) && dateOf(table) !== undefined;
        const isAverage =
          question.says('average') ||
          (isSingle && !isSpent && !isQuantity && !moneyOf(table)?.includes(name));
        const isAsked = question.says('average', 'total', 'amount', 'count');
        const how = isAverage ? 'avg' : question.says('share') ? 'share' : 'sum';
        const measure: Measure = { how, columns: [name] };
        const cost = isAsked ? 0 : /cents|amount|total|revenue|balance/i.test(name) ? COST.usual : COST.sum;
        return {
          ...figure(table, measure, [phrase], cost),
          isSale: moneyOf(table) !== null
        };
      })
];
