import { Types, type FieldPacket } from 'mysql2';
import * as kinds from '../sql/columns.ts';
import type { ColumnKind, ResultColumn } from '../sql/columns.ts';

const BINARY_CHARSET = 63;

const bits: ColumnKind = {
  ...kinds.integer,
  toJson: (raw) => kinds.integer.toJson(bitsToDigits(raw as Buffer)),
  toText: (raw) => bitsToDigits(raw as Buffer)
};

const KINDS = new Map<number, () => ColumnKind>([
  ...[Types.TINY, Types.SHORT, Types.INT24, Types.LONG, Types.LONGLONG, Types.YEAR].map(
    (type) => [type, () => kinds.integer] as const
  ),
  [Types.FLOAT, () => kinds.double],
  [Types.DOUBLE, () => kinds.double],
  [Types.DECIMAL, kinds.decimal],
  [Types.NEWDECIMAL, kinds.decimal],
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
  const kind = KINDS.get(field.columnType ?? -1);
  if (kind) return kind();
  return field.characterSet === BINARY_CHARSET ? kinds.bytes : kinds.text;
}

const bitsToDigits = (raw: Buffer) => BigInt(`0x${raw.toString('hex') || '0'}`).toString();
