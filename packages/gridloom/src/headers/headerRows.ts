import type { Column } from '../columns/columns';
import { TableComponent } from '../tableComponent';
import type { Attributes } from '../utils/attributes';
import { sum } from '../utils/lists';
import { getNullMatrix, getTransposed, type Matrix } from '../utils/matrix';
import {
  DataHeaderCell,
  FlatDisplayHeaderCell,
  GroupDisplayHeaderCell,
  GroupHeaderCell,
  type FlatHeaderCell,
  type HeaderCell
} from './headerCells';

export class HeaderRow extends TableComponent {
  readonly cells: HeaderCell[];

  constructor({ id, cells }: { id: string; cells: HeaderCell[] }) {
    super({ id });
    this.cells = cells;
  }

  clone(): HeaderRow {
    return new HeaderRow(this);
  }

  override decorateAttrs(attrs: Attributes): Attributes {
    return { ...attrs, role: 'row' };
  }
}

/** The header rows of the columns that `flatColumnIds` names, in its order; all of them when it is empty. */
export function getHeaderRows(
  columns: readonly Column[],
  flatColumnIds: readonly string[] = []
): HeaderRow[] {
  const byColumn = getOrderedColumnMatrix(getTransposed(getHeaderRowMatrix(columns)), flatColumnIds);
  populateGroupHeaderCellIds(byColumn);
  return headerRowsForRowMatrix(getTransposed(byColumn));
}

const widthOf = (column: Column): number => (column.isGroup() ? column.ids.length : 1);

export function getHeaderRowMatrix(columns: readonly Column[]): Matrix<HeaderCell> {
  const width = sum(columns.map(widthOf));
  const height = Math.max(0, ...columns.map((column) => column.height));
  const matrix: Matrix<HeaderCell | null> = getNullMatrix(width, height);
  let offset = 0;
  for (const column of columns) {
    loadHeaderRowMatrix(matrix, column, height - column.height, offset);
    offset += widthOf(column);
  }
  return filled(matrix);
}

/** A row by its index, from the end when that is negative. */
export function matrixRow<T>(matrix: Matrix<T>, index: number): T[] {
  const row = matrix.at(index);
  if (!row) throw new RangeError(`Header row ${index} is out of bounds`);
  return row;
}

export function loadHeaderRowMatrix(
  matrix: Matrix<HeaderCell | null>,
  column: Column,
  rowOffset: number,
  colstart: number
): void {
  if (column.isData()) {
    const { id, header: label, accessorKey, accessorFn } = column;
    matrixRow(matrix, -1)[colstart] = new DataHeaderCell({ id, label, accessorKey, accessorFn, colstart });
  } else if (column.isDisplay()) {
    const { id, header: label } = column;
    matrixRow(matrix, -1)[colstart] = new FlatDisplayHeaderCell({ id, label, colstart });
  } else if (column.isGroup()) {
    const row = matrixRow(matrix, rowOffset);
    const { header: label, ids: allIds } = column;
    // One cell for each column; neighbours are merged once the order is known.
    allIds.forEach((_, index) => {
      row[colstart + index] = new GroupHeaderCell({ label, ids: [], allIds, colstart });
    });
    let offset = colstart;
    for (const child of column.columns) {
      loadHeaderRowMatrix(matrix, child, rowOffset + 1, offset);
      offset += widthOf(child);
    }
  }
}

function filled(matrix: Matrix<HeaderCell | null>): Matrix<HeaderCell> {
  const bottom = matrix.at(-1);
  return matrix.map((row) =>
    row.map((cell, colstart) => {
      if (cell) return cell;
      if (row === bottom) return new FlatDisplayHeaderCell({ id: String(colstart), colstart });
      const allIds = [bottom?.[colstart]?.id ?? String(colstart)];
      return new GroupDisplayHeaderCell({ ids: [], allIds, colstart });
    })
  );
}

function bottomCell(column: readonly HeaderCell[]): FlatHeaderCell {
  const last = column.at(-1);
  if (!last?.isFlat()) throw new Error('The last element of each column must be a `FlatHeaderCell`');
  return last;
}

export function getOrderedColumnMatrix(
  columns: Matrix<HeaderCell>,
  flatColumnIds: readonly string[]
): Matrix<HeaderCell> {
  if (flatColumnIds.length === 0) return columns;
  return flatColumnIds.flatMap((id, colstart) => {
    const column = columns.find((cells) => bottomCell(cells).id === id);
    return column ? [column.map((cell) => Object.assign(cell.clone(), { colstart }))] : [];
  });
}

export function populateGroupHeaderCellIds(columns: Matrix<HeaderCell>): void {
  for (const column of columns) {
    const { id } = bottomCell(column);
    for (const cell of column) if (cell.isGroup()) cell.pushId(id);
  }
}

export const headerRowsForRowMatrix = (matrix: Matrix<HeaderCell>): HeaderRow[] =>
  matrix.map((row, index) => new HeaderRow({ id: String(index), cells: getMergedRow(row) }));

/** Neighbours of one group become a single cell that spans them. */
export function getMergedRow(cells: readonly HeaderCell[]): HeaderCell[] {
  const merged: HeaderCell[] = [];
  for (const cell of cells) {
    const last = merged.at(-1);
    if (cell.isGroup() && last?.isGroup() && last.allId === cell.allId) {
      last.setIds([...last.ids, ...cell.ids]);
      last.colspan += 1;
    } else {
      const clone = cell.clone();
      if (clone.isGroup()) clone.colspan = 1;
      merged.push(clone);
    }
  }
  return merged;
}
