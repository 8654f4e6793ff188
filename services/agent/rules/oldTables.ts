import type { DatabaseInfo } from '../catalogue.ts';

type Collection = DatabaseInfo['databases'][number]['collections'][number];
export type Field = NonNullable<Collection['schema']>['fields'][number];

/** A table of an old system, and what its whole database tells of it. */
export interface OldTable {
  name: string;
  /** Its name without what all of them are called, and without that it is a table. */
  label: string;
  /** What the names of its own columns begin with. */
  prefix: string;
  fields: Field[];
  /** What its rows are numbered with, where that is one column. */
  key?: Field;
}

/** What names begin or end with to tell that they are tables, and of which kind. */
const TABLE_KIND =
  /^(tbl|tb|t|dim|fact|fct|vw|v|mst|trn|trx|ref)_(?=.)|^tbl(?=[A-Z])|_(t|tb|tbl|tab|rec|file|hdr|hd|head|header|mst|mstr|mas|mast|master|code|hist)$|(?<=[a-z]{3})(hdr|hd|mst|mstr|mas|mast|mastr|master|fil|cod|trans?)$|(?<=[a-z]{4})tr$/gi;

/** How columns end that hold keys. */
const KEY = /(?<=.)_?(no|nr|num|nbr|n|id|cd|cod|code|cde|key|ref|init)$/i;
/** Without the table's own prefix, a key may be called this alone. */
const BARE_KEY = /^(no|nr|num|nbr|id|cd|cod|code|cde|key|ref|typ|type)$/;

/** How columns end that number the lines of something. */
const LINE = /(ln|lin|line|seq)(_?n[or])?$/i;

/** How columns end that hold days, whatever their type. */
export const DAY = /(date|dat|dte|dt|ymd|dob)$|^(date|dat|dt)_|(^|_)since$|^dtm[A-Z]/i;

export function readOldTables(info: DatabaseInfo): OldTable[] {
  const collections = info.databases.flatMap((database) => database.collections);
  const labels = labelsOf(collections.map(({ name }) => name.split('.').at(-1)!));
  const firsts = collections.map(({ schema }) => schema?.fields[0]?.name);
  const tables = collections.map(({ name, schema }, index): OldTable => {
    const fields = schema?.fields ?? [];
    const own = fields.filter(
      (field) => !firsts.some((first, other) => other !== index && first === field.name)
    );
    const { primaryKey = [] } = schema ?? {};
    const key = fields.find((field) => primaryKey.join() === field.name);
    return {
      name,
      label: labels[index],
      prefix: prefixOf(own.length > 2 ? own : fields),
      fields,
      key
    };
  });
  const isDeclared = collections.some(({ schema }) => schema?.primaryKey?.length);
  if (!isDeclared) {
    for (const table of tables) {
      const [first, second] = table.fields;
      const isOfLines = second && LINE.test(second.name);
      if (!isOfLines && isKey(first, table, tables)) table.key = first;
    }
    for (const { key } of tables) if (key) leaveToOwner(key, tables);
  }
  for (const table of tables) {
    const [begin] = /^[a-z\d]+_/i.exec(table.key?.name ?? '') ?? [];
    if (!table.prefix && begin) table.prefix = begin.toLowerCase();
  }
  return tables;
}

/** The first column numbers the rows where it is called so, or like the table, or as others call what they refer to. */
function isKey(first: Field | undefined, table: OldTable, tables: OldTable[]): boolean {
  if (!first) return false;
  const own = ownName(first, table).toLowerCase();
  const isSame = (other: OldTable) =>
    other.fields.slice(1).some((field) => ownName(field, other).toLowerCase() === own);
  return (
    KEY.test(first.name) ||
    isShortOf(own, table.label) ||
    isShortOf(table.label, own) ||
    (!BARE_KEY.test(own) &&
      !/date|text/i.test(first.types[0]) &&
      !DAY.test(own) &&
      !tables.some((other) => other !== table && lettersOf(other.label) === own) &&
      tables.some((other) => other !== table && isSame(other)))
  );
}

/** Lines begin with the number of what they belong to, which numbers the rows of one table alone. */
function leaveToOwner(key: Field, tables: OldTable[]): void {
  const isSame = (table: OldTable) =>
    table.key !== undefined &&
    (table.key.name === key.name || (ownName(table.key, table).toLowerCase() === own && !BARE_KEY.test(own)));
  const own = ownName(
    key,
    tables.find((table) => table.key === key)!
  ).toLowerCase();
  const same = tables.filter(isSame);
  if (same.length < 2) return;
  const stem = own.replace(KEY, '');
  const named = same
    .filter(({ label }) => isShortOf(stem, label) || isShortOf(key.name.replace(KEY, ''), label))
    .sort((a, b) => a.label.length - b.label.length);
  const masters = same.filter(({ name }) => /(mst|mstr|mas|mast|mastr|master|hdr|hd)$/i.test(name));
  const owner = named[0] ?? (masters.length === 1 ? masters[0] : undefined);
  for (const table of same) if (table !== owner) table.key = undefined;
}

/** The table that a column refers to: it has the name of that table's key, or of the table itself, and its type. */
export function referenceOf(
  field: Field,
  table: OldTable,
  tables: OldTable[],
  isCalled: (short: string, other: OldTable) => boolean
): OldTable | undefined {
  if (field === table.key) return undefined;
  const [name, own] = [field.name, ownName(field, table)].map(lettersOf);
  const others = tables.filter((each) => each !== table && each.key && typeOf(each.key) === typeOf(field));
  const same = others.filter(({ key }) => [name, own].includes(lettersOf(key!.name)));
  const stem = own.replace(KEY, '');
  const meant =
    same.length > 0
      ? same
      : others.filter(
          (each) =>
            (own === lettersOf(ownName(each.key!, each)) && !BARE_KEY.test(own)) ||
            isCalled(stem, each) ||
            isCalled(own, each) ||
            // "Cu" for those whose columns are `cu_no`, `cu_name` …
            stem.toLowerCase() === lettersOf(each.prefix)
        );
  return meant.length === 1 ? meant[0] : undefined;
}

/** With `dh_no` in an order's head, its lines have a `dl_no`, which is no number of their own. */
export const headNumberOf = (lines: OldTable, head: OldTable): Field | undefined =>
  lines.fields.find(
    (field) =>
      head.key &&
      field !== lines.key &&
      typeOf(field) === typeOf(head.key) &&
      ownName(field, lines) === ownName(head.key, head)
  );

/** What the names of columns begin with where they tell their type: "strName". */
const TYPE_MARK = /^(int|lng|str|txt|chr|dtm|dat|cur|dbl|sng|num|bln|bol)(?=[A-Z])/;

/** A column's name without what those of its table begin with. */
export function ownName(field: Field, { prefix }: OldTable): string {
  const name = field.name.replace(TYPE_MARK, '');
  const isOwn = name.toLowerCase().startsWith(prefix) && name.length > prefix.length + 1;
  return isOwn ? name.slice(prefix.length) : name;
}

/** `vehcuno` is `cu_no`. */
export const lettersOf = (name: string): string => name.toLowerCase().replaceAll('_', '');

const typeOf = ({ types: [type] }: Field): string =>
  /int/i.test(type) ? 'int' : type.replace(/\W*null$/i, '');

const isShortOf = (short: string, name: string): boolean => {
  const [part, whole] = [short, name].map((each) => each.toLowerCase().replace(/[^a-z]/g, ''));
  return part !== '' && new RegExp(`^${[...part].join('.*')}`).test(whole);
};

/** "Cust_m", "rntl_h" and "rntl_d" are customers, rentals and their lines, where all tables end so. */
function withoutLetter(names: string[]): string[] {
  // Master, header, detail, table, file: `lpatm`, `lreqh` and `lreqd` in a system of five letters
  const isFixed =
    names.length > 4 && names.every((name) => name.length === names[0].length && /[mhdltfp]$/i.test(name));
  if (!isFixed && !names.every((name) => /[a-z]_[a-z]$/i.test(name))) return names;
  const stemOf = (name: string) => name.replace(/_?.$/, '');
  return names.map((name) => {
    const stem = stemOf(name);
    const isLine = /[dl]$/i.test(name) && names.some((each) => each !== name && stemOf(each) === stem);
    return isLine ? `${stem}_line` : stem;
  });
}

/** What all tables begin or end with says nothing of any of them. */
function labelsOf(all: string[]): string[] {
  const names = withoutLetter(all);
  if (names.length < 3) return withoutKind(names);
  const [begin] = /^[a-z]+(?=\d*_)/i.exec(names[0]) ?? [];
  const shared = new RegExp(`^${begin}\\d*_`, 'i');
  if (begin && names.every((name) => shared.test(name)))
    return withoutKind(names.map((name) => name.replace(shared, '')));
  if (all.some((name) => name.includes('_'))) return withoutKind(names);
  const isShared = (length: number) =>
    new Set(names.map((name) => name.slice(0, length))).size <= names.length / 3 &&
    names.every((name) => name.length > length + 1);
  const isOne = new Set(names.map((name) => name[0])).size === 1;
  const [length, ends] = [
    [3, 2].find(isShared) ?? Number(isOne),
    new Set(names.map((name) => name.slice(-2)))
  ];
  return withoutKind(names.map((name) => name.slice(length, ends.size === 1 ? -2 : undefined)));
}

/** `tbl_cust` is about customers, and the lines of `ordh` are in `ordl`. */
function withoutKind(names: string[]): string[] {
  const lines = names.map((name) => name.replace(/h$/, 'l').replace(/H$/, 'L'));
  const isHead = (name: string, index: number) => name !== lines[index] && names.includes(lines[index]);
  return names.map((name, index) => {
    if (isHead(name, index)) return name.slice(0, -1);
    const head = names.findIndex((each, at) => lines[at] === name && isHead(each, at));
    return head < 0 ? name.replace(TABLE_KIND, '') : `${name.slice(0, -1)}_line`;
  });
}

/** What most columns of a table begin with, apart from those that hold the keys of others. */
function prefixOf(fields: Field[]): string {
  const names = fields.map(({ name }) => name.toLowerCase());
  if (names.length < 3) return '';
  const share = (begin: string) => names.filter((name) => name.startsWith(begin)).length / names.length;
  const [apart] = /^[a-z\d]+_/.exec(names[0]) ?? [];
  if (apart) return share(apart) >= 0.5 ? apart : '';
  const begins = [4, 3, 2, 1].map((length) => names[0].slice(0, length));
  return begins.find((begin) => share(begin) >= (begin.length > 2 ? 0.7 : 1)) ?? '';
}
