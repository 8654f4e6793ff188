import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import { DashboardColumnFormatsSchema, type DashboardColumnFormats } from '@halcyr/shared/python-dashboards';

export interface TableFormat {
  columns: ColumnDescriptor[];
  columnFormats?: DashboardColumnFormats;
  locale: string;
}

const NO_VALUE = '—';

/**
 * Arabic amounts begin with a sign that has a cell read from the right. That is wrong where the currency is written in
 * Latin letters: "-5 US$" would come out as "$-5 US".
 */
const MISLEADING_MARK = /^\u200f(?!.*\p{Script=Arabic})/u;

function rawText(value: unknown): string {
  if (typeof value !== 'object') return String(value);
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value);
  }
}

/** A whole number beyond the exact ones has lost digits already: it stays as it came. */
const isSafeNumber = (value: unknown): value is number =>
  typeof value === 'number' &&
  Number.isFinite(value) &&
  (!Number.isInteger(value) || Number.isSafeInteger(value));

/** Compiles the formats of a table once; throws "Invalid dashboard column formats" for what is none. */
export function makeTableCellFormatter({
  columns,
  columnFormats = {},
  locale
}: TableFormat): (value: unknown, columnKey?: string) => string {
  const settings = DashboardColumnFormatsSchema.safeParse(columnFormats).data;
  const keys = new Set(columns.map(({ key }) => key));
  if (!settings || Object.keys(settings).some((key) => !keys.has(key)))
    throw new Error('Invalid dashboard column formats');

  const whole = new Intl.NumberFormat(locale, { maximumFractionDigits: 0 });
  const decimal = new Intl.NumberFormat(locale, { maximumFractionDigits: 2 });
  const small = new Intl.NumberFormat(locale, { maximumSignificantDigits: 4 });
  const general = (value: number) =>
    (Number.isInteger(value) ? whole : Math.abs(value) >= 1 ? decimal : small).format(value);

  const compiled = new Map(
    columns.map(({ key, type }) => {
      const setting = Object.hasOwn(settings, key) ? settings[key] : undefined;
      const isNumeric = type === 'number' || type === 'integer';
      let write = isNumeric ? general : rawText;
      if (setting?.format === 'text') write = rawText;
      else if (setting) {
        const { format, decimals, currency } = setting;
        const dedicated = new Intl.NumberFormat(locale, {
          ...(format === 'currency' && { style: 'currency', currency }),
          ...(format === 'percent' && { style: 'percent' }),
          signDisplay: 'negative',
          ...(decimals !== undefined && { minimumFractionDigits: decimals, maximumFractionDigits: decimals })
        });
        write = (value) => dedicated.format(value as number).replace(MISLEADING_MARK, '');
      }
      return [key, { write, prefix: setting?.prefix ?? '', suffix: setting?.suffix ?? '' }];
    })
  );

  return (value, columnKey) => {
    if (value === null || value === undefined) return NO_VALUE;
    const column = columnKey === undefined ? undefined : compiled.get(columnKey);
    if (!column) return rawText(value);
    return column.prefix + (isSafeNumber(value) ? column.write(value) : rawText(value)) + column.suffix;
  };
}
