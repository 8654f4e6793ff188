import type { Column, Schema, Table } from '../catalogue.ts';
import {
  findSimilar,
  isKnown,
  isPeople,
  isStructure,
  meaningOf,
  nearTo,
  readTerms,
  singular,
  splitWords,
  type Term
} from './lexicon.ts';
import { normalize } from './normalize.ts';
import { isFreeText, isHappening, isParty, isState } from './conventions.ts';
import { findCalled, findColumns, findNamed, rootOf } from './names.ts';
import { join, readPeriod, resolve, UNITS, type Period, type Unit } from './periods.ts';

export interface Place {
  table: Table;
  column: Column;
}

/** A piece of a question, as this database understands it. */
export type Mention = {
  raw: string;
  /** It is told of something that has it: "with", "have". */
  isHad?: boolean;
} & (
  | { is: 'table'; table: Table }
  /** Several tables may have a column of this name. */
  | { is: 'column'; places: Place[] }
  | { is: 'value'; found: { place: Place; value: string }[] }
  | { is: 'unit'; unit: Unit }
  | { is: 'period'; period: Period }
  | { is: 'number'; number: number }
  /** How the rest belongs together: "most", "by", "average" … */
  | { is: 'word'; word: string }
  | { is: 'unknown'; meaning: string }
);

/** Something that a text column holds. */
export interface StoredValue {
  place: Place;
  value: string;
  /** What it stands for, where it is a code. */
  called?: string;
}

export function readQuestion(question: string, schema: Schema, today: string): Mention[] {
  // "Unpaid" is not paid, where the database tells what is.
  const apart = question
    // "Only in 2024" narrows down what was asked before, but "customers who only bought tea" are others.
    .replace(/^\s*(only|just|now)\b/i, '')
    // "What did we take yesterday", "what did the repairs cost"
    .replace(
      /^\s*what(?= (?:did|do|have) we (?:take|earn|gross|raise|spend|pay|charge)\b| did .*\bcost\b)(?!.*\bmost\b)/i,
      'how much'
    )
    .replace(/\b(day|week|month|quarter|year) by \1\b/i, 'by $1')
    .replace(/\bcosts? us(?= the (?:most|least)(?: money| this| last| in|\W*$))/i, 'spent')
    .replace(/\b(leased|paid|pay) out\b/i, '$1')
    // "Which products do we sell the most", and "the most of"
    .replace(/\bsell(?= the (?:most|least)\b(?! of))/i, 'sold')
    .replace(/\bthe (most|least) of(?=\W*$| (?:this|last|in)\b)/i, 'the $1')
    // What somebody sends us has come in.
    .replace(/\b(?:sends?|sent|gives?|gave|given|brings?|brought)(?= us\b)/i, 'made')
    // What we did sell was sold.
    .replace(/(\b(?:did|didn't|didnt)\b.*)\bsell\b/i, '$1sold')
    // Who did the most repairs works here, and who had the most is a customer.
    .replace(/^\s*who(?= (did|does) the (most|fewest|least)\b)/i, 'which employee')
    // What is to be done hasn't been done yet.
    .replace(TO_BE_DONE, 'not yet ')
    // What they owe us isn't paid yet; what we owe is another matter.
    .replace(/\b(?:are we|we are|we're) (?:still )?owed\b/i, 'not paid')
    .replace(/(?<!\bwe (still )?)\b(still )?(owed?|owes|owing)\b( us)?/i, 'not paid')
    // "What does it cost" asks for its price.
    .replace(/(\bdo(?:es)?\b.*)\bcost\b(?! us\b)/i, '$1price')
    .replace(/\brun(s|ning)? out(?= (on|in|next|this|by|before|within|today|tomorrow)\b)/i, 'expire')
    .replace(/\bun([a-z]{4,})\b/gi, (word, known) =>
      findColumns(
        schema.tables,
        ({ meaning, kind }) => kind !== 'text' && meaning.replace(/ (date|time)$/, '') === meaningOf(known)
      ).length > 0
        ? `not ${known}`
        : word
    );
  const terms = readTerms(splitWords(apart));
  const mentions: Mention[] = [];
  let lead = '';
  for (let start = 0; start < terms.length;) {
    const [mention, length] = readMention(terms, start, schema, today, mentions.at(-1));
    // "Who's playing on 8 August" asks for a day that is yet to come.
    if (mention.is === 'period' && GOES_ON.test(question)) mention.period = ahead(mention.period, today);
    const raw = terms.slice(start, start + length).map((term) => term.raw);
    const before = mentions.at(-1);
    const isCompared = mentions.some((each) => each.is === 'word' && each.word === 'compare');
    const isEnd = UNTIL.test(terms[start].lead) || (BETWEEN.test(lead) && !isCompared);
    const joined =
      mention.is === 'period' && before?.is === 'period' && isEnd
        ? join(before.period, mention.period, today)
        : null;
    // "Bookings for June" are not those that were made then.
    if (mention.is === 'period' && terms[start].lead === 'for')
      mentions.push({ is: 'word', word: 'for', raw: 'for' });
    if (joined) (before as { period: Period }).period = joined;
    // "Customers who ordered" asks for nobody.
    else if (start === 0 || !/^(who|when)$/i.test(terms[start].raw))
      mentions.push({
        ...mention,
        raw: raw.join(' '),
        isHad:
          /^(with|ha[sd]|have)\b/.test(terms[start].lead) ||
          (terms[start].lead === 'and' && before?.isHad === true)
      } as Mention);
    ({ lead } = terms[start]);
    start += length;
  }
  return mentions;
}

/** "Orders that still have to be shipped", "invoices to be paid", "what do we still need to deliver" */
const TO_BE_DONE =
  /\b(?:(?:still|yet) )?(?:(?:have|has|need|needs|waiting|left|are|is|still|yet) )?to be (?=\w+(?:ed|id|nt)\b)|\bstill (?:have|has|need|needs) to (?=\w)|(?<=\bdo we )(?:have|need) to (?=(?:deliver|pay|ship|return|finish|complete|collect)\b)/gi;

/** What stands between or before two times that are the ends of one. */
const UNTIL = /^(to|through)$/;
const BETWEEN = /^between$/;

const GOES_ON = /(?:\b(?:is|are|will)\b|'s\b).*\w{3}ing (?:\w+ )*on (?:\w+ )?\d/i;

/** A day without a year is the latest such day, unless it is told to be the next one. */
const ahead = (period: Period, today: string): Period =>
  period.relative && 'named' in period.relative && period.relative.unit === 'day'
    ? resolve({ ...period.relative, back: -1 }, today)
    : period;

type Read = Mention extends infer M ? (M extends Mention ? Omit<M, 'raw' | 'isHad'> : never) : never;

function readMention(
  terms: Term[],
  start: number,
  schema: Schema,
  today: string,
  before: Mention | undefined
): [Read, number] {
  const { meaning } = terms[start];
  const isLimit = before?.is === 'word' && ['over', 'under'].includes(before.word);
  const period = isLimit ? null : readPeriod(terms, start, today);
  if (period) return [{ is: 'period', period: period[0] }, period[1]];
  // "1.500" is 1,500 to many.
  if (/^\d+(\.\d\d?)?$/.test(meaning)) return [{ is: 'number', number: Number(meaning) }, 1];

  // "Shops" are branches, but "customers that are shops" are of a kind.
  const isShop = meaning === 'retail' && !/^retail/i.test(terms[start].raw) && before?.is !== 'table';
  const tableOf = (name: string) => schema.tables.find((table) => table.meaning === name);
  const shops = isShop && (tableOf('retail') ?? tableOf('branch'));
  if (shops) return [{ is: 'table', table: shops }, 1];

  const named = findNamed(
    terms.slice(start),
    schema,
    before?.is === 'word' && /^(by|not)$/.test(before.word)
  );
  // What one has "to reorder" is no "reorder level".
  const isDone = terms[start].lead === 'to' && named?.[0].is === 'column' && isNumeric(named[0].places);
  const isBy = before?.is === 'word' && before.word === 'by';
  const isOfKind = isBy && /^(type|kind|sort)s? of$/.test(terms[start].lead);
  const kinds = isOfKind
    ? findColumns(schema.tables, (column) => column.kind === 'text' && column.meaning === `${meaning} type`)
    : [];
  if (kinds.length > 0) return [{ is: 'column', places: kinds }, 1];
  if (isOfKind && named?.[0].is === 'table')
    return [kindOf(named[0].table) ?? { is: 'unknown', meaning }, named[1]];
  if (named && !isDone) return named;
  const unit = UNITS.find((each) => each === meaning);
  // "Sick days" are an amount, where rows have a number of them; "by days" they are parted.
  const isAmount = /s$/i.test(terms[start].raw) && !isBy;
  const amounts = findColumns(schema.tables, (column) => column.kind === 'number' && column.meaning === unit);
  if (isAmount && amounts.length > 0) return [{ is: 'column', places: amounts }, 1];
  // "The daily rate" parts nothing by days.
  const isEach =
    /ly$/i.test(terms[start].raw) && /^(rate|price|fee|salary|rent)$/.test(terms[start + 1]?.meaning);
  if (unit && !isEach) return [{ is: 'unit', unit }, 1];
  if (meaning === 'where') return [whereabouts(schema, start), 1];
  // "Employees in sales" may be those of a team, and "active" is what many a status says.
  const isValue =
    (before?.is === 'table' && /^(in|from|of)$/.test(terms[start].lead)) ||
    ['current', 'vacant'].includes(meaning);
  if (isStructure(meaning) && !isValue) return [{ is: 'word', word: meaning }, 1];
  return [{ is: 'unknown', meaning }, 1];
}

/** What parts the rows of a table by kind: "sales by type of product". */
function kindOf(table: Table): Read | null {
  const isKind = ({ meaning }: { meaning: string }) => /\b(type|kind|category|class|group)$/.test(meaning);
  const column = table.columns.find((each) => each.kind === 'text' && isKind(each));
  if (column) return { is: 'column', places: [{ table, column }] };
  const kinds = table.belongsTo.find(isKind);
  return kinds ? { is: 'table', table: kinds } : null;
}

const isNumeric = (places: Place[]) => places.every(({ column }) => column.kind === 'number');

/** "Where" asks for the country, or what else tells a place; within a question it says nothing. */
function whereabouts({ tables }: Schema, start: number): Read {
  const places = ['country', 'region', 'city'].flatMap((place) =>
    findColumns(tables, ({ meaning }) => meaning === place)
  );
  return start === 0 && places.length > 0 ? { is: 'column', places } : { is: 'word', word: 'where' };
}

/** Whether a word that names something of the schema may as well be what a column holds. */
export const mayBeValue = ({ is }: Mention): boolean => is === 'column' || is === 'unit';

export const asUnknown = ({ raw }: Mention): Mention => ({ is: 'unknown', meaning: meaningOf(raw), raw });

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

/** Takes words that name nothing here for what they are nearest to: those who taught gave lessons. */
export function loosen(mentions: Mention[], schema: Schema): Mention[] {
  const tables = mentions.flatMap((mention) => (mention.is === 'table' ? mention.table : []));
  return mentions.map((mention): Mention => {
    if (mention.is !== 'unknown') return mention;
    const { raw, isHad } = mention;
    const near = nearTo(raw);
    // Books may be titles, but nothing is what others are called, and who does something is no day on which it is done.
    const found = near
      .flatMap((meaning) => findCalled(meaning, schema) ?? [])
      .filter((each) => each.is === 'table' || !(each.places.some(isFreeText) || near.some(isPeople)));
    const named = found.find((each) => each.is === 'table' && tables.includes(each.table));
    // Orders that came in are all orders, but patients who came in had appointments.
    const isMere = near.includes('had') && (found.length === 0 || tables.some(isHappening));
    const told = named ?? (isMere ? { is: 'word' as const, word: 'had' } : found[0]);
    return told ? { ...told, raw, isHad } : mention;
  });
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
const DONE =
  /^(done|clos|complet|finish|cancel|void|deliver|receiv|paid|collect|picked|resol|solv|return|refund|reject|declin|refus|fail|sold|expir|lost|won|archiv|ended|no.?show|written|withdr|terminat|left|checked.?out)/;
/** Whether an order that is shipped, or a quote that is accepted, is still open depends on whom one asks. */
const HALF_DONE = /^(ship|dispatch|part|accept|approv)/;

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
          : wanted.includes(meanings[index]) || isStateAfter(raw, each)) &&
        stored.findIndex(({ place, value }) => place.column === each.place.column && value === each.value) ===
          index
    );
    // Where both are stored, "open" is not "pending".
    const exact = found.filter(({ value, called = value }) => normalize(called) === normalize(raw));
    const isMeant = (each: StoredValue) =>
      exact.includes(each) || !exact.some(({ place }) => place.column === each.place.column);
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

interface PartOfName {
  start: number;
  length: number;
  words: string[];
  /** The one that is looked up. */
  rarest: string;
}

/** Words that together may be a part of a name: "basmati rice", and after "how many" one alone, "croissants". */
export function partsOfNames(mentions: Mention[]): PartOfName[] {
  const parts: PartOfName[] = [];
  for (let length = 4; length > 0; length--)
    for (let start = 0; start + length <= mentions.length; start++) {
      const run = mentions.slice(start, start + length);
      const before = mentions[start - 1];
      // "The price of amlodipine", "the phone number of Cardioline"
      const isCounted = (before?.is === 'word' && /^(count|amount)$/.test(before.word)) || isDetail(before);
      const unknown = run.flatMap((mention) => (mention.is === 'unknown' ? singular(mention.raw) : []));
      // "Bottles" are those that were sold, and not whoever has a bottle shop.
      const isOne = isCounted && unknown.every((word) => !isKnown(word) && nearTo(word).length === 0);
      const isName =
        run.every(({ is }, index) => /unknown|value|table/.test(is) || (is === 'number' && index > 0)) &&
        (length > 1 || isOne);
      const [rarest = ''] = unknown.sort((a, b) => b.length - a.length);
      if (isName && rarest.length > 3)
        parts.push({ start, length, words: run.flatMap(({ raw }) => meaningOf(raw).split(' ')), rarest });
    }
  return parts;
}

/** What is asked of one row: its price, its phone number. */
const isDetail = (mention: Mention | undefined): boolean =>
  mention?.is === 'column' &&
  mention.places.every(({ column }) => /\b(price|phone|email|address|cost|stock)$/.test(column.meaning));

/** "Loratadine tab 10mg" is loratadine. */
const isPacked = ([first, ...others]: string[], word: string): boolean =>
  first === word && others.some((other) => /\d/.test(other));

/** Replaces parts of names by all things that are called so, where those are of one kind. */
export function recognizeParts(mentions: Mention[], parts: PartOfName[], names: StoredValue[]): Mention[] {
  const read: Mention[][] = mentions.map((mention) => [mention]);
  const called = names.map(({ value }) => meaningOf(value).split(' '));
  for (const { start, length, words } of parts) {
    if (read.slice(start, start + length).some(([each], at) => each !== mentions[start + at])) continue;
    const found = names.filter(
      ({ place }, index) =>
        words.every((word) => called[index].includes(word)) &&
        // Of butter croissants, the croissants are told, and no ponies of a "Pony Yard".
        (length > 1 ||
          isDetail(mentions[start - 1]) ||
          (!isParty(place.table) &&
            (called[index].at(-1) === words.at(-1) || isPacked(called[index], words[0]))))
    );
    const raw = mentions
      .slice(start, start + length)
      .map((mention) => mention.raw)
      .join(' ');
    if (new Set(found.map(({ place }) => place.column)).size === 1)
      read.fill([], start, start + length)[start] = [{ is: 'value', found, raw }];
  }
  return read.flat();
}

/** The question with its unknown words as they were probably meant; null when none looks like a known one. */
export function correctSpelling(question: string, mentions: Mention[], { tables }: Schema): string | null {
  const names = tables.flatMap(({ label, columns }) => [label, ...columns.map(({ name }) => name)]);
  let corrected = question;
  for (const mention of mentions) {
    const similar = mention.is === 'unknown' && findSimilar(mention.raw, names);
    if (similar) corrected = corrected.replace(mention.raw, similar);
  }
  return corrected === question ? null : corrected;
}
