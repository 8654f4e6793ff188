import type { Column, Reference, Schema, Table } from '../../catalogue.ts';
import { singular } from '../lexicon.ts';
import type { Place } from '../mentions.ts';
import { find, remember } from './columns.ts';
import { deletedOf, isState } from './states.ts';
import { dateOf } from './times.ts';

/** What people know rows by, and what is worth showing of them. */

/** People first, and firms that one deals with */
const PARTIES =
  'name,full_name,display_name,company_name,business_name,trading_name,legal_name,organization_name,organisation_name,last_name,surname,family_name,lname'.split(
    ','
  );
const NAMES =
  'company,organization,organisation,title,headline,label,username,user_name,login,nickname,registration,registration_number,registration_no,reg_no,license_plate,licence_plate,number_plate,plate_number,plate_no,plate,email'.split(
    ','
  );

/** What things go by that nobody gave a name. */
const THINGS = 'description,text,designation,model,model_name'.split(',');
const NUMBERS = 'number,no,code,reference,ref,serial_number,serial_no'.split(',');

/** The column that people know a row by: "dept_name" of a department, "country" of a country, or a usual name. */
export const nameOf = remember((table): string | undefined => {
  if (table.isNumbered) return table.primaryKey[0];
  const label = singular(table.label).toLowerCase();
  const isOwn = (name: string) => {
    const [, word] = /^(\w{3,}?)_?(?:name|title|description)$/i.exec(name.toLowerCase()) ?? [];
    // "Dept" is short for department.
    return word && new RegExp(`(^|_)${[...word].join('.*')}`).test(label);
  };
  const own = table.columns.find(({ name, kind }) => kind === 'text' && isOwn(name))?.name;
  // A company that only some customers have is the name of none.
  const ofAll = { ...table, columns: table.columns.filter(({ isNullable }) => !isNullable) };
  // What happened is described too, but known by its time.
  const isThing = dateOf(table) === undefined;
  const name =
    own ??
    find(table, label, label.replace(/^.*_/, '')) ??
    find(ofAll, ...PARTIES) ??
    find(table, ...PARTIES, ...NAMES) ??
    (isThing
      ? find(table, ...THINGS, ...NUMBERS.map((number) => `${label}_${number}`), ...NUMBERS)
      : undefined);
  return table.columns.some((column) => column.name === name && column.kind === 'text') ? name : undefined;
});

export const isNameOf = ({ table, column }: Place): boolean => column.name === nameOf(table);

const SURNAMES = ['last_name', 'surname', 'family_name', 'lname'];

/** What people are called before the name that they are listed by. */
export const firstNameOf = (table: Table): string | undefined =>
  nameOf(table) === find(table, ...SURNAMES)
    ? find(table, 'first_name', 'given_name', 'given_names', 'forename', 'fname')
    : undefined;

export const keyOf = (table: Table): string =>
  table.primaryKey[0] ?? find(table, 'id', '_id') ?? table.columns[0].name;

const SINGULAR = /note|comment|description|url|email|phone|password|token|hash|reference|_number$/i;

/** Names and notes, which say something else of nearly every row. */
export const isFreeText = ({ table, column }: { table: Table; column: Column }): boolean =>
  column.name === nameOf(table) || SINGULAR.test(column.name);

/** Whether a column tells one row from all others: its name, or what it is numbered with. */
export const marksRow = (place: Place): boolean =>
  isNameOf(place) ||
  place.column.name === keyOf(place.table) ||
  /(number|_no|registration|plate|reference|serial|sku|isbn|barcode|email|_code|_ref|^code|^ref)$/i.test(
    place.column.name
  );

/** What people have on their papers: an order's number or a parcel's tracking code, and not its key. */
export const numberOf = remember(
  (table): string | undefined =>
    find(table, ...NUMBERS.flatMap((word) => [`${singular(table.label)}_${word}`, word])) ??
    table.columns.find(
      ({ kind, name }) =>
        kind === 'text' &&
        /(^|_)(number|no|code|ref|reference)$|[a-z](Number|No|Code|Ref|Reference)$/.test(name) &&
        !OF_OTHERS.test(name)
    )?.name
);

/** Numbers and codes that many rows share, or that people have. */
const OF_OTHERS =
  /phone|mobile|fax|tel|vat|tax|bank|account|card|zip|post|country|currency|status|type|kind|group|category|colou?r|discount|promo|coupon|voucher|room|flat|house|street|seat|licen[cs]e|passport/i;

/** What tells which row is meant, where it may have no name. */
export const markOf = (table: Table): string => nameOf(table) ?? numberOf(table) ?? keyOf(table);

/** What a list tells of its rows: their own columns, and the names of those whom they belong to. What is asked comes first. */
export function toShow({ references }: Schema, table: Table, asked: Column[]) {
  const isAsked = ({ column }: Reference) => asked.some(({ name }) => name === column);
  const owners = references
    .filter((step) => step.from === table && nameOf(step.to) && (step.to !== table || isAsked(step)))
    .toSorted((a, b) => Number(isAsked(b)) - Number(isAsked(a)));
  const own = asked.filter(({ name }) => !owners.some(({ column }) => column === name));
  const columns = columnsToShow(table, own);
  // A copy has no name of its own, but a title.
  const copies = references.filter(
    ({ from, to }) => from === table && /\bcopy$/.test(to.meaning) && !nameOf(to)
  );
  const titles = copies.flatMap((copy) => {
    const title = references.find(({ from, to }) => from === copy.to && nameOf(to));
    return title ? [copy, title] : [];
  });
  return { columns, owners: owners.slice(0, MOST_SHOWN - columns.length), titles };
}

/** In all. */
const MOST_SHOWN = 8;

/** What is worth showing of a table's rows: no keys, no long or nested values. */
function columnsToShow(table: Table, asked: Column[]): Column[] {
  const [name, number, key] = [nameOf(table), numberOf(table), keyOf(table)];
  const isPlain = (column: Column) =>
    column.kind !== 'other' &&
    column.name !== key &&
    column !== deletedOf(table) &&
    !isFreeText({ table, column }) &&
    !/_id$/i.test(column.name);
  // Who has no name is told by what is written of it.
  const isFirst = (column: Column) =>
    column.name === number ||
    (column.name === (name ?? (number ? undefined : key)) && column.kind !== 'other') ||
    ((!name || table.isNumbered) && column.meaning === 'description');
  const first = table.columns.filter(isFirst);
  const others = [isState, isPlain].flatMap((isMeant) => table.columns.filter(isMeant));
  return [...new Set([...first, ...asked, ...others])].slice(0, 6);
}
