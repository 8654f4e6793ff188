import { isDeepStrictEqual } from 'node:util';
import type { Reference, Schema, Table } from '../catalogue.ts';
import { isAlike, periodBefore, resolve, type Period, type Unit } from './periods.ts';
import type { Mention, Place } from './reading.ts';
import { columnsToShow, dateOf, distance, findPath, isFreeText, moneyOf, nameOf } from './schema.ts';

/** What a question asks for, in terms of the tables that are there. */
export interface Intent {
  /** Whose rows are counted, summed up or listed. */
  table: Table;
  /** Absent, the rows themselves are wanted. */
  measure?: Measure;
  group?: Group;
  filters: Filter[];
  /** Two are compared. */
  periods: Period[];
  /** What the periods apply to. */
  date?: Place;
  order?: { place: Place | 'measure'; isRising: boolean };
  /** How many rows were asked for. */
  limit?: number;
  /** It is about what was sold, to which a cancelled order adds nothing. */
  isSale?: boolean;
  isChart: boolean;
}

export interface Measure {
  how: 'count' | 'sum' | 'avg' | 'share';
  /** Number columns of the table; two are multiplied. */
  columns: string[];
  /** What a share is asked of; the other filters say among which rows. */
  part?: Filter;
  /** Counts each row of this table once, however many of the other table's rows belong to it. */
  once?: Table;
}

export type Group =
  | { unit: Unit }
  | { place: Place }
  /** The rows of a table, by their names. */
  | { table: Table };

export type Filter = { place: Place; isNegated?: boolean } & (
  | { is: 'one of'; values: string[] }
  | { is: 'over' | 'under'; number: number }
  | { is: 'true' }
  | { is: 'set' }
  /** Cancelled orders brought nothing in, so no sale counts them unless they were asked for. */
  | { is: 'not cancelled' }
  /** Rows to which none of another table's rows belong, in a period where there is one. */
  | { is: 'without'; reference: Reference; period?: Period }
);

export interface Understanding {
  /** Null when nothing can be made of it. */
  intent: Intent | null;
  /** Words that had to be left out, as they were typed. */
  missing: string[];
}

/** What says which come first. */
export const RANKING = ['most', 'least', 'newest', 'oldest', 'last', 'expensive', 'cheap', 'wellPaid'];
const PRICE = /^(unit_|list_|sale_)?price$/i;

type Of<Kind extends Mention['is']> = Extract<Mention, { is: Kind }>;

/** Puts the pieces of a question together. What finds no place in it is told, and never dropped. */
export function understand(mentions: Mention[], schema: Schema, today: string): Understanding {
  const understood = assemble(mentions, schema, today);
  if (!understood.intent || understood.missing.length > 0) return understood;
  // A piece that could as well say something else was dropped on the way.
  const without = (mention: Mention) => {
    const other = changed(mention);
    if (!other) return false;
    const others = mentions.flatMap((each) => (each === mention ? other : each));
    return isDeepStrictEqual(assemble(others, schema, today), understood);
  };
  const missing = mentions.filter(without).map(({ raw }) => raw);
  return missing.length > 0 ? { intent: null, missing } : understood;
}

const OPPOSITES: Record<string, string> = {
  most: 'least',
  least: 'most',
  newest: 'oldest',
  oldest: 'newest',
  over: 'under',
  under: 'over'
};

/** What would make it another question; null for words that may change nothing. */
function changed(mention: Mention): Mention[] | null {
  if (mention.is === 'number') return [{ ...mention, number: mention.number + 1 }];
  if (mention.is === 'value') return [];
  if (mention.is === 'period') return [{ ...mention, period: { from: '1900-01-01', to: '1900-01-02' } }];
  if (mention.is !== 'word') return null;
  const opposite = OPPOSITES[mention.word];
  if (opposite) return [{ ...mention, word: opposite }];
  return ['average', 'not', 'share'].includes(mention.word) ? [] : null;
}

function assemble(mentions: Mention[], schema: Schema, today: string): Understanding {
  const left = new Set(mentions);
  const all = <Kind extends Mention['is']>(kind: Kind) =>
    mentions.filter((mention): mention is Of<Kind> => mention.is === kind && left.has(mention));
  /** Whether a word is there. It has done its part then. */
  const says = (...words: string[]) => {
    const said = all('word').filter(({ word }) => words.includes(word));
    for (const mention of said) left.delete(mention);
    return said.length > 0;
  };
  const isSaid = (...words: string[]) => all('word').some(({ word }) => words.includes(word));
  const after = (mention: Mention) => mentions[mentions.indexOf(mention) + 1];
  const before = (mention: Mention) => mentions[mentions.indexOf(mention) - 1];
  const take = <M extends Mention | undefined>(mention: M): M => {
    if (mention) left.delete(mention);
    return mention;
  };
  const give = (intent: Intent | null): Understanding => ({
    intent,
    missing: mentions.filter((mention) => left.has(mention)).map(({ raw }) => raw)
  });

  const isChart = says('chart');
  for (const [index, { table }] of all('table').entries())
    if (index > 0 && table === all('table')[index - 1]?.table) take(all('table')[index]);
  let named = all('table');
  const subject = (named.find((mention) => !follows(mention, 'by')) ?? named[0])?.table;

  // First what narrows the rows down, wherever it stands.
  const filters: Filter[] = [];
  const periods = all('period').map((mention) => take(mention).period);
  let namedDate: Place | undefined;
  for (const value of all('value')) {
    const [{ place }] = [...value.found].sort(
      (a, b) => Number(b.place.table === subject) - Number(a.place.table === subject)
    );
    const values = value.found.filter((each) => each.place.column === place.column).map((each) => each.value);
    const isNegated = negates(value);
    // "Orders by phone" came that way; "revenue per hotel" is about each of them.
    if (follows(value, 'by') && /^by$/i.test(before(value).raw)) take(before(value));
    const same = filters.find(
      (filter) => filter.place.column === place.column && !filter.isNegated === !isNegated
    );
    if (same?.is === 'one of') same.values.push(...values);
    else filters.push({ place, is: 'one of', values, isNegated });
    take(value);
  }
  for (const column of all('column')) {
    const place = nearest(column);
    const { kind } = place.column;
    if (kind !== 'flag' && !(kind === 'date' && place.table === subject)) continue;
    // "Shipped in May" is about when that was, "not shipped" about whether.
    if (kind === 'date' && periods.length > 0 && !follows(column, 'not')) namedDate = place;
    else filters.push({ place, is: kind === 'flag' ? 'true' : 'set', isNegated: negates(column) });
    take(column);
  }
  for (const limit of all('word').filter(({ word }) => word === 'over' || word === 'under')) {
    const number = after(limit);
    const column = all('column').find((each) => nearest(each).column.kind === 'number');
    const place = column ? nearest(column) : subject && (moneyPlace(subject) ?? pricePlace(subject));
    // "More than 50 orders" is about how many there are.
    if (number?.is !== 'number' || !place || after(number)?.is === 'table') continue;
    filters.push({ place, is: limit.word as 'over' | 'under', number: number.number });
    for (const mention of [limit, number, column]) take(mention);
  }
  const alone = all('table').find((mention) => mention.table !== subject && follows(mention, 'not'));
  const between = schema.references.find(
    ({ from, to }) => (from === alone?.table && to === subject) || (from === subject && to === alone?.table)
  );
  if (alone && between) {
    const { from, column, to, toColumn } = between;
    const columnOf = (table: Table, name: string): Place => ({
      table,
      column: table.columns.find((each) => each.name === name)!
    });
    if (from === subject) filters.push({ is: 'set', place: columnOf(from, column), isNegated: true });
    else {
      const period = periods.shift();
      filters.push({ is: 'without', place: columnOf(to, toColumn), reference: between, period });
    }
    negates(alone);
    take(alone);
    named = all('table');
  }
  const filtered = () => filters.map((filter) => filter.place.table);

  const numeric = all('column').find((column) => nearest(column).column.kind === 'number');
  const wantsOld = isSaid('oldest');
  const wantsNew = !wantsOld && isSaid('newest', 'last');
  const isPriced = isSaid('expensive', 'cheap');
  const isPaid = says('wellPaid');
  const isRising = isSaid('least', 'cheap');

  if (says('share')) return measureShare();
  if (isPriced || isPaid) return listBy(isPaid ? /salary|wage|pay/i : PRICE);
  if (numeric) return measureColumn(nearest(take(numeric)));
  const pieces = isSaid('count') && isSaid('sell') && !subject ? findPieces() : undefined;
  if (pieces) return measureColumn(pieces);
  const isCurrentRange =
    isSaid('sell') && !isSaid('amount', 'howMany', 'most', 'least', 'by') && periods.length === 0;
  // The Arabic word asks for an amount too, where one is named.
  const isCount =
    isSaid('count') || (isSaid('howMany') && (subject !== undefined || !isSaid('money', 'sell', 'amount')));
  if (isSaid('money', 'sell', 'amount', 'howMany') && !isCount && !isCurrentRange) return measureMoney();
  if (isSaid('compare', 'grow') && !subject) return measureMoney();
  if (isSaid('average') && subject && moneyOf(subject)) return measureMoney();
  if (isCount || isSaid('compare', 'grow')) return countRows();
  if (isSaid('most', 'least')) return rank();
  if (isAboutOne()) return listRows();
  if (named.length > 1 || all('unit').length > 0 || textColumns().length > 0) return countRows();
  return listRows();

  function follows(mention: Mention, word: string): boolean {
    const previous = before(mention);
    return previous?.is === 'word' && previous.word === word;
  }

  function negates(mention: Mention): boolean {
    if (!follows(mention, 'not')) return false;
    take(before(mention));
    return true;
  }

  /** Of columns with one name, that of the table in question. */
  function nearest({ places }: Of<'column'>): Place {
    // Nobody asks about an empty table while another one has the column too.
    const steps = ({ table }: Place) =>
      (subject ? distance(schema, subject, [table]) : 0) + (table.rowCount === 0 ? 0.5 : 0);
    return places.reduce((best, place) => (steps(place) < steps(best) ? place : best));
  }

  function moneyPlace(table: Table): Place | null {
    const columns = moneyOf(table);
    const column = columns?.length === 1 && table.columns.find(({ name }) => name === columns[0]);
    return column ? { table, column } : null;
  }

  /** "How many espresso cups did we sell" asks for pieces; how many teas one sells is another question. */
  function findPieces(): Place | undefined {
    const place = filters.find(({ is }) => is === 'one of')?.place;
    if (!place || (place.column.name !== nameOf(place.table) && !isPast())) return undefined;
    return schema.references.flatMap(({ from: table, to }) => {
      const column = table.columns.find(({ name }) => /^(quantity|qty)$/i.test(name));
      return to === place.table && column ? { table, column } : [];
    })[0];
  }

  function isPast(): boolean {
    return all('word').some(
      ({ word, raw }) => word === 'sell' && !/^(sell|selling|نبيع|تباع|شراء)$/i.test(raw)
    );
  }

  function pricePlace(table: Table): Place | null {
    const column = table.columns.find(({ name, kind }) => kind === 'number' && PRICE.test(name));
    return column ? { table, column } : null;
  }

  function textColumns(): Of<'column'>[] {
    return all('column').filter((column) => {
      const place = nearest(column);
      return place.column.kind === 'text' && !isFreeText(place);
    });
  }

  /** "In which country is Harbour Hotel": what its row says. */
  function isAboutOne(): boolean {
    const one = filters.find(({ is, place }) => is === 'one of' && place.column.name === nameOf(place.table));
    const asked = textColumns();
    const isShown = (column: Of<'column'>) =>
      one !== undefined && columnsToShow(one.place.table).includes(nearest(column).column);
    if (!one || (subject && subject !== one.place.table) || asked.length === 0 || !asked.every(isShown))
      return false;
    asked.forEach(take);
    return true;
  }

  /** "Top 5", "5 customers": a number that stands elsewhere is no number of rows. */
  function limitOf(): number | undefined {
    const isLimit = (mention: Of<'number'>) => {
      const [previous, next] = [before(mention), after(mention)];
      const isRanked = previous?.is === 'word' && RANKING.includes(previous.word);
      return (
        Number.isInteger(mention.number) &&
        (isRanked || (next && ['table', 'column', 'value', 'unit', 'word'].includes(next.is)))
      );
    };
    return take(all('number').find(isLimit))?.number;
  }

  /** What the figures are parted by: what "by" or the rest of the question names. */
  function findGroup(measured: Table | undefined): Group | undefined {
    const isRanked = mentions.some(
      (mention) => mention.is === 'word' && ['most', 'least'].includes(mention.word)
    );
    // "Revenue from customers in Germany" wants one figure.
    const isContext = (mention: Of<'table'>) =>
      filtered().includes(mention.table) && !isRanked && !follows(mention, 'by');
    const candidates = [
      ...all('unit'),
      ...textColumns(),
      ...all('table').filter((mention) => mention.table !== measured && !isContext(mention))
    ];
    const found = candidates.find((mention) => follows(mention, 'by')) ?? candidates[0];
    if (!found) return undefined;
    // "Customer segment" is the segment alone.
    const neighbors = [before(found), after(found)].filter((mention) => mention && left.has(mention));
    const column =
      found.is === 'table' &&
      textColumns().find(
        (each) => neighbors.includes(each) && each.places.some(({ table }) => table === found.table)
      );
    if (found.is === 'table' && !column && !nameOf(found.table)) return undefined;
    says('by');
    take(found);
    if (found.is === 'unit') return { unit: found.unit };
    if (found.is === 'column') {
      const place = nearest(found);
      // "Customers with their country" are customers.
      const isPlain = (each: Mention) => each !== before(found) || !/s$/i.test(each.raw);
      take(
        neighbors.find(
          (each) =>
            each.is === 'table' && each.table === place.table && each.table !== measured && isPlain(each)
        )
      );
      return { place };
    }
    return column ? { place: nearest(take(column)) } : { table: found.table };
  }

  /** "The best selling tea" is one of the teas. */
  function findRanked(): Group | undefined {
    const said = mentions.map((mention) => (mention.is === 'word' ? mention.word : mention.is)).join(' ');
    const place = filters.find(({ is, isNegated }) => is === 'one of' && !isNegated)?.place;
    const isOne = place && !/^(country|region|city)$/.test(place.column.meaning) && nameOf(place.table);
    return isOne && /^(money |number )*(most|least) (number )?(sell )?value\b/.test(said)
      ? { table: place.table }
      : undefined;
  }

  /** Adds what belongs to every question, and looks whether all of it can be reached. */
  function complete(intent: Omit<Intent, 'filters' | 'periods' | 'isChart'>): Understanding {
    says('total');
    const { table, group } = intent;
    const isTimed = periods.length > 0 || (group && 'unit' in group);
    const date = isTimed ? (namedDate ?? findDate(table)) : undefined;
    const needed = [...filtered(), ...(group ? tablesOf(group) : [])];
    if ((isTimed && !date) || distance(schema, table, needed) === Infinity) return give(null);
    // A table that only says whose country, status or the like was meant.
    for (const context of all('table'))
      if (context.table === table || filtered().includes(context.table)) take(context);
    if (periods.length > 2 || (periods.length === 2 && !intent.measure)) return give(null);
    // Among itself alone everybody is the best.
    const isAlone = ({ place, ...filter }: Filter) =>
      filter.is === 'one of' && filter.values.length === 1 && place.column.name === nameOf(place.table);
    if (intent.order && group && 'table' in group)
      if (filters.some((filter) => filter.place.table === group.table && isAlone(filter))) return give(null);
    if (periods.length === 2 && !isAlike(periods[0], periods[1])) return give(null);
    const state = intent.isSale ? findState(table) : undefined;
    if (state && !filters.some(({ place }) => place.column === state.column))
      filters.push({ is: 'not cancelled', place: state });
    const inOrder = periods.toSorted((a, b) => (a.from ?? '').localeCompare(b.from ?? ''));
    return give({ ...intent, filters, periods: inOrder, date, isChart });
  }

  /** Where a sale's status stands: with its own rows, or with the order that they are part of. */
  function findState(table: Table): Place | undefined {
    const places = [table, findDate(table)?.table].flatMap((each) => {
      const column = each?.columns.find(({ kind, meaning }) => kind === 'text' && meaning === 'status');
      return each && column ? { table: each, column } : [];
    });
    return places[0];
  }

  function findDate(table: Table): Place | undefined {
    const paths = schema.tables.flatMap((other) => {
      const [path, name] = [findPath(schema, table, other), dateOf(other)];
      return path && name ? [{ table: other, name, steps: path.length }] : [];
    });
    const [found] = paths.sort((a, b) => a.steps - b.steps);
    return (
      found && { table: found.table, column: found.table.columns.find(({ name }) => name === found.name)! }
    );
  }

  function measureShare(): Understanding {
    const table = subject ?? filters[0]?.place.table;
    says('count', 'howMany');
    const own = filters.length === 1 ? filters : filters.filter(({ place }) => place.table === table);
    if (!table || own.length !== 1) return give(null);
    return complete({ table, measure: { how: 'share', columns: [], part: own[0] } });
  }

  function listBy(names: RegExp): Understanding {
    const tables = subject ? [subject] : [...filtered(), ...schema.tables];
    says('most', 'expensive');
    for (const table of tables) {
      const column = table.columns.find(({ name, kind }) => kind === 'number' && names.test(name));
      if (!column) continue;
      says('cheap');
      return complete({ table, order: { place: { table, column }, isRising }, limit: limitOf() ?? 10 });
    }
    return give(null);
  }

  function measureColumn(place: Place): Understanding {
    const { table, column } = place;
    const isAverage = says('average');
    // "The highest salary per team" is that of one person in each.
    const isExtreme = all('word').some(
      (mention) => ['most', 'least'].includes(mention.word) && after(mention)?.is === 'column'
    );
    if (isExtreme && !isAverage && isSaid('by')) return give(null);
    const isRanked = says('most', 'least');
    const isSale = says('sell');
    const isSum = says('count', 'howMany', 'amount') || isSaid('total') || isSale;
    // What single things cost or weigh adds up to nothing.
    if (isSum && !isAverage && /price|cost|weight|rate/i.test(column.name)) return give(null);
    const group = findGroup(table);
    if (isRanked && !group) return complete({ table, order: { place, isRising }, limit: limitOf() ?? 10 });
    if (!isAverage && !group && !isSum) return complete({ table, order: { place, isRising: false } });
    const measure: Measure = { how: isAverage ? 'avg' : 'sum', columns: [column.name] };
    return complete({ table, measure, group, isSale, ...ranking(group, isRanked) });
  }

  function ranking(group: Group | undefined, isRanked: boolean): Pick<Intent, 'order' | 'limit'> {
    if (!group) return {};
    const limit = limitOf() ?? (isRanked ? 5 : undefined);
    if ('unit' in group && !isRanked) return { limit };
    return { order: { place: 'measure', isRising }, limit };
  }

  function measureMoney(): Understanding {
    const isAverage = says('average');
    const isWorth = all('word').some(({ word, raw }) => word === 'money' && /value|worth|قيم/i.test(raw));
    says('money', 'sell', 'amount', 'howMany');
    // "Compare coffee and tea" is about them, and not about the years.
    const rivals = isSaid('compare') && periods.length < 2 ? filters.find(isChoice) : undefined;
    if (rivals) says('compare');
    else if (!comparePeriods()) return give(null);
    const isRanked = says('most', 'least');
    const own = subject && moneyOf(subject) ? subject : undefined;
    const group = rivals
      ? { place: rivals.place }
      : (findGroup(own) ?? (isRanked ? findRanked() : undefined));
    if (isRanked && !group && own) return listOwnMoney(own);
    // What comes in on average in a month is no average of orders.
    if (isAverage && group && !isWorth) return give(null);
    const needed = [...filtered(), ...(group ? tablesOf(group) : [])];
    const table = findMoney(needed, own);
    // An average of lines is no average of orders.
    if (!table || (isAverage && moneyOf(table)!.length > 1)) return give(null);
    const measure: Measure = { how: isAverage ? 'avg' : 'sum', columns: moneyOf(table)! };
    return complete({ table, measure, group, isSale: true, ...ranking(group, isRanked) });
  }

  /** Makes two times of what is compared; false where the other one can't be told. */
  function comparePeriods(): boolean {
    const isGrowth = isSaid('grow');
    if (!says('compare', 'grow') || periods.length > 1) return true;
    if (isGrowth && periods[0]?.ends) {
      // Month by month, those between the two are wanted too.
      if (all('unit').length === 0) periods.splice(0, 1, ...periods[0].ends);
      return true;
    }
    const {
      from,
      to,
      relative = periods[0] ? undefined : ({ unit: 'year', offset: 0 } as const)
    } = periods[0] ?? {};
    if (relative && 'offset' in relative) {
      // "Than last year" is said of this one.
      const { unit, offset } = relative;
      const first = offset === 0 ? -1 : offset;
      periods[0] = resolve({ unit, offset: first }, today);
      periods[1] = resolve({ unit, offset: first + 1 }, today);
    } else if (isGrowth && from && to) periods.unshift(periodBefore({ from, to }));
    else return false;
    return true;
  }

  /** The table with amounts whose rows are closest to all that is asked of them. */
  function findMoney(needed: Table[], own: Table | undefined): Table | null {
    if (own && distance(schema, own, needed) < Infinity) return own;
    const steps = (table: Table) =>
      distance(schema, table, needed) +
      (table.rowCount === 0 ? 0.75 : 0) +
      (dateOf(table) ? 0 : 0.5) -
      (table.meaning === 'money' ? 0.25 : 0);
    const candidates = schema.tables.filter((table) => moneyOf(table) && steps(table) < Infinity);
    return candidates.sort((a, b) => steps(a) - steps(b))[0] ?? null;
  }

  /** "Our biggest orders": rows that have their own amount. */
  function listOwnMoney(table: Table): Understanding {
    const place = moneyPlace(table);
    if (!place) return give(null);
    return complete({ table, order: { place, isRising }, limit: limitOf() ?? 10, isSale: true });
  }

  function countRows(): Understanding {
    says('count', 'howMany');
    const isRanked = says('most', 'least');
    if (isSaid('sell', 'current') && periods.length === 0 && wantsCurrent()) says('sell', 'current');
    if (wantsNew && periods.length > 0) says('newest');
    if (!comparePeriods()) return give(null);
    const [listed] = isCount ? [] : textColumns().map(nearest);
    const [first = isSaid('money') ? undefined : (filters[0]?.place ?? listed)?.table, second] = named.map(
      ({ table }) => table
    );
    // "How many sales" are as many as there are orders.
    const sales = first || !isSaid('money') ? null : findMoney(filtered(), undefined);
    if (sales) says('money');
    if (sales) return complete({ table: sales, measure: { how: 'count', columns: [] } });
    if (!first) return give(null);
    if (isSaid('sell')) return countSold(first);
    // "Customers by orders" counts the orders of each customer.
    const isRanking = second && (isRanked || follows(named[1], 'by'));
    const counted = isRanking && !findPath(schema, first, second) ? second : first;
    const owner = second && !isRanking && findPath(schema, second, first) ? second : undefined;
    take(named.find(({ table }) => table === counted));
    if (owner) {
      // "How many customers ordered": each of them once.
      take(named[1]);
      return countOnce(first, owner);
    }
    const group = findGroup(counted);
    const needed = [...filtered(), ...(group ? tablesOf(group) : [])];
    const measure: Measure = { how: 'count', columns: [] };
    if (distance(schema, counted, needed) < Infinity)
      return complete({ table: counted, measure, group, ...ranking(group, isRanked) });
    const through = schema.references.find(
      ({ from, to }) => to === counted && distance(schema, from, needed) < Infinity
    );
    return through && !group ? countOnce(counted, through.from) : give(null);
  }

  /** Products that were sold, or customers who bought: each of them once. */
  function countSold(table: Table): Understanding {
    says('sell');
    const needed = filtered().filter((other) => other !== table);
    const sales = schema.references
      .filter(({ from, to }) => to === table && moneyOf(from) && distance(schema, from, needed) < Infinity)
      .sort((a, b) => distance(schema, a.from, needed) - distance(schema, b.from, needed));
    if (sales[0]) return countOnce(table, sales[0].from);
    const rows = findMoney([table, ...needed], undefined);
    return rows ? countOnce(table, rows) : give(null);
  }

  function countOnce(once: Table, table: Table): Understanding {
    take(named.find((mention) => mention.table === once));
    const group = findGroup(table);
    return complete({ table, measure: { how: 'count', columns: [], once }, group, ...ranking(group, false) });
  }

  function rank(): Understanding {
    const [first, second] = named.map(({ table }) => table);
    const most = all('word').find(({ word }) => word === 'most' || word === 'least')!;
    const counted = after(most);
    // "The most customers" are counted, "the best customers" ranked.
    const isPlaced = textColumns().length + all('unit').length > 0 && !isSaid('by');
    if (second || (counted?.is === 'table' && isPlaced)) return countRows();
    if (first && moneyPlace(first)) {
      says('most', 'least');
      return listOwnMoney(first);
    }
    return measureMoney();
  }

  /** Whether only what is still offered was meant, and the table tells that. */
  function wantsCurrent(): boolean {
    const table = subject ?? filters[0]?.place.table;
    if (isPast() || filtered().some((other) => other !== table)) return false;
    const column = table?.columns.find(
      ({ kind, name }) =>
        kind === 'flag' && /discontinued|inactive|archived|deleted|retired|^(is_)?active$/i.test(name)
    );
    if (!table || !column) return false;
    const isActive = /^(is_)?active$/i.test(column.name);
    filters.push({ place: { table, column }, is: 'true', isNegated: !isActive });
    return true;
  }

  function listRows(): Understanding {
    const table = subject ?? filters[0]?.place.table;
    if (!table) return give(null);
    if (isSaid('sell', 'current') && wantsCurrent()) says('sell', 'current');
    const name = dateOf(table);
    const column = table.columns.find((each) => each.name === name);
    const isDated = column !== undefined && (wantsNew || wantsOld);
    if (isDated) says('newest', 'last', 'oldest');
    const limit = limitOf() ?? (isDated ? 10 : undefined);
    const limited = filters.find((filter) => filter.is === 'over' || filter.is === 'under');
    const place = isDated ? { table, column } : limited?.place;
    return complete({ table, order: place && { place, isRising: wantsOld }, limit });
  }
}

const isChoice = (filter: Filter): boolean =>
  filter.is === 'one of' && !filter.isNegated && filter.values.length > 1;

const tablesOf = (group: Group): Table[] =>
  'unit' in group ? [] : ['place' in group ? group.place.table : group.table];

/** The ways from the rows that are asked to what else is needed of other tables, each step once. */
export function joinsOf(schema: Schema, { table, measure, group, filters, date }: Intent): Reference[] {
  const needed = [...(group ? tablesOf(group) : []), ...filters.map(({ place }) => place.table)];
  if (date) needed.push(date.table);
  if (measure?.once) needed.push(measure.once);
  return [...new Set(needed.flatMap((other) => findPath(schema, table, other) ?? []))];
}
