import type { Schema, Table } from '../catalogue.ts';
import type { ReadResult } from './database.ts';
import { isState } from './conventions.ts';
import type { Place, StoredValue } from './mentions.ts';
import type { Statement, StatementWriter } from './statement.ts';

/** The one table in which old systems keep what all their codes mean: kind, code and text. */
const findCodes = ({ tables }: Schema): Table | undefined =>
  tables.find(
    ({ columns, primaryKey }) =>
      columns.length === 3 && primaryKey.length !== 1 && columns.every(({ kind }) => kind === 'text')
  );

/** Single letters and the like, which only their makers can read. */
export const isCode = ({ column: { type } }: Place): boolean => /^char(acter)?\b(?! varying)/i.test(type);

/** Tells the columns that hold codes what those mean: by the one kind of codes that has all their values. */
export async function readCodes(
  schema: Schema,
  { write, categories }: StatementWriter,
  read: (statement: Statement) => Promise<ReadResult | { error: string }>
): Promise<void> {
  const table = findCodes(schema);
  const places = schema.tables.flatMap((each) => each.columns.map((column) => ({ table: each, column })));
  const coded = places.filter(
    (place) =>
      place.table !== table &&
      (isCode(place) || (isState(place.column) && place.column.stored !== place.column.name))
  );
  if (!table || coded.length === 0) return;
  const rows = { table, filters: [], periods: [], asked: table.columns, isChart: false, limit: 1000 };
  const [told, held] = [await read(write(rows)), await read(categories(coded))];
  if ('error' in told || 'error' in held) return;
  const kinds = new Map<unknown, Map<string, string>>();
  for (const row of told.records) {
    const [kind, code, text] = table.columns.map(({ name }) => row[name]);
    kinds.set(kind, (kinds.get(kind) ?? new Map()).set(String(code).trim(), String(text)));
  }
  coded.forEach(({ column }, index) => {
    const values = held.records.flatMap(({ place, value }) =>
      Number(place) === index && String(value ?? '').trim() ? String(value).trim() : []
    );
    const fitting = [...kinds.values()].filter((codes) => values.every((value) => codes.has(value)));
    if (values.length > 1 && fitting.length === 1) [column.codes] = fitting;
  });
  // Nobody asks for the codes themselves.
  if (coded.some(({ column }) => column.codes)) table.columns = [];
}

/** What the codes of all columns stand for, as if the columns held it. */
export const decoded = (places: Place[]): StoredValue[] =>
  places.flatMap((place) =>
    [...(place.column.codes ?? [])].map(([value, called]) => ({ place, value, called }))
  );
