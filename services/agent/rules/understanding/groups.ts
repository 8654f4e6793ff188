import type { Table } from '../../catalogue.ts';
import { findPath, isFreeText, isNameOf, isOccasion, isParty, isWhere, nameOf } from '../schema.ts';
import { closest, placeOf } from './conditions.ts';
import { COSTS } from './costs.ts';
import type { Group } from './intent.ts';
import { isWord, rawIs, type Phrase, type Question } from './phrases.ts';
import type { Topic } from './topics.ts';

/** What the figures of a topic may be parted by, and the phrases that say so. */
export interface Parting {
  group?: Group;
  said: Phrase[];
  cost: number;
}

export function partingsOf(question: Question, topic: Topic): Parting[] {
  const whole: Parting = { said: [], cost: 0 };
  if (!topic.measure || topic.measure.how === 'share') return [whole];
  const parted = question.phrases.flatMap((phrase) => {
    const said: Phrase[] = phrase.is === 'value' ? [] : [phrase];
    const cost = phrase.lead === 'by' ? 0 : phrase.is === 'word' ? COSTS.people : COSTS.group;
    return phrase.lead === 'not'
      ? []
      : groupsBy(phrase, question, topic).map((group) => ({ group, said, cost }));
  });
  if (topic.by) return parted.filter(({ said }) => said.includes(topic.by!));
  return [whole, ...parted, ...rivals(question, topic)];
}

function groupsBy(phrase: Phrase, { schema, all }: Question, { table, said, measure }: Topic): Group[] {
  const isReached = (other: Table) => other !== table && findPath(schema, table, other) !== null;
  switch (phrase.is) {
    /** "Revenue by month" */
    case 'unit':
      return [{ unit: phrase.unit }];
    /** "Orders by status" */
    case 'column': {
      const place = closest(phrase.places, table, schema);
      if (place?.column.kind !== 'text') return [];
      if (isNameOf(place) && isReached(place.table)) return [{ table: place.table }];
      return isFreeText(place) ? [] : [{ place }];
    }
    case 'table': {
      /** "The most common diagnosis" is a name that many rows have. */
      const isCommon = isWord(phrase.before, 'most') && rawIs(phrase.before, /common|frequent/);
      const isPopular = isWord(phrase.before, 'most', 'least') && rawIs(phrase.before, /popular/);
      const column = phrase.table.columns.find(({ name }) => name === nameOf(phrase.table));
      if (phrase.table === table && isCommon && column && measure?.how === 'count')
        return [{ place: { table, column } }];
      /** "Top 5 customers". "Which actor played in the most films" counts films, and stores may only have numbers. */
      const isCounted = isWord(phrase.before, 'most', 'least') && hasNoun(phrase.before.before);
      const isNamed = nameOf(phrase.table) || (phrase.table.primaryKey.length === 1 && phrase.lead === 'by');
      if (!isNamed || isCounted || said.includes(phrase) || !isReached(phrase.table)) return [];
      /** "The most popular class" is yoga, and not the one on Monday. */
      return column && isPopular && isOccasion(phrase.table)
        ? [{ place: { table: phrase.table, column } }]
        : [{ table: phrase.table }];
    }
    /** "Who has the most orders" */
    case 'word':
      return schema.tables
        .filter((other) => rawIs(phrase, /^who$/) && isParty(other) && isReached(other))
        .filter((other) => all('table').every((named) => named.table !== other))
        .map((other) => ({ table: other }));
    /** "The best selling tea" is one of the teas, as is "which truck had the most repairs". */
    case 'value': {
      const ranked = isWord(phrase.before, 'sell') ? phrase.before.before : phrase.before;
      const place = placeOf(phrase, table, schema);
      const isRanked = [ranked, phrase.after].some((each) => isWord(each, 'most', 'least'));
      return isRanked && place && !isWhere(place) && nameOf(place.table) && isReached(place.table)
        ? [{ table: place.table }]
        : [];
    }
    default:
      return [];
  }
}

export const hasNoun = (phrase: Phrase | undefined): boolean =>
  phrase !== undefined && (/table|column|unit/.test(phrase.is) || hasNoun(phrase.before));

/** "Compare coffee and tea", "how many girls and boys", "average score of girls and boys": about each of them. */
function rivals(question: Question, { table }: Topic): Parting[] {
  const said = question.words('compare', 'more');
  const values = question.all('value').filter(({ lead }) => !lead);
  const isListed = isWord(values[0]?.before, 'count', 'howMany') || question.says('average');
  const columns = values.map((phrase) => placeOf(phrase, table, question.schema)?.column);
  const index = columns.findIndex((column, at) => columns.indexOf(column) < at);
  const place = values[index] && placeOf(values[index], table, question.schema);
  return place && (said.length > 0 || isListed) ? [{ group: { place }, said, cost: -COSTS.step }] : [];
}
