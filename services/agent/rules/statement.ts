import { dateOf, type Intent, type TimeUnit } from './understand.ts';

const TIME_FORMATS: Record<string, Record<TimeUnit, string>> = {
  postgres: {
    day: `to_char($, 'YYYY-MM-DD')`,
    week: `to_char($, 'IYYY-"W"IW')`,
    month: `to_char($, 'YYYY-MM')`,
    quarter: `to_char($, 'YYYY-"Q"Q')`,
    year: `to_char($, 'YYYY')`
  },
  mysql: {
    day: `date_format($, '%Y-%m-%d')`,
    week: `date_format($, '%x-W%v')`,
    month: `date_format($, '%Y-%m')`,
    quarter: `concat(year($), '-Q', quarter($))`,
    year: `date_format($, '%Y')`
  }
};
const RESERVED = ['desc', 'end', 'from', 'group', 'limit', 'order', 'select', 'table', 'user', 'where'];

/** The statement that answers an intent; null when this kind of database isn't known that well. */
export function writeStatement(intent: Intent, dialect: string): { sql: string; limit: number } | null {
  const { table, measure, group, year, wanted } = intent;
  const name = (identifier: string) => quote(identifier, dialect);
  const column = (label: string, own: string) => `${name(label)}.${name(own)}`;
  const date = dateOf(table);

  const lines = [`FROM ${name(table.name)}`];
  if (group && !group.unit)
    for (const { from, column: key, to } of group.path)
      lines.push(`JOIN ${name(to.name)} ON ${column(to.label, 'id')} = ${column(from.label, key)}`);
  if (year && date) {
    const ordered = column(table.label, date);
    lines.push(`WHERE ${ordered} >= '${year}-01-01' AND ${ordered} < '${Number(year) + 1}-01-01'`);
  }
  if (!measure) {
    if (intent.newestFirst && date) lines.push(`ORDER BY ${column(table.label, date)} DESC`);
    return { sql: ['SELECT *', ...lines].join('\n'), limit: wanted ?? 10 };
  }

  const figure = measure.columns.map((own) => column(table.label, own)).join(' * ') || '*';
  const value = measure.how === 'avg' ? `round(avg(${figure}), 2)` : `${measure.how}(${figure})`;
  const result = `${value} AS ${name(measure.how === 'avg' ? `average_${measure.label}` : measure.label)}`;
  if (!group) return { sql: [`SELECT ${result}`, ...lines].join('\n'), limit: 1 };
  if (group.unit) {
    const format = TIME_FORMATS[dialect]?.[group.unit];
    if (!format) return null;
    const bucket = format.replaceAll('$', column(table.label, group.column));
    const select = `SELECT ${bucket} AS ${name(group.unit)}, ${result}`;
    return { sql: [select, ...lines, 'GROUP BY 1', 'ORDER BY 1 DESC'].join('\n'), limit: wanted ?? 1000 };
  }
  const key = column(group.table.label, group.column);
  const select = `SELECT ${key} AS ${name(group.label)}, ${result}`;
  return { sql: [select, ...lines, `GROUP BY ${key}`, 'ORDER BY 2 DESC'].join('\n'), limit: wanted ?? 100 };
}

function quote(identifier: string, dialect: string): string {
  const mark = dialect === 'mysql' ? '`' : '"';
  const isPlain = (part: string) => /^[a-z_][a-z0-9_]*$/.test(part) && !RESERVED.includes(part);
  return identifier
    .split('.')
    .map((part) => (isPlain(part) ? part : mark + part.replaceAll(mark, mark + mark) + mark))
    .join('.');
}
