/** Saves rows that the window holds as files. The writers are loaded when the first file is asked for. */
import type { ExtractColumnType } from '@halcyr/shared/extracts';
import type { BasicType } from 'hyparquet-writer';
import type { CellObject } from 'write-excel-file/browser';
import type { ColumnTypes } from './columnTypes';
import { cellValue, type RowRecord } from './table';

export interface ExportRequest {
  /** Without its extension. */
  filename: string;
  columns: readonly string[];
  rows: readonly RowRecord[];
  /** A key without a type counts as "unknown". */
  columnTypes: ColumnTypes;
  formatCell: (value: unknown) => string;
}

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
const PARQUET = 'application/vnd.apache.parquet';

export async function downloadRowsAsExcel(request: ExportRequest): Promise<void> {
  const { filename, columns, rows, columnTypes, formatCell } = request;
  const { default: writeExcelFile } = await import('write-excel-file/browser');
  const header = columns.map((value): CellObject => ({
    value: workbookText(value),
    type: String,
    fontWeight: 'bold',
    align: 'center',
    backgroundColor: '#f3f4f6'
  }));
  const cells = rows.map((row) =>
    columns.map((key) => toExcelCell(cellValue(row, key), columnTypes[key] ?? 'unknown', formatCell))
  );
  // Programs show "###" for a date or a long number that its column has no room for.
  const widths = columns.map((_, at) => (cells.some((row) => row[at]?.format) ? { width: 24 } : {}));
  const file = await writeExcelFile([header, ...cells], { columns: widths }).toBlob();
  offerDownload(new Blob([file], { type: XLSX }), `${sanitizeDownloadName(filename)}.xlsx`);
}

/**
 * Writes each column as its type says and drops what does not fit: for whole data give the types
 * that `parquetColumnTypes` makes of the inferred ones.
 */
export async function downloadRowsAsParquet(request: ExportRequest): Promise<void> {
  const { filename, columns, rows, columnTypes, formatCell } = request;
  const { parquetWriteBuffer } = await import('hyparquet-writer');
  const columnData = columns.map((name) => {
    const type = columnTypes[name] ?? 'unknown';
    const data = rows.map((row) => toParquetValue(cellValue(row, name), type, formatCell));
    return { name, data, type: PARQUET_TYPES[type] ?? 'STRING', nullable: true };
  });
  const file = parquetWriteBuffer({ columnData });
  offerDownload(new Blob([file], { type: PARQUET }), `${sanitizeDownloadName(filename)}.parquet`);
}

/** The address has to outlive the click, by which the browser only begins to read it. */
function offerDownload(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 100);
}

export function sanitizeDownloadName(name: string): string {
  const cleaned = name
    // eslint-disable-next-line no-control-regex -- no file system takes them
    .replace(/[\\/:*?"<>|\u0000-\u001f]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/[. ]+$/, '');
  return cleaned || 'extract';
}

/** Spreadsheets take a workbook with a longer text for damaged. */
const EXCEL_TEXT_LIMIT = 32_767;
/** A cell keeps some 15 digits of a number: of a card's, the last would become a 0. */
const MOST_EXCEL_DIGITS = 10 ** 15;
/** From here on programs show a number as 4.00638E+12, unless it has a format. */
const LONG_NUMBER = 10 ** 11;
/** Spreadsheets know no day before, and count those until then wrongly. */
const FIRST_EXCEL_DATE = Date.UTC(1900, 2, 1);

export function toExcelCell(
  value: unknown,
  type: ExtractColumnType,
  formatCell: (value: unknown) => string
): CellObject | null {
  if (value === null || value === undefined) return null;
  const wholeSize = Number.isSafeInteger(value) ? Math.abs(value as number) : 0;
  if ((type === 'integer' || type === 'number') && Number.isFinite(value) && wholeSize < MOST_EXCEL_DIGITS) {
    return { type: Number, value: value as number, ...(wholeSize >= LONG_NUMBER && { format: '0' }) };
  }
  if (type === 'boolean' && typeof value === 'boolean') return { type: Boolean, value };
  if (type === 'date') {
    const date = readIsoDate(String(value));
    if (date && date.getTime() >= FIRST_EXCEL_DATE) {
      // Programs round a time to what its format shows: the last moment of a day would be the next one.
      const fraction = date.getUTCMilliseconds() ? '.000' : '';
      return { type: Date, value: date, format: `yyyy-mm-dd hh:mm:ss${fraction}` };
    }
  }
  const text = formatCell(value);
  const fitting = text.length > EXCEL_TEXT_LIMIT ? `${text.slice(0, EXCEL_TEXT_LIMIT - 1)}…` : text;
  return { type: String, value: workbookText(fitting) };
}

/**
 * Workbooks write a character as "_x0041_", so a text that holds such a thing has its underscore written that way. And
 * the writer looks texts up in a plain object, where "constructor" would find what every object has; a sign that no
 * workbook holds, and that it leaves out, tells them apart.
 */
const workbookText = (text: string): string =>
  text in {} ? `${text}\0` : text.replace(/_(?=x[\da-f]{4}_)/gi, '_x005F_');

const ISO_DATE =
  /^(\d{4})-(\d{2})-(\d{2})(?:[T ](\d{2}):(\d{2})(?::(\d{2})(\.\d+)?)?(?:(Z)|([+-])(\d{2})(?::?(\d{2}))?)?)?$/i;

/**
 * Reads a date as databases write it, in UTC where no zone is given. The platform's own reading takes
 * times without a zone for local ones and turns 30 February into a day of March.
 */
function readIsoDate(text: string): Date | null {
  const match = ISO_DATE.exec(text.trim());
  if (!match) return null;
  const [year, month, day, hour, minute, second] = match.slice(1, 7).map((part) => Number(part ?? 0));
  // Cut, not rounded: the last moment of a day must not become the first of the next.
  const milliseconds = Number((match[7] ?? '').slice(1, 4).padEnd(3, '0'));
  const date = new Date(0);
  // `Date.UTC` takes the years up to 99 for those of the 20th century.
  date.setUTCFullYear(year, month - 1, day);
  date.setUTCHours(hour, minute, second, milliseconds);
  const isReal =
    date.getUTCMonth() === month - 1 && date.getUTCDate() === day && hour < 24 && minute < 60 && second < 60;
  if (!isReal) return null;
  const [sign, zoneHours = '0', zoneMinutes = '0'] = match.slice(9);
  const offset = (Number(zoneHours) * 60 + Number(zoneMinutes)) * (sign === '-' ? -1 : 1);
  return new Date(date.getTime() - offset * 60_000);
}

const PARQUET_TYPES: Partial<Record<ExtractColumnType, BasicType>> = {
  integer: 'INT64',
  number: 'DOUBLE',
  boolean: 'BOOLEAN'
};

const fitsInt64 = (value: bigint): boolean => BigInt.asIntN(64, value) === value;

function toInt64(value: unknown): bigint | null {
  const isIntegerText = typeof value === 'string' && /^\s*[+-]?\d+\s*$/.test(value);
  const number = Math.trunc(readNumber(value));
  if (!isIntegerText && !Number.isFinite(number)) return null;
  const integer = BigInt(isIntegerText ? value.trim().replace('+', '') : number);
  return fitsInt64(integer) ? integer : null;
}

function readNumber(value: unknown): number {
  return typeof value === 'object' ? NaN : Number(value);
}

function toParquetValue(
  value: unknown,
  type: ExtractColumnType,
  formatCell: (value: unknown) => string
): bigint | number | boolean | string | null {
  if (value === null || value === undefined) return null;
  if (type === 'integer') return toInt64(value);
  if (type === 'number') {
    const number = readNumber(value);
    return typeof value === 'number' || Number.isFinite(number) ? number : null;
  }
  if (type === 'boolean') return typeof value === 'boolean' ? value : null;
  return formatCell(value);
}

/** Whether a column of the type gives the value back as it was. */
const KEEPS: Partial<Record<ExtractColumnType, (value: unknown) => boolean>> = {
  integer: (value) =>
    (Number.isInteger(value) || (typeof value === 'string' && /^(0|-?[1-9]\d*)$/.test(value))) &&
    fitsInt64(BigInt(value as number | string)),
  number: (value) =>
    typeof value === 'number' ||
    (typeof value === 'string' && Number.isFinite(Number(value)) && String(Number(value)) === value),
  boolean: (value) => typeof value === 'boolean'
};

const WIDER: Partial<Record<ExtractColumnType, ExtractColumnType>> = {
  integer: 'number',
  number: 'string',
  boolean: 'string'
};

/**
 * A column's type is judged by its first values. Where a later one would be changed or lost in a file
 * that keeps one type a column, this widens the type: integers to numbers, anything else to text.
 */
export function parquetColumnTypes(rows: readonly RowRecord[], inferred: ColumnTypes): ColumnTypes {
  const types: ColumnTypes = Object.create(null);
  for (const key of Object.keys(inferred)) {
    const values = rows
      .map((row) => cellValue(row, key))
      .filter((value) => value !== null && value !== undefined);
    let type = inferred[key];
    for (let keeps = KEEPS[type]; keeps && !values.every(keeps); keeps = KEEPS[type]) type = WIDER[type]!;
    types[key] = type;
  }
  return types;
}
