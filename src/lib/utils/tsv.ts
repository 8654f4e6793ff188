import { cellValue, type RowRecord } from './table';

export const tsvField = (text: string): string =>
  /[\t\r\n"]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;

export const tsvLines = (lines: Iterable<Iterable<string>>): string =>
  Array.from(lines, (fields) => Array.from(fields, tsvField).join('\t')).join('\n');

/** A line of the column keys, then one for each row. */
export function rowsToTsv(
  columns: readonly string[],
  rows: readonly RowRecord[],
  formatCell: (value: unknown, key: string) => string
): string {
  return tsvLines([
    columns,
    ...rows.map((row) => columns.map((key) => formatCell(cellValue(row, key), key)))
  ]);
}

export const tableElementToTsv = (table: HTMLTableElement): string =>
  tsvLines(Array.from(table.rows, (row) => Array.from(row.cells, readCell)));

/** What a cell says: lines stay apart, and a formula, which stands in the page three times, is told once. */
function readCell(cell: HTMLTableCellElement): string {
  const copy = cell.cloneNode(true) as HTMLElement;
  for (const lineEnd of copy.querySelectorAll('br')) lineEnd.replaceWith('\n');
  for (const formula of copy.querySelectorAll('.katex'))
    formula.replaceWith(formula.querySelector('annotation')?.textContent ?? '');
  return copy.textContent.trim();
}
