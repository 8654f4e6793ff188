import { isNameOf, numberOf, isParty, moneyOf } from '../schema.ts';
import { isMoney, tablesOf, type Filter, type Group } from './intent.ts';
import { isNumeric, isPast, isWord, rawIs, type Of, type Phrase, type Question } from './phrases.ts';
import { isEarning, type Topic } from './topics.ts';

/** What a reading has made of a question so far. */
export interface Frame {
  question: Question;
  topic: Topic;
  group?: Group;
  filters: Filter[];
}

/** Whether a phrase agrees with a reading to which it adds nothing. */
export function fits(phrase: Phrase, frame: Frame): boolean {
  if (phrase.is === 'table') return isKnown(phrase, frame);
  if (phrase.is === 'word') return phrase.lead !== 'not' && (WORDS[phrase.word]?.(frame, phrase) ?? false);
  return phrase.is === 'column' && !phrase.lead && isToldAnyway(phrase, frame);
}

/** The words that ask for figures, and what they agree with. */
const WORDS: Record<string, (frame: Frame, phrase: Of<'word'>) => boolean> = {
  count: (frame, phrase) => !isMoney(frame.topic) && counts(frame, phrase),
  howMany: (frame, phrase) => counts(frame, phrase),
  different: ({ question }) => question.says('count', 'howMany'),
  amount: ({ topic }) => topic.measure !== undefined && topic.measure.how !== 'count',
  average: ({ topic }) => topic.measure?.how === 'avg',
  total: ({ topic, question }) =>
    topic.measure !== undefined && (topic.measure.how !== 'avg' || question.says('average')),
  share: ({ topic }) => topic.measure?.how === 'share',
  /** "Tickets raised in May" */
  money: ({ topic, question }, phrase) =>
    isMoney(topic) ? isEarning(phrase, question) : rawIs(phrase, /^raised$/),
  /** "How much did we sell", "customers who bought tea", "tickets sold". "What did they buy" asks for no amount. */
  sell: ({ topic: { table, measure }, group, question }, phrase) => {
    const isAsked = question.says('amount', 'howMany', 'total', 'average', 'grow', 'compare');
    const isTimed = question.all('period').length > 0 && question.all('table').length === 0;
    // "How many tracks do we sell": all of them, where none is marked otherwise.
    if (!moneyOf(table)) return !isPast(phrase) && measure?.how !== 'sum';
    return (
      measure?.how !== 'sum' || group !== undefined || isAsked || isTimed || !isMoney({ table, measure })
    );
  },
  /** "Who works in sales", "how many people joined" */
  who: ({ topic: { table, measure }, group, question }) => {
    const [asked] = !group ? [measure?.once ?? table] : 'table' in group ? [group.table] : [];
    return (
      asked !== undefined &&
      (isParty(asked) || question.all('table').some((phrase) => phrase.table === asked))
    );
  },
  /** "More in April or in May" */
  more: ({ question }) => question.all('period').length > 1,
  /** "Still open", "not shipped yet" */
  yet: ({ filters }) => filters.length > 0,
  /** "New customers in 2025" are all of that year. */
  newest: ({ topic, question }) => topic.measure?.how === 'count' && question.all('period').length > 0,
  chart: () => true
};

/** "How many students were late" counts students, and not their minutes. */
function counts({ topic: { measure, said } }: Frame, phrase: Of<'word'>): boolean {
  const rest: Phrase[] = [];
  for (let next = phrase.after; next; next = next.after) rest.push(next);
  const counted =
    rest.find((each) => each === said[0] && isWord(each.before, 'different', phrase.word)) ??
    rest.find((each) => each.is === 'table' || isNumeric(each)) ??
    rest.find(
      (each) =>
        each.is === 'column' && !each.lead && each.places.every(({ column }) => column.kind === 'text')
    );
  if (!measure || measure.how === 'avg') return false;
  return !counted || (counted === said[0] && (measure.how === 'sum') === isNumeric(counted));
}

/** "Revenue from customers in Germany", "by country of our customers", "average value per order" */
function isKnown({ table, lead, said, before }: Of<'table'>, { topic, group, filters }: Frame): boolean {
  if (lead)
    return lead === 'by' && !/^by$/i.test(said[0]) && table === topic.table && topic.measure?.how === 'avg';
  const known = [topic.table, topic.measure?.once, ...filters.map(({ place }) => place.table)];
  const isGroup = (group && 'table' in group) || before?.is === 'column';
  return known.includes(table) || (isGroup && tablesOf(group).includes(table));
}

/** "From the city of Paris", "in which country is Harbour Hotel" */
function isToldAnyway({ places }: Of<'column'>, { topic: { table, measure }, filters }: Frame): boolean {
  const values = filters.flatMap(({ is, place }) => (is === 'one of' ? place : []));
  const isAboutOne =
    !measure &&
    values.some((place) => place.table === table && (isNameOf(place) || place.column === numberOf(table)));
  return places.some(
    ({ table: owner, column }) =>
      values.some((place) => place.column === column) || (isAboutOne && owner === table)
  );
}
