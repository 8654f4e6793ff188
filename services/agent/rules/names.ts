import type { Column, Schema, Table } from '../catalogue.ts';
import { isKnown, isPeople, isStructure, presentOf, singular, splitWords, type Term } from './lexicon.ts';
import type { Place } from './mentions.ts';
import { gapTo, isWithin, isWord, meantBy, skippedBy } from './shortForms.ts';
import { isSpending } from './conventions/money.ts';
import { payersOf } from './conventions/people.ts';
import { deletedOf, isWhy } from './conventions/states.ts';
import { sizePlace } from './conventions/stock.ts';
import { bornOf, dueOf, endOf, isExpiry } from './conventions/times.ts';

type Named = { is: 'table'; table: Table } | { is: 'column'; places: Place[] };

/** Columns are often called by the unit alone: "net_kg". */
const MEASURED: Record<string, string> = { weight: 'kilo', distance: 'km' };

/** What goes by many names, and is told by what the tables are like. */
const CALLED_OTHERWISE: Record<string, (column: Column, table: Table) => boolean> = {
  // Guests leave, too.
  left: (column, table) =>
    column === endOf(table) || (column.kind === 'date' && /^(departure|check out)\b/.test(column.meaning)),
  bought: ({ kind, name }) => kind === 'date' && /^(bought|purchased|acquired)/i.test(name),
  expired: isExpiry,
  reason: isWhy,
  // The longest trip is the furthest, where nobody knows how many minutes it took.
  length: ({ kind, meaning }, { columns }) =>
    kind === 'number' &&
    /\b(km|mile|distance)$/.test(meaning) &&
    !columns.some((each) => /\b(minute|hour|length|end|arrival|in)$/.test(each.meaning)),
  size: (column, table) => column === sizePlace(table)?.column,
  due: (column, table) => column === dueOf(table)?.due,
  contact: ({ kind, meaning }) => kind === 'text' && /^contact (name|person)$/.test(meaning),
  birthday: (column, table) => column === bornOf(table),
  // What was delivered has arrived, and so has who checked in.
  arrived: ({ kind, meaning }, table) =>
    kind === 'date' &&
    (isSpending(table) ? /^(delivered|received)\b/ : /^(delivered|check in)\b/).test(meaning),
  // It is no way to order, which "by phone" may be.
  'phone number': ({ meaning }) => /^(phone|mobile|cell)( phone)?$/.test(meaning)
};

/** The most words that a name has. */
const LONGEST = 3;

/** How tables and columns may be called, the surest way first. */
const NAMINGS: ((said: string, schema: Schema) => Named | null)[] = [
  /** "Orders", "unit price", "type" for VehicleType */
  (said, { tables }) => {
    const table = tables.find(({ meaning }) => meaning === said);
    if (table) return { is: 'table', table };
    // "Orders" are sales orders, and no day of them.
    const isThing = tables.some(({ meaning }) => endsWith(meaning, said));
    return columnsAt(
      findColumns(
        tables,
        ({ meaning, kind }, owner) =>
          (kind === 'date' && !isThing ? meaning.replace(/ (date|time|day)$/, '') : meaning) === said ||
          meaning === said ||
          // "Payment method" for `payment`, and "fuel type" for `fuel`
          (kind === 'text' &&
            meaning !== 'type' &&
            [`${meaning} method`, `${meaning} type`].includes(said)) ||
          (endsWith(meaning, said) && endsWith(` ${owner.meaning} ${said}`, meaning))
      )
    );
  },

  /** "Customers" for those who pay, whatever they are called: accounts, and not each user of them */
  (said, schema) => (said === 'customer' ? onlyOne(payersOf(schema)) : null),

  /** "Bookings" for class_bookings */
  (said, { tables }) => onlyOne(tables.filter(({ meaning }) => endsWith(meaning, said))),

  /** "Channel" for booking_channel, but neither of two cities */
  (said, { tables }) => {
    const isMeant = ({ meaning, kind }: Column) =>
      kind === 'text' && said !== 'who' && endsWith(meaning, said);
    const places = findColumns(tables, isMeant);
    return columnsAt(
      places.filter(({ table }) => places.filter((place) => place.table === table).length === 1)
    );
  },

  /** "Tickets" for ticket_sales, "leases" for lease contracts, "features" for feature requests */
  (said, { tables }) =>
    onlyOne(
      tables.filter(
        ({ meaning }) =>
          meaning.startsWith(`${said} `) &&
          /^\S+ (money|contract|agreement|transaction|record|document|request|log|session)$/.test(meaning)
      )
    ),

  /** "Country" for country_code, where no table tells what the codes mean */
  (said, { tables }) =>
    columnsAt(
      findColumns(tables, ({ meaning }) => meaning === `${said.replace(/(?<=.) (method|type)$/, '')} code`)
    ),

  /** "Left", whatever the last day of somebody is called */
  (said, { tables }) => {
    const isMeant = CALLED_OTHERWISE[said];
    return isMeant ? columnsAt(findColumns(tables, isMeant)) : null;
  },

  /** "Weight" for weight_kg, but a "cancellation rate" is no nightly_rate */
  (said, { tables }) => {
    // "Orders" are no order_date.
    const isThing = tables.some(({ meaning }) => ` ${meaning}`.endsWith(` ${said}`));
    const unit = MEASURED[said];
    const isMeant = ({ meaning, kind }: Column) =>
      kind !== 'text' &&
      (kind !== 'date' || !isThing) &&
      // "Planned projects" have no planned hours alone.
      (kind !== 'number' || !said.endsWith('ed')) &&
      (` ${meaning} `.includes(` ${said} `) || (unit !== undefined && endsWith(meaning, unit))) &&
      // What a kilo costs weighs nothing.
      (said === 'price' || !/^(price (kilo|litre|km)|payment (day|term))$/.test(meaning)) &&
      // Nor are contracts what they are worth.
      meaning !== `${said} money`;
    return /^(rate|time|date|number|free)$/.test(said) ? null : columnsAt(findColumns(tables, isMeant));
  },

  /** "Rented" for rentals, "hired" for hire_date, "rated" for a rating */
  (said, { tables }) => {
    // A theatre's production is no product, and a book no booking.
    const isMeant = (word: string) =>
      !/^(production|book)$/.test(said) &&
      rootOf(word) === rootOf(said) &&
      [word, said].some((each) => BENT.test(each) || presentOf(each));
    const places = findColumns(tables, ({ meaning, kind }) =>
      meaning
        .split(' ')
        .some(
          (word) => isMeant(word) && (kind === 'date' || (meaning.endsWith('ing') && said.endsWith('ed')))
        )
    );
    const isHead = ({ meaning }: Table) => isMeant(meaning) || isMeant(meaning.split(' ').at(-1)!);
    return onlyOne(tables.filter(isHead)) ?? columnsAt(places);
  }
];

/** "Plants" for `plt`, which may have been read as plots, where no other table's name is short for them */
function byLetters({ raw, meaning }: Term, { tables }: Schema): Named | null {
  const said = [meaning, singular(raw.toLowerCase())].filter((word) => /^[a-z]{4,}$/.test(word));
  const isCode = ({ codes }: Column) =>
    [...(codes?.values() ?? [])].some((text) => said.includes(text.toLowerCase()));
  if (tables.some(({ columns }) => columns.some(isCode))) return null;
  const fits = (short: string) => {
    const meant = meantBy(short);
    return said.some((word) =>
      meant.length > 0
        ? meant.includes(word.replace(/ship$/, ''))
        : isWithin(short, word) && skippedBy(short, word) < 2
    );
  };
  const found = tables.filter(({ short }) => short && fits(short));
  if (found.length > 0 || !tables.some(({ short }) => short)) return onlyOne(found);
  const isShort = (word: string) =>
    !isWord(word) && !isKnown(word) && said.some((each) => gapTo(word, each) < Infinity);
  return columnsAt(findColumns(tables, ({ meaning }) => meaning.split(' ').some(isShort)));
}

/**
 * "Without an assignee", "per captain": whom assignee_id refers to. Of two such columns in one table, neither is meant
 * for sure. All captains by themselves are fewer than the employees.
 */
function byRole(said: string, { references }: Schema): Named | null {
  // Who somebody's manager is, is another question than who somebody is.
  const found = references.filter(({ from, to, role }) => from !== to && ` ${role} `.includes(` ${said} `));
  const isClear = found.every(
    ({ from, to }) =>
      to === found[0].to && references.filter((each) => each.from === from && each.to === to).length === 1
  );
  return found.length > 0 && isClear ? { is: 'table', table: found[0].to } : null;
}

/** "Who is the account manager of Vesta": an employee, though accounts and managers are known, too */
const byWholeRole = (said: string, schema: Schema): Named | null =>
  said.includes(' ') && schema.references.some(({ role, to }) => role === said && role !== to.meaning)
    ? byRole(said, schema)
    : null;

/** The table or column that these terms begin with, and how many of them name it. */
export function findNamed(terms: Term[], schema: Schema, isReferred: boolean): [Named, number] | null {
  for (const name of [byWholeRole, ...NAMINGS, ...(isReferred ? [byRole] : [])])
    for (let length = Math.min(LONGEST, terms.length); length > 0; length--) {
      // All account managers are fewer than the employees, and "the account manager" alone is nobody's.
      const isOfNone = length === terms.length || /s$/i.test(terms[length - 1].raw);
      if (name === byWholeRole && !isReferred && isOfNone) continue;
      // "Bookings with vehicles" are no booking_vehicles.
      if (terms.slice(1, length).some(({ lead }) => /^(with|and|or|that)\b/.test(lead))) continue;
      const said = terms.slice(0, length).map(({ meaning }) => meaning);
      // "Customers since 2024" are no "customer since".
      if (said.at(-1) === 'since' && terms.length > length) continue;
      // "Sales" is what was earned, also where a table is called so.
      if (length === 1 && isStructure(said[0]) && said[0] !== 'who') continue;
      // The "reason of cancellation" is a cancel reason.
      const isOf = terms.slice(1, length).some(({ lead }) => /^(of|from)$/.test(lead));
      const named = name(said.join(' '), schema) ?? (isOf ? name(said.toReversed().join(' '), schema) : null);
      const typed = terms.slice(0, length).map(({ raw }) => raw);
      // No employee is the day of some work.
      const isDay =
        named?.is === 'column' &&
        isPeople(said.join(' ')) &&
        !/^work/i.test(typed[0]) &&
        named.places.every(({ column }) => column.kind === 'date');
      if (named && !isDay) return [asTyped(named, typed.join(' '), schema), length];
    }
  const named = isStructure(terms[0].meaning) ? null : byLetters(terms[0], schema);
  return named && [named, 1];
}

/** Of two that mean the same, the one that is called by this very word: members, and not users. */
function asTyped(named: Named, typed: string, { tables }: Schema): Named {
  const isCalled = (name: string) => plain(name) === plain(typed);
  if (named.is === 'table') {
    const same = tables.find(({ meaning, label }) => meaning === named.table.meaning && isCalled(label));
    return { is: 'table', table: same ?? named.table };
  }
  const exact = named.places.filter(({ column }) => isCalled(column.name));
  const isNearest = (place: Place) =>
    exact.includes(place) || !exact.some(({ table }) => table === place.table);
  return { is: 'column', places: named.places.filter(isNearest) };
}

const plain = (name: string): string =>
  splitWords(name.replaceAll('_', ' '))
    .map(({ forms }) => forms.at(-1))
    .join(' ');

/** What is called so, and not merely alike. */
export function findCalled(meaning: string, schema: Schema): Named | null {
  return (
    NAMINGS[0](meaning, schema) ??
    columnsAt(findColumns(schema.tables, (column) => isMeasured(column, meaning)))
  );
}

/** "Area" for area_sqm */
const isMeasured = ({ kind, meaning }: Column, said: string): boolean =>
  kind === 'number' &&
  meaning.startsWith(`${said} `) &&
  /^\S+ (sqm|sqft|m2|hectare|kilo|g|km|m|cm|mm|litre|hour|minute|day)$/.test(meaning);

export const findColumns = (tables: Table[], fits: (column: Column, table: Table) => boolean): Place[] =>
  tables.flatMap((table) =>
    table.columns
      .filter(
        ({ name, kind }) => name !== 'name' && kind !== 'other' && !/(^|_)id$|(?<![A-Z])I[dD]$/.test(name)
      )
      // Nobody parts rows by a mark of deleted ones.
      .filter((column) => column.kind !== 'text' || column !== deletedOf(table))
      // What rows are numbered with is no amount.
      .filter(({ kind, name }) => kind !== 'number' || !/(number|_n[or]|_line)$/i.test(name))
      .filter((column) => fits(column, table))
      .map((column) => ({ table, column }))
  );

const columnsAt = (places: Place[]): Named | null => (places.length > 0 ? { is: 'column', places } : null);

const onlyOne = (tables: Table[]): Named | null =>
  tables.length === 1 ? { is: 'table', table: tables[0] } : null;

const endsWith = (name: string, word: string): boolean => name.endsWith(` ${word}`);

const BENT = /(ed|ing|al|ment|ery|ion|[ae]nce|ure)$/;

/** How English makes words of one another: what was subscribed is a subscription, and who applied made an application. */
const ENDINGS: [RegExp, string][] = [
  [/(?<=...)(ed|ing)$/, ''],
  [/scription$/, 'scrib'],
  [/(?<=ad|sub|per)mission$/, 'mit'],
  [/uction$/, 'uc'],
  [/ication$/, 'i'],
  [/(?<=..[^aeiou])(ation|ate?)$/, ''],
  [/(?<=...)(ion|ment|[ae]nce|al|(?<=[lt])ure|(?<=er)y)$/, ''],
  [/(?<=..)e$/, ''],
  [/(?<=.[^aeiou])(y|ish)$/, 'i'],
  [/(?<=st)er$/, 'r'],
  [/([^aeiou])\1$/, '$1']
];

/** "Shipping" and "shipped" are both about what is shipped. */
export const rootOf = (word: string): string =>
  presentOf(word) ??
  (word.length < 5
    ? word.replace(/e$/, '')
    : ENDINGS.reduce((root, [ending, rest]) => root.replace(ending, rest), word));
