import type { Table } from '../../catalogue.ts';
import { isFreeText, nameOf } from '../conventions/labels.ts';
import { isSpending } from '../conventions/money.ts';
import { findPath } from '../conventions/paths.ts';
import { isParty, isWhere, isWorker } from '../conventions/people.ts';
import { isOccasion } from '../conventions/times.ts';
import { closest, placeOf } from './places.ts';
import type { Group } from './intent.ts';
import { isOfSize, isWord, rawIs, type Phrase, type Question } from './question.ts';
import { COST, open, type Reading, type Rule } from './rule.ts';

/** What the figures may be parted by. */
export const GROUPS: Rule[] = [
  /** "Revenue by month". "How many days was she absent" asks for no table of days, and "an annual contract" is of a kind. */
  (reading) =>
    parting(reading, 'unit')
      .filter(({ lead, before, after }) => lead || !(isWord(before, 'count') || after?.is === 'table'))
      .map((phrase) => by(phrase, { unit: phrase.unit })),

  /** "Orders by status" */
  (reading) =>
    parting(reading, 'column').flatMap((phrase) => {
      // "Patients with insurance" are those who have one, and "which boat bought the most fuel" asks for boats.
      if (phrase.isHad || isCounted(phrase, reading.question)) return [];
      const place = closest(phrase.places, reading.table, reading.question.schema);
      if (place?.column.kind !== 'text') return [];
      return isFreeText(place) ? [] : by(phrase, { place });
    }),

  /** "Top 5 customers", "revenue per customer". "Which actor played in the most films" counts films. */
  (reading) =>
    parting(reading, 'table').flatMap((phrase) => {
      const { question } = reading;
      // "How much did guests spend" is about all of them.
      const isAsked = phrase.lead === 'by' || question.says('most', 'least', 'compare');
      const isNamed =
        nameOf(phrase.table) || (!isOccasion(phrase.table) && phrase.table.primaryKey.length === 1);
      return isAsked && isNamed && !isCounted(phrase, question) && reaches(reading, phrase.table)
        ? by(phrase, partsOf(phrase.table))
        : [];
    }),

  /** "Who has the most orders", "hours per person". "Who is our biggest client" asks for the client alone. */
  (reading) =>
    parting(reading, 'word')
      .filter(() => !isBest(reading.topic[0]))
      .filter((phrase) => rawIs(phrase, phrase.lead === 'by' ? /^(person|people|head)$/ : /^who$/))
      // "Who is our biggest client" is one of them, and nobody who has many.
      .filter(({ after }) => !(after?.after?.is === 'table' && rawIs(after, /^(biggest|largest|best|top)$/)))
      // "Who fixed the most" was put as "who employee fixed".
      .filter(({ after }) => !(after?.is === 'table' && isParty(after.table)))
      .flatMap((phrase) =>
        reading.question.schema.tables
          .filter((table) => isParty(table) && reaches(reading, table))
          .filter((table) => reading.question.all('table').every((named) => named.table !== table))
          .map((table) => ({ ...by(phrase, { table }), cost: COST.people }))
      ),

  /** "Takings per employee", "which employee did the most", where those are called mechanics or users */
  (reading) => {
    const { schema, says } = reading.question;
    const workers = reading.table.belongsTo.filter((table) => isWorker(table, schema));
    return workers.length === 1
      ? parting(reading, 'unknown')
          .filter(
            (phrase) => phrase.meaning === 'employee' && (phrase.lead === 'by' || says('most', 'least'))
          )
          .map((phrase) => by(phrase, { table: workers[0] }))
      : [];
  },

  /** "What do we spend the most on", "what do we throw away the most" */
  (reading) => {
    const { question, table } = reading;
    const isMere = (phrase: Phrase) =>
      /word|period/.test(phrase.is) || (phrase.is === 'table' && phrase.table === table);
    const isAsked =
      !question.words('most', 'least').every(isOfSize) &&
      !question.says('who') &&
      question.phrases.every(isMere);
    if (!isSpending(table) || nameOf(table) || !isAsked) return [];
    const thing = table.belongsTo.find(({ meaning }) =>
      /\b(product|item|material|ingredient)$/.test(meaning)
    );
    const sort = table.columns.find(
      ({ kind, meaning }) => kind === 'text' && /\b(category|type|reason)$/.test(meaning)
    );
    if (thing) return [{ group: { table: thing }, cost: COST.group }];
    return sort ? [{ group: { place: { table, column: sort } }, cost: COST.group }] : [];
  },

  /** "The best selling tea" is one of the teas, and "which dentist did the most treatments" asks for one of them. */
  (reading) =>
    parting(reading, 'value').flatMap((phrase) => {
      const ranked = isWord(phrase.before, 'sell') ? phrase.before.before : phrase.before;
      const place = placeOf(phrase, reading.table, reading.question.schema);
      const isAsked =
        !phrase.before && isWord(phrase.after, 'most', 'least') && place && place.table !== reading.table;
      // "How many appointments does each stylist have"
      const isEach =
        phrase.lead === 'by' &&
        place !== null &&
        /\b(title|job|role|position|profession)$/.test(place.column.meaning);
      return (isWord(ranked, 'most', 'least') || isAsked || isEach) &&
        place &&
        !isWhere(place) &&
        nameOf(place.table) &&
        reaches(reading, place.table)
        ? { group: { table: place.table } }
        : [];
    }),

  /** "Compare coffee and tea", "how many girls and boys", "paid by card, cash and cheque": about each of them. */
  (reading) => {
    const { question, table } = reading;
    const used = question.words('compare', 'more');
    const values = question.all('value');
    const places = values.map((phrase) => placeOf(phrase, table, question.schema));
    const isMany = values.length > 2 && places.every((each) => each && each.column === places[0]?.column);
    const isListed =
      isWord(values[0]?.before, 'count') ||
      question.words('count').length > 1 ||
      question.says('average') ||
      isMany;
    const place = places.find(
      (each, at) => each && places.findIndex((other) => other?.column === each.column) < at
    );
    const isAsked = reading.topic.length > 0 || reading.measure?.how !== 'count' || question.says('more');
    return place && ((used.length > 0 && isAsked) || isListed)
      ? [{ group: { place }, used, cost: isMany ? -COST.usual : -COST.step }]
      : [];
  }
];

/** "The most popular class" is yoga, and not the one on Monday. */
export function partsOf(table: Table): Group {
  const column = table.columns.find(({ name }) => name === nameOf(table));
  return column && isOccasion(table) ? { place: { table, column } } : { table };
}

const isBest = (named: Phrase | undefined): boolean =>
  named?.is === 'table' &&
  isParty(named.table) &&
  isWord(named.before, 'most', 'least') &&
  !rawIs(named.before, /^(most|fewest)$/);

/** What may part them. What is denied doesn't. */
const parting = <Kind extends Phrase['is']>(reading: Reading, kind: Kind) =>
  open(reading, kind).filter(({ lead }) => lead !== 'not');

/** "Revenue customers" are parted by them, though nobody says "by". */
const by = (phrase: Phrase, group: Group) => ({
  group,
  used: [phrase],
  cost: phrase.lead === 'by' ? 0 : COST.group
});

const reaches = ({ table, question }: Reading, other: Table): boolean =>
  other !== table && findPath(question.schema, table, other) !== null;

const isCounted = ({ before }: Phrase, { says }: Question): boolean =>
  isWord(before, 'most', 'least') &&
  (hasNoun(before.before) || (says('who') && isWord(before.before, 'money', 'sell')));

const hasNoun = (phrase: Phrase | undefined): boolean =>
  phrase !== undefined && (/table|column|unit/.test(phrase.is) || hasNoun(phrase.before));
