import type { ExtractColumnType } from '../shared/contract.ts';

/** A value as the driver hands it over, unconverted wherever the driver allows that. */
export type RawValue = string | number | Buffer | object;

/** How the values of one result column are told to the agent and stored in a file. */
export interface ColumnKind {
  type: ExtractColumnType;
  /** The value in a read's record. */
  toJson(raw: RawValue): unknown;
  /** The text to store, where the driver gives another value or the column wants to see it. */
  toText?(raw: RawValue): string;
  /** The column's type in the Parquet file, known once all its values have been stored. */
  storedAs(): string;
}

export interface ResultColumn extends ColumnKind {
  name: string;
}

export const integer: ColumnKind = {
  type: 'integer',
  toJson: (raw) => (Number.isSafeInteger(Number(raw)) ? Number(raw) : String(raw)),
  storedAs: () => 'BIGINT'
};

export const double: ColumnKind = {
  type: 'number',
  toJson: (raw) => (Number.isFinite(Number(raw)) ? Number(raw) : String(raw)),
  storedAs: () => 'DOUBLE'
};

/** The shortest number that is the same in four bytes. */
export function shortest(number: number): number {
  for (let digits = 6; digits < 9; digits++) {
    const short = Number(number.toPrecision(digits));
    if (Math.fround(short) === number) return short;
  }
  return Number(number.toPrecision(9));
}

export const boolean: ColumnKind = {
  type: 'boolean',
  toJson: (raw) => raw === 't',
  storedAs: () => 'BOOLEAN'
};

export const text: ColumnKind = {
  type: 'string',
  toJson: (raw) => raw,
  storedAs: () => 'VARCHAR'
};

export const bytes: ColumnKind = {
  type: 'string',
  toJson: toBase64,
  toText: toBase64,
  storedAs: () => 'VARCHAR'
};

export const date: ColumnKind = {
  type: 'date',
  toJson: (raw) => raw,
  storedAs: () => 'DATE'
};

export const timestamp: ColumnKind = {
  type: 'date',
  toJson: (raw) => toIsoTimestamp(raw as string),
  storedAs: () => 'TIMESTAMP'
};

export const zonedTimestamp: ColumnKind = { ...timestamp, storedAs: () => 'TIMESTAMPTZ' };

export const json: ColumnKind = {
  type: 'object',
  toJson: (raw) => (typeof raw === 'string' ? parseJsonExactly(raw) : raw),
  toText: (raw) => (typeof raw === 'string' ? raw : JSON.stringify(raw)),
  storedAs: () => 'VARCHAR'
};

/** What a division gives may have no end. A number keeps more of it than anybody needs. */
const QUOTIENT = /^-?\d{1,12}\.\d{7,}$/;

/**
 * Exact decimals. Engines don't tell the width of a computed one, so the widest value seen decides the type;
 * what fits no decimal of the file format stays text.
 */
export function decimal({ mayBeQuotient = false } = {}): ColumnKind {
  let whole = 1;
  let fraction = 0;
  return {
    type: 'number',
    toJson: (raw) =>
      isExact(raw as string) || (mayBeQuotient && QUOTIENT.test(raw as string)) ? Number(raw) : raw,
    toText(raw) {
      const value = raw as string;
      const dot = value.indexOf('.');
      whole = Math.max(whole, dot < 0 ? value.length : dot);
      if (dot >= 0) fraction = Math.max(fraction, value.length - dot - 1);
      return value;
    },
    storedAs: () => (whole + fraction <= 38 ? `DECIMAL(${whole + fraction},${fraction})` : 'VARCHAR')
  };
}

/** Lists become JSON; `parse` gives nested lists of the elements' texts. */
export function list(parse: (raw: string) => unknown, element: ColumnKind): ColumnKind {
  const convert = (item: unknown): unknown => {
    if (item === null) return null;
    return Array.isArray(item) ? item.map(convert) : element.toJson(item as RawValue);
  };
  const toJson = (raw: RawValue) => convert(parse(raw as string));
  return { ...json, toJson, toText: (raw) => JSON.stringify(toJson(raw)) };
}

/**
 * Names that differ in more than their case, as result rows and Parquet files need them: a repeated `id`
 * becomes `id_2`, a column without a name `column`.
 */
export function distinctNames(names: readonly string[]): string[] {
  const taken = new Set(names.map((name) => name.toLowerCase()));
  const used = new Set<string>();
  /** With which number to go on, since thousands of columns may share a name. */
  const numbers = new Map<string, number>();
  return names.map((given) => {
    const wished = given || 'column';
    let name = wished;
    let number = numbers.get(wished.toLowerCase()) ?? 2;
    for (; used.has(name.toLowerCase()); number++) {
      const candidate = `${wished}_${number}`;
      if (!taken.has(candidate.toLowerCase())) name = candidate;
    }
    numbers.set(wished.toLowerCase(), number);
    used.add(name.toLowerCase());
    return name;
  });
}

/** "2024-01-02 03:04:05+02" in ISO form; what has no such form ("infinity", years BC) stays as it is. */
function toIsoTimestamp(value: string): string {
  const match = /^(\d{4}-\d\d-\d\d) (\d\d:\d\d:\d\d(?:\.\d+)?)([+-]\d\d)?(:\d\d(?::\d\d)?)?$/.exec(value);
  if (!match) return value;
  const [, day, time, hours, minutes = ':00'] = match;
  if (!hours) return `${day}T${time}`;
  return `${day}T${time}${hours + minutes === '+00:00' ? 'Z' : hours + minutes}`;
}

function toBase64(raw: RawValue): string {
  const bytes = Buffer.isBuffer(raw) ? raw : Buffer.from((raw as string).replace(/^\\x/, ''), 'hex');
  return bytes.toString('base64');
}

const JSON_TEXT_OR_NUMBER = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/g;

/** Parses JSON, keeping as text the numbers that would lose digits or be too large. */
function parseJsonExactly(source: string): unknown {
  if (!/\d[\d.]{15}|e[+-]?\d{3}/i.test(source)) return JSON.parse(source);
  return JSON.parse(
    source.replace(JSON_TEXT_OR_NUMBER, (token) =>
      token[0] === '"' || isExact(token) ? token : `"${token}"`
    )
  );
}

function isExact(number: string): boolean {
  const value = Number(number);
  // Too large or too small for a number here.
  if (!Number.isFinite(value) || (value === 0 && /^[^e]*[1-9]/i.test(number))) return false;
  if (/^-?\d+$/.test(number)) return Number.isSafeInteger(value);
  const shown = number.replace(/(?:\.|(\.\d*[1-9]))0+$/, '$1');
  const digits = shown.replace(/[eE].*|[-.]/g, '').replace(/^0+/, '');
  return digits.length <= 15 || String(value) === shown;
}
