import { shortest } from '../sql/columns.ts';

/** The value that stands in `length` bytes from `start`, as the server itself would write it. */
type Write = (bytes: Buffer, start: number, length: number, scale: number) => string | number;

/**
 * The driver rounds decimals and money, drops the last digits of a time and its zone, and writes 0.1 of the type
 * "real" as 0.10000000149011612.
 */
const WRITERS: Record<string, Write> = {
  Bit: (bytes, start) => (bytes[start] ? 't' : 'f'),
  Real: (bytes, start, length) =>
    length === 4 ? shortest(bytes.readFloatLE(start)) : bytes.readDoubleLE(start),
  Money: (bytes, start, length) =>
    withPoint(
      length === 4
        ? bytes.readInt32LE(start)
        : (BigInt(bytes.readInt32LE(start)) << 32n) | BigInt(bytes.readUInt32LE(start + 4)),
      4
    ),
  Decimal: (bytes, start, length, scale) => {
    const sign = bytes[start] ? '' : '-';
    if (length === 5) return sign + withPoint(bytes.readUInt32LE(start + 1), scale);
    let digits = 0n;
    for (let at = start + length - 4; at > start; at -= 4)
      digits = (digits << 32n) | BigInt(bytes.readUInt32LE(at));
    return sign + withPoint(digits, scale);
  },
  Date: (bytes, start) => dayFromYear1(bytes.readUIntLE(start, 3)),
  Time: (bytes, start, length, scale) => timeOfDay(bytes.readUIntLE(start, length), scale),
  DateTime: (bytes, start, length) => {
    if (length === 4)
      return moment(bytes.readUInt16LE(start) + DAYS_TO_1900, bytes.readUInt16LE(start + 2) * 60, 0);
    // The server counts in three hundredths of a second, and shows thousandths.
    const thousandths = Math.round((bytes.readUInt32LE(start + 4) * 10) / 3);
    return moment(bytes.readInt32LE(start) + DAYS_TO_1900, thousandths, 3);
  },
  DateTime2: (bytes, start, length, scale) =>
    moment(bytes.readUIntLE(start + length - 3, 3), bytes.readUIntLE(start, length - 3), scale),
  DateTimeOffset: (bytes, start, length, scale) => {
    const zone = bytes.readInt16LE(start + length - 2);
    const unit = 10 ** scale;
    const local = bytes.readUIntLE(start, length - 5) + zone * 60 * unit;
    const days = Math.floor(local / (86_400 * unit));
    const minutes = Math.abs(zone);
    const offset = `${zone < 0 ? '-' : '+'}${two(Math.floor(minutes / 60))}:${two(minutes % 60)}`;
    const day = bytes.readUIntLE(start + length - 5, 3) + days;
    return moment(day, local - days * 86_400 * unit, scale) + offset;
  }
};

/** How each type is written, and its length where no byte before the value tells it. */
export const WRITTEN_TYPES: Record<string, [write: Write, length?: number]> = {
  Bit: [WRITERS.Bit, 1],
  BitN: [WRITERS.Bit],
  Real: [WRITERS.Real, 4],
  FloatN: [WRITERS.Real],
  SmallMoney: [WRITERS.Money, 4],
  Money: [WRITERS.Money, 8],
  MoneyN: [WRITERS.Money],
  DecimalN: [WRITERS.Decimal],
  NumericN: [WRITERS.Decimal],
  Date: [WRITERS.Date],
  Time: [WRITERS.Time],
  SmallDateTime: [WRITERS.DateTime, 4],
  DateTime: [WRITERS.DateTime, 8],
  DateTimeN: [WRITERS.DateTime],
  DateTime2: [WRITERS.DateTime2],
  DateTimeOffset: [WRITERS.DateTimeOffset]
};

const DAYS_TO_1900 = 693_595;
const DAYS_TO_1970 = 719_162;

const two = (number: number) => (number < 10 ? `0${number}` : String(number));

/** Much quicker than the date's own text. */
function dayFromYear1(days: number): string {
  const date = new Date((days - DAYS_TO_1970) * 86_400_000);
  const year = String(date.getUTCFullYear()).padStart(4, '0');
  return `${year}-${two(date.getUTCMonth() + 1)}-${two(date.getUTCDate())}`;
}

const moment = (days: number, time: number, scale: number) =>
  `${dayFromYear1(days)} ${timeOfDay(time, scale)}`;

/** `time` counts the units of `scale` digits after the second. */
function timeOfDay(time: number, scale: number): string {
  const unit = 10 ** scale;
  const seconds = Math.floor(time / unit);
  const fraction = time - seconds * unit;
  const clock = `${two(Math.floor(seconds / 3600))}:${two(Math.floor(seconds / 60) % 60)}:${two(seconds % 60)}`;
  return fraction ? `${clock}.${String(fraction).padStart(scale, '0').replace(/0+$/, '')}` : clock;
}

function withPoint(number: number | bigint, scale: number): string {
  const text = String(number);
  if (scale === 0) return text;
  const sign = text.startsWith('-') ? '-' : '';
  const digits = text.slice(sign.length).padStart(scale + 1, '0');
  return `${sign}${digits.slice(0, -scale)}.${digits.slice(-scale)}`;
}
