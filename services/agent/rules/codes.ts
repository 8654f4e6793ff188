import type { Column, Schema, Table } from '../catalogue.ts';
import type { ReadResult } from './database.ts';
import { isPeople } from './lexicon.ts';
import type { Place } from './mentions.ts';
import type { StoredValue } from './storedValues.ts';
import { isMarkWord, toldBy } from './shortForms.ts';
import type { Statement, StatementWriter } from './statement.ts';

/** The one table in which old systems keep what all their codes mean: kind, code and text. */
const findCodes = ({ tables }: Schema): Table | undefined =>
  tables.find(
    ({ columns, primaryKey }) =>
      columns.length === 3 && primaryKey.length !== 1 && columns.every(({ kind }) => kind === 'text')
  );

/** Single letters and the like, which only their makers can read. */
export const isCode = ({ column: { type } }: Place): boolean => /^char(acter)?\b(?! varying)/i.test(type);

/** How yes and no are written where there is no better type for them. */
const YES_AND_NO = /^(y,n|j,n|t,f|1,0|x,)$/i;

/** What says something else of nearly every row */
const SINGULAR =
  /name|title|description|note|comment|remark|text|url|email|phone|mobile|fax|address|street|contact/;

/** Above this, a column has more values than were read. */
const MOST_VALUES = 39;
/** So many columns have their values in one answer. */
const inParts = (places: Place[]): Place[][] =>
  places.length > 25 ? [places.slice(0, 25), ...inParts(places.slice(25))] : [places];

export type Read = (statement: Statement) => Promise<ReadResult | { error: string }>;

/** Tells what the columns of an old system hold by their values: yes or no, keys of other rows, or codes. */
export async function readCodes(
  schema: Schema,
  { write, categories, facts }: StatementWriter,
  read: Read,
  known = new Map<string, string[]>()
): Promise<void> {
  const codes = findCodes(schema);
  const all = schema.tables.flatMap((table) => table.columns.map((column) => ({ table, column })));
  const isOld = all.some(({ column }) => column.stored !== column.name);
  const own = all.filter(({ table }) => table !== codes);
  const counted = isOld ? own.filter(isNumber) : [];
  const coded = own.filter((place) => isCode(place) || (isOld && mayBeCode(place)));
  const heldBy = ({ table, column }: Place) => known.get(`${table.name} ${column.stored}`);
  const valuesOf = await readValues(
    [...coded, ...counted].filter((place) => !heldBy(place)),
    categories,
    read
  );
  if (!valuesOf) return;
  for (const place of [...coded, ...counted]) {
    const held = heldBy(place);
    if (held) valuesOf.set(place.column, held);
  }

  for (const { column } of counted) tellNumber(column, valuesOf.get(column)!);
  tellGone(coded, valuesOf);
  if (isOld && facts) {
    await readFacts(own, facts, read);
    referByNumbers(schema, own);
  }

  const kinds = codes ? await readKinds(codes, write, read) : [];
  const open = [...coded, ...counted].filter(({ column }) => column.kind === 'text');
  for (const place of open) {
    const { table, column } = place;
    const values = valuesOf.get(column)!;
    if (values.includes('')) Object.assign(column, { hasBlanks: true, isNullable: true });
    if (isDescribed(place)) {
      const key = table.columns.find((each) => isKey({ table, column: each }))!;
      table.isNumbered = values.length < valuesOf.get(key)!.length;
    } else if (!tellMark(column, values) && !tellCodes(column, values, kinds) && !isKey(place))
      refer(schema, place, own, valuesOf);
  }
  // Nobody asks for the codes themselves.
  if (codes && coded.some(({ column }) => column.codes)) codes.columns = [];
}

const isNumber = ({ column: { kind, type, name } }: Place): boolean =>
  /number|flag/.test(kind) && /int|num|dec/i.test(type) && !/_number$/.test(name);

const mayBeCode = (place: Place): boolean =>
  place.column.kind === 'text' && (isDescribed(place) || !SINGULAR.test(place.column.name));

/** Whether it describes what has a key that people may know it by. */
const isDescribed = ({ table, column: { meaning } }: Place): boolean =>
  meaning === 'description' &&
  table.columns.some((column) => isKey({ table, column }) && isCode({ table, column }));

const isKey = ({ table, column }: Place): boolean => table.primaryKey.join() === column.name;

type Values = Map<Column, string[]>;

export async function readValues(
  places: Place[],
  categories: StatementWriter['categories'],
  read: Read
): Promise<Values | null> {
  const values: Values = new Map();
  for (const group of inParts(places)) {
    const held = group.length > 0 ? await read(categories(group)) : { records: [] };
    if ('error' in held) return null;
    group.forEach(({ column }, index) => {
      const own = held.records.filter(({ place, value }) => Number(place) === index && value !== null);
      values.set(column, [...new Set(own.map(({ value }) => String(value).trim()))]);
    });
  }
  return values;
}

/** Numbers may be yes and no, or codes; and what stands for a customer is nothing to add up. */
function tellNumber(column: Column, values: string[]): void {
  const told = toldBy(column.name.split('_').at(-1)!);
  if (!values.every((value) => /^-?\d+$/.test(value))) return;
  if (
    /^(-1,0|0,1)$/.test(values.toSorted().join()) &&
    (/smallint|tinyint/i.test(column.type) || values.includes('-1'))
  )
    Object.assign(column, { kind: 'flag', ...(values.includes('-1') && { yes: '-1' }) });
  else if (column.kind === 'flag') return;
  else if (/(^|_)time$/.test(column.name))
    Object.assign(column, {
      kind: 'other',
      type: values.some((value) => value.length > 4) ? 'HHMMSS' : 'HHMM'
    });
  else if (told === 'row') column.kind = 'other';
  // "Sum insured" is no insurance.
  else if (told === 'kind' && (values.length < MOST_VALUES || /int/i.test(column.type))) column.kind = 'text';
}

const markDeleted = (column: Column, yes: string) =>
  Object.assign(column, { name: 'deleted', meaning: 'deleted', kind: 'flag', yes });

/** What many tables have alike, and where few rows say D or X, tells that these are gone. */
function tellGone(coded: Place[], valuesOf: Values): void {
  for (const { column } of coded) {
    const values = valuesOf.get(column)!.filter(Boolean);
    const gone = values.find((value) => /^[dx]$/i.test(value));
    const same = coded.filter(
      ({ column: { name, stored } }) => stored === column.stored || name === column.name
    );
    if (gone && values.length === 2 && same.length > 2) markDeleted(column, gone);
  }
}

function tellMark(column: Column, values: string[]): boolean {
  // "D" of deleted ones, and nothing for all others
  const [only, ...more] = isMarkWord(column.name) ? values.filter(Boolean) : [];
  const isOnly = only !== undefined && more.length === 0 && values.length > 1;
  const yes = isOnly ? only : values.find((value) => /^[yjtx1]$/i.test(value));
  const isMark =
    isOnly ||
    (yes !== undefined && YES_AND_NO.test([yes, ...values.filter((value) => value !== yes)].join()));
  if (isMark) Object.assign(column, { kind: 'flag', yes });
  return isMark;
}

interface Kind {
  name: string;
  codes: Map<string, string>;
}

/** By the kind of codes that is called like the column, else by the only one that has all its values. */
function tellCodes(column: Column, values: string[], kinds: Kind[]): boolean {
  const told = values.filter(Boolean);
  const fitting = kinds.filter(({ codes }) => told.every((value) => codes.has(value)));
  const named = fitting.filter(({ name }) => lettersOf(name) === lettersOf(column.stored));
  const [meant, ...others] = named.length > 0 ? named : fitting;
  if (!meant || others.length > 0) return fitting.length > 0;
  const gone = told.length < 3 && told.find((value) => /^delete/i.test(meant.codes.get(value)!));
  if (gone) markDeleted(column, gone);
  else if (told.length > 1) column.codes = meant.codes;
  return true;
}

async function readKinds(table: Table, write: StatementWriter['write'], read: Read): Promise<Kind[]> {
  const rows = { table, filters: [], periods: [], asked: table.columns, isChart: false, limit: 1000 };
  const told = await read(write(rows));
  if ('error' in told) return [];
  const byName = new Map<string, Map<string, string>>();
  for (const row of told.records) {
    const [name, code, text] = table.columns.map((column) => String(row[column.name]).trim());
    byName.set(name, (byName.get(name) ?? new Map()).set(code, text));
  }
  return [...byName].map(([name, codes]) => ({ name, codes }));
}

/** What holds nothing but keys of one table refers to it, whatever it is called. */
function refer(schema: Schema, { table: from, column }: Place, own: Place[], valuesOf: Values): void {
  const values = valuesOf.get(column)!.filter(Boolean);
  const found = own.filter((place) => {
    const keys = valuesOf.get(place.column) ?? [];
    const isWhole = keys.length < MOST_VALUES && place.table !== from && place.column.type === column.type;
    return isWhole && isKey(place) && values.every((value) => keys.includes(value));
  });
  const isKnown = schema.references.some((each) => each.from === from && each.column === column.name);
  if (values.length < 2 || isKnown || found.length !== 1) return;
  const [{ table: to, column: key }] = found;
  const role = column.meaning;
  schema.references.push({ from, column: column.name, to, toColumn: key.name, role, isDeclared: false });
  from.belongsTo.push(to);
}

/** "Cno" of a policy is that of customers, where it lies between their numbers, and between no others that begin so. */
function referByNumbers(schema: Schema, own: Place[]): void {
  const keys = own.filter((place) => isKey(place) && place.column.kind === 'number' && place.column.facts);
  for (const { table: from, column } of own) {
    const [, initial] = /([a-z])_?(?:no|nr|num|nbr|id)$/i.exec(column.stored) ?? [];
    const { facts } = column;
    const isOpen = initial && facts && column.kind === 'number' && !isKey({ table: from, column });
    if (!isOpen || schema.references.some((each) => each.from === from && each.column === column.name))
      continue;
    const [found, ...others] = keys.filter(
      ({ table, column: key }) =>
        table !== from &&
        (table.label.startsWith(initial.toLowerCase()) ||
          (isPeople(column.meaning.replace(/ number$/, '')) && isPeople(table.meaning))) &&
        facts.least !== null &&
        (facts.least || key.facts!.least!) >= key.facts!.least! &&
        facts.greatest! <= key.facts!.greatest! &&
        facts.distinct <= key.facts!.distinct + 1
    );
    if (!found || others.length > 0) continue;
    const { table: to, column: key } = found;
    schema.references.push({
      from,
      column: column.name,
      to,
      toColumn: key.name,
      role: to.meaning,
      isDeclared: false
    });
    from.belongsTo.push(to);
    to.isReferredTo = true;
    column.kind = 'other';
  }
}

/** More would make one statement too long. */
const MOST_FACTS = 200;

/** Learns what dates, numbers and marks are like: names alone would let a day of delivery pass for one of deletion. */
async function readFacts(
  all: Place[],
  facts: NonNullable<StatementWriter['facts']>,
  read: Read
): Promise<void> {
  const places = all.filter(({ column }) => /date|number|flag/.test(column.kind)).slice(0, MOST_FACTS);
  const told = places.length > 0 ? await read(facts(places)) : { records: [] };
  if ('error' in told) return;
  const numberOf = (value: unknown) => (value === null ? null : Number(value));
  for (const { place, total, filled, different, least, greatest } of told.records)
    if (Number(total) > 0)
      places[Number(place)].column.facts = {
        filled: Number(filled) / Number(total),
        distinct: Number(different),
        least: numberOf(least),
        greatest: numberOf(greatest)
      };
}

/** `SC_PROB` is the kind of codes that `scprob` has. */
const lettersOf = (name: string): string => name.toLowerCase().replace(/[^a-z]/g, '');

/** What the codes of all columns stand for, as if the columns held it. */
export const decoded = (places: Place[]): StoredValue[] =>
  places.flatMap((place) =>
    [...(place.column.codes ?? [])].map(([value, called]) => ({ place, value, called }))
  );
