import type { DatabaseInfo } from '../catalogue.ts';
import { isKnown, ENGLISH_NOUNS } from './lexicon.ts';

type Collection = DatabaseInfo['databases'][number]['collections'][number];

/** What columns tell, beside the nouns that questions have. Of two that fit, the first is meant. */
const WORDS =
  'date,time,start,name,part,total,completed,line,color,salary,number,code,type,description,amount,quantity,price,percent,count,flag,active,status,first,last,birth,paid,created,updated,stock,unit,gross,credit,discount,balance,address,phone,contact,delivery,destination,expiry,inspection,next,planned,standard,registration,payment,hours,litre,maintenance,reason,year'.split(
    ','
  );
const KINDS =
  /^(tbl|tb|t|dim|fact|fct|vw|v)_(?=.)|(?<=.)_(hd|head|header|master)$|(?<=[a-z]{2})_?(hdr|mst)$/gi;
/** `tbl_cust` is about customers, and the lines of `ordh` are in `ordl`. */
function withoutKind(all: string[]): string[] {
  const heads = all.filter((label) => /h$/i.test(label) && all.includes(label.replace(/h$/i, 'l')));
  const labels = all.map((name) => {
    const label = name.replace(/(?<=[a-z]{2})(_?dtl|_det)$/i, '_line');
    const head = heads.find((each) => each.slice(0, -1) === label.slice(0, -1));
    return head ? label.slice(0, -1) + (label === head ? '' : '_line') : label;
  });
  return labels.map((label) => label.replace(KINDS, ''));
}

/** Short forms that another word would explain too, told by where they stand. */
const CLEAR: [short: RegExp, word: string][] = [
  [/(?<=^|_)del(_?(fl|flg|ind|yn))?$/i, 'deleted'],
  [/^st(s|at)?(?=$|_?cd$)/i, 'status'],
  [/^st(?=_?dt$)/i, 'start'],
  [/^px(?=$|_)/i, 'price'],
  [/^matl?$/i, 'material'],
  [/^di?sc?(?=_?(pct|perc))/i, 'discount'],
  [/^li?st(?=_?pr)/i, 'list'],
  [/^u(?=_?pri?c)/i, 'unit_']
];

/** Where no table has a key, what its first column numbers the rows with is one; a line has a number of its own, too. */
function withKeys(info: DatabaseInfo): DatabaseInfo {
  const all = info.databases.flatMap(({ collections }) => collections);
  if (all.some(({ schema }) => schema?.primaryKey?.length)) return info;
  const begins = (name: string) => all.some(({ schema }) => schema?.fields[0]?.name === name);
  const withKey = (collection: Collection): Collection => {
    const { schema } = collection;
    const [first = '', second = ''] = schema?.fields.map(({ name }) => name) ?? [];
    if (!schema || !KEY.test(first)) return collection;
    const primaryKey = KEY.test(second) && !begins(second) ? [first, second] : [first];
    return { ...collection, schema: { ...schema, primaryKey } };
  };
  const databases = info.databases.map((each) => ({ ...each, collections: each.collections.map(withKey) }));
  return { ...info, databases };
}

const KEY = /^.+(no|nr|cd|id)$/i;

/** Where no references are declared, a column refers to the table whose key is called the same. */
function referTo(collections: Collection[], { name, schema }: Collection) {
  const isDeclared = collections.some((each) => each.schema?.foreignKeys?.length);
  if (isDeclared) return schema?.foreignKeys ?? [];
  return collections.flatMap((other) => {
    const [key, ...more] = other.schema?.primaryKey ?? [];
    const isMeant = other.name !== name && more.length === 0 && KEY.test(key ?? '');
    return isMeant && schema!.primaryKey?.join() !== key && schema!.fields.some((field) => field.name === key)
      ? [{ columns: [key], references: other.name, referencedColumns: [key] }]
      : [];
  });
}

/** "C" of `cno`, with which the other columns of customers may begin, too: `cnam`. So may "cu_" of `cu_no`. */
const prefixOf = ({ schema }: Collection): string =>
  /^([a-z](?=n[or]$)|[a-z]{2,3}_(?=(no|nr|cd)$))/i.exec(
    schema?.primaryKey?.length === 1 ? schema.primaryKey[0] : ''
  )?.[0] ?? '';

/** No word, but what is left of one: "dt", "qty". */
const IS_BARE = /^[a-z][^aeiou]+$/;

const NUMBER = /^(int|num|dec)/i;

/** The type of days that are kept as numbers like 20250131. */
export const NUMBERED_DATE = 'date as number';

/** Names of old systems as one would say them: `tbl_cust` as "customer", and `dlv_dt` as "delivery_date". */
export function spellOut(found: DatabaseInfo): DatabaseInfo {
  const info = withKeys(found);
  const collections = info.databases.flatMap((database) => database.collections);
  const labels = withoutKind(collections.map(({ name }) => name.split('.').at(-1)!));
  const columns = collections.flatMap(({ schema }) => schema?.fields.map(({ name }) => name) ?? []);
  const parts = new Set([...labels, ...columns].flatMap((name) => name.toLowerCase().split('_')));
  const vocabulary = [...WORDS, ...[...parts].filter((part) => part.length > 5), ...ENGLISH_NOUNS];
  const isOld = [...parts].filter((part) => IS_BARE.test(part) && findWord(part, vocabulary)).length > 3;

  const spell = (name: string) =>
    CLEAR.reduce((read, [short, word]) => read.replace(short, word), name).replace(
      /[a-z]+/gi,
      (part, at: number) => {
        const short = part.toLowerCase();
        // "No show" is no number.
        if (/^n[or]$/.test(short) && at + part.length === name.length) return 'number';
        if (isKnown(short) || isKnown(short.replace(/s$/, '')) || !(isOld || IS_BARE.test(short)))
          return part;
        // A letter before the word tells of what kind it is: a "weigh ticket" is a `wtkt`.
        const isLed = short.length > 3 && IS_BARE.test(short);
        return findWord(short, vocabulary) || (isLed && findWord(short.slice(1), ENGLISH_NOUNS)) || part;
      }
    );
  const spellAll = (names: string[]) => {
    const spelled = names.map(spell);
    // Two columns can't share a name.
    return new Map(
      names.map((name, index) => {
        const isTaken = spelled.some((each, at) => at !== index && each === spelled[index]);
        return [name, isTaken || names.includes(spelled[index]) ? name : spelled[index]];
      })
    );
  };
  const tables = spellAll(labels);
  const fieldsOf = new Map(
    collections.map((collection) => {
      const { name, schema } = collection;
      const fields = schema?.fields ?? [];
      const prefix = prefixOf(collection);
      const spelled = spellAll(fields.map((field) => field.name));
      for (const { name: field } of prefix ? fields : []) {
        const rest = field.slice(prefix.length);
        const isApart = prefix.endsWith('_') && !schema!.primaryKey!.includes(field);
        const isOwn = field.startsWith(prefix) && (isApart || spelled.get(field) === field);
        const own = isOwn ? spell(rest) : '';
        const isClear = (isApart || own !== rest) && ![...spelled.values()].includes(own);
        if (own && isClear) spelled.set(field, own);
      }
      // Nautical miles are no name.
      for (const field of fields)
        if (/_nm$/i.test(field.name) && NUMBER.test(field.types[0])) spelled.set(field.name, field.name);
      return [name, spelled];
    })
  );

  function spellCollection(collection: Collection): Collection {
    const { name, schema } = collection;
    const label = tables.get(labels[collections.indexOf(collection)])!;
    const called = (column: string, owner = name) => fieldsOf.get(owner)?.get(column) ?? column;
    return {
      ...collection,
      label,
      schema: schema && {
        fields: schema.fields.map(({ name: stored, types }) => {
          const isDay = /(^|_)date$/i.test(called(stored)) && types.some((type) => NUMBER.test(type));
          return { name: called(stored), stored, types: isDay ? [NUMBERED_DATE, 'null'] : types };
        }),
        primaryKey: schema.primaryKey?.map((column) => called(column)),
        foreignKeys: referTo(collections, collection).map((key) => ({
          ...key,
          columns: key.columns.map((column) => called(column)),
          referencedColumns: key.referencedColumns.map((column) => called(column, key.references))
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

/** The beginning of a word, or its consonants: "cust", "dlv", "qty". "Cty" is all that a city has, and not a country. */
function findWord(short: string, vocabulary: string[]): string | undefined {
  const words = vocabulary.filter((word) => word[0] === short[0] && word !== short);
  const whole = words.find((word) => bare(word) === short);
  if (whole || short.length < 3 || short.length > 5) return whole;
  const isScattered = (word: string) =>
    word.length < 3 * short.length &&
    short.at(-1) === word.at(-1) &&
    new RegExp([...short].join('.*')).test(word);
  return (
    words.find((word) => word.startsWith(short) || bare(word).startsWith(short)) ??
    (IS_BARE.test(short) ? words.find(isScattered) : undefined)
  );
}

const bare = (word: string): string => word[0] + word.slice(1).replace(/[aeiou]/g, '');
