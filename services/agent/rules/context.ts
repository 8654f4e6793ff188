import type { Mention } from './reading.ts';

/** "And in 2024?", "what about Germany?", "by month", "as a chart": words that only change the question before. */
const LEAD = /^\s*(?:and|but|what about|how about|same|now|then|only|وماذا عن|ماذا عن|و)/i;

const isWord = (mention: Mention | undefined, ...words: string[]) =>
  mention?.is === 'word' && words.includes(mention.word);

export function goesOn(question: string, mentions: Mention[]): boolean {
  const isChange = (mention: Mention, index: number) =>
    ['period', 'unit'].includes(mention.is) ||
    isWord(mention, 'by', 'chart') ||
    isWord(mentions[index - 1], 'by') ||
    (LEAD.test(question) && ['value', 'column', 'number'].includes(mention.is));
  return mentions.length > 0 && mentions.every(isChange);
}

/** The question before, with what is new in place of what it said of the same. */
export function goOn(before: Mention[], change: Mention[]): Mention[] {
  const has = (kind: Mention['is']) => change.some(({ is }) => is === kind);
  const isParted = has('unit') || has('column') || change.some((mention) => isWord(mention, 'by'));
  const columns = change.flatMap((mention) =>
    mention.is === 'value' ? mention.found.map(({ place }) => place.column) : []
  );
  const isReplaced = (mention: Mention, index: number) =>
    (mention.is === 'period' && has('period')) ||
    (mention.is === 'value' && mention.found.some(({ place }) => columns.includes(place.column))) ||
    (isParted &&
      (['unit', 'column'].includes(mention.is) || isWord(mention, 'by') || isWord(before[index - 1], 'by')));
  return [...before.filter((mention, index) => !isReplaced(mention, index)), ...change];
}
