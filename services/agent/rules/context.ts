import type { Column } from '../catalogue.ts';
import type { Mention, Place } from './mentions.ts';
import { isRecurring, shiftBack } from './periods.ts';
import { RANKING } from './understanding/question.ts';

/** "And in 2024?", "what about Germany?", "by month", "as a chart": words that only change the question before. */
const LEAD = /^\s*(?:and|but|what about|how about|same|now|then|only|in|for|from|with|without)(?![a-z])/i;

/** "How many of them", "the urgent ones". */
const POINTS_BACK = /\b(?:them|those|these|ones)\b/i;

export const pointsBack = (question: string): string | undefined => POINTS_BACK.exec(question)?.[0];

const isWord = (mention: Mention | undefined, ...words: string[]) =>
  mention?.is === 'word' && words.includes(mention.word);

const isRanking = (mention: Mention) => isWord(mention, ...RANKING);

/** "And the year before?" */
const isBefore = (mentions: Mention[], index: number): boolean =>
  index === mentions.length - 1 && mentions[index - 1]?.is === 'unit' && isWord(mentions[index], 'before');

export function goesOn(question: string, mentions: Mention[]): boolean {
  const isBack = pointsBack(question) !== undefined;
  const leads = isBack || LEAD.test(question);
  // "Which trainer did most of them"
  const isRanked = isBack && mentions.some(isRanking);
  const isChange = (mention: Mention, index: number) =>
    isBefore(mentions, index) ||
    ['period', 'unit'].includes(mention.is) ||
    isWord(mention, 'by', 'chart', 'for') ||
    ((isBack || (leads && mentions.length > index + 1)) && isWord(mention, 'count')) ||
    (isRanked && mention.is === 'table') ||
    (leads && (isRanking(mention) || isWord(mention, 'not', 'late'))) ||
    isWord(mentions[index - 1], 'by') ||
    (leads && ['value', 'column', 'number', 'unknown'].includes(mention.is));
  // "Top 3"
  const isTop =
    mentions.length > 1 && mentions.every((mention) => isRanking(mention) || mention.is === 'number');
  return mentions.length > 0 && (isTop || mentions.every(isChange));
}

/** A value as one of these columns has it, where one does: the city that was meant is no other. */
function narrow(value: Extract<Mention, { is: 'value' }>, columns: Column[]): Mention {
  const found = value.found.filter(({ place }) => columns.includes(place.column));
  return found.length > 0 ? { ...value, found } : value;
}

/** The question before, with what is new in place of what it said of the same. */
export function goOn(before: Mention[], said: Mention[]): Mention[] {
  const [unit] = said;
  if (said.length === 2 && unit.is === 'unit' && !isRecurring(unit.unit) && isBefore(said, 1)) {
    const back = unit.unit;
    return before.map((mention) => {
      const period = mention.is === 'period' && shiftBack(mention.period, back);
      return period ? { is: 'period', period, raw: unit.raw } : mention;
    });
  }
  const known = before.flatMap((mention) =>
    mention.is === 'value' ? mention.found.map(({ place }) => place.column) : []
  );
  const change = said.map((mention) => (mention.is === 'value' ? narrow(mention, known) : mention));
  const has = (kind: Mention['is']) => change.some(({ is }) => is === kind);
  const isParted = has('unit') || has('column') || change.some((mention) => isWord(mention, 'by'));
  const places = change.flatMap((mention) =>
    mention.is === 'value' ? mention.found.map(({ place }) => place) : []
  );
  // "And Theo?" is another one than Callum Reid.
  const isSame = (one: Place, other: Place) =>
    one.column === other.column ||
    (one.table === other.table && [one, other].every(({ column }) => /\bname$/.test(column.meaning)));
  const isReplaced = (mention: Mention, index: number): boolean =>
    (mention.is === 'period' && has('period')) ||
    (isRanking(mention) && change.some(isRanking)) ||
    (mention.is === 'number' && has('number') && index > 0 && isRanking(before[index - 1])) ||
    (isWord(mention, 'not') &&
      before[index + 1]?.is === 'value' &&
      isReplaced(before[index + 1], index + 1)) ||
    (mention.is === 'value' &&
      mention.found.some(({ place }) => places.some((each) => isSame(each, place)))) ||
    (isParted &&
      (['unit', 'column'].includes(mention.is) || isWord(mention, 'by') || isWord(before[index - 1], 'by')));
  return [...before.filter((mention, index) => !isReplaced(mention, index)), ...change];
}
