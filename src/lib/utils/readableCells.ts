import { looksLikeDate } from './columnTypes';
import { cellValue, formatCell, type RowRecord } from './table';

type Format = (value: unknown) => string;

/** Beyond it a fraction is no sum of money but the whole of what a division gave. */
const MOST_DECIMALS = 6;
const EXACT = /^-?(?:0|[1-9]\d*)(?:\.\d+)?$/;
/** Figures that name something: nobody groups the digits of an order's number, or of a year. */
const NAMES = /(?:^|[_\s-])(?:id|key|no|nr|num|number|code|zip|postcode|year|phone|isbn|sku)s?$/i;
/** In Arabic such a word comes first; but "رقم الأعمال" is what a company earns. */
const ARABIC_NAMES = /^(?:ال)?(?:رقم(?![_\s]+ال(?:أعمال|معاملات|مبيعات))|رمز|كود|معرّ?ف|هاتف|جوال)(?:$|[_\s])/;
/** 1.9 comes before 1.10, and neither is 1.90. */
const VERSIONS = /(?:^|[_\s-])(?:version|release)s?(?:$|[_\s-])/i;
/** "customerId" says the same as "customer_id"; "paid" and "conversions" are words of their own. */
const inWords = (key: string): string => key.replace(/([a-z\d])(?=[A-Z])/g, '$1_');
const isYear = (value: unknown) => Number.isInteger(value) && Number(value) > 1500 && Number(value) < 2200;

const decimalsOf = (text: string): number => text.split('.')[1]?.length ?? 0;

/** "1234567.5" with two decimals: "1,234,567.50". By its text, since a number would lose digits. */
function group(text: string, decimals: number): string {
  const [whole, fraction = ''] = text.split('.');
  const grouped = whole.length > 3 ? whole.replace(/\B(?=(?:\d{3})+$)/g, ',') : whole;
  return decimals > 0 ? `${grouped}.${fraction.padEnd(decimals, '0')}` : grouped;
}

/** Drivers give as a text only what a number can't hold: a shorter one isn't meant as a figure. */
const isFigure = (value: unknown): boolean =>
  Number.isSafeInteger(value) ||
  (typeof value === 'number' && EXACT.test(String(value))) ||
  (typeof value === 'string' && value.length > 15 && EXACT.test(value));

function figures(key: string, values: unknown[]): Format | null {
  const name = inWords(key);
  if (VERSIONS.test(name) || !values.every(isFigure)) return null;
  let decimals = 0;
  for (const value of values)
    if (!Number.isSafeInteger(value)) decimals = Math.max(decimals, decimalsOf(String(value)));
  if (decimals === 0) {
    // Whole numbers that come as texts may be codes.
    const isNamed =
      NAMES.test(name) ||
      ARABIC_NAMES.test(name) ||
      values.some((value) => typeof value === 'string') ||
      values.every(isYear);
    if (isNamed) return null;
  }
  const shown = decimals === 0 || decimals > MOST_DECIMALS ? null : Math.max(2, decimals);
  return (value) => {
    const text = String(value);
    return isFigure(value) ? group(text, shown ?? decimalsOf(text)) : text;
  };
}

const DAY = /^(\d{4}-\d\d-\d\d)(?:[T ]00:00(?::00(?:\.0+)?)?Z?)?$/;
const MOMENT = /^(\d{4}-\d\d-\d\d)[T ](\d\d:\d\d)(:\d\d(?:\.\d+)?)?(Z|[+-]\d\d:?\d\d)?$/;

function dates(values: unknown[]): Format | null {
  if (!values.every((value) => typeof value === 'string' && looksLikeDate(value))) return null;
  if (values.every((value) => DAY.test(value as string)))
    return (value) => (value as string).replace(DAY, '$1');
  const hasSeconds = values.some((value) => /:\d\d:(?!00(?:\.0+)?(?:\D|$))\d\d/.test(value as string));
  return (value) =>
    (value as string).replace(MOMENT, (_, day, time, seconds = '', zone = '') =>
      [`${day} ${time}`, (hasSeconds || /[1-9]/.test(seconds)) && seconds, zone !== 'Z' && zone]
        .filter(Boolean)
        .join('')
    );
}

/**
 * Writes figures and dates as answers do, those of one column alike. Copies and files keep them as they came. The
 * rows may be the first of many: values unlike theirs are written as they came too.
 */
export function readableCells(
  rows: readonly RowRecord[],
  columns: readonly string[]
): (value: unknown, key: string) => string {
  const formats = new Map<string, Format | null>();
  for (const key of columns) {
    const values = rows.map((row) => cellValue(row, key)).filter((value) => value != null);
    formats.set(key, values.length > 0 ? (figures(key, values) ?? dates(values)) : null);
  }
  return (value, key) => {
    const format = typeof value === 'object' ? null : formats.get(key);
    return value == null ? '' : (format ?? formatCell)(value);
  };
}
