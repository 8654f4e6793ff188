import type { Schema, Table } from '../catalogue.ts';
import type { Period, Unit } from './periods.ts';
import type { Place } from './reading.ts';
import { columnsToShow, dateOf, keyOf, moneyOf, nameOf } from './schema.ts';
import { joinsOf, type Filter, type Intent } from './understand.ts';

/** How a database writes what every one writes in its own way. */
interface Dialect {
  quote: string;
  /** A column's value as plain text, whatever kind of text it is. */
  asText: string;
  /** The unit that a moment is in, as text that sorts by time. */
  units: Record<Unit, string>;
  /** As SQL Server has it: TOP for LIMIT, numbers for true and false, and no places in GROUP BY. */
  isTransact?: true;
  /** Keeps a quote from ending a text, where that takes more than a second one. */
  escape?: string;
}

const DIALECTS: Record<string, Dialect> = {
  postgres: {
    quote: '"',
    asText: '$::text',
    units: {
      day: `to_char($, 'YYYY-MM-DD')`,
      week: `to_char($, 'IYYY-"W"IW')`,
      month: `to_char($, 'YYYY-MM')`,
      quarter: `to_char($, 'YYYY-"Q"Q')`,
      year: `to_char($, 'YYYY')`
    }
  },
  mysql: {
    quote: '`',
    asText: 'CAST($ AS CHAR)',
    units: {
      day: `date_format($, '%Y-%m-%d')`,
      week: `date_format($, '%x-W%v')`,
      month: `date_format($, '%Y-%m')`,
      quarter: `concat(year($), '-Q', quarter($))`,
      year: `date_format($, '%Y')`
    }
  },
  mssql: {
    quote: '"',
    asText: 'CAST($ AS nvarchar(400))',
    units: {
      day: `convert(varchar(10), $, 120)`,
      week: `concat(year(dateadd(day, 26 - datepart(iso_week, $), $)), '-W', right(concat('0', datepart(iso_week, $)), 2))`,
      month: `convert(varchar(7), $, 120)`,
      quarter: `concat(year($), '-Q', datepart(quarter, $))`,
      year: `convert(varchar(4), $, 120)`
    },
    isTransact: true
  },
  bigquery: {
    quote: '`',
    asText: 'CAST($ AS STRING)',
    units: {
      day: `format_date('%Y-%m-%d', CAST($ AS DATE))`,
      week: `format_date('%G-W%V', CAST($ AS DATE))`,
      month: `format_date('%Y-%m', CAST($ AS DATE))`,
      quarter: `concat(format_date('%Y-Q', CAST($ AS DATE)), extract(quarter FROM $))`,
      year: `format_date('%Y', CAST($ AS DATE))`
    },
    escape: '\\'
  }
};

const RESERVED =
  /^(all|and|as|by|case|column|default|desc|end|from|group|in|index|is|key|keys|like|limit|not|null|of|on|or|order|percent|rank|rows|select|set|table|to|union|user|using|values|when|where|with)$/;

export const MOST_ROWS = 100;
export const MOST_GROUPS = 1000;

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
  /** The values that are spelled like one of these texts, but for accents: `place`, `value`. */
  spelledLike(places: Place[], texts: string[]): Statement;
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
  const own = (table: Table, column: string) => `${name(table.label)}.${name(column)}`;
  const at = ({ table, column }: Place) => own(table, column.name);
  const from = (table: Table) =>
    table.name === table.label ? name(table.name) : `${name(table.name)} AS ${name(table.label)}`;

  const asText = (column: string) => dialect.asText.replace('$', name(column));

  const within = (place: Place, { from: first, to }: Period) =>
    [first && `${at(place)} >= ${text(first)}`, to && `${at(place)} < ${text(to)}`]
      .filter(Boolean)
      .join(' AND ');

  function condition(filter: Filter): string {
    const column = at(filter.place);
    if (filter.is === 'one of') {
      const { values, isNegated } = filter;
      const is =
        values.length === 1
          ? `${column} ${isNegated ? '<>' : '='} ${text(values[0])}`
          : `${column} ${isNegated ? 'NOT IN' : 'IN'} (${values.map(text).join(', ')})`;
      return isNegated && filter.place.column.isNullable ? `(${column} IS NULL OR ${is})` : is;
    }
    if (filter.is === 'without') {
      const { reference, period } = filter;
      const { from: rows } = reference;
      const date = rows.columns.find(({ name }) => name === dateOf(rows));
      const times = period && date ? [within({ table: rows, column: date }, period)] : [];
      const conditions = [`${own(rows, reference.column)} = ${column}`, ...times].join(' AND ');
      return `NOT EXISTS (SELECT 1 FROM ${from(rows)} WHERE ${conditions})`;
    }
    if (filter.is === 'not cancelled') {
      const isCurrent = `lower(${dialect.asText.replace('$', column)}) NOT LIKE 'cancel%'`;
      return filter.place.column.isNullable ? `(${column} IS NULL OR ${isCurrent})` : isCurrent;
    }
    if (filter.is === 'set') return `${column} IS ${filter.isNegated ? '' : 'NOT '}NULL`;
    if (filter.is === 'true' && dialect.isTransact) return `${column} = ${filter.isNegated ? 0 : 1}`;
    if (filter.is === 'true') return filter.isNegated ? `NOT ${column}` : column;
    return `${column} ${filter.is === 'over' ? '>' : '<'} ${filter.number}`;
  }

  function write(intent: Intent): Statement {
    const { table, measure, group, filters, periods, date, order } = intent;
    const joins = joinsOf(schema, intent).map(
      (step) => `JOIN ${from(step.to)} ON ${own(step.to, step.toColumn)} = ${own(step.from, step.column)}`
    );
    const figure = measure?.once
      ? own(measure.once, keyOf(measure.once))
      : measure?.columns.map((column) => own(table, column)).join(' * ');
    const isShare = measure?.how === 'share';
    const conditions = filters.filter((filter) => filter !== measure?.part).map(condition);
    const times = date ? periods.map((period) => within(date, period)) : [];
    if (times.length === 2) conditions.push(`(${times.map((time) => `(${time})`).join(' OR ')})`);
    else conditions.push(...times);
    const where = conditions.length > 0 ? [`WHERE ${conditions.join('\n  AND ')}`] : [];

    if (!measure) return list(intent, joins, where);

    const calculate = (only?: string) => {
      const value = only ? `CASE WHEN ${only} THEN ${figure || 1} END` : figure || '*';
      if (measure.once) return `count(DISTINCT ${value})`;
      return measure.how === 'avg' ? `round(avg(${value}), 2)` : `${measure.how}(${value})`;
    };
    let results: string[];
    if (isShare) {
      const matching = `sum(CASE WHEN ${condition(measure.part!)} THEN 1 ELSE 0 END)`;
      results = [
        `${matching} AS ${name('matching')}`,
        `count(*) AS ${name('all_rows')}`,
        `round(100.0 * ${matching} / count(*), 1) AS ${name('percent')}`
      ];
    } else if (isCompared(intent))
      results = periods.map((period, index) => `${calculate(times[index])} AS ${name(columnOf(period))}`);
    else results = [`${calculate()} AS ${name(labelOf(intent))}`];

    const lines = [`FROM ${from(table)}`, ...joins, ...where];
    if (!group) return statement([`SELECT ${results.join(',\n  ')}`, ...lines].join('\n'), 1);

    const isTimed = 'unit' in group;
    const [label, keys] = isTimed
      ? [group.unit, [dialect.units[group.unit].replaceAll('$', at(date!))]]
      : 'place' in group
        ? [group.place.column.name, [at(group.place)]]
        : [
            singular(group.table.label),
            [own(group.table, nameOf(group.table)!), own(group.table, keyOf(group.table))]
          ];
    const select = `SELECT ${[`${keys[0]} AS ${name(label)}`, ...results].join(',\n  ')}`;
    // Two customers of one name are two.
    const groupBy = `GROUP BY ${isTimed && !dialect.isTransact ? '1' : keys.join(', ')}`;
    const orderBy = order
      ? `ORDER BY ${results.length + 1} ${order.isRising ? 'ASC' : 'DESC'}`
      : `ORDER BY 1${isTimed ? ' DESC' : ''}`;
    const limit = intent.limit ?? MOST_GROUPS;
    const sql = [select, ...lines, groupBy, orderBy].join('\n');
    return statement(intent.limit ? atMost(limit, sql, '\n') : sql, limit);
  }

  /** Rows by what people know them by, with the names of what they belong to. */
  function list(intent: Intent, joins: string[], where: string[]): Statement {
    const { table, order } = intent;
    const columns = columnsToShow(table).map(({ name: column }) => own(table, column));
    const joined = new Set(joins);
    for (const step of schema.references.filter(({ from: rows }) => rows === table)) {
      const other = nameOf(step.to);
      if (!other || step.to === table || columns.length > 6) continue;
      const join = `JOIN ${from(step.to)} ON ${own(step.to, step.toColumn)} = ${own(step.from, step.column)}`;
      if (!joined.has(join)) joined.add(`LEFT ${join}`);
      columns.splice(1, 0, `${own(step.to, other)} AS ${name(singular(step.to.label))}`);
    }
    const orderBy =
      order && order.place !== 'measure'
        ? `${at(order.place)} ${order.isRising ? 'ASC' : 'DESC'}`
        : own(table, nameOf(table) ?? keyOf(table));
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

    newest: ({ table, column }) =>
      statement(`SELECT max(${name(column.name)}) AS newest\nFROM ${name(table.name)}`, 1),

    categories: (places) =>
      statement(
        places
          .map(({ table, column }, index) => {
            const sample = atMost(20_000, `SELECT ${asText(column.name)} AS value FROM ${name(table.name)}`);
            return `(${atMost(40, `SELECT DISTINCT ${index} AS place, value FROM (${sample}) AS s${index}`)})`;
          })
          .join('\nUNION ALL\n'),
        1000
      ),

    spelledLike: (places, texts) =>
      statement(
        places
          .map(({ table, column }, index) => {
            const patterns = texts.map(
              (each) => `lower(${asText(column.name)}) LIKE ${text(patternOf(each))}`
            );
            const found = `SELECT ${index} AS place, ${asText(column.name)} AS value FROM ${name(table.name)}`;
            return `(${atMost(20, `${found} WHERE ${patterns.join(' OR ')}`)})`;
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
    .replace(/[aeiouyاأإآىيةه]/g, '_');

export const singular = (label: string) => label.replace(/ies$/i, 'y').replace(/(?<!s)s$/i, '');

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
  const label = measure?.once?.label ?? (isMoney(intent) ? 'revenue' : measure?.columns[0]) ?? table.label;
  return measure?.how === 'avg' ? `average_${label}` : label;
}

/** Whether a measure is an amount of money that came in. */
export const isMoney = ({ table, measure }: Intent): boolean =>
  measure !== undefined && measure.columns.length > 0 && moneyOf(table)?.join() === measure.columns.join();
