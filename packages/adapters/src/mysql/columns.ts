import { Types, type FieldPacket } from 'mysql2';
import * as kinds from '../sql/columns.ts';
import type { ColumnKind, ResultColumn } from '../sql/columns.ts';

const BINARY_CHARSET = 63;
const ZEROFILL_FLAG = 64;
/** What the server says of a figure that may have any number of decimals. */
const ANY_DECIMALS = 31;

/** Whether the server would write the column's figures with six digits only. */
export const isCutInText = ({ columnType, decimals }: FieldPacket): boolean =>
  columnType === Types.FLOAT && decimals === ANY_DECIMALS;

/** The zeros belong to the value, as in a postcode; the driver has dropped them. */
function zeroFilled(field: FieldPacket): ColumnKind {
  const { columnLength = 0, columnType } = field;
  const { toText = String } = KINDS.get(columnType!)!(field);
  const fill = (raw: kinds.RawValue) => toText(raw).padStart(columnLength, '0');
  return { ...kinds.text, toJson: fill, toText: fill };
}

/** As the server would write it, had it room for all digits. */
function inexact(field: FieldPacket): ColumnKind {
  const { decimals } = field;
  if (decimals >= ANY_DECIMALS && !isCutInText(field)) return kinds.double;
  const written = (raw: kinds.RawValue) =>
    decimals < ANY_DECIMALS ? Number((raw as number).toFixed(decimals)) : kinds.shortest(raw as number);
  return { ...kinds.double, toJson: written, toText: (raw) => String(written(raw)) };
}

const bits: ColumnKind = {
  ...kinds.integer,
  toJson: (raw) => kinds.integer.toJson(bitsToDigits(raw as Buffer)),
  toText: (raw) => bitsToDigits(raw as Buffer)
};

const textBy = (change: (raw: kinds.RawValue) => string): ColumnKind => ({
  ...kinds.text,
  toJson: change,
  toText: change
});

/** A table that stands for one of another server may hold the way to log in there. */
const definition = textBy(withoutLogin);

/** The error that stopped a replica ends with somebody's statement. */
const replicaFailure = textBy((raw) => (raw as string).replace(/\bQuery: '.*/s, "Query: '[hidden]'"));

const KINDS = new Map<number, (field: FieldPacket) => ColumnKind>([
  ...[Types.TINY, Types.SHORT, Types.INT24, Types.LONG, Types.LONGLONG, Types.YEAR].map(
    (type) => [type, () => kinds.integer] as const
  ),
  [Types.FLOAT, inexact],
  [Types.DOUBLE, inexact],
  [Types.DECIMAL, () => kinds.decimal()],
  [Types.NEWDECIMAL, () => kinds.decimal()],
  [Types.DATE, () => kinds.date],
  [Types.DATETIME, () => kinds.timestamp],
  [Types.TIMESTAMP, () => kinds.timestamp],
  [Types.TIME, () => kinds.text],
  [Types.JSON, () => kinds.json],
  [Types.GEOMETRY, () => kinds.json],
  [Types.VECTOR, () => kinds.json],
  [Types.BIT, () => bits]
]);

export function resultColumns(fields: FieldPacket[]): ResultColumn[] {
  const names = kinds.distinctNames(fields.map((field) => field.name));
  return fields.map((field, index) => ({ ...kindOf(field), name: names[index] }));
}

function kindOf(field: FieldPacket): ColumnKind {
  // MariaDB sends JSON as text and only adds a note.
  if (field.extendedFormat === 'json') return kinds.json;
  if (Number(field.flags) & ZEROFILL_FLAG && field.columnType !== Types.YEAR) return zeroFilled(field);
  if (field.name === 'Create Table') return definition;
  // Of a table's column by that name, nothing is hidden.
  if (/^Last_(SQL_)?Error$/.test(field.name) && !field.table) return replicaFailure;
  const kind = KINDS.get(field.columnType ?? -1);
  if (kind) return kind(field);
  return field.characterSet === BINARY_CHARSET ? kinds.bytes : kinds.text;
}

const bitsToDigits = (raw: Buffer) => BigInt(`0x${raw.toString('hex') || '0'}`).toString();

function withoutLogin(raw: kinds.RawValue): string {
  const [columns, engine, options = ''] = (raw as string).split(/(\bENGINE=(?:FEDERATED|CONNECT|SPIDER)\b)/);
  return engine ? columns + engine + options.replace(/'(?:[^'\\]|\\.|'')*'/gs, "'[hidden]'") : columns;
}
