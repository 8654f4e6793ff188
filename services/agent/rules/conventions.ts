import type { Column, Reference, Schema, Table } from '../catalogue.ts';
import { isPeople, singular } from './lexicon.ts';
import type { Place } from './mentions.ts';

/** What can be told of tables by the usual names of their columns. */

/** A question is read in many ways, and each asks the same of the tables. */
function remember<Told>(tell: (table: Table) => Told): (table: Table) => Told {
  const known = new WeakMap<Table, Told>();
  return (table) => {
    if (!known.has(table)) known.set(table, tell(table));
    return known.get(table)!;
  };
}

/** `UnitPrice` and `unit_price` are one. */
const plain = (name: string) => name.toLowerCase().replaceAll('_', '');

const find = (table: Table, ...names: string[]) =>
  names.map((name) => table.columns.find((column) => plain(column.name) === plain(name))?.name).find(Boolean);

/** How columns are called that refer to somebody or something. */
const keysOf = (name: string): string[] => [`${name}_id`, `${name}_number`];

/** A birth, a limit, an end or a later change: none of them is the time of the row itself. */
const OTHER_TIME =
  /birth|born|\b(dob|died|death|last|next|planned|promised|expected|login|seen|updated?|modified|modification|changed|edited|due|expir\w+|valid|deadline|required|left|retired|discontinued|end(s|ed)?|deleted)\b/;
/** What happens to a row later on. */
export const LATER = /\b(cancelled|closed|paid|returned|shipped|delivered|solved|resolved)\b/;
const TAKES_PLACE = /^(scheduled|held|performed|start(s|ed)?)_?(at|on|for|date|time)$/i;

/** "Visit date" of a visit, or "night": its own time, beside which "booked on" only tells when that was written down. */
export const isOwnTime = ({ meaning }: Table, column: Column): boolean =>
  /^(date|day|night)$/.test(column.meaning) || column.meaning === `${meaning} date`;

/** Whether every row has it, or nearly every one. */
const isEverywhere = ({ facts, isNullable }: Column): boolean => (facts ? facts.filled > 0.9 : !isNullable);

/** When what a row is about took place, else when it was written down. What only some rows know is the time of none. */
export const dateOf = remember((table): string | undefined => {
  const all = table.columns.filter(({ kind, meaning }) => kind === 'date' && !OTHER_TIME.test(meaning));
  const dates = all.some(isEverywhere) ? all.filter(isEverywhere) : all;
  const first = dates.find(({ meaning }) => !LATER.test(meaning)) ?? dates[0];
  const held = dates.find(({ name }) => TAKES_PLACE.test(name));
  return (held ?? dates.find((column) => isOwnTime(table, column)) ?? first)?.name;
});

/** When a thing was built. */
export const yearOf = (table: Table): string | undefined =>
  table.columns.find(
    ({ kind, meaning }) =>
      kind === 'number' && /^((built|model|production) )?year( (built|made))?$/.test(meaning)
  )?.name;

/** Lessons and the like, of which many go by one name. */
export const isOccasion = (table: Table): boolean =>
  table.columns.some(({ name, type }) => TAKES_PLACE.test(name) && /time/.test(type));

/** What tells the age of people. */
export const bornOf = (table: Table): string | undefined =>
  table.columns.find(({ kind, meaning }) => kind === 'date' && /birth|born|\bdob\b/.test(meaning))?.name;

/** What marks a row as deleted, where it is kept all the same. Where most rows have it, it says something else. */
export const deletedOf = remember((table): Column | undefined =>
  table.columns.find(
    ({ name, facts }) =>
      /^(is_?)?deleted(_?(at|on|date|time|flag|ind|yn))?$/i.test(name) && !(facts && facts.filled > 0.5)
  )
);

/** What somebody has for a while, until it is cancelled. */
const isLasting = ({ meaning }: Table): boolean =>
  /\b(subscription|membership|contract|policy|lease)$/.test(meaning);

/** When somebody left, or a thing was taken out of use. */
export const endOf = remember((table): Column | undefined => {
  const ends = isLasting(table)
    ? /^(cancelled|terminated|left)/i
    : /employee$/.test(table.meaning)
      ? /^(left|leave|leaving|end|exit|terminat|until|to$|out$)/i
      : /^(left|retired|resigned|departed|scrapped|died)/i;
  return table.columns.find(({ name, kind, isNullable }) => kind === 'date' && isNullable && ends.test(name));
});

/** Until when something holds: a contract, a warranty, a card. */
export const isExpiry = ({ kind, name }: Column): boolean =>
  kind === 'date' && /expir|until|valid_?(to|thru)|renewal|^end/i.test(name);

/** From when to when something goes on, as a season, an exhibition or a guest's stay does. */
export function spanOf(table: Table): { start: Column; end: Column } | null {
  const find = (wanted: RegExp) =>
    table.columns.find(({ kind, name }) => kind === 'date' && wanted.test(name));
  const start = find(/^(start|open|begin|from|valid_?from|check_?in|arrival)/i);
  const end = find(/^(end|clos|until|valid_?(to|until)|check_?out|departure)/i);
  // A guest arrives before he departs, and a flight after that.
  return start && end && table.columns.indexOf(start) < table.columns.indexOf(end) ? { start, end } : null;
}

/** Guests, who are there for a while, and once were. */
export const isStaying = (table: Table, { tables }: Schema): boolean =>
  isPayer(table) && tables.some((each) => each.belongsTo.includes(table) && spanOf(each) !== null);

const isLeast = ({ kind, name }: Column): boolean =>
  kind === 'number' && /reorder|^min(imum)?(_?(stock|qty|quantity|level))?$|safety|threshold/i.test(name);

/** How much there is of a thing, and how much of it there should be at least. */
export const stockOf = remember((table): { held: Column; least?: Column } | null => {
  // What was counted day by day adds up to nothing.
  if (dateOf(table) && !nameOf(table)) return null;
  const numbers = table.columns.filter(({ kind }) => kind === 'number');
  const least = numbers.find(isLeast);
  const isKept = least !== undefined || /\b(stock|inventory)$/.test(table.meaning);
  const held = numbers.find(
    (column) =>
      column !== least &&
      !/price|cost|value|max/i.test(column.name) &&
      (/stock|on_?hand/i.test(column.name) || (isKept && /\bquantity$/.test(column.meaning)))
  );
  return held ? { held, least } : null;
});

/** What a thing is made of, and no sale or stock of it. */
export const isPart = (table: Table): boolean => !dateOf(table) && !moneyOf(table) && !stockOf(table);

/** By when something is to be done, and when it was. */
export const dueOf = remember((table): { due: Column; done: Column } | null => {
  const find = (wanted: RegExp) =>
    table.columns.find(({ name, kind }) => kind === 'date' && wanted.test(name));
  const due = find(/^(due|promised|deadline|expected|required|planned)/i);
  const done = doneOf(table);
  return due && done ? { due, done } : null;
});

/** When something was done with a row, by the word for doing it: "solve", "delivery", "pay". */
export const endedBy = (table: Table, deed: string): Column | undefined => {
  const stem = deed.replace(/(e|ed|y|ing)$/, '').replace(/^pa$/, 'paid');
  return table.columns.find(
    ({ kind, isNullable, meaning }) =>
      kind === 'date' && isNullable && stem.length > 3 && !OTHER_TIME.test(meaning) && meaning.includes(stem)
  );
};

/** From when to when a row is under way: until something was done, or until it was over. */
export function lastsOf(table: Table, deed?: string): [from: Column, to: Column] | null {
  const span = spanOf(table);
  const from = span?.start ?? table.columns.find(({ name }) => name === dateOf(table));
  const to = (deed && endedBy(table, deed)) || span?.end || doneOf(table);
  // What is told in days or minutes already needs no two moments.
  const isTold = table.columns.some(
    ({ kind, meaning }) => kind === 'number' && /\b(length|duration|minute|hour|day|night)\b/.test(meaning)
  );
  return from && to && from !== to && (deed || !isTold) ? [from, to] : null;
}

/** When what is to be done with a row was: a repair is received first, and a delivery at last. */
export const doneOf = remember((table): Column | undefined => {
  const ends = [
    /^(paid|returned|delivered|shipped|finished|completed|closed|resolved|solved)/i,
    /^received/i
  ];
  return ends
    .map((wanted) =>
      table.columns.find(({ name, kind, isNullable }) => kind === 'date' && isNullable && wanted.test(name))
    )
    .find(Boolean);
});

/** When something was done that is to be done for every row. */
export const isDoneOn = ({ table, column }: Place): boolean => column === doneOf(table);

export const isState = ({ kind, name, meaning }: Column): boolean =>
  kind === 'text' && (meaning === 'status' || /status(_code)?$/i.test(name));

/** How the states of what came to nothing begin, and of payments that never came; a mere mark says yes. */
export const signsOfGone = ({ table, column }: Place): string[] => {
  if (!isState(column) && !column.codes) return ['y', 'yes', 'j', 't', 'true', 'x', '1'];
  const awaited = isPayment(table) ? ['pend', 'open', 'unpa', 'due', 'over', 'late'] : [];
  const refunded = isRefund(table) ? [] : ['refu'];
  // A quote that the customer turned down was made all the same.
  const declined = /\b(quote|offer|proposal|application)$/.test(table.meaning) ? [] : ['decl', 'reje'];
  const signs = ['canc', 'void', 'fail', ...refunded, ...declined, 'dele', 'waiv', ...awaited];
  if (!column.codes) return signs;
  const gone = [...column.codes].filter(([, text]) =>
    signs.some((sign) => text.toLowerCase().startsWith(sign))
  );
  return gone.map(([code]) => code.toLowerCase());
};

/** What is done with things or for people, who stay whose they are. */
export const isService = ({ meaning }: Table): boolean =>
  /\b(job|repair|service|rental|loan|booking|appointment|visit|treatment|lesson|session|trip|stay)$/.test(
    meaning
  );

export const isPayment = ({ meaning }: Table): boolean => /\bpayment$/.test(meaning);

const NAMES =
  'name,full_name,display_name,company_name,last_name,surname,company,title,headline,label,username,nickname,registration,license_plate,plate_number,plate,email'.split(
    ','
  );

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
  // What happened is described too, but known by its time.
  const isThing = dateOf(table) === undefined;
  const name =
    own ??
    find(table, label, ...NAMES) ??
    (isThing ? find(table, 'description', 'text', `${label}_number`, `${label}_no`) : undefined);
  return table.columns.some((column) => column.name === name && column.kind === 'text') ? name : undefined;
});

export const isNameOf = ({ table, column }: Place): boolean => column.name === nameOf(table);

/** What people are called before the name that they are listed by. */
export const firstNameOf = (table: Table): string | undefined =>
  nameOf(table) === find(table, 'last_name', 'surname') ? find(table, 'first_name', 'given_name') : undefined;

/** Whole cents, as many keep what has to be exact. */
export const isInCents = (column: string): boolean => CENTS.test(column);
export const withoutCents = (column: string): string => column.replace(CENTS, '');
const CENTS = /(?<=.)_?cents$/i;

export const isCurrency = ({ kind, meaning }: Column): boolean =>
  kind === 'text' && /\bcurrency( code)?$/.test(meaning);

/** "Value eur": worked out already, whatever was paid in. */
export const isInOneCurrency = ({ name }: Column): boolean => currencyNamed(name) !== undefined;
export const currencyNamed = (name: string): string | undefined =>
  /_(eur|usd|gbp|chf|cad|aud|aed|sar|egp|jod)$/i.exec(name)?.[1].toUpperCase();

/** What is taken off a price, in percent. */
export const isDiscountPercent = (column: string): boolean => /^discount.*(percent|pct)$/i.test(column);

const TOTALS = 'total,total_amount,grand_total,amount,revenue,total_price'.split(',');

/** What was given back, or thrown away, brought nothing in, either. */
const SPENDING =
  /\b(expense|refund|(?<!tax )return(ed)?|credit note|waste|loss|cost|payroll|salary|purchase|fuel|maintenance|repair|claim|commission|(doctor|lab|supplier|utility|electricity|energy|water|phone) invoice)\b/;

/** Money that goes back to customers, and is not undone by that. */
export const isRefund = (table: Table): boolean => /\b(refund|(?<!tax )return)/.test(table.meaning);

const PARTIAL = /tax|vat|discount|toll|deposit|fee|ship|shp|tip|share|goal|target|count|items|quantity/i;

/** The columns of an amount of money; two are multiplied. */
export const moneyOf = remember((table): string[] | null => {
  const converted = table.columns.some(isCurrency) && table.columns.find(isInOneCurrency);
  if (converted) return [converted.name];
  const total = find(table, ...TOTALS, ...TOTALS.map((name) => `${name}_cents`));
  if (total) return [total];
  // What has a name is a thing in stock, and no line of an order.
  if (nameOf(table) && !find(table, ...['order', 'invoice', 'sale'].flatMap(keysOf))) return null;
  const amount = table.columns.find(
    ({ name, kind }) => kind === 'number' && /total|amount/i.test(name) && !PARTIAL.test(name)
  );
  if (amount) return [amount.name];
  const quantity = find(table, 'quantity', 'qty');
  const price = find(table, 'unit_price', 'price', 'unit_price_cents', 'price_cents');
  const discount = table.columns.find(({ name }) => isDiscountPercent(name));
  // Nor is that a line of which there should be some at least.
  if (quantity && price && !table.columns.some(isLeast))
    return [quantity, price, ...(discount ? [discount.name] : [])];
  const [days, daily] = [find(table, 'days'), find(table, 'daily_fee', 'daily_rate', 'daily_price')];
  if (days && daily) return [days, daily];
  const cost = table.columns.find(({ name, kind }) => kind === 'number' && /(^|_)cost$/i.test(name));
  // What was delivered to us cost something, too.
  const isBought = dateOf(table) !== undefined && find(table, 'supplier', 'vendor') !== undefined;
  if (cost && (isBought || SPENDING.test(table.meaning))) return [cost.name];
  // A trip has one fare. What others refer to may be had many times at its price.
  const single = find(table, 'fare', 'fare_cents', 'price', 'price_cents');
  const isSale =
    (!table.isReferredTo || table.belongsTo.some(isPayer)) &&
    table.belongsTo.length > 0 &&
    dateOf(table) !== undefined;
  return single && !quantity && isSale ? [single] : null;
});

/** How many pieces a sale was of. */
export const piecesOf = (table: Table): Column | undefined =>
  moneyOf(table) ? table.columns.find(({ meaning }) => meaning === 'quantity') : undefined;

const numberIn = (table: Table, fits: (name: string) => boolean): Place | null => {
  const column = table.columns.find(({ name, kind }) => kind === 'number' && fits(name));
  return column ? { table, column } : null;
};

/** The amount of a row that has one of its own. */
export function moneyPlace(table: Table): Place | null {
  const columns = moneyOf(table);
  return columns?.length === 1 ? numberIn(table, (name) => name === columns[0]) : null;
}

/** What one of the rows costs. */
export const pricePlace = (table: Table): Place | null =>
  numberIn(table, (name) => /^(unit_?|list_?|sale_?)?price(_cents)?$/i.test(name)) ??
  numberIn(table, (name) => /(price|fee|rate)(_?per_?[a-z]+)?(_?cents)?$/i.test(name)) ??
  numberIn(table, (name) => /cost$/i.test(name));

/** How big a thing is, where that is told in one way. */
export const sizePlace = (table: Table): Place | null => {
  const sizes = table.columns.filter(
    ({ kind, meaning }) =>
      kind === 'number' && /\b(area|sqm|size|capacity|surface|seat|guest|acre|hectare|volume)\b/.test(meaning)
  );
  return sizes.length === 1 ? { table, column: sizes[0] } : null;
};

/** What one of the rows is worth. */
export const valuePlace = (table: Table): Place | null => numberIn(table, (name) => /value$/i.test(name));

export const salaryPlace = (table: Table): Place | null =>
  numberIn(table, (name) => /salary|wage|pay/i.test(name));

/** What a review, a grade and the like is worth. */
export const worthPlace = (table: Table): Place | null =>
  numberIn(table, (name) => /^(score|points|mark|rating|stars|result|value)$/i.test(name)) ??
  (/\b(mark|grade|score|result|exam)$/.test(table.meaning)
    ? numberIn(table, (name) => /^(percent|percentage|pct)$/i.test(name))
    : null);

/** What "over 100" means of a row: its amount, its price, what it is worth. */
export const amountPlace = (table: Table): Place | null =>
  moneyPlace(table) ??
  pricePlace(table) ??
  worthPlace(table) ??
  numberIn(table, (name) => /budget/i.test(name));

/** Payments and the like are money themselves: their total is no number of them. */
export const isAmount = (table: Table): boolean =>
  moneyOf(table) !== null &&
  (/^(payment|invoice|expense|refund|donation)$/.test(table.meaning) ||
    find(table, 'amount', 'amount_cents') !== undefined);

/** Money that nobody has paid, nor ever may. */
export const isPlanned = ({ meaning }: Table): boolean =>
  /\b(quote|offer|estimate|proposal|budget|forecast|target|goal)$/.test(meaning);

/** Money that went out is no revenue. */
export const isSpending = (table: Table): boolean =>
  SPENDING.test(table.meaning) ||
  find(table, ...['supplier', 'vendor'].flatMap(keysOf)) !== undefined ||
  moneyOf(table)?.some((name) => /cost|refund/i.test(name)) === true;

/** Whom money comes from, and not those who work for it. */
export const isPayer = (table: Table): boolean =>
  /\b(customer|user|account|guest|patient|student|company|organization|donor|tenant|patron|subscriber)$/.test(
    table.meaning
  ) ||
  (isPerson(table) &&
    !/\b(employee|driver|teacher|doctor)\b/.test(table.meaning) &&
    !table.columns.some(({ name }) => /salary|wage|hire|job|profession|licen[cs]e|hourly/i.test(name)));

/** Who works here, whatever they are called. Users do where others are customers. */
export const isWorker = (table: Table, { tables }: Schema): boolean =>
  isPeople(table.meaning) &&
  !/\b(supplier|vendor|guest|passenger|owner|member|reader)$/.test(table.meaning) &&
  (!isPayer(table) ||
    (/\buser$/.test(table.meaning) && tables.some(({ meaning }) => meaning === 'customer')));

const reachesPayer = (table: Table, steps = 3): boolean =>
  table.belongsTo.some((owner) => isPayer(owner) || (steps > 1 && reachesPayer(owner, steps - 1)));

/** What fuel cost belongs to a vehicle and a driver, and what was sold to whoever paid for it. */
export const isIncome = remember(
  (table): boolean =>
    !isSpending(table) &&
    !isPlanned(table) &&
    (reachesPayer(table) || table.columns.some(({ meaning }) => meaning === 'customer name'))
);

/** What a sum may be called so: bills that no customer got are none. */
export const isRevenue = (table: Table): boolean =>
  isIncome(table) || (!isSpending(table) && !isAmount(table));

/** What was taken off a price can be a share or an amount, so it is left out, and told. */
export const isReduced = (table: Table): boolean =>
  table.columns.some(({ name }) => /discount|rebate/i.test(name) && !isDiscountPercent(name));

export const keyOf = (table: Table): string =>
  table.primaryKey[0] ?? find(table, 'id', '_id') ?? table.columns[0].name;

type Paths = Map<Table, Reference[]>;
const paths = new WeakMap<Schema, Map<Table, Paths>>();

/** The shortest way from rows to each that they belong to, the closest first. Every reading asks for it anew. */
export function pathsFrom(schema: Schema, from: Table): Paths {
  const known = paths.get(schema) ?? new Map<Table, Paths>();
  paths.set(schema, known);
  const found: Paths = known.get(from) ?? new Map([[from, []]]);
  if (known.has(from)) return found;
  known.set(from, found);
  // Who sold something stands with the sale; who looks after its customer is another. Where a captain lives is no port of
  // the ship.
  const rank = ({ to }: Reference) => (isPayer(to) ? 2 : isPerson(to) ? 1 : 0);
  const references = schema.references.toSorted((a, b) => rank(a) - rank(b));
  for (const [end, path] of found)
    for (const reference of references)
      if (reference.from === end && !found.has(reference.to)) {
        const same = schema.references.filter((each) => each.from === end && each.to === reference.to);
        found.set(reference.to, [...path, same.find(isPlain) ?? reference]);
      }
  return found;
}

const isPlain = ({ role, to, column }: Reference): boolean =>
  role === to.meaning && !/^(from|to)(_|[A-Z])/.test(column);

/** A flight has two airports, and neither is just its airport. */
export const isOneOfTwo = (step: Reference, { references }: Schema): boolean =>
  !isPlain(step) &&
  references.some((each) => each !== step && each.from === step.from && each.to === step.to);

/** An airport as a flight's list names it: "origin" and "destination" are not the same one. */
export const namedApart = (step: Reference, schema: Schema): Table =>
  isOneOfTwo(step, schema) || step.to === step.from
    ? { ...step.to, label: step.column.replace(/_?id$/i, '') }
    : step.to;

/** Null when the rows belong to none of that table. */
export const findPath = (schema: Schema, from: Table, to: Table): Reference[] | null =>
  pathsFrom(schema, from).get(to) ?? null;

/** How many steps it takes from rows to all of these tables; infinite when one is out of reach. */
export const distance = (schema: Schema, from: Table, to: Table[]): number =>
  to.reduce((sum, table) => sum + (findPath(schema, from, table)?.length ?? Infinity), 0);

const SINGULAR = /note|comment|description|url|email|phone|password|token|hash|reference|_number$/i;

/** Names and notes, which say something else of nearly every row. */
export const isFreeText = ({ table, column }: { table: Table; column: Column }): boolean =>
  column.name === nameOf(table) || SINGULAR.test(column.name);

/** Something that took place, and no thing or person that one has. */
export const isHappening = (table: Table): boolean =>
  dateOf(table) !== undefined && nameOf(table) === undefined && !isParty(table);

/** Whether a column tells one row from all others: its name, or what it is numbered with. */
export const marksRow = (place: Place): boolean =>
  isNameOf(place) ||
  place.column.name === keyOf(place.table) ||
  /(number|_no|registration|plate|reference|serial|sku|isbn|barcode|email)$/i.test(place.column.name);

export const isPerson = (table: Table): boolean =>
  !table.columns.some(({ name }) => /species|breed/i.test(name)) &&
  table.columns.some(({ name }) => /(first|full)_?name|gender|birth|born|salary/i.test(name));

/** Whether the rows are people, or firms that one deals with. */
export const isParty = (table: Table): boolean =>
  isPerson(table) ||
  isPayer(table) ||
  isPeople(table.meaning) ||
  table.columns.some(({ name }) => /phone|email|contact/i.test(name));

export const isWhere = ({ column }: Place): boolean =>
  /\b(country|region|city|nationality)$/.test(column.meaning);

/** "Sales" are in a table of that name, else in orders, and those before how they were paid. */
export const hidden = (table: Table): number =>
  table.meaning === 'money' ? 0 : isAmount(table) ? 0.05 : 0.025;

/** Where revenue is: what single things were priced at comes after payments, and what no customer paid comes last. */
export const hiddenIncome = (table: Table): number =>
  hidden(table) +
  (moneyOf(table)?.some((name) => /^(price|fare|days|nights|hours)/i.test(name)) ? 0.05 : 0) +
  (isIncome(table) ? 0 : 0.2);

/** What people have on their papers: an order's number, and not its key. */
const numberOf = (table: Table): string | undefined =>
  find(
    table,
    ...['number', 'no', 'code', 'reference', 'ref'].flatMap((word) => [
      `${singular(table.label)}_${word}`,
      word
    ])
  );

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
  return [...new Set([...first, ...asked, ...table.columns.filter(isPlain)])].slice(0, 6);
}
