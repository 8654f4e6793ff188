import * as kinds from '../sql/columns.ts';
import type { ColumnKind, ResultColumn } from '../sql/columns.ts';
import type { ColumnMetadata } from './driver.ts';

/** The server sends the one text of `for json` and `for xml` in pieces, under these names. */
export const PIECEWISE = /^(json|xml)_f52e2b61-18a1-11d1-b105-00805f49916b$/i;

/** A value of any type, for which a file has no column. */
const variant: ColumnKind = {
  type: 'unknown',
  toJson: (raw) => (Buffer.isBuffer(raw) ? kinds.bytes.toJson(raw) : raw),
  toText: (raw) => String(variant.toJson(raw)),
  storedAs: () => 'VARCHAR'
};

/** Like other decimals, only that the server tells their width. */
const decimal = (precision: number, scale: number): ColumnKind => ({
  type: 'number',
  toJson: kinds.decimal({ mayBeQuotient: true }).toJson,
  storedAs: () => `DECIMAL(${precision},${scale})`
});

/** All that isn't here is text. */
const KINDS: Record<string, ColumnKind> = {
  TinyInt: kinds.integer,
  SmallInt: kinds.integer,
  Int: kinds.integer,
  BigInt: kinds.integer,
  IntN: kinds.integer,
  Bit: kinds.boolean,
  BitN: kinds.boolean,
  Real: kinds.double,
  Float: kinds.double,
  FloatN: kinds.double,
  SmallMoney: decimal(10, 4),
  Money: decimal(19, 4),
  MoneyN: decimal(19, 4),
  Date: kinds.date,
  SmallDateTime: kinds.timestamp,
  DateTime: kinds.timestamp,
  DateTimeN: kinds.timestamp,
  DateTime2: kinds.timestamp,
  DateTimeOffset: kinds.zonedTimestamp,
  Binary: kinds.bytes,
  VarBinary: kinds.bytes,
  Image: kinds.bytes,
  UDT: kinds.bytes,
  Variant: variant
};

export function resultColumns(found: ColumnMetadata[]): ResultColumn[] {
  const names = kinds.distinctNames(
    found.map(({ colName }) => PIECEWISE.exec(colName)?.[1].toLowerCase() ?? colName)
  );
  return found.map((column, index) => ({ ...kindOf(column), name: names[index] }));
}

function kindOf({ type, precision, scale, colName }: ColumnMetadata): ColumnKind {
  if (PIECEWISE.exec(colName)?.[1].toLowerCase() === 'json') return kinds.json;
  if (type.name === 'DecimalN' || type.name === 'NumericN') return decimal(precision!, scale!);
  return KINDS[type.name] ?? kinds.text;
}
