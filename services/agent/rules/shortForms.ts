import { singular } from './lexicon.ts';
import { ABBREVIATIONS } from './abbreviations.ts';
import { parseLines, THINGS } from './vocabulary.ts';

export type Kind = keyof typeof ABBREVIATIONS;

interface Entry {
  word: string;
  shorts: string[];
  kind: Kind;
}

const ENTRIES = new Map<string, Entry[]>();
function addEntry(entry: Entry): void {
  for (const letter of new Set([entry.word, ...entry.shorts].map((form) => form[0])))
    ENTRIES.set(letter, [...(ENTRIES.get(letter) ?? []), entry]);
}
for (const [kind, words] of Object.entries(ABBREVIATIONS))
  for (const each of words.trim().split(/,\s+/)) {
    const [word, ...shorts] = each.split(' ');
    addEntry({ word, shorts, kind: kind as Kind });
  }
/** Of what else databases keep, the vocabulary tells little more than that it is something. */
const OTHERS: Record<string, Kind> = {
  people: 'people',
  measures: 'number',
  money: 'number',
  descriptions: 'text',
  telling: 'text'
};
for (const [group, lines] of Object.entries(THINGS))
  for (const [word] of parseLines(lines))
    if (/^[a-z]{4,}$/.test(word) && !ENTRIES.get(word[0])?.some((each) => each.word === word))
      addEntry({ word, shorts: [], kind: OTHERS[group] ?? 'things' });

const WORDS = new Set([...ENTRIES.values()].flat().map(({ word }) => word));
export const isWord = (letters: string): boolean => WORDS.has(letters) || WORDS.has(singular(letters));

/** Whether a number called so counts or measures something, tells a kind, or stands for a customer or the like. */
export function toldBy(word: string): 'amount' | 'kind' | 'row' {
  const kinds = [...ENTRIES.values()].flat().flatMap((each) => (each.word === word ? each.kind : []));
  if (kinds.length === 0 || kinds.some((kind) => /number|date|mark/.test(kind))) return 'amount';
  return kinds.includes('text') ? 'kind' : 'row';
}

/** Whether a column called so says yes or no. */
export const isMarkWord = (word: string): boolean =>
  ENTRIES.get(word[0])?.some((each) => each.word === word && each.kind === 'mark') === true;

/** Whether a short form is one of those that all tables have. */
export const isUsual = (short: string): boolean =>
  (ENTRIES.get(short[0]) ?? []).some(
    ({ shorts, kind }) => /date|number|text|mark/.test(kind) && shorts.includes(short)
  );

/** What tables are of */
const ROWS = /^(people|things|events)$/;

/** What tables are usually of that are called so short, if any: `ins` is no instalment. */
export const meantBy = (short: string): string[] =>
  (ENTRIES.get(short[0]) ?? []).flatMap(({ word, shorts, kind }) =>
    ROWS.test(kind) && shorts.includes(short) ? word : []
  );

/** What is left of a word that is written without its vowels. */
const bones = (word: string): string =>
  word[0] +
  word
    .slice(1)
    .replace(/[aeiou_]/g, '')
    .replace(/(.)\1/g, '$1');

/** Whether a word has these letters, in their order, from its beginning on. */
export function isWithin(short: string, word: string): boolean {
  let at = 0;
  for (const letter of word) if (letter === short[at]) at++;
  return short.length > 2 && short[0] === word[0] && at === short.length;
}

/** How many consonants these letters leave out before their last one: a "plastic" is no `pat`. */
export function skippedBy(short: string, word: string): number {
  let [at, skipped] = [0, 0];
  for (const [index, letter] of [...word].entries()) {
    if (at === short.length) break;
    if (letter === short[at]) at++;
    else if (!/[aeiouy]/.test(letter) && letter !== word[index - 1]) skipped++;
  }
  return skipped;
}

/** How much has to be guessed to read letters as the word that they are left of. */
export function gapTo(short: string, word: string): number {
  if (short === word) return 0;
  // "Cancel" of what was cancelled
  if (word.endsWith('ed') && word.startsWith(short) && word.length - short.length < 4 && short.length > 3)
    return 0.2;
  if (word.includes('_') || short.length >= word.length || !isWithin(short, word)) return Infinity;
  if (bones(short) === bones(word)) return 0.8;
  if (word.startsWith(short)) return 1;
  if (bones(word).startsWith(short)) return 1.2;
  if (short.length < 4 || short.length * 2 < word.length) return Infinity;
  return short.length > 5 ? 1.2 : 1.6;
}

export interface Reading {
  words: string[];
  cost: number;
}

/** Where letters stand in a name: some words come only before others, and some only after them. */
export interface Stand {
  isFirst: boolean;
  isLast: boolean;
  /** Whether the rows have names apart from this. */
  isNamed?: boolean;
  /** Whether the rows tell what happened, and when. */
  isTimed?: boolean;
}

/** Reads letters as the words that they stand for most likely. `own` are short forms that the names around them tell. */
export function createReader(own: Map<string, string>) {
  const known = new Map<string, Reading | undefined>();

  function readOne(
    letters: string,
    kinds: Kind[],
    { isFirst, isLast, isNamed, isTimed }: Stand,
    except?: RegExp
  ): Reading | undefined {
    const told = own.get(letters);
    if (told) return { words: [told], cost: 0.2 };
    let best: Reading | undefined;
    let isOpen = false;
    for (const { word, shorts, kind } of ENTRIES.get(letters[0]) ?? []) {
      const isMisplaced = {
        before: isLast,
        after: isFirst,
        alone: isNamed !== false || !isFirst || !isLast,
        lasting: isNamed !== false || !isTimed || !isFirst || !isLast
      }[kind as string];
      if (isMisplaced || except?.test(kind)) continue;
      // "St_cd" is a status, and "st_dt" a start.
      const isBefore = kind === 'before' && kinds.includes('text');
      const isSuited = kinds.includes(kind) || (isMisplaced === false && !isBefore);
      const isWhole = letters === word || singular(letters) === word;
      const gap = isWhole
        ? 0
        : shorts.includes(letters) || (ROWS.test(kind) && shorts.includes(singular(letters)))
          ? 0.3
          : Math.min(gapTo(letters, word), gapTo(singular(letters), word));
      const isNear = ROWS.test(kind) && kinds.some((each) => ROWS.test(each));
      // Of what a column may be, the likeliest comes first.
      const order = 0.01 * Math.max(0, kinds.indexOf(kind));
      const cost =
        gap +
        order +
        (word.includes('_') ? 0.01 : 0) +
        (isSuited ? 0 : isBefore ? 0.05 : isNear ? 0.2 : isWhole ? 0.6 : 0.4);
      const lead = (best?.cost ?? Infinity) - cost;
      // Guessed from its letters alone, it may as well be another word.
      const isRival = gap >= 0.8 && Math.abs(lead) < 0.05 && best!.words[0].slice(0, 4) !== word.slice(0, 4);
      if (lead > 0) best = { words: [isWhole ? letters : word], cost };
      isOpen = isRival || (isOpen && lead <= 0);
    }
    return isOpen ? undefined : best;
  }

  /** Within a longer name, two letters are a usual end or beginning, and not whatever a table may be of. */
  const readPiece: typeof readOne = (letters, kinds, stand) =>
    readOne(letters, kinds, stand, letters.length > 2 || own.has(letters) ? undefined : ROWS);

  return function read(letters: string, kinds: Kind[], stand: Stand): Reading | undefined {
    const key = `${kinds} ${Object.values(stand)} ${letters}`;
    if (known.has(key)) return known.get(key);
    let best = readOne(letters, kinds, stand);
    for (let at = 2; at <= letters.length - 2; at++) {
      const first = readPiece(letters.slice(0, at), kinds, { ...stand, isLast: false });
      const [last, rest] = [letters.slice(at), { ...stand, isFirst: false }];
      const others = first && (last.length > 2 ? read(last, kinds, rest) : readPiece(last, kinds, rest));
      // Few begin a word with two letters alone.
      const cost = others ? first.cost + others.cost + (at > 2 ? 0.9 : 1.3) : Infinity;
      if (cost < (best?.cost ?? Infinity)) best = { words: [...first!.words, ...others!.words], cost };
    }
    known.set(key, best);
    return best;
  };
}
