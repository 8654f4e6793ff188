import type { DatabaseInfo } from '../catalogue.ts';
import { isKnown } from './lexicon.ts';
import {
  DAY,
  headNumberOf,
  lettersOf,
  ownName,
  readOldTables,
  referenceOf,
  type Field,
  type OldTable
} from './oldTables.ts';
import { createReader, gapTo, isUsual, isWord, type Kind, type Stand } from './shortForms.ts';

type Collection = DatabaseInfo['databases'][number]['collections'][number];

/** What is read with more guesses for each word stays as it is. */
const MOST_GUESSED = 1.45;

/** What was read last: every question asks for it anew, and hundreds of tables take their time. */
const known = new Map<string, DatabaseInfo>();
const MOST_KNOWN = 5;

/** Names of old systems as one would say them: `tbl_cust` as "customer", and `dlv_dt` as "delivery_date". */
export function spellOut(info: DatabaseInfo): DatabaseInfo {
  const key = JSON.stringify(info);
  const spelled = known.get(key) ?? spellAll(info);
  known.delete(key);
  known.set(key, spelled);
  if (known.size > MOST_KNOWN) known.delete(known.keys().next().value!);
  return spelled;
}

function spellAll(info: DatabaseInfo): DatabaseInfo {
  const tables = readOldTables(info);
  const isSpelled = areShort(tables);
  const declares = (keys: 'primaryKey' | 'foreignKeys') =>
    info.databases.some(({ collections }) => collections.some(({ schema }) => schema?.[keys]?.length));
  const isDeclared = declares('foreignKeys') || (!isSpelled && declares('primaryKey'));
  const called = isSpelled || !isDeclared ? callTables(tables) : new Map<OldTable, string>();
  const { references, columns } = callColumns(isDeclared && !isSpelled ? [] : tables, called);

  function spellCollection(collection: Collection): Collection {
    const table = tables.find(({ name }) => name === collection.name)!;
    const { schema } = collection;
    const nameOf = (column: string, of = table.name) => (isSpelled && columns.get(of)?.get(column)) || column;
    const told = isDeclared
      ? []
      : table.fields.flatMap((field) => {
          const to = references.get(field);
          return to ? { columns: [field.name], references: to.name, referencedColumns: [to.key!.name] } : [];
        });
    const primaryKey = schema?.primaryKey ?? (table.key ? [table.key.name] : undefined);
    return {
      ...collection,
      ...(isSpelled
        ? { label: called.get(table), short: table.label.toLowerCase() }
        : { label: collection.name.split('.').at(-1)!.replace(TABLE_MARK, '') }),
      schema: schema && {
        fields: schema.fields.map(({ name: stored, types }) => ({ name: nameOf(stored), stored, types })),
        primaryKey: primaryKey?.map((column) => nameOf(column)),
        foreignKeys: [...(schema.foreignKeys ?? []), ...told].map((key) => ({
          ...key,
          columns: key.columns.map((column) => nameOf(column)),
          referencedColumns: key.referencedColumns.map((column) => nameOf(column, key.references))
        }))
      }
    };
  }
  return {
    ...info,
    databases: info.databases.map((database) => ({
      ...database,
      collections: database.collections.map(spellCollection)
    }))
  };
}

function callTables(tables: OldTable[]): Map<OldTable, string> {
  const { spell, isClear } = anywhere;
  const names = tables.map((table) => {
    const [label, kinds] = [table.label.toLowerCase(), kindsOfRows(table)];
    // A letter before the word tells of what kind it is: a "weigh ticket" is a `wtkt`.
    const isLed =
      /^[a-z]{4,}$/.test(label) &&
      spell(label, kinds) === label &&
      !isWord(label) &&
      isClear(label.slice(1), kinds);
    return [label, spell(isLed ? label.slice(1) : table.label, kinds)] as const;
  });
  return new Map(distinct(names).map((name, index) => [tables[index], name]));
}

/** What columns refer to, and how they are called: by table, and by what it calls them. */
function callColumns(tables: OldTable[], called: Map<OldTable, string>) {
  // What a table is short for, its letters are in columns, too, and so is what its own columns begin with.
  const own = tables.flatMap((table) =>
    [table.label.toLowerCase(), lettersOf(table.prefix)]
      .filter((short, index) => short.length > 1 && (index === 0 || !isUsual(short)))
      .map((short) => [short, called.get(table)!] as const)
  );
  const { spell } = createSpeller(new Map(own.toReversed()));
  const spelledAs = new Map<string, string>();
  const isCalled = (short: string, other: OldTable) => {
    if (!spelledAs.has(short)) spelledAs.set(short, spell(short, ['people', 'things', 'events']));
    return spelledAs.get(short) === called.get(other) || gapTo(short, other.label.toLowerCase()) < 1.5;
  };
  const owners = new Map<string, number>();
  for (const table of tables)
    for (const field of table.fields) {
      const name = ownName(field, table).toLowerCase();
      owners.set(name, (owners.get(name) ?? 0) + 1);
    }
  const isAlike = (field: Field, table: OldTable) => owners.get(ownName(field, table).toLowerCase())! > 2;
  const references = new Map<Field, OldTable>();
  const columns = new Map<string, Map<string, string>>();
  for (const table of tables) {
    const others = new Map(
      table.fields.map((field) => [field, referenceOf(field, table, tables, isCalled)] as const)
    );
    const head = tables.find((other) => called.get(table) === `${called.get(other)}_line`);
    const number = head && ![...others.values()].includes(head) && headNumberOf(table, head);
    if (number) others.set(number, head);
    const spelled = table.fields.map((field) => {
      const other = others.get(field);
      if (other) references.set(field, other);
      const numbered = other ?? (field === table.key ? table : undefined);
      return [
        field.name,
        numbered ? `${called.get(numbered)}_number` : spellColumn(field, table, spell, isAlike(field, table))
      ] as const;
    });
    columns.set(
      table.name,
      new Map(distinct(spelled).map((name, index) => [table.fields[index].name, name]))
    );
  }
  return { references, columns };
}

/** What tells no more than that it is a table. */
const TABLE_MARK = /^(tbl|tb|t|dim|fact|fct|vw|v)_(?=.)/i;

/** Two can't share a name: they keep their own. */
const distinct = (names: (readonly [stored: string, spelled: string])[]): string[] =>
  names.map(([stored, spelled], index) =>
    names.some((other, at) => at !== index && other.includes(spelled)) ? stored : spelled
  );

type Spell = ReturnType<typeof createSpeller>['spell'];

function createSpeller(own: Map<string, string>) {
  const read = createReader(own);
  const readPart = (part: string, kinds: Kind[], stand: Stand): string[] | undefined => {
    const { words, cost } = read(part, kinds, stand) ?? { words: [], cost: Infinity };
    return cost < words.length * MOST_GUESSED ? words : undefined;
  };
  return {
    spell: (name: string, kinds: Kind[], rows: Partial<Stand> = {}): string =>
      name
        .replace(/([a-z\d])([A-Z])/g, '$1_$2')
        .toLowerCase()
        .replace(/[a-z]+/g, (part, at: number, whole: string) => {
          const isLast = !/[a-z]/.test(whole.slice(at + part.length));
          return readPart(part, kinds, { ...rows, isFirst: at === 0, isLast })?.join('_') ?? part;
        }),
    /** Whether it is a word, or a usual short form of one. */
    isClear: (name: string, kinds: Kind[]): boolean =>
      (read(name.toLowerCase(), kinds, { isFirst: true, isLast: true })?.cost ?? Infinity) < 0.8
  };
}

/** Reads what says the same in all databases, each name once. */
const anywhere = createSpeller(new Map());

/** What many tables have `isAlike`: a mark, rather than what happened to the rows of one. */
function spellColumn(field: Field, table: OldTable, spell: Spell, isAlike: boolean): string {
  const name = ownName(field, table);
  const spelled = spell(name, kindsOf(field, table, isAlike), {
    isNamed: isNamed(table),
    isTimed: isTimed(table)
  });
  // "C" of `cno`, with which the other columns of customers may begin, too: `cnam`; and `ename` of employees
  const [own] = /^[a-z](?=na?me?$)/i.exec(name) ?? [];
  const [initial = own] = /^[a-z](?=n[or]$)/i.exec(table.key?.name ?? '') ?? [];
  if (!initial || spelled !== name.toLowerCase() || !name.toLowerCase().startsWith(initial.toLowerCase()))
    return spelled;
  const rest = spell(name.slice(1), kindsOf(field, table, isAlike));
  return rest === name.slice(1).toLowerCase() && !own ? name : rest;
}

const isTimed = ({ fields }: OldTable): boolean =>
  fields.some(({ name, types }) => /date/i.test(types[0]) || DAY.test(name));

const isNamed = ({ fields }: OldTable): boolean =>
  fields.some(({ name }) => /(name|nam|nme|nm|de?sc)$/i.test(name));

/** What is told of those whom one can call or visit */
const ADDRESS = /(tel|phn|phon|phone|fon|mob|fax|mail|eml|adr|addr?|cty|city|twn|town|vil|zip|pcode)$/i;

/** People and things have names, and what happened has a time. */
function kindsOfRows(table: OldTable): Kind[] {
  if (!isNamed(table)) return isTimed(table) ? ['events'] : ['events', 'things'];
  const kinds: Kind[] = table.fields.some(({ name }) => ADDRESS.test(name))
    ? ['people', 'things']
    : ['things', 'people'];
  return isTimed(table) ? [...kinds, 'events'] : kinds;
}

function kindsOf({ name, types: [type] }: Field, table: OldTable, isAlike: boolean): Kind[] {
  // Customers may be deleted on a day, and orders are delivered.
  if (/date|time/i.test(type) || DAY.test(name))
    return isNamed(table) || isAlike ? ['mark', 'date'] : ['date'];
  if (/(tm|time?)$/i.test(name)) return ['date'];
  if (/int/i.test(type)) return ['number', 'mark', 'date'];
  if (/bool|bit/i.test(type)) return ['mark'];
  return /num|dec|real|double|float|money/i.test(type) ? ['number'] : ['text', 'mark', 'people', 'things'];
}

/** Small words that are no short forms. */
const SMALL = /^(id|is|at|on|to|by|of|in|has|per|max|min|no|up)$/;

/** Whether most names are short forms. Some are everywhere. */
function areShort(tables: OldTable[]): boolean {
  const names = tables.flatMap((table) => [
    table.label,
    ...table.fields.map((field) => ownName(field, table))
  ]);
  const parts = names.flatMap((name) =>
    name
      .replace(/([a-z\d])([A-Z])/g, '$1_$2')
      .toLowerCase()
      .split(/[^a-z]+/)
  );
  const words = [...new Set(parts)].filter((part) => part && !SMALL.test(part));
  const { spell } = anywhere;
  const isShort = (word: string) =>
    !(word.length > 3 && isKnown(word)) && spell(word, ['text', 'things']) !== word;
  return words.filter(isShort).length > words.length * 0.3;
}
