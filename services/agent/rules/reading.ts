import type { Column, Schema, Table } from '../catalogue.ts';
import { findSimilar, isStructure, meaningOf, readTerms, splitWords, type Term } from './lexicon.ts';
import { join, readPeriod, UNITS, type Period, type Unit } from './periods.ts';

export interface Place {
  table: Table;
  column: Column;
}

/** A piece of a question, as this database understands it. */
export type Mention = { raw: string } & (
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
}

export function readQuestion(question: string, schema: Schema, today: string): Mention[] {
  const terms = readTerms(splitWords(question));
  const mentions: Mention[] = [];
  let lead = '';
  for (let start = 0; start < terms.length;) {
    const [mention, length] = readMention(terms, start, schema, today, mentions.at(-1));
    const raw = terms.slice(start, start + length).map((term) => term.raw);
    const before = mentions.at(-1);
    const isEnd = UNTIL.test(terms[start].lead) || BETWEEN.test(lead);
    const joined =
      mention.is === 'period' && before?.is === 'period' && isEnd
        ? join(before.period, mention.period, today)
        : null;
    if (joined) (before as { period: Period }).period = joined;
    else mentions.push({ ...mention, raw: raw.join(' ') } as Mention);
    ({ lead } = terms[start]);
    start += length;
  }
  return mentions;
}

/** What stands between or before two times that are the ends of one. */
const UNTIL = /^(to|through|الى)$/;
const BETWEEN = /^(between|بين)$/;

type Read = Mention extends infer M ? (M extends Mention ? Omit<M, 'raw'> : never) : never;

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
  if (/^\d+([.٫]\d\d?)?$/.test(meaning))
    return [{ is: 'number', number: Number(meaning.replace('٫', '.')) }, 1];

  const named = findNamed(terms, start, schema);
  // "Sales" is what was earned, also where a table is called so.
  if (named && !(named[1] === 1 && isStructure(meaning))) return named;
  const unit = UNITS.find((each) => each === meaning);
  if (unit) return [{ is: 'unit', unit }, 1];
  if (meaning === 'where') return [whereabouts(schema, start), 1];
  // "Employees in sales" may be those of a team.
  const mayBeValue = before?.is === 'table' && /^(in|from|of|في|من)$/.test(terms[start].lead);
  if (isStructure(meaning) && !mayBeValue) return [{ is: 'word', word: meaning }, 1];
  return [{ is: 'unknown', meaning }, 1];
}

/** "Where" asks for the country, or what else tells a place; within a question it says nothing. */
function whereabouts({ tables }: Schema, start: number): Read {
  const places = ['country', 'region', 'city'].flatMap((place) =>
    findColumns(tables, ({ meaning }) => meaning === place)
  );
  return start === 0 && places.length > 0
    ? { is: 'column', places: [places[0]] }
    : { is: 'word', word: 'where' };
}

/** The table or column with the longest name that begins here. */
function findNamed(terms: Term[], start: number, { tables }: Schema): [Read, number] | null {
  for (let length = Math.min(3, terms.length - start); length > 0; length--) {
    const said = terms
      .slice(start, start + length)
      .map(({ meaning }) => meaning)
      .join(' ');
    const table = tables.find(({ meaning }) => meaning === said);
    if (table) return [{ is: 'table', table }, length];
    const places = findColumns(tables, ({ meaning }) => meaning === said);
    if (places.length > 0) return [{ is: 'column', places }, length];
  }
  // "Weight" is enough for a column named weight_kg.
  const [word] = terms.slice(start).map(({ meaning }) => meaning);
  const places = isStructure(word)
    ? []
    : findColumns(tables, ({ meaning, kind }) => kind !== 'text' && meaning.split(' ').includes(word));
  return places.length > 0 ? [{ is: 'column', places }, 1] : null;
}

const findColumns = (tables: Table[], fits: (column: Column) => boolean): Place[] =>
  tables.flatMap((table) =>
    table.columns
      .filter((column) => column.name !== 'name' && column.kind !== 'other' && !/(^|_)id$/i.test(column.name))
      .filter(fits)
      .map((column) => ({ table, column }))
  );

/** Runs of up to four unknown words, the longest first, which may be something that a column holds. */
export function unknownRuns(
  mentions: Mention[]
): { start: number; length: number; said: string; raw: string }[] {
  const runs = [];
  for (let length = 4; length > 0; length--)
    for (let start = 0; start + length <= mentions.length; start++) {
      const run = mentions.slice(start, start + length);
      const said = run.flatMap((mention) => (mention.is === 'unknown' ? mention.meaning : []));
      if (said.length === length)
        runs.push({ start, length, said: said.join(' '), raw: run.map(({ raw }) => raw).join(' ') });
    }
  return runs;
}

/** Replaces unknown words by the values that they name. */
export function recognizeValues(mentions: Mention[], stored: StoredValue[]): Mention[] {
  const meanings = stored.map(({ value }) => meaningOf(value));
  const read: Mention[][] = mentions.map((mention) => [mention]);
  for (const { start, length, said, raw } of unknownRuns(mentions)) {
    const isPartOfName = mentions
      .slice(start, start + length)
      .some((each, at) => read[start + at][0] !== each);
    if (isPartOfName) continue;
    const wanted = [said, meaningOf(raw)];
    const found = stored.filter((_, index) => wanted.includes(meanings[index]));
    if (found.length > 0) read.fill([], start, start + length)[start] = [{ is: 'value', found, raw }];
  }
  return read
    .flat()
    .map((mention) =>
      mention.is === 'unknown' && isStructure(mention.meaning)
        ? { is: 'word', word: mention.meaning, raw: mention.raw }
        : mention
    );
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
