/*
 * Turns items into rows of cells, and makes copies of those rows that show a chosen set of
 * columns. `getBodyRows` builds full rows first, `getColumnedBodyRows` derives narrowed copies
 * from them, and `bindRows` then binds the result. A row holds its cells twice, as an ordered list
 * and as a record by column id, and both must refer to the same cell objects.
 */
import type { FlatColumn } from '../columns/columns';
import { TableComponent, bindComponent, type Binding, type Marks } from '../tableComponent';
import type { Attributes } from '../utils/attributes';
import { nonUndefined } from '../utils/lists';
import { createBodyCell, type BodyCell } from './bodyCells';

export type CellsById<Item> = Record<string, BodyCell<Item>>;

/** Column ids come from data, so a column may well be called `__proto__`. */
const noCells = <Item>(): CellsById<Item> => Object.create(null);

export interface BodyRowInit<Item> {
  id: string;
  cells: BodyCell<Item>[];
  cellForId: CellsById<Item>;
  depth?: number;
  parentRow?: BodyRow<Item>;
  subRows?: BodyRow<Item>[];
}

interface CloneOptions {
  includeCells?: boolean;
  includeSubRows?: boolean;
}

export abstract class BodyRow<Item = any> extends TableComponent {
  /** What is shown, in display order. */
  cells: BodyCell<Item>[];
  /** Every cell, the hidden ones included. */
  cellForId: CellsById<Item>;
  depth: number;
  parentRow?: BodyRow<Item>;
  subRows?: BodyRow<Item>[];
  abstract readonly marks: Marks;

  constructor({ id, cells, cellForId, depth = 0, parentRow, subRows }: BodyRowInit<Item>) {
    super({ id });
    this.cells = cells;
    this.cellForId = cellForId;
    this.depth = depth;
    this.parentRow = parentRow;
    this.subRows = subRows;
  }

  abstract clone(options?: CloneOptions): BodyRow<Item>;

  isData(): this is DataBodyRow<Item> {
    return this.marks.data === true;
  }
  isDisplay(): boolean {
    return this.marks.display === true;
  }

  override decorateAttrs(attrs: Attributes): Attributes {
    // The role comes after the spread, so it replaces one that the incoming attributes carry.
    return { ...attrs, role: 'row' };
  }
}

export interface DataBodyRowInit<Item> extends BodyRowInit<Item> {
  dataId: string;
  original: Item;
}

export class DataBodyRow<Item = any> extends BodyRow<Item> {
  readonly marks: Marks = { data: true };
  readonly dataId: string;
  readonly original: Item;

  constructor({ dataId, original, ...init }: DataBodyRowInit<Item>) {
    super(init);
    this.dataId = dataId;
    this.original = original;
  }

  clone({ includeCells = false, includeSubRows = false }: CloneOptions = {}): DataBodyRow<Item> {
    // A plain clone shares the cell list and the record with its source, so neither may be changed
    // in place. `parentRow` isn't carried over.
    const { id, dataId, original, cells, cellForId, depth } = this;
    const row = new DataBodyRow({ id, dataId, original, cells, cellForId, depth });
    if (includeCells) cloneCellsInto(row);
    row.subRows = includeSubRows
      ? this.subRows?.map((subRow) => subRow.clone({ includeCells, includeSubRows }))
      : this.subRows;
    return row;
  }
}

/** Gives a cloned row cells of its own in place of those it shares. */
export function cloneCellsInto<Item>(row: BodyRow<Item>): void {
  const clones = noCells<Item>();
  for (const [id, cell] of Object.entries(row.cellForId)) clones[id] = cloneCell(cell, row);
  // The list is rebuilt from the same clones as the record, in its old order; a cell with no entry
  // in the record drops out.
  row.cells = row.cells.map((cell) => clones[cell.id]).filter(nonUndefined);
  row.cellForId = clones;
}

function cloneCell<Item>(cell: BodyCell<Item>, row: BodyRow<Item>): BodyCell<Item> {
  const clone = cell.clone();
  // The copy arrives with the source's row and would report that row's ids without this.
  clone.row = row;
  return clone;
}

export interface BodyRowOptions<Item> {
  /** Names each item; without it a row is known by its index. */
  rowDataId?: (item: Item, index: number) => string;
}

export function getBodyRows<Item>(
  items: readonly Item[],
  flatColumns: readonly FlatColumn<Item>[],
  { rowDataId }: BodyRowOptions<Item> = {}
): DataBodyRow<Item>[] {
  return items.map((original, index) => {
    const id = String(index);
    // If `rowDataId` gives "u7" for the third item, the row has id "2" and dataId "u7"; without it
    // both are "2".
    const dataId = rowDataId ? rowDataId(original, index) : id;
    // The row has to exist before its cells, because each takes it in its constructor. It starts
    // empty and is filled in place.
    const row = new DataBodyRow<Item>({ id, dataId, original, cells: [], cellForId: noCells() });
    for (const column of flatColumns) {
      const cell = createBodyCell(row, column, original);
      row.cells.push(cell);
      row.cellForId[column.id] = cell;
    }
    return row;
  });
}

/** The rows with only the named columns visible, in that order. */
export function getColumnedBodyRows<Item>(
  rows: DataBodyRow<Item>[],
  columnIds: readonly string[]
): DataBodyRow<Item>[] {
  // With no column ids the same row objects come back uncloned, showing what they showed before.
  if (rows.length === 0 || columnIds.length === 0) return rows;
  return rows.map((source) => {
    const row = source.clone();
    // The clone still shares the source's record here, so filling it without this step would
    // overwrite the source's cells.
    row.cellForId = noCells();
    for (const cell of source.cells) row.cellForId[cell.id] = cloneCell(cell, row);
    // With cells a, b, c and the ids c, a, x, the row shows c then a. b stays reachable through
    // `cellForId`, and x is skipped since no cell has it.
    row.cells = columnIds.map((id) => row.cellForId[id]).filter(nonUndefined);
    return row;
  });
}

/** Binds rows and what they show; cells that are hidden stay unbound. */
export function bindRows(rows: readonly BodyRow[], rowBinding: Binding, cellBinding: Binding): void {
  // Sub-rows aren't visited, so they are bound only if they are in `rows` themselves.
  for (const row of rows) {
    bindComponent(row, rowBinding);
    for (const cell of row.cells) bindComponent(cell, cellBinding);
  }
}
