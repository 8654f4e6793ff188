import {
  DuckDBTypeId as Type,
  type DuckDBBlobValue,
  type DuckDBDateValue,
  type DuckDBDecimalType,
  type DuckDBDecimalValue,
  type DuckDBTimeValue,
  type DuckDBTimestampValue,
  type DuckDBType,
  type DuckDBUUIDValue
} from '@duckdb/node-api';
import type { Bytes } from './bytes.ts';

/** How the values of one result column travel. */
export interface WireColumn {
  /** Writes what the server tells of the type. */
  describe(out: Bytes): void;
  write(out: Bytes, value: any): void;
  writeNull(out: Bytes): void;
}

const COLLATION = [9, 4, 0xd0, 0, 0x34];
const LONGEST_TEXT = 4000;
const MICROS_PER_DAY = 86_400_000_000n;
/** Days from 0001-01-01 and from 1900-01-01 to 1970-01-01. */
const DAYS_FROM_YEAR_1 = 719_162;
const DAYS_FROM_1900 = 25_567;
/** The zone in which the server writes times that have one. */
const ZONE_MINUTES = 180;

/** A type that is told by its length in one byte, 0 for NULL. */
const sized = (type: number[], size: number, write: (out: Bytes, value: any) => void): WireColumn => ({
  describe: (out) => void out.u8(...type),
  write: (out, value) => write(out.u8(size), value),
  writeNull: (out) => void out.u8(0)
});

const int = (size: number) =>
  sized([0x26, size], size, (out, value) => out.uint(BigInt.asUintN(64, BigInt(value)), size));

const text: WireColumn = {
  describe: (out) =>
    void out
      .u8(0xe7)
      .u16(2 * LONGEST_TEXT)
      .u8(...COLLATION),
  write: (out, value) => void out.u16(2 * value.length).chars(value),
  writeNull: (out) => void out.u16(0xffff)
};

/** Travels in pieces, as nvarchar(max) does. */
const longText: WireColumn = {
  describe: (out) =>
    void out
      .u8(0xe7)
      .u16(0xffff)
      .u8(...COLLATION),
  write(out, value: string) {
    out.i64(BigInt(2 * value.length));
    for (let at = 0; at < value.length; at += LONGEST_TEXT) {
      const piece = value.slice(at, at + LONGEST_TEXT);
      out.u32(2 * piece.length).chars(piece);
    }
    out.u32(0);
  },
  writeNull: (out) => void out.i64(-1n)
};

const bytes: WireColumn = {
  describe: (out) => void out.u8(0xa5).u16(8000),
  write: (out, value: DuckDBBlobValue) => void out.u16(value.bytes.length).raw(value.bytes),
  writeNull: (out) => void out.u16(0xffff)
};

function decimal({ width, scale }: { width: number; scale: number }): WireColumn {
  const size = width <= 9 ? 4 : width <= 19 ? 8 : width <= 28 ? 12 : 16;
  return sized([0x6a, size + 1, width, scale], size + 1, (out, value: DuckDBDecimalValue | bigint) => {
    const digits = typeof value === 'bigint' ? value : value.value;
    out.u8(digits < 0n ? 0 : 1).uint(digits < 0n ? -digits : digits, size);
  });
}

const money = sized([0x6e, 8], 8, (out, { value }: DuckDBDecimalValue) =>
  out.i32(Number(value >> 32n)).u32(Number(value & 0xffffffffn))
);

/** The day of a moment, also of one before 1970. */
const dayOf = (micros: bigint) =>
  Number((micros < 0n ? micros - MICROS_PER_DAY + 1n : micros) / MICROS_PER_DAY);

/** Times count in tenths of a microsecond. */
const writeMoment = (out: Bytes, micros: bigint) => {
  const days = dayOf(micros);
  return out.uint((micros - BigInt(days) * MICROS_PER_DAY) * 10n, 5).uint(BigInt(days + DAYS_FROM_YEAR_1), 3);
};

const datetime2 = sized([0x2a, 7], 8, (out, { micros }: DuckDBTimestampValue) => writeMoment(out, micros));
const datetimeoffset = sized([0x2b, 7], 10, (out, { micros }: DuckDBTimestampValue) =>
  writeMoment(out, micros).i16(ZONE_MINUTES)
);
const datetime = sized([0x6f, 8], 8, (out, { millis }: { millis: bigint }) => {
  const micros = millis * 1000n;
  const rest = Number(micros - BigInt(dayOf(micros)) * MICROS_PER_DAY);
  out.i32(dayOf(micros) + DAYS_FROM_1900).u32(Math.round((rest * 3) / 10_000));
});
const smalldatetime = sized([0x6f, 4], 4, (out, { seconds }: { seconds: bigint }) => {
  const minutes = Number(seconds / 60n);
  const days = Math.floor(minutes / 1440);
  out.u16(days + DAYS_FROM_1900).u16(minutes - days * 1440);
});

const COLUMNS: Partial<Record<Type, WireColumn>> = {
  [Type.BOOLEAN]: sized([0x68, 1], 1, (out, value) => out.u8(value ? 1 : 0)),
  [Type.UTINYINT]: int(1),
  [Type.TINYINT]: int(2),
  [Type.SMALLINT]: int(2),
  [Type.INTEGER]: int(4),
  [Type.BIGINT]: int(8),
  [Type.HUGEINT]: decimal({ width: 38, scale: 0 }),
  [Type.FLOAT]: sized([0x6d, 4], 4, (out, value) => out.f32(value)),
  [Type.DOUBLE]: sized([0x6d, 8], 8, (out, value) => out.f64(value)),
  [Type.BLOB]: bytes,
  [Type.UUID]: sized([0x24, 16], 16, (out, value: DuckDBUUIDValue) => {
    const [a, b, c, ...rest] = value.toString().split('-');
    for (const group of [a, b, c]) out.raw(Buffer.from(group, 'hex').reverse());
    out.raw(Buffer.from(rest.join(''), 'hex'));
  }),
  [Type.DATE]: sized([0x28], 3, (out, { days }: DuckDBDateValue) =>
    out.uint(BigInt(days + DAYS_FROM_YEAR_1), 3)
  ),
  [Type.TIME]: sized([0x29, 7], 5, (out, { micros }: DuckDBTimeValue) => out.uint(micros * 10n, 5)),
  [Type.TIMESTAMP]: datetime2,
  [Type.TIMESTAMP_MS]: datetime,
  [Type.TIMESTAMP_S]: smalldatetime,
  [Type.TIMESTAMP_TZ]: datetimeoffset
};

/** `longest` is the length of the longest text among the first rows. */
export function wireColumn(type: DuckDBType, longest: number): WireColumn {
  if (type.typeId === Type.DECIMAL) {
    const { width, scale } = type as DuckDBDecimalType;
    // The engine has no type for money, and nobody else writes such decimals here.
    return width === 19 && scale === 4 ? money : decimal({ width, scale });
  }
  return COLUMNS[type.typeId] ?? (longest > LONGEST_TEXT ? longText : text);
}
