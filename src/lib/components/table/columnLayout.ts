import { cellValue, type RowRecord } from '$lib/utils/table';

/** In characters. */
const NARROWEST = 11;
const WIDEST = 44;
const WIDEST_HEADER = 28;
/** Capitals are wider than the figures that a character is measured by. */
const CAPITAL = 1.25;

/**
 * Widths that fit each column's name and its longest value. They are settled once for all rows: a
 * table that mounts only some of them would otherwise change its columns while one scrolls.
 */
export function columnWidths(keys: readonly string[], rows: Iterable<readonly string[]>): number[] {
  const widths = keys.map((key) => Math.max(NARROWEST, Math.min(key.length * CAPITAL, WIDEST_HEADER)));
  for (const texts of rows) {
    texts.forEach((text, column) => {
      if (text.length > widths[column]) widths[column] = Math.min(text.length, WIDEST);
    });
  }
  return widths.map(Math.ceil);
}

/** Exact decimals and very large integers come as texts. */
const FIGURE = /^-?(0|[1-9]\d*)(\.\d+)?$/;

const isFigure = (value: unknown): boolean =>
  typeof value === 'number' || (typeof value === 'string' && FIGURE.test(value));

/** Whether the digits of a column's values should stand in line. */
export function holdsFigures(rows: readonly RowRecord[], key: string): boolean {
  const values = rows.map((row) => cellValue(row, key) ?? null).filter((value) => value !== null);
  return values.length > 0 && values.every(isFigure);
}
