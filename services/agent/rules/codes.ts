import type { Column, Schema, Table } from '../catalogue.ts';
import type { ReadResult } from './database.ts';
import type { Place, StoredValue } from './mentions.ts';
import { toldBy } from './shortForms.ts';
import { NUMBERED_DATE } from './spelledOut.ts';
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
const DAY = /^(19|20)\d\d(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])$/;

/** What says something else of nearly every row */
const SINGULAR =
  /name|title|description|note|comment|remark|text|url|email|phone|mobile|fax|address|street|contact/;

/** Above this, a column has more values than were read. */
const MOST_VALUES = 39;
/** So many columns have their values in one answer. */
const inParts = (places: Place[]): Place[][] =>
  places.length > 25 ? [places.slice(0, 25), ...inParts(places.slice(25))] : [places];

/** Tells what the columns of an old system hold by their values: days, yes or no, keys of other rows, or codes. */
export async function readCodes(
  schema: Schema,
  { write, categories, facts }: StatementWriter,
  read: (statement: Statement) => Promise<ReadResult | { error: string }>
): Promise<void> {
  const codes = findCodes(schema);
  const places = schema.tables.flatMap((table) => table.columns.map((column) => ({ table, column })));
  const isOld = places.some(({ column }) => column.stored !== column.name);
  const own = places.filter(({ table }) => table !== codes);
  const isDescribed = ({ table, column: { meaning } }: Place) =>
    meaning === 'description' &&
    table.columns.some((column) => isKey({ table, column }) && isCode({ table, column }));
  const coded = own.filter(
    (place) =>
      isCode(place) ||
      (isOld && place.column.kind === 'text' && (isDescribed(place) || !SINGULAR.test(place.column.name)))
  );
  const counted = own.filter(
    ({ column: { kind, type, name } }) =>
      isOld && kind === 'number' && /int/i.test(type) && !/_number$/.test(name)
  );

  const valuesOf = new Map<Column, string[]>();
  for (const group of [...inParts(coded), ...inParts(counted)]) {
    const held = group.length > 0 ? await read(categories(group)) : { records: [] };
    if ('error' in held) return;
    group.forEach(({ column }, index) => {
      const values = held.records.filter(({ place, value }) => Number(place) === index && value !== null);
      valuesOf.set(column, [...new Set(values.map(({ value }) => String(value).trim()))]);
    });
  }

  for (const place of counted) {
    const { column } = place;
    const days = valuesOf.get(column)!.filter((value) => value !== '0');
    if (/smallint|tinyint/i.test(column.type) && valuesOf.get(column)!.sort().join() === '0,1')
      column.kind = 'flag';
    const told = toldBy(column.name.split('_').at(-1)!);
    if (told === 'kind') coded.push(place);
    if (column.kind === 'number' && told !== 'amount') column.kind = told === 'kind' ? 'text' : 'other';
    if (days.length > 0 && days.every((value) => DAY.test(value)))
      Object.assign(column, { kind: 'date', type: `${NUMBERED_DATE}|null`, isNullable: true });
  }

  // What many tables have alike, and where few rows say D or X, tells that these are gone.
  for (const { column } of coded) {
    const values = valuesOf.get(column)!.filter(Boolean);
    const gone = values.find((value) => /^[dx]$/i.test(value));
    const same = coded.filter((each) => each.column.stored === column.stored);
    if (gone && values.length === 2 && same.length > 2)
      Object.assign(column, { name: 'deleted', meaning: 'deleted', kind: 'flag', yes: gone });
  }

  if (isOld && facts) await readFacts(own, facts, read);

  const kinds = codes ? await readKinds(codes) : [];
  for (const { table, column } of coded) {
    const values = valuesOf.get(column)!;
    if (column.yes) continue;
    if (isDescribed({ table, column })) {
      const key = table.columns.find((each) => isKey({ table, column: each }))!;
      table.isNumbered = values.length < valuesOf.get(key)!.length;
      continue;
    }
    const told = values.filter(Boolean);
    const yes = values.find((value) => /^[yjtx1]$/i.test(value));
    if (yes && YES_AND_NO.test([yes, ...values.filter((value) => value !== yes)].join())) {
      Object.assign(column, { kind: 'flag', yes });
      continue;
    }
    const fitting = kinds.filter(({ codes }) => told.every((value) => codes.has(value)));
    const named = fitting.filter(({ kind }) => lettersOf(kind) === lettersOf(column.stored));
    const [meant, ...others] = named.length > 0 ? named : fitting;
    const gone =
      told.length < 3 &&
      others.length === 0 &&
      told.find((value) => /^delete/i.test(meant?.codes.get(value) ?? ''));
    if (gone) Object.assign(column, { name: 'deleted', meaning: 'deleted', kind: 'flag', yes: gone });
    else if (told.length > 1 && meant && others.length === 0) column.codes = meant.codes;
    else if (told.length > 1 && fitting.length === 0 && !isKey({ table, column }))
      refer({ table, column }, told);
  }
  // Nobody asks for the codes themselves.
  if (codes && coded.some(({ column }) => column.codes)) codes.columns = [];

  async function readKinds(table: Table): Promise<{ kind: string; codes: Map<string, string> }[]> {
    const rows = { table, filters: [], periods: [], asked: table.columns, isChart: false, limit: 1000 };
    const told = await read(write(rows));
    if ('error' in told) return [];
    const byKind = new Map<string, Map<string, string>>();
    for (const row of told.records) {
      const [kind, code, text] = table.columns.map(({ name }) => String(row[name]).trim());
      byKind.set(kind, (byKind.get(kind) ?? new Map()).set(code, text));
    }
    return [...byKind].map(([kind, codes]) => ({ kind, codes }));
  }

  /** What holds nothing but keys of one table refers to it, whatever it is called. */
  function refer({ table: from, column }: Place, values: string[]): void {
    const found = own.filter((place) => {
      const keys = valuesOf.get(place.column) ?? [];
      const isWhole = keys.length < MOST_VALUES && place.table !== from && place.column.type === column.type;
      return isWhole && isKey(place) && values.every((value) => keys.includes(value));
    });
    const isKnown = schema.references.some((each) => each.from === from && each.column === column.name);
    if (isKnown || found.length !== 1) return;
    const [{ table: to, column: key }] = found;
    schema.references.push({
      from,
      column: column.name,
      to,
      toColumn: key.name,
      role: column.meaning,
      isDeclared: false
    });
    from.belongsTo.push(to);
  }
}

/** More would make one statement too long. */
const MOST_FACTS = 200;

/** Learns what dates, numbers and marks are like: names alone would let a day of delivery pass for one of deletion. */
async function readFacts(
  all: Place[],
  facts: NonNullable<StatementWriter['facts']>,
  read: (statement: Statement) => Promise<ReadResult | { error: string }>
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

const isKey = ({ table, column }: Place): boolean => table.primaryKey.join() === column.name;

/** What the codes of all columns stand for, as if the columns held it. */
export const decoded = (places: Place[]): StoredValue[] =>
  places.flatMap((place) =>
    [...(place.column.codes ?? [])].map(([value, called]) => ({ place, value, called }))
  );
