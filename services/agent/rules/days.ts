import { readSchema, type Column, type DatabaseInfo, type Table } from '../catalogue.ts';
import { readValues, type Read } from './codes.ts';
import type { Place } from './mentions.ts';
import { DAY } from './oldTables.ts';
import type { Period } from './periods.ts';
import type { StatementWriter } from './statement.ts';

/** How old systems write a day with digits alone, the surest first; `C` is 1 from the year 2000 on, `JJJ` the day of a year. */
const FORMS = {
  YYYYMMDD: /^(?<year>1[89]\d\d|2[01]\d\d)(?<month>\d\d)(?<day>\d\d)$/,
  YYYYMM: /^00(?<year>19\d\d|20\d\d)(?<month>\d\d)$/,
  YYMMDD: /^00(?<year>\d\d)(?<month>\d\d)(?<day>\d\d)$/,
  CYYMMDD: /^0(?<year>[01]\d\d)(?<month>\d\d)(?<day>\d\d)$/,
  DDMMYYYY: /^(?<day>\d\d)(?<month>\d\d)(?<year>19\d\d|20\d\d)$/,
  MMDDYYYY: /^(?<month>\d\d)(?<day>\d\d)(?<year>19\d\d|20\d\d)$/,
  DDMMYY: /^00(?<day>\d\d)(?<month>\d\d)(?<year>\d\d)$/,
  MMDDYY: /^00(?<month>\d\d)(?<day>\d\d)(?<year>\d\d)$/,
  CYYJJJ: /^00(?<year>1\d\d)(?<date>\d{3})$/,
  YYYYJJJ: /^0(?<year>19\d\d|20\d\d)(?<date>\d{3})$/
};
type Form = keyof typeof FORMS;
const ALL_FORMS = Object.keys(FORMS) as Form[];

/** Years of two digits are from 1940 on, as those who wrote them had it. */
const century = (year: string) => `CASE WHEN ${year} < 40 THEN 20000000 ELSE 19000000 END`;

/** Makes a number like 20250131 of each, or 2025031; null of what is no day, as 0 and 99999999 are none. */
const NUMBERS: Record<Form, [least: number, greatest: number, number: string]> = {
  YYYYMMDD: [18000101, 21991231, '$'],
  CYYMMDD: [101, 1991231, '$ + 19000000'],
  YYYYMM: [180001, 219912, '$ * 100 + 1'],
  YYMMDD: [101, 991231, `$ + CASE WHEN $ < 400000 THEN 20000000 ELSE 19000000 END`],
  DDMMYYYY: [1011800, 31122199, '$ % 10000 * 10000 + floor($ / 10000.0) % 100 * 100 + floor($ / 1000000.0)'],
  MMDDYYYY: [1011800, 12312199, '$ % 10000 * 10000 + floor($ / 10000.0)'],
  DDMMYY: [
    10100,
    311299,
    `$ % 100 * 10000 + floor($ / 100.0) % 100 * 100 + floor($ / 10000.0) + ${century('$ % 100')}`
  ],
  MMDDYY: [10100, 123199, `$ % 100 * 10000 + floor($ / 100.0) + ${century('$ % 100')}`],
  CYYJJJ: [1, 199366, '$ + 1900000'],
  YYYYJJJ: [1800001, 2199366, '$']
};

/** The number that a day of this type stands for, in SQL, and whether it counts the days of a year. */
export function numberOfDay(type: string, column: string, toNumber: string) {
  const [, isText, form] = /^date\((text )?([A-Z]+)/.exec(type) ?? [];
  if (!form) return undefined;
  const [least, greatest, number] = NUMBERS[form as Form];
  const value = isText ? toNumber.replace('$', column) : column;
  return {
    number: `CASE WHEN ${value} BETWEEN ${least} AND ${greatest} THEN ${number.replaceAll('$', value)} END`,
    isOfYear: form.endsWith('JJJ')
  };
}

/** Where numbers follow one another as the days do, and the first of a month is that month. */
const WRITTEN: Partial<Record<string, (day: number) => number>> = {
  'date(YYYYMMDD)': (day) => day,
  'date(CYYMMDD)': (day) => day - 19000000,
  'date(YYMMDD)': (day) => day % 1000000,
  'date(YYYYMM)': (day) => (day % 100 === 1 ? (day - 1) / 100 : NaN)
};

/** The numbers that a time lies between: lighter to look for than days. None where they start anew in it, or it is open. */
export function numbersWithin(
  type: string,
  { from, to }: Period
): [since: number, until: number] | undefined {
  const written = WRITTEN[type.replace(/\|null$/, '')];
  const [since, until] = [from, to].map((day) => (day && written?.(Number(day.replaceAll('-', '')))) || NaN);
  return since < until ? [since, until] : undefined;
}

/** The minutes of a day that an hour like 1430 or 143005 tells beside it, in SQL. */
export function minutesBeside({ columns }: Table, { name, type }: Column, own: (name: string) => string) {
  const hour = columns.find((each) => /^HHMM/.test(each.type) && each.name === name.replace(/date$/, 'time'));
  if (!hour || !type.startsWith('date(')) return undefined;
  const time = hour.type === 'HHMM' ? own(hour.name) : `floor(${own(hour.name)} / 100.0)`;
  return `floor(${time} / 100.0) * 60 + ${time} % 100`;
}

/** Nothing, or never */
const NO_DAY = /^(0*|9+)$/;
/** Fewer may be anything. */
const FEW = 5;

/** How all these values can be read. Taken the wrong way round, days would be years, and there would be more of them. */
function formOf(values: string[], forms: Form[]): Form | undefined {
  const days = values.filter((value) => !NO_DAY.test(value));
  const [best] = forms
    .flatMap((form) => {
      const found = days.map((day) => FORMS[form].exec(day.padStart(8, '0'))?.groups);
      const isDay = found.every(
        (each) => each && within(each.month, 12) && within(each.day, 31) && within(each.date, 366)
      );
      return isDay ? { form, years: new Set(found.map((each) => each!.year)).size } : [];
    })
    .sort((a, b) => a.years - b.years);
  return days.some(({ length }) => length > 4) ? best?.form : undefined;
}

const within = (digits: string | undefined, most: number): boolean =>
  digits === undefined || (Number(digits) > 0 && Number(digits) <= most);

/** What says how many there are, or which one it is, and never when */
const NO_DATE = /(no|nr|num|nbr|_id|cod|cd|amt|qty|prc|price|amount)$/i;

/** Tells which numbers and texts of an old system are days, as their values say it: short names are read by what they hold. */
export async function findDays(
  info: DatabaseInfo,
  { categories }: Pick<StatementWriter, 'categories'>,
  read: Read
): Promise<{ info: DatabaseInfo; known?: Map<string, string[]> }> {
  const all = readSchema(info)
    .tables.filter(({ isView }) => !isView)
    .flatMap((table) => table.columns.map((column) => ({ table, column })));
  const isCalledSo = ({ column }: Place) => DAY.test(column.name) && /number|text/.test(column.kind);
  if (!all.some(isCalledSo) && all.some(({ column }) => column.kind === 'date')) return { info };
  const places = all.filter((place) =>
    place.column.kind === 'text' ? isCalledSo(place) : /int|num|dec/i.test(place.column.type)
  );
  const values = await readValues(places, categories, read);
  if (!values) return { info };
  // "31.12.2025", but no amount
  const valuesOf = (column: Column) =>
    values
      .get(column)!
      .map((value) => (column.kind === 'text' ? value.replace(/(?<=\d\d)[-./](?=\d\d)/g, '') : value));
  // One system writes all its days alike.
  const usual = places.filter(isCalledSo).flatMap(({ column }) => formOf(valuesOf(column), ALL_FORMS) ?? []);
  const types = new Map(
    places.flatMap((place) => {
      const { table, column } = place;
      const held = valuesOf(column);
      // What has cents is the key of nothing.
      if (column.kind === 'number' && held.some((value) => value.includes('.')))
        return [[`${table.name} ${column.name}`, column.type.replace(/num\w*/i, 'decimal')]];
      if (NO_DATE.test(column.name)) return [];
      const form =
        formOf(held, ['YYYYMMDD', ...usual]) ??
        (held.length >= FEW ? formOf(held, ['YYYYMM']) : undefined) ??
        (isCalledSo(place) && held.every((value) => NO_DAY.test(value)) ? 'YYYYMMDD' : undefined);
      const isText = column.kind === 'text';
      return form ? [[`${table.name} ${column.name}`, `date(${isText ? 'text ' : ''}${form})|null`]] : [];
    })
  );
  const known = new Map(
    places.map(({ table, column }) => [`${table.name} ${column.name}`, values.get(column)!])
  );
  const dated = {
    ...info,
    databases: info.databases.map((database) => ({
      ...database,
      collections: database.collections.map(({ schema, ...collection }) => ({
        ...collection,
        schema: schema && {
          ...schema,
          fields: schema.fields.map((field) => {
            const type = types.get(`${collection.name} ${field.name}`);
            return type ? { ...field, types: type.split('|') } : field;
          })
        }
      }))
    }))
  };
  return { info: dated, known };
}
