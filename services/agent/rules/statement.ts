import type { Reference, Schema, Table } from '../catalogue.ts';
import { singular } from './lexicon.ts';
import type { Period, Recurring, Unit } from './periods.ts';
import type { Place } from './mentions.ts';
import { minutesBeside, numberOfDay, numbersWithin } from './days.ts';
import { firstNameOf, keyOf, markOf, nameOf, toShow } from './conventions/labels.ts';
import { isDiscountPercent, isInCents, isRevenue, withoutCents } from './conventions/money.ts';
import { findPath, namedApart } from './conventions/paths.ts';
import { signsOfGone } from './conventions/states.ts';
import {
  isDistinct,
  isMoney,
  isPerEach,
  joinsOf,
  labelOfGroup,
  looseJoinsOf,
  type Filter,
  type Intent
} from './understanding/intent.ts';

/** How a database writes what every one writes in its own way. */
interface Dialect {
  quote: string;
  /** A column's value as plain text, whatever kind of text it is. */
  asText: string;
  /** The unit that a moment is in, as text that sorts by time. */
  units: Record<Unit | Recurring, string>;
  /** The day of a number like 20250131, and of one like 2025031. */
  numbered: [ofMonth: string, ofYear: string];
  /** The digits of a text like 31.12.2025, as a number. */
  toNumber: string;
  /** So many minutes after a day began. */
  later: string;
  /** How many days lie between two moments. */
  days: string;
  /** Two texts with a space between them, null where one is. */
  both: string;
  /** As SQL Server has it: TOP for LIMIT, numbers for true and false, and no places in GROUP BY. */
  isTransact?: true;
  /** Keeps a quote from ending a text, where that takes more than a second one. */
  escape?: string;
}

const DIALECTS: Record<string, Dialect> = {
  postgres: {
    quote: '"',
    asText: '$::text',
    numbered: [`to_date(($)::text, 'YYYYMMDD')`, `to_date(($)::text, 'YYYYDDD')`],
    toNumber: `nullif(regexp_replace($, '\\D', '', 'g'), '')::int`,
    later: `($1 + ($2) * interval '1 minute')`,
    days: 'extract(epoch FROM $2::timestamp - $1::timestamp) / 86400',
    both: `$1 || ' ' || $2`,
    units: {
      day: `to_char($, 'YYYY-MM-DD')`,
      week: `to_char($, 'IYYY-"W"IW')`,
      month: `to_char($, 'YYYY-MM')`,
      quarter: `to_char($, 'YYYY-"Q"Q')`,
      year: `to_char($, 'YYYY')`,
      weekday: `to_char($, 'FMDay')`,
      'hour of day': `to_char($, 'HH24:00')`
    }
  },
  mysql: {
    quote: '`',
    asText: 'CAST($ AS CHAR)',
    numbered: [`str_to_date($, '%Y%m%d')`, `str_to_date($, '%Y%j')`],
    toNumber: `CAST(nullif(regexp_replace($, '[^0-9]', ''), '') AS signed)`,
    later: 'timestampadd(minute, $2, $1)',
    days: 'timestampdiff(second, $1, $2) / 86400',
    both: `concat($1, ' ', $2)`,
    units: {
      day: `date_format($, '%Y-%m-%d')`,
      week: `date_format($, '%x-W%v')`,
      month: `date_format($, '%Y-%m')`,
      quarter: `concat(year($), '-Q', quarter($))`,
      year: `date_format($, '%Y')`,
      weekday: `date_format($, '%W')`,
      'hour of day': `date_format($, '%H:00')`
    }
  },
  mssql: {
    quote: '"',
    asText: 'CAST($ AS nvarchar(400))',
    numbered: [
      'convert(date, convert(varchar(8), $), 112)',
      'dateadd(day, ($) % 1000 - 1, datefromparts(floor(($) / 1000.0), 1, 1))'
    ],
    toNumber: `try_convert(int, replace(replace(replace(nullif($, ''), '.', ''), '/', ''), '-', ''))`,
    later: 'dateadd(minute, $2, convert(datetime, $1))',
    days: 'datediff(second, $1, $2) / 86400.0',
    both: `$1 + ' ' + $2`,
    units: {
      day: `convert(varchar(10), $, 120)`,
      week: `concat(year(dateadd(day, 26 - datepart(iso_week, $), $)), '-W', right(concat('0', datepart(iso_week, $)), 2))`,
      month: `convert(varchar(7), $, 120)`,
      quarter: `concat(year($), '-Q', datepart(quarter, $))`,
      year: `convert(varchar(4), $, 120)`,
      weekday: `datename(weekday, $)`,
      'hour of day': `concat(convert(varchar(2), $, 108), ':00')`
    },
    isTransact: true
  },
  bigquery: {
    quote: '`',
    asText: 'CAST($ AS STRING)',
    numbered: [`parse_date('%Y%m%d', CAST($ AS STRING))`, `parse_date('%Y%j', CAST($ AS STRING))`],
    toNumber: `SAFE_CAST(regexp_replace($, '[^0-9]', '') AS INT64)`,
    later: 'timestamp_add(CAST($1 AS TIMESTAMP), INTERVAL CAST($2 AS INT64) MINUTE)',
    days: 'timestamp_diff(CAST($2 AS TIMESTAMP), CAST($1 AS TIMESTAMP), SECOND) / 86400',
    both: `concat($1, ' ', $2)`,
    units: {
      day: `format_date('%Y-%m-%d', CAST($ AS DATE))`,
      week: `format_date('%G-W%V', CAST($ AS DATE))`,
      month: `format_date('%Y-%m', CAST($ AS DATE))`,
      quarter: `concat(format_date('%Y-Q', CAST($ AS DATE)), extract(quarter FROM $))`,
      year: `format_date('%Y', CAST($ AS DATE))`,
      weekday: `format_date('%A', CAST($ AS DATE))`,
      'hour of day': `format_timestamp('%H:00', CAST($ AS TIMESTAMP))`
    },
    escape: '\\'
  }
};

const RESERVED =
  /^(all|and|as|by|call|case|change|check|close|column|condition|current|default|desc|end|file|from|function|group|in|index|is|key|keys|lead|like|limit|match|not|null|of|on|open|option|or|order|percent|plan|range|rank|release|return|row|rows|rule|schema|select|set|system|table|to|trigger|union|usage|user|using|values|when|where|window|with)$/;

const COMPARED = { over: '>', under: '<', exactly: '=' };

export const MOST_ROWS = 100;
export const MOST_GROUPS = 1000;
export const MOST_SPELLED = 100;
/** So many rows tell what a column holds. */
const SAMPLE = 20_000;

export interface Statement {
  /** What the desktop is to run, in the words of its `read`. */
  query: object;
  limit: number;
}

export interface StatementWriter {
  write(intent: Intent): Statement;
  /** The newest moment that a column knows. */
  newest(place: Place): Statement;
  /** The values that repeat in text columns, as far as a good part of the rows tells: `place`, `value`. */
  categories(places: Place[]): Statement;
  /** What the values of these columns are like: `place`, `total`, `filled`, `different`, `least`, `greatest`. Nobody asks it of documents. */
  facts?(places: Place[]): Statement;
  /** The values that are spelled like one of these texts, or have it in them, but for accents, and how many rows have each: `place`, `value`, `total`. */
  spelledLike(places: Place[], texts: string[], isPart?: boolean): Statement;
}

const statement = (sql: string, limit: number): Statement => ({ query: { operation: 'query', sql }, limit });

/** Writes statements for one database that speaks SQL; null when its way of writing isn't known. */
export function createWriter(type: string, schema: Schema): StatementWriter | null {
  const dialect = DIALECTS[type];
  if (!dialect) return null;

  const name = (identifier: string) =>
    identifier
      .split('.')
      .map((part) =>
        /^[a-z_][a-z0-9_]*$/.test(part) && !RESERVED.test(part)
          ? part
          : dialect.quote + part.replaceAll(dialect.quote, dialect.quote.repeat(2)) + dialect.quote
      )
      .join('.');
  const text = (value: string) => {
    const written = (/mysql|bigquery/.test(type) ? value.replaceAll('\\', '\\\\') : value).replaceAll(
      "'",
      `${dialect.escape ?? "'"}'`
    );
    // Without the mark, SQL Server loses the letters that its own alphabet hasn't.
    return `${dialect.isTransact && /[^ -~]/.test(value) ? 'N' : ''}'${written}'`;
  };
  const atMost = (limit: number, select: string, gap = ' ') =>
    dialect.isTransact
      ? select.replace(/^SELECT( DISTINCT)?/, `SELECT$1 TOP (${limit})`)
      : `${select}${gap}LIMIT ${limit}`;
  const own = (table: Table, column: string) =>
    `${name(table.label)}.${name(table.columns.find((each) => each.name === column)?.stored ?? column)}`;
  /** PostgreSQL adds up floating-point numbers in their own few digits, and rounds only exact ones. */
  const exact = (table: Table, column: string) => {
    const isInexact = /real|double|float/i.test(
      table.columns.find(({ name }) => name === column)?.type ?? ''
    );
    const value = own(table, column) + (type === 'postgres' && isInexact ? '::numeric' : '');
    return isInCents(column) ? `${value} / 100.0` : value;
  };
  /** People go by both their names. */
  const called = (table: Table) => {
    const [first, last] = [firstNameOf(table), own(table, markOf(table))];
    return first ? dialect.both.replace('$1', own(table, first)).replace('$2', last) : last;
  };
  const at = ({ table, column }: Place) => {
    const value = own(table, column.name);
    const day = numberOfDay(column.type, value, dialect.toNumber);
    return day ? dialect.numbered[Number(day.isOfYear)].replaceAll('$', day.number) : value;
  };
  const unlessBlank = (place: Place) =>
    place.column.hasBlanks ? `nullif(rtrim(${at(place)}), '')` : at(place);
  /** With its hour, where that has a column of its own. */
  const momentOf = (place: Place) => {
    const minutes = minutesBeside(place.table, place.column, (each) => own(place.table, each));
    return minutes ? dialect.later.replace('$1', at(place)).replace('$2', minutes) : at(place);
  };
  const from = (table: Table) =>
    table.name === table.label ? name(table.name) : `${name(table.name)} AS ${name(table.label)}`;

  const joinOf = ({ from: rows, column, to, toColumn }: Reference) =>
    `JOIN ${from(to)} ON ${own(to, toColumn)} = ${own(rows, column)}`;

  const asText = (column: string) => dialect.asText.replace('$', name(column));

  const within = (place: Place, period: Period) => {
    const numbers = numbersWithin(place.column.type, period);
    const [value, since, until] = numbers
      ? [own(place.table, place.column.name), ...numbers]
      : [at(place), ...[period.from, period.to].map((day) => day && text(day))];
    return [since && `${value} >= ${since}`, until && `${value} < ${until}`].filter(Boolean).join(' AND ');
  };

  function condition(filter: Filter, isJoined = false): string {
    const column = at(filter.place);
    if (filter.is === 'one of') {
      const { values: held, isNegated } = filter;
      const values = held.map((value) => (filter.place.column.kind === 'number' ? value : text(value)));
      const is =
        values.length === 1
          ? `${column} ${isNegated ? '<>' : '='} ${values[0]}`
          : `${column} ${isNegated ? 'NOT IN' : 'IN'} (${values.join(', ')})`;
      return isNegated && (isJoined || filter.place.column.isNullable) ? `(${column} IS NULL OR ${is})` : is;
    }
    if (filter.is === 'without') {
      const { path, of, period, date, isNegated, many } = filter;
      const [{ from: rows }] = path;
      const last = path.at(-1)!;
      const dated = (date && findPath(schema, rows, date.table)) ?? [];
      const steps = [...new Set([...path.slice(0, -1), ...dated])].map((step) => ` ${joinOf(step)}`);
      const times = period && date ? [within(date, period)] : [];
      const conditions = [
        `${own(last.from, last.column)} = ${column}`,
        ...times,
        ...of.map((each) => condition(each))
      ];
      const found = `FROM ${from(rows)}${steps.join('')} WHERE ${conditions.join(' AND ')}`;
      if (many) return `(SELECT count(*) ${found}) ${COMPARED[many.than]} ${many.number}`;
      const exists = `EXISTS (SELECT 1 ${found})`;
      return isNegated ? exists : `NOT ${exists}`;
    }
    if (filter.is === 'not gone') {
      const { kind, isNullable, yes } = filter.place.column;
      if (/date|other/.test(kind)) return `${column} IS NULL`;
      if (yes !== undefined) return `(${column} IS NULL OR ${column} <> ${text(yes)})`;
      const signs = signsOfGone(filter.place, filter.open).map(text).join(', ');
      const isThere =
        kind === 'flag'
          ? condition({ place: filter.place, is: 'true', isNegated: true })
          : `left(lower(${dialect.asText.replace('$', column)}), 4) NOT IN (${signs})`;
      return isNullable ? `(${column} IS NULL OR ${isThere})` : isThere;
    }
    if (filter.is === 'above')
      return `${column} ${filter.isNegated ? '<=' : '>'} ${at({ ...filter.place, column: filter.other })}`;
    if (filter.is === 'before')
      return filter.isNegated
        ? `(${column} IS NULL OR ${column} >= ${text(filter.day)})`
        : `${column} < ${text(filter.day)}`;
    if (filter.is === 'now') {
      const end = at({ table: filter.place.table, column: filter.end });
      const isThere = `${end} >= ${text(filter.until)}`;
      return `${column} <= ${text(filter.day)} AND ${filter.end.isNullable ? `(${end} IS NULL OR ${isThere})` : isThere}`;
    }
    if (filter.is === 'set') return `${unlessBlank(filter.place)} IS ${filter.isNegated ? '' : 'NOT '}NULL`;
    const { yes } = filter.place.column;
    if (filter.is === 'true' && yes !== undefined)
      return filter.isNegated
        ? `(${column} IS NULL OR ${column} <> ${text(yes)})`
        : `${column} = ${text(yes)}`;
    const isNumber = dialect.isTransact || !/bool/i.test(filter.place.column.type);
    if (filter.is === 'true' && isNumber) return `${column} = ${filter.isNegated ? 0 : 1}`;
    if (filter.is === 'true') return filter.isNegated ? `NOT ${column}` : column;
    const number = isInCents(filter.place.column.name) ? filter.number * 100 : filter.number;
    return `${column} ${COMPARED[filter.is]} ${number}`;
  }

  function write(intent: Intent): Statement {
    const { table, measure, group, filters, periods, date, order } = intent;
    const loose = looseJoinsOf(schema, intent);
    const joins = joinsOf(schema, intent).map((step) => (loose.includes(step) ? 'LEFT ' : '') + joinOf(step));
    const key = measure?.once && own(measure.once, keyOf(measure.once));
    const factors = measure?.columns.map((column, index) =>
      index > 0 && isDiscountPercent(column)
        ? `(1 - coalesce(${exact(table, column)}, 0) / 100.0)`
        : exact(table, column)
    );
    const [since, until] = measure?.between?.map((column) => momentOf({ table, column })) ?? [];
    const figure = since
      ? dialect.days.replace('$1', since).replace('$2', until)
      : measure && isPerEach(measure)
        ? '1'
        : factors?.join(' * ') || key;
    const isShare = measure?.how === 'share';
    const conditions = filters
      .filter((filter) => filter !== measure?.part)
      .map((filter) => condition(filter, filter.place.table !== table));
    const times = date ? periods.map((period) => within(date, period)) : [];
    if (times.length === 2) conditions.push(`(${times.map((time) => `(${time})`).join(' OR ')})`);
    else conditions.push(...times);
    // Who has no value is neither the first nor the last, and of no month.
    const ordered = order && order.place !== 'measure' && intent.limit ? order.place : undefined;
    const ranked = group && 'unit' in group && periods.length === 0 ? date : ordered;
    if (ranked?.column.isNullable) conditions.push(`${at(ranked)} IS NOT NULL`);
    // The most common reason is one.
    const named = group && 'place' in group && intent.limit ? group.place : undefined;
    if (named?.column.isNullable) conditions.push(`${unlessBlank(named)} IS NOT NULL`);
    const where = conditions.length > 0 ? [`WHERE ${conditions.join('\n  AND ')}`] : [];

    if (!measure) return list(intent, joins, where);

    const calculate = (only?: string) => {
      const value = only ? `CASE WHEN ${only} THEN ${figure || 1} END` : figure || '*';
      if (isDistinct(measure)) return `count(DISTINCT ${value})`;
      // Of an order's lines, the average is that of orders.
      if (key && measure.how === 'avg')
        return `round(sum(${value}) * 1.0 / count(DISTINCT ${only ? `CASE WHEN ${only} THEN ${key} END` : key}), 2)`;
      // Hours are told of what takes less than a day.
      return measure.how === 'avg' ? `round(avg(${value}), ${since ? 4 : 2})` : `${measure.how}(${value})`;
    };
    let results: string[];
    if (isShare) {
      const matching = `sum(CASE WHEN ${condition(measure.part!)} THEN ${figure || 1} ELSE 0 END)`;
      const all = figure ? `sum(${figure})` : 'count(*)';
      results = [
        `${matching} AS ${name('matching')}`,
        `${all} AS ${name(figure ? 'total' : 'all_rows')}`,
        `round(100.0 * ${matching} / ${all}, 1) AS ${name('percent')}`
      ];
    } else if (isCompared(intent))
      results = periods.map((period, index) => `${calculate(times[index])} AS ${name(columnOf(period))}`);
    else results = [`${calculate()} AS ${name(labelOf(intent))}`];

    const lines = [`FROM ${from(table)}`, ...joins, ...where];
    if (!group) return statement([`SELECT ${results.join(',\n  ')}`, ...lines].join('\n'), 1);

    const isTimed = 'unit' in group;
    const keys = isTimed
      ? [dialect.units[group.unit].replaceAll('$', at(date!))]
      : 'place' in group
        ? [at(group.place)]
        : [called(group.table), own(group.table, keyOf(group.table))];
    const select = `SELECT ${[`${keys[0]} AS ${name(labelOfGroup(group, table))}`, ...results].join(',\n  ')}`;
    // Two customers of one name are two.
    const groupBy = `GROUP BY ${isTimed && !dialect.isTransact ? '1' : keys.join(', ')}`;
    const isUnknown =
      order && table.columns.some(({ name, isNullable }) => isNullable && measure.columns.includes(name));
    const having = isUnknown ? [`HAVING ${calculate()} IS NOT NULL`] : [];
    // Rounded, some would come out even.
    const isRounded = measure.how === 'avg' && !key && results.length === 1;
    const orderBy = order
      ? `ORDER BY ${isRounded ? `avg(${figure})` : results.length + 1} ${order.isRising ? 'ASC' : 'DESC'}`
      : `ORDER BY 1${isTimed ? ' DESC' : ''}`;
    const limit = intent.limit ?? MOST_GROUPS;
    const sql = [select, ...lines, groupBy, ...having, orderBy].join('\n');
    return statement(intent.limit ? atMost(limit, sql, '\n') : sql, limit);
  }

  /** Rows by what people know them by, with the names of what they belong to. */
  function list(intent: Intent, joins: string[], where: string[]): Statement {
    const { table, order } = intent;
    const told = toShow(schema, table, intent.asked);
    const shown = told.columns.map((column): Place => ({ table, column }));
    // What they are put in order by is what was asked for.
    const ranked = order && order.place !== 'measure' ? order.place : null;
    if (ranked && !shown.some(({ column }) => column === ranked.column)) shown.splice(-1, 1, ranked);
    const columns = shown.map((place) => {
      const { name: shown, stored } = place.column;
      if (isInCents(shown)) return `round(${exact(place.table, shown)}, 2) AS ${name(withoutCents(shown))}`;
      const isPlain = stored === shown && at(place) === own(place.table, shown);
      return at(place) + (isPlain ? '' : ` AS ${name(shown)}`);
    });
    const joined = new Set(joins);
    for (const [index, step] of [...told.titles, ...told.owners].entries()) {
      const to = namedApart(step, schema);
      const join = joinOf({ ...step, to });
      if (!joined.has(join)) joined.add(`LEFT ${join}`);
      if (nameOf(to)) columns.splice(index + 1, 0, `${called(to)} AS ${name(singular(to.label))}`);
    }
    // PostgreSQL takes what is unknown for the most.
    const isKnownFirst =
      type === 'postgres' && !intent.limit && !order?.isRising && ranked?.column.isNullable;
    const orderBy = ranked
      ? `${at(ranked)} ${order!.isRising ? 'ASC' : 'DESC'}${isKnownFirst ? ' NULLS LAST' : ''}`
      : own(table, markOf(table));
    const limit = intent.limit ?? MOST_ROWS;
    const sql = [
      `SELECT ${columns.join(', ')}`,
      `FROM ${from(table)}`,
      ...joined,
      ...where,
      `ORDER BY ${orderBy}`
    ].join('\n');
    return statement(intent.limit ? atMost(limit, sql, '\n') : sql, limit);
  }

  return {
    write,

    newest: (place) => statement(`SELECT max(${at(place)}) AS newest\nFROM ${from(place.table)}`, 1),

    categories: (places) =>
      statement(
        places
          .map(({ table, column }, index) => {
            const sample = atMost(
              SAMPLE,
              `SELECT ${asText(column.stored)} AS value FROM ${name(table.name)}`
            );
            return `(${atMost(40, `SELECT DISTINCT ${index} AS place, value FROM (${sample}) AS s${index}`)})`;
          })
          .join('\nUNION ALL\n'),
        1000
      ),

    facts: (places) =>
      statement(
        places
          .map(({ table, column }, index) => {
            const sample = atMost(SAMPLE, `SELECT ${name(column.stored)} AS value FROM ${name(table.name)}`);
            const says =
              column.kind === 'number'
                ? 'value <> 0'
                : column.yes === undefined
                  ? `ltrim(rtrim(${asText('value')})) NOT IN ('', '0', 'N', 'n', 'F', 'f', '000000', '00000000', '99999999')`
                  : `value = ${text(column.yes)}`;
            const [least, greatest] = ['min', 'max'].map((end) =>
              dialect.asText.replace('$', column.kind === 'number' ? `${end}(value)` : 'NULL')
            );
            return `SELECT ${index} AS place, count(*) AS total, count(CASE WHEN ${says} THEN 1 END) AS filled, count(DISTINCT value) AS different, ${least} AS least, ${greatest} AS greatest FROM (${sample}) AS s${index}`;
          })
          .join('\nUNION ALL\n'),
        1000
      ),

    spelledLike: (places, texts, isPart) =>
      statement(
        places
          .map(({ table, column }, index) => {
            const patterns = texts.map(
              (each) =>
                `lower(${asText(column.stored)}) LIKE ${text(`%${patternOf(each)}${isPart ? '%' : ''}`)}`
            );
            const value = asText(column.stored);
            const found = `SELECT ${index} AS place, ${value} AS value, count(*) AS total FROM ${name(table.name)}`;
            return `(${atMost(MOST_SPELLED, `${found} WHERE ${patterns.join(' OR ')} GROUP BY ${value}`)})`;
          })
          .join('\nUNION ALL\n'),
        1000
      )
  };
}

export const patternOf = (text: string) =>
  text
    .toLowerCase()
    .replace(/[\\%_]/g, '_')
    // "GV1013" for GV-1013
    .replace(/(?<=\p{L})[-_ ]?(?=\p{N})|(?<=\p{N})[-_ ]?(?=\p{L})/gu, '%')
    .replace(/[aeiouyاأإآىيةه]/g, '_');

/** Whether two times stand side by side; parted by months or the like, they follow one another. */
export const isCompared = ({ periods, date, group }: Intent): boolean =>
  date !== undefined && periods.length === 2 && !(group && 'unit' in group);

/** A column's name for what is compared: "year 2024", "2025-12". A mere number would move before all others. */
export function columnOf({ from = '', to = '' }: Period): string {
  if (from.endsWith('-01-01') && to.endsWith('-01-01')) return `year_${from.slice(0, 4)}`;
  return from.endsWith('-01') && to.endsWith('-01') ? from.slice(0, 7) : from;
}

/** What the figure is called in the result. */
export function labelOf(intent: Intent): string {
  const { table, measure } = intent;
  if (measure?.between) return 'average_days';
  if (measure && isPerEach(measure)) return `${table.label}_per_${singular(measure.once!.label)}`;
  const sum = isMoney(intent) && isRevenue(table) ? 'revenue' : withoutCents(measure?.columns.at(-1) ?? '');
  const label = measure?.once?.label ?? (sum || table.label);
  return measure?.how === 'avg' ? `average_${label}` : label;
}
