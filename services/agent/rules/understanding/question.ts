import type { Schema, Table } from '../../catalogue.ts';
import { keyOf, numberOf } from '../conventions/labels.ts';
import { isPayer } from '../conventions/people.ts';
import { normalize } from '../normalize.ts';

import type { Mention, Place } from '../mentions.ts';
import type { Many } from './intent.ts';
import { isNumberOf } from '../storedValues.ts';

/** A question as the rules see it. They only read it. */
export interface Question {
  schema: Schema;
  today: string;
  phrases: Phrase[];
  /** The phrases of a kind. What is denied ("without orders", "never sold") is another matter. */
  all<Kind extends Phrase['is']>(kind: Kind): Of<Kind>[];
  words(...words: string[]): Of<'word'>[];
  says(...words: string[]): boolean;
}

/** A piece of a question with the small words that belong to it: "not yet shipped", "per country". */
export type Phrase = Piece & {
  lead?: 'by' | 'not';
  /** Its words as they were typed. */
  said: string[];
  /** The piece itself, in small letters. */
  form: string;
  before?: Phrase;
  after?: Phrase;
};

type Piece =
  | Mention
  /** "Over 500 euros", "price under 10" */
  | { is: 'bound'; raw: string; than: 'over' | 'under' | 'exactly'; number: number; places: Place[] }
  /** "More than 5 orders", "more than 5 times" */
  | ({ is: 'many'; raw: string; table?: Table } & Many);

export type Of<Kind extends Phrase['is']> = Extract<Phrase, { is: Kind }>;

/** What says which come first: the lowest, and all words that do. */
export const RISING = ['least', 'cheap', 'oldest', 'next'];
export const RANKING = [...RISING, 'most', 'expensive', 'newest', 'last', 'wellPaid'];

const CURRENCY = /^(dollar|euro|pound|dinar|riyal|dirham|usd|eur|gbp)$/;
const CAME =
  /^(created|sign up|raised|opened|held|issued|added|entered|joined?|hired?|log|take|taken|took|write|wrote|written|driven|submitted|made|make|registered|gained|collected|collect|received|receive|do|done|run|manage|give|gave|given)$/;

/** How money comes in, where a question asks how much. */
const EARNED = /^(raised?|make|made|takes?|took|taken|earn(ed)?|gross(ed)?|generated?)$/;

export const isWord = (phrase: Piece | undefined, ...words: string[]): phrase is Of<'word'> =>
  phrase?.is === 'word' && words.includes(phrase.word);

export const isNumeric = (phrase: Piece | undefined): phrase is Of<'column'> =>
  phrase?.is === 'column' && phrase.places.every(({ column }) => column.kind === 'number');

/** Where one form of a word says more than its meaning. */
export const rawIs = ({ form }: Phrase, wanted: RegExp): boolean => wanted.test(form);

/** "The biggest telescope" has the largest mirror, while the biggest customer pays most. */
export const isOfSize = (word: Phrase): boolean =>
  rawIs(word, /^(biggest|largest|greatest|smallest)$/) &&
  word.after?.is === 'table' &&
  !isPayer(word.after.table);

/** What was sold, and not what one sells. */
export const isPast = (phrase: Of<'word'>): boolean =>
  phrase.word === 'sell' && !rawIs(phrase, /^(sell|selling)$/);

/** Where something of the schema is that a phrase names. */
export const placesOf = (phrase: Phrase): Place[] =>
  phrase.is === 'value' ? phrase.found.map(({ place }) => place) : 'places' in phrase ? phrase.places : [];

/** "Paid by card" tells how, and not in which state something is. */
export const isPaidBy = (phrase: Phrase): boolean =>
  /unknown|value/.test(phrase.is) &&
  rawIs(phrase, /^paid$/) &&
  !phrase.lead &&
  phrase.after?.is === 'value' &&
  placesOf(phrase.after).every(({ column }) => /^payment\b/.test(column.meaning));

export function ask(mentions: Mention[], schema: Schema, today: string): Question {
  const phrases = joinPhrases(readNumbers(readEarned(mentions)));
  const all = <Kind extends Phrase['is']>(kind: Kind) =>
    phrases.filter((phrase): phrase is Of<Kind> => phrase.is === kind && phrase.lead !== 'not');
  const words = (...wanted: string[]) => all('word').filter(({ word }) => wanted.includes(word));
  return { schema, today, phrases, all, words, says: (...wanted) => words(...wanted).length > 0 };
}

/** "How much did we take", "which campaign raised the most money", "who made us the most" */
function readEarned(mentions: Mention[]): Mention[] {
  const isAsked =
    mentions.some((mention) => isWord(mention, 'amount', 'money')) ||
    // "Did we make more in May than in April"
    (mentions.some((mention) => isWord(mention, 'more')) &&
      mentions.every(({ is }) => /word|period/.test(is)));
  return mentions.map((mention, index) => {
    const isMost =
      isWord(mentions[index + 1], 'most') && /undefined|period/.test(`${mentions[index + 2]?.is}`);
    const isEarned = mention.is === 'unknown' || isWord(mention, 'had');
    return isEarned && EARNED.test(normalize(mention.raw)) && (isAsked || isMost)
      ? { is: 'word', word: 'money', raw: mention.raw }
      : mention;
  });
}

/** "Order 1182" is that with this number. */
const readNumbers = (mentions: Mention[]): Mention[] =>
  mentions.map((mention, index) => {
    const owner = mentions[index - 1];
    if (mention.is !== 'number' || owner?.is !== 'table' || !isNumberOf(owner, mention)) return mention;
    const { table } = owner;
    const number = numberOf(table) ?? keyOf(table);
    const column = table.columns.find(({ name, kind }) => kind === 'number' && name === number);
    // "Room 12 seats" has no number of its own.
    const next = mentions[index + 1];
    const isAmount = isNumeric(next) || /table|unit/.test(next?.is ?? '');
    return column && !isAmount
      ? { is: 'value', found: [{ place: { table, column }, value: mention.raw }], raw: mention.raw }
      : mention;
  });

function joinPhrases(mentions: Mention[]): Phrase[] {
  // That a row came to be says nothing more of it, unless it is told beside another time.
  const isTimed = mentions.some(
    (mention) => mention.is === 'column' && mention.places.some(({ column }) => column.kind === 'date')
  );
  // Fees are received when they are paid, and not when they are written down.
  const isPaid = mentions.some(
    (mention) =>
      mention.is === 'table' &&
      mention.table.columns.some(({ kind, meaning }) => kind === 'date' && /^paid\b/.test(meaning))
  );
  const says = (mention: Mention) =>
    mention.is !== 'unknown' ||
    !CAME.test(mention.meaning) ||
    (isPaid && /^(receive|collect)/.test(mention.meaning)) ||
    // What those who joined this year brought in is more than how many they are.
    (/^(sign up|join|register)/.test(mention.meaning) && mentions.some((each) => isWord(each, 'money')));
  let rest = mentions.filter((mention) => isTimed || says(mention));
  const phrases: Phrase[] = [];
  while (rest.length > 0) {
    const [piece, length] = joinLead(rest) ?? joinPiece(rest);
    const before = phrases.at(-1);
    // "Without Germany and France" is without both.
    const lead: Phrase['lead'] = before?.lead === 'not' && isSameColumn(before, piece) ? 'not' : undefined;
    const said = rest.slice(0, length).map(({ raw }) => raw);
    const phrase: Phrase = { lead, ...piece, said, form: normalize(piece.raw), before };
    if (before) before.after = phrase;
    phrases.push(phrase);
    rest = rest.slice(length);
  }
  return phrases;
}

type Joined = [piece: Piece & { lead?: Phrase['lead'] }, length: number];

/** "By country", "without Germany", "not yet paid" */
function joinLead([word, ...rest]: Mention[]): Joined | null {
  if (!isWord(word, 'by', 'not') || rest.length === 0) return null;
  const yet = isWord(rest[0], 'yet') && rest.length > 1 ? 1 : 0;
  const [piece, length] = joinPiece(rest.slice(yet));
  return [{ ...piece, lead: word.word as Phrase['lead'] }, length + yet + 1];
}

const joinPiece = (rest: Mention[]): Joined => joinBound(rest) ?? joinName(rest) ?? [rest[0], 1];

/** "Over 500 euros", "price over 10", "less than 10 units in stock". "Over 50 orders" is about how many there are. */
function joinBound(rest: Mention[]): Joined | null {
  const [first, second] = rest;
  // "Cars with 5 seats", "2 bedroom flats", "1 star reviews"
  if (first.is === 'number' && isNumeric(second) && (first.isHad || /[a-rt-z]$/i.test(second.raw))) {
    const { raw, number } = first;
    return [{ is: 'bound', raw, than: 'exactly', number, places: second.places }, 2];
  }
  const start = isNumeric(rest[0]) ? 1 : 0;
  const [word, number, unit] = rest.slice(start);
  if (!isWord(word, 'over', 'under')) return null;
  const than = word.word as Many['than'];
  // "More than one boat" may be told without the number.
  if (number?.is === 'table' && start === 0 && than === 'over' && !/s$/i.test(number.raw))
    return [{ is: 'many', raw: word.raw, than, number: 1, table: number.table }, 2];
  if (number?.is !== 'number') return null;
  if (
    start === 0 &&
    Number.isInteger(number.number) &&
    (unit?.is === 'table' || /^times?$/i.test(unit?.raw ?? ''))
  )
    return [
      {
        is: 'many',
        raw: word.raw,
        than,
        number: number.number,
        ...(unit!.is === 'table' && { table: unit.table })
      },
      3
    ];
  // "More than 3 nights" is no amount of money.
  if (unit?.is === 'unit' || (unit && !isNumeric(unit) && LASTING.test(unit.raw))) return null;
  const column = [rest[0], unit].find(isNumeric);
  const isUnit = (unit?.is === 'unknown' && CURRENCY.test(unit.meaning)) || (unit && unit === column);
  const bound = { raw: word.raw, than: word.word as 'over' | 'under', number: number.number };
  return [{ is: 'bound', ...bound, places: column?.places ?? [] }, start + (isUnit ? 3 : 2)];
}

const LASTING = /^(night|day|week|month|year|hour|minute)s?$/i;

/** "Customer segment" is the segment alone, but "customers with their segment" are customers. */
function joinName([owner, column]: Mention[]): Joined | null {
  if (owner?.is !== 'table' || column?.is !== 'column' || !/[a-rt-z]$/i.test(owner.raw)) return null;
  const places = column.places.filter((place) => place.table === owner.table && place.column.kind === 'text');
  return places.length > 0 ? [{ ...column, places }, 2] : null;
}

const isSameColumn = (a: Piece, b: Piece): boolean =>
  a.is === 'value' &&
  b.is === 'value' &&
  a.found.some(({ place }) => b.found.some((other) => other.place.column === place.column));
