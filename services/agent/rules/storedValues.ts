import type { Schema } from '../catalogue.ts';
import { isParty, isPerson, isWorker } from './conventions/people.ts';
import { firstNameOf, marksRow, nameOf } from './conventions/labels.ts';
import { isState } from './conventions/states.ts';
import {
  isKnown,
  isName,
  isOneOff,
  isQuality,
  isPeople,
  isStructure,
  meaningOf,
  nearTo,
  singular
} from './lexicon.ts';
import { asUnknown, isDetail, type Mention, type Place } from './mentions.ts';
import { rootOf } from './names.ts';
import { normalize } from './normalize.ts';
import { isWithin } from './shortForms.ts';

/** Something that a text column holds. */
export interface StoredValue {
  place: Place;
  value: string;
  /** What it stands for, where it is a code. */
  called?: string;
  /** How many rows have it, where that is known. */
  total?: number;
}

/** "Order 1182", "room 12" */
export const isNumberOf = (owner: Mention | undefined, number: Mention): boolean =>
  owner?.is === 'table' && number.is === 'number' && /[a-rt-z]$/i.test(owner.raw);

const isCapital = (mention: Mention | undefined): boolean => /^\p{Lu}\p{Ll}/u.test(mention?.raw ?? '');

/**
 * Runs of up to four words, the longest first, which may be something that a column holds: unknown ones, and in a name
 * also others: "House 3", "the Great Hall".
 */
export function unknownRuns(
  mentions: Mention[]
): { start: number; length: number; said: string; raw: string }[] {
  const runs = [];
  for (let length = 4; length > 0; length--)
    for (let start = 0; start + length <= mentions.length; start++) {
      const run = mentions.slice(start, start + length);
      const isNumber = length === 1 && isNumberOf(mentions[start - 1], run[0]);
      const isName =
        isNumber || isSurname(mentions[start - 1], run) || run.some(({ is }) => is === 'unknown');
      const said = run.flatMap((mention, index) => {
        if (mention.is === 'unknown') return mention.meaning;
        // "The Last Widow" is no latest one.
        const isTitle = start + index > 0 && mention.is === 'word' && isCapital(mention);
        const isPart =
          isTitle || /table|column/.test(mention.is) || (mention.is === 'number' && (index > 0 || isNumber));
        return isPart ? meaningOf(mention.raw) : [];
      });
      if (isName && said.length === length)
        runs.push({ start, length, said: said.join(' '), raw: run.map(({ raw }) => raw).join(' ') });
    }
  return runs;
}

/** Whether a state is one of those in which more is to be done, where no state is called "open". */
function isOpen({ place, value, called = value }: StoredValue, stored: StoredValue[]): boolean {
  const states = stored.flatMap((each) =>
    each.place.column === place.column ? normalize(each.called ?? each.value) : []
  );
  if (states.includes('open')) return normalize(called) === 'open';
  const isClear = states.some((state) => DONE.test(state)) && !states.some((state) => HALF_DONE.test(state));
  return isClear && !DONE.test(normalize(called)) && !/^draft/i.test(called);
}

const ANY = /^(open|outstanding|unfinished)$/i;

/** Who opens tickets has none that are open for that, and what expires next week hasn't yet. */
const DOING = /^(opens|closes?|expires?)$/i;

const DONE =
  /^(done|clos|complet|finish|cancel|void|deliver|receiv|paid|collect|picked|resol|solv|return|refund|reject|declin|refus|fail|sold|expir|lost|won|archiv|ended|no.?show|written|withdr|terminat|left|checked.?out)/;

/** Whether an order that is shipped, or a quote that is accepted, is still open depends on whom one asks. */
const HALF_DONE = /^(ship|dispatch|part|accept|approv|confirm|activ)/;

/** "Hannah Price" is asked for no price. */
const isSurname = (before: Mention | undefined, [mention, ...more]: Mention[]): boolean =>
  more.length === 0 &&
  mention.is === 'column' &&
  before?.is === 'unknown' &&
  [before, mention].every(isCapital);

/** What one had to dump is "Dumped" and stays so, while finished orders may be paid by now. */
const isStateAfter = (deed: string, { place, value, called = value }: StoredValue): boolean =>
  isState(place.column) &&
  /^(cancel|dump|scrap|reject|declin|refus|void|refund|withdr|waiv|destroy)\w*ed$/i.test(called) &&
  rootOf(called.toLowerCase()) === rootOf(deed.toLowerCase());

/** Parcels "from Leeds" have no recipient there. */
const isOnWay = (way: Mention['way'], { table, column }: Place): boolean =>
  !way || !OTHER_END[way].test(`${table.meaning} ${column.meaning}`);

const OTHER_END = {
  from: /\b(recipient|receiver|consignee|destination|arrival|to)\b/,
  to: /\b(sender|shipper|origin|departure|from)\b/
};

/** "Invoice 1013" for INV-2026-1013 */
const isNumberWithin = (owner: Mention | undefined, said: string, { place, value }: StoredValue): boolean =>
  owner?.is === 'table' &&
  place.table === owner.table &&
  marksRow(place) &&
  /^\d+$/.test(said) &&
  new RegExp(`[^1-9]0*${said}$`).test(value);

/** Plumbers are in plumbing, and cardiologists in cardiology. */
const isTradeOf = (people: string, { place, value }: StoredValue): boolean =>
  /\b(trade|craft|skill|special\w+|profession|occupation|discipline)$/.test(place.column.meaning) &&
  craftOf(people) === craftOf(value);

const craftOf = (word: string): string =>
  rootOf(singular(normalize(word)).replace(/(er|or|ian|ist)$/, '')).replace(/(er)?[yi]?$/, '');

/** "GV1013" and "gv 1013" for GV-1013 */
const isSameCode = (said: string, value: string): boolean => /\d/.test(said) && bare(said) === bare(value);

const bare = (code: string): string => normalize(code).replace(/[^\p{L}\p{N}]/gu, '');

/** Replaces unknown words by the values that they name. */
export function recognizeValues(mentions: Mention[], stored: StoredValue[]): Mention[] {
  const meanings = stored.map(({ value, called = value }) => meaningOf(called));
  const read: Mention[][] = mentions.map((mention) => [mention]);
  const tables = mentions.flatMap((mention) => (mention.is === 'table' ? mention.table : []));
  const isOfRows = ({ table, column }: Place) =>
    isState(column) && (tables.length === 0 || tables.includes(table));
  for (const { start, length, said, raw } of unknownRuns(mentions)) {
    const isPartOfName = mentions
      .slice(start, start + length)
      .some((each, at) => read[start + at][0] !== each);
    if (isPartOfName) continue;
    // "Orders placed" are not all that says "ordered".
    const whole = meaningOf(raw);
    const wanted = length > 1 && !whole.includes(' ') ? [said] : [said, whole];
    const isAny = ANY.test(raw);
    const found = stored.filter(
      (each, index) =>
        (isAny && isOfRows(each.place)
          ? isOpen(each, stored)
          : (wanted.includes(meanings[index]) && !(isState(each.place.column) && DOING.test(raw))) ||
            isStateAfter(raw, each) ||
            isTradeOf(raw, each) ||
            isSameCode(raw, each.value) ||
            isNumberWithin(mentions[start - 1], raw, each)) &&
        isOnWay(mentions[start].way, each.place) &&
        stored.findIndex(({ place, value }) => place.column === each.place.column && value === each.value) ===
          index
    );
    // Where both are stored, "open" is not "pending".
    const exact = found.filter(({ value, called = value }) => normalize(called) === normalize(raw));
    const isMeant = (each: StoredValue) =>
      exact.includes(each) || !exact.some(({ place }) => place.column === each.place.column);
    // Each year may have had an invoice 101.
    if (/^\d+$/.test(raw) && exact.length === 0 && found.length > 1) continue;
    if (found.length > 0)
      read.fill([], start, start + length)[start] = [{ is: 'value', found: found.filter(isMeant), raw }];
  }
  // "Quotes that are still open" are quotes, and no other orders that are open.
  const named = read
    .flat()
    .flatMap((mention) => (mention.is === 'value' && !ANY.test(mention.raw) ? mention.found : []));
  const isNamed = ({ place, value }: { place: Place; value: string }) => {
    const states = named.filter((each) => each.place.column === place.column);
    return states.length === 0 || states.some((each) => each.value === value);
  };
  return read
    .flat()
    .map((mention) =>
      mention.is === 'value' && ANY.test(mention.raw)
        ? { ...mention, found: mention.found.filter(isNamed) }
        : mention
    )
    .map((mention) =>
      mention.is === 'unknown' && isStructure(mention.meaning)
        ? { is: 'word', word: mention.meaning, raw: mention.raw }
        : mention
    );
}

/** Whether people are called so, who have a column for each of their names. */
const isHalfOfName = ({ place: { table, column } }: StoredValue): boolean =>
  firstNameOf(table) !== undefined && [firstNameOf(table), nameOf(table)].includes(column.name);

/** "Emily Rowntree" has both names; "Emily" alone is nobody where several are called so. */
export const findPeople = (mentions: Mention[], schema: Schema): Mention[] =>
  mentions.map((mention, index) => {
    if (mention.is !== 'value' || !mention.found.some(isHalfOfName)) return mention;
    const halves = [mentions[index - 1], mentions[index + 1]].flatMap((near) =>
      near?.is === 'value' ? near.found.filter(isHalfOfName) : []
    );
    const whole = mention.found.filter(
      (each) =>
        isHalfOfName(each) &&
        halves.some(({ place }) => place.table === each.place.table && place.column !== each.place.column)
    );
    const others = mention.found.filter((each) => !isHalfOfName(each));
    const alone = isName(mention.raw) ? onlyOne(mention.found.filter(isHalfOfName), schema) : [];
    const found = whole.length > 0 ? whole : [...alone, ...others];
    return found.length > 0 ? { ...mention, found } : asUnknown(mention);
  });

interface PartOfName {
  start: number;
  length: number;
  words: string[];
  /** Those that are looked up: where one is misspelled, the other leads there. */
  rarest: string[];
}

/** Words that together may be a part of a name, "basmati rice", or one alone: "croissants", "Selin's". */
export function partsOfNames(mentions: Mention[]): PartOfName[] {
  const parts: PartOfName[] = [];
  for (let length = 4; length > 0; length--)
    for (let start = 0; start + length <= mentions.length; start++) {
      const run = mentions.slice(start, start + length);
      const unknown = run.flatMap((mention) => (mention.is === 'unknown' ? wordsOf(mention.raw) : []));
      // "Bottles" are those that were sold, and not whoever has a bottle shop.
      const isOne = unknown.every((word) => !isKnown(word) && nearTo(word).length === 0);
      const isName =
        run.every(({ is }, index) => /unknown|value|table/.test(is) || (is === 'number' && index > 0)) &&
        (length > 1 || isOne);
      const rarest = unknown.filter((word) => word.length > 2).toSorted((a, b) => b.length - a.length);
      if (isName && rarest.length > 0)
        parts.push({
          start,
          length,
          words: run.flatMap(({ raw }) => wordsOf(raw)),
          rarest: rarest.slice(0, 2)
        });
    }
  return parts;
}

/** The words of a name, each as one of its kind. */
const wordsOf = (text: string): string[] =>
  (normalize(text).match(/[\p{L}\p{N}]+(?:'(?!s\b)\p{L}+)?/gu) ?? [])
    .filter((word) => word !== 's')
    .map(singular);

/** Replaces parts of names by all things that are called so, where those are of one kind, or by the one who is. */
export function recognizeParts(
  mentions: Mention[],
  parts: PartOfName[],
  names: StoredValue[],
  schema: Schema
): Mention[] {
  const read: Mention[][] = mentions.map((mention) => [mention]);
  const called = names.map(({ value }) => wordsOf(value));
  for (const { start, length, words } of parts) {
    if (read.slice(start, start + length).some(([each], at) => each !== mentions[start + at])) continue;
    const exact = names.filter((_, index) => words.every((word) => called[index].includes(word)));
    const all = exact.length > 0 ? exact : names.filter((_, index) => isMisspelled(words, called[index]));
    // An "iPhone 13 screen" is no "iPhone 13".
    const has = all.filter(
      ({ place, value }) =>
        !all.some((other) => other.place.column !== place.column && value.startsWith(`${other.value} `))
    );
    const found =
      length > 1 || isDetail(mentions[start - 1])
        ? has
        : [
            ...onlyOne(
              has.filter((name) => isName(mentions[start].raw) && isCalledBy(name, words[0])),
              schema
            ),
            ...has.filter(
              ({ place, value }) =>
                !isParty(place.table) &&
                !isWithin(place.table.short?.slice(0, 3) ?? '', words[0]) &&
                isKind(value, words[0])
            )
          ];
    const raw = mentions
      .slice(start, start + length)
      .map((mention) => mention.raw)
      .join(' ');
    if (new Set(found.map(({ place }) => place.column)).size === 1)
      read.fill([], start, start + length)[start] = [{ is: 'value', found, raw }];
  }
  return read.flat();
}

/** "Stonebrige Interiors", "Nadia Kareem": all of a name, with one word that is nearly right */
function isMisspelled(said: string[], name: string[]): boolean {
  const at = name.findIndex((word, index) => word !== said[index]);
  const [word, meant] = [said[at] ?? '', name[at] ?? ''];
  return (
    said.length > 1 &&
    said.length === name.length &&
    word.length > 3 &&
    word[0] === meant[0] &&
    ((word.length > 4 && isOneOff(word, meant)) || soundOf(word) === soundOf(meant)) &&
    name.every((each, index) => index === at || each === said[index])
  );
}

/** What Yousef and Yusuf, Muhammad and Mohamed have in common. */
const soundOf = (name: string): string => name.replace(/[aeiouwy]/g, '').replace(/(.)\1/g, '$1');

/** People go by each of their names, and firms by the first word. */
function isCalledBy({ place, value }: StoredValue, word: string): boolean {
  return (
    isParty(place.table) &&
    (isPerson(place.table) || isPeople(place.table.meaning) || wordsOf(value)[0] === word)
  );
}

/** Whom a name alone means: of all who have it those who work here, and nobody where there are several. */
function onlyOne(found: StoredValue[], schema: Schema): StoredValue[] {
  const workers = found.filter(({ place }) => isWorker(place.table, schema));
  const meant = workers.length > 0 ? workers : found;
  return meant.length === 1 && (meant[0].total ?? 1) === 1 ? meant : [];
}

/**
 * Butter croissants are croissants, "Loratadine tab 10mg" is loratadine, and an "iPhone 13" is an iPhone, but no pony is a
 * "Pony Yard", and no apple an "Apple juice 1l".
 */
function isKind(name: string, word: string): boolean {
  const words = wordsOf(name.split(/[(,;/–—]| (?:-|in|with) /i)[0]);
  const size = words.findIndex((each, at) => at > 0 && /\d/.test(each));
  const kind = words.slice(0, size < 0 ? words.length : size);
  if (isQuality(word)) return false;
  return kind.at(-1) === word || (kind[0] === word && kind.length === 2 && PACKED.test(kind[1]));
}

const PACKED =
  /^(tab|tablet|cap|capsule|inj|injection|amp|ampoule|susp|sachet|drop|pack|bag|sack|box|crate|bottle|can|tin|jar|roll)$/;
