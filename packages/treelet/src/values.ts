export type JsonContainer = unknown[] | Record<string, unknown>;

export type ValueKind =
  'string' | 'number' | 'boolean' | 'null' | 'undefined' | 'bigint' | 'date' | 'function' | 'other';

export const isArray = (value: unknown): value is unknown[] => Array.isArray(value);
export const isDate = (value: unknown): value is Date => value instanceof Date;
export const isFunction = (value: unknown): value is (...args: never) => unknown =>
  typeof value === 'function';
/** Whether a value has members of its own to show, an array included. */
export const isContainer = (value: unknown): value is JsonContainer =>
  typeof value === 'object' && value !== null && !isDate(value);

/** The members in their order; those of an array without a name. */
export const membersOf = (value: JsonContainer): [field: string | undefined, value: unknown][] =>
  isArray(value) ? Array.from(value, (item) => [undefined, item]) : Object.entries(value);

export const countOf = (value: JsonContainer): number =>
  isArray(value) ? value.length : Object.keys(value).length;

const PRIMITIVES = new Set(['string', 'number', 'boolean', 'undefined', 'bigint', 'function']);

export function kindOf(value: unknown): ValueKind {
  if (value === null) return 'null';
  if (isDate(value)) return 'date';
  return PRIMITIVES.has(typeof value) ? (typeof value as ValueKind) : 'other';
}

/** The field of the style record that each kind of value takes its classes from. */
export const VALUE_STYLES = {
  string: 'stringValue',
  number: 'numberValue',
  bigint: 'numberValue',
  boolean: 'booleanValue',
  null: 'nullValue',
  undefined: 'undefinedValue',
  date: 'otherValue',
  function: 'otherValue',
  other: 'otherValue'
} as const satisfies Record<ValueKind, string>;

/** A field's name, in quotes where it would otherwise not show. */
export const quoteString = (value: string, quoted = false): string =>
  quoted || value === '' ? `"${value}"` : value;

export function quoteStringValue(value: string, quoted: boolean, stringify: boolean): string {
  if (stringify) return JSON.stringify(value);
  return quoted ? `"${value}"` : value;
}

export function textOf(
  value: unknown,
  strings: { noQuotesForStringValues?: boolean; stringifyStringValues?: boolean }
): string {
  if (typeof value === 'string') {
    const { noQuotesForStringValues = false, stringifyStringValues = false } = strings;
    return quoteStringValue(value, !noQuotesForStringValues, stringifyStringValues);
  }
  if (typeof value === 'bigint') return `${value}n`;
  if (isFunction(value)) return 'function() { }';
  if (isDate(value) && !Number.isNaN(value.getTime())) return value.toISOString();
  return String(value);
}
