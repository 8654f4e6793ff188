import type { Column, Schema, Table } from '../catalogue.ts';
import { isFreeText } from './conventions/labels.ts';
import { isHappening } from './conventions/people.ts';
import { putPlainly } from './idioms.ts';
import {
  findSimilar,
  isPeople,
  isStructure,
  meaningOf,
  nearTo,
  readTerms,
  splitWords,
  widerThan,
  type Term
} from './lexicon.ts';
import type { StoredValue } from './storedValues.ts';
import { findCalled, findColumns, findNamed } from './names.ts';
import {
  join,
  readPeriod,
  RECURRING,
  resolve,
  startOf,
  UNITS,
  type Period,
  type Recurring,
  type Unit
} from './periods.ts';

export interface Place {
  table: Table;
  column: Column;
}

/** A piece of a question, as this database understands it. */
export type Mention = {
  raw: string;
  /** It is told of something that has it: "with", "have". */
  isHad?: boolean;
  /** Where somebody or something came from, or went to. */
  way?: 'from' | 'to';
} & (
  | { is: 'table'; table: Table }
  /** Several tables may have a column of this name. */
  | { is: 'column'; places: Place[] }
  | { is: 'value'; found: StoredValue[] }
  | { is: 'unit'; unit: Unit | Recurring }
  | { is: 'period'; period: Period }
  | { is: 'number'; number: number }
  /** How the rest belongs together: "most", "by", "average" … */
  | { is: 'word'; word: string }
  | { is: 'unknown'; meaning: string }
);

export function readQuestion(question: string, schema: Schema, today: string): Mention[] {
  // "Unpaid" is not paid, where the database tells what is.
  const apart = putPlainly(question).replace(/\bun([a-z]{4,})\b/gi, (word, known) =>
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
        way: /^(from|to)$/.exec(terms[start].lead)?.[0],
        isHad:
          /^(with|ha[sd]|have)\b/.test(terms[start].lead) ||
          (terms[start].lead === 'and' && before?.isHad === true)
      } as Mention);
    ({ lead } = terms[start]);
    start += length;
  }
  return mentions;
}

/** What stands between or before two times that are the ends of one. */
const UNTIL = /^(to|through)$/;

const BETWEEN = /^between$/;

const GOES_ON =
  /(?:\b(?:is|are|will)\b|'s\b).*\w{3}ing (?:\w+ )*on (?:\w+ )?\d|\b(?:will|do we have|due|(?:start|begin|end|open|arriv|expir|leav)(?:e?s?|ing)|(?:is|are) (?:\w+ )?(?:on|off|away))\b/i;

/** A day or month without a year is the latest such, unless it is told to be the next one, and that is not far. */
function ahead(period: Period, today: string): Period {
  const { relative, to = '' } = period;
  if (!relative || !('named' in relative) || to > today) return period;
  const next = resolve({ ...relative, back: -1 }, today);
  return next.from! < startOf('month', today, 8) ? next : period;
}

type Read = Mention extends infer M ? (M extends Mention ? Omit<M, 'raw' | 'isHad' | 'way'> : never) : never;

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

  // "Jobs per mechanic", "which mechanic finished the most jobs"
  const isRanked = /^(which|what)$/.test(terms[start].lead) && terms.some((term) => term.meaning === 'most');
  const isReferred = isRanked || (before?.is === 'word' && /^(by|not)$/.test(before.word));
  const named = findNamed(terms.slice(start), schema, isReferred);
  // What one has "to reorder" is no "reorder level".
  const isDone = terms[start].lead === 'to' && named?.[0].is === 'column' && isNumeric(named[0].places);
  const isBy = before?.is === 'word' && before.word === 'by';
  const isOfKind =
    (isBy || (before?.is === 'word' && before.word === 'most')) &&
    /^(type|kind|sort)s? of$/.test(terms[start].lead);
  const kinds = isOfKind
    ? findColumns(schema.tables, (column) => column.kind === 'text' && column.meaning === `${meaning} type`)
    : [];
  if (kinds.length > 0) return [{ is: 'column', places: kinds }, 1];
  if (isOfKind && named?.[0].is === 'table')
    return [kindOf(named[0].table) ?? { is: 'unknown', meaning }, named[1]];
  // How many persons there are of each is asked by a number of them: "for 4 people".
  const isHeads = meaning === 'who' && named?.[0].is === 'column' && isNumeric(named[0].places);
  if (named && !isDone && !(isHeads && before?.is !== 'number')) return named;
  const unit = [...UNITS, ...RECURRING].find((each) => each === meaning);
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
  const isKind = ({ meaning }: { meaning: string }) =>
    /^(?!fee|payment|price).*\b(type|kind|category|class|group|reason)$/.test(meaning);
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

/** Takes words that name nothing here for what they are nearest to: those who taught gave lessons. */
export function loosen(mentions: Mention[], schema: Schema): Mention[] {
  const tables = mentions.flatMap((mention) => (mention.is === 'table' ? mention.table : []));
  return mentions.map((mention): Mention => {
    const { raw, isHad } = mention;
    if (
      mention.is === 'column' &&
      isSeveral(raw) &&
      mention.places.every(({ column }) => column.kind === 'text')
    ) {
      // "Jobs" are work orders, and not what a work order says was the job.
      const rows = nearTo(raw)
        .flatMap((meaning) => findCalled(meaning, schema) ?? [])
        .find((each) => each.is === 'table' && isHappening(each.table));
      return rows ? { ...rows, raw, isHad } : mention;
    }
    if (mention.is !== 'unknown') return mention;
    const near = nearTo(raw);
    // Books may be titles, but nothing is what others are called, and who does something is no day on which it is done.
    const isOther = (places: Place[]) =>
      places.some(isFreeText) ||
      near.some(isPeople) ||
      places.some(({ table, column }) => column.kind === 'text' && isHappening(table));
    const wider = widerThan(raw).flatMap((meaning) => findCalled(meaning, schema) ?? []);
    const found = [
      ...near.flatMap((meaning) => findCalled(meaning, schema) ?? []),
      // A car is any vehicle only where nothing tells cars from vans, or the question does.
      ...wider.filter((each) => each.is === 'table' && !isOfOpenKind(each.table, mentions))
    ].filter((each) => each.is === 'table' || !isOther(each.places));
    const named = found.find((each) => each.is === 'table' && tables.includes(each.table));
    // Orders that came in are all orders, but patients who came in had appointments.
    const isMere = near.includes('had') && (found.length === 0 || tables.some(isHappening));
    const told = named ?? (isMere ? { is: 'word' as const, word: 'had' } : found[0]);
    return told ? { ...told, raw, isHad } : mention;
  });
}

function isOfOpenKind(table: Table, mentions: Mention[]): boolean {
  const kind = kindOf(table);
  const isTold = (place: Place) =>
    kind?.is === 'column'
      ? kind.places[0].column === place.column
      : kind?.is === 'table' && kind.table === place.table;
  return (
    kind !== null &&
    !mentions.some(
      (mention) =>
        (mention.is === 'value' && mention.found.some(({ place }) => isTold(place))) ||
        (mention.is === 'column' && mention.places.some(isTold))
    )
  );
}

const isSeveral = (raw: string): boolean => /[a-rt-z]s$/i.test(raw);

/** What is asked of one row: its price, its phone number. */
export const isDetail = (mention: Mention | undefined): boolean =>
  mention?.is === 'column' &&
  mention.places.every(({ column }) => /\b(price|phone|email|address|cost|stock)$/.test(column.meaning));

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
