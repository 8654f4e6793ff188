/*
 * Pairs a body row with a column as a cell and works out what that cell shows. `createBodyCell`
 * asks the column for its kind and builds the matching cell, which takes the column's id as its
 * own. Data cells carry a value read from the item beforehand, while display cells rely on their
 * label alone. A cell points back at its row, and the ids that join row and column are read
 * through that link, so they follow when `row` is reassigned.
 */
import type { CellLabel, DataColumn, DisplayColumn, FlatColumn } from '../columns/columns';
import type { RenderConfig } from '../render/config';
import { TableComponent, type Marks } from '../tableComponent';
import type { Attributes } from '../utils/attributes';
import type { BodyRow } from './bodyRows';

const DATA: Marks = { data: true };
const DISPLAY: Marks = { display: true };

export abstract class BodyCell<Item = any> extends TableComponent {
  row: BodyRow<Item>;
  abstract readonly column: FlatColumn<Item>;
  abstract get marks(): Marks;

  constructor({ id, row }: { id: string; row: BodyRow<Item> }) {
    super({ id });
    this.row = row;
  }

  abstract render(): RenderConfig;
  abstract clone(): BodyCell<Item>;

  rowColId(): string {
    return `${this.row.id}:${this.column.id}`;
  }
  /**
   * Undefined for a row that isn't a data row, as such a row has no `dataId`.
   */
  dataRowColId(): string | undefined {
    return this.row.isData() ? `${this.row.dataId}:${this.column.id}` : undefined;
  }

  isData(): this is DataBodyCell<Item> {
    return this.marks.data === true;
  }
  isDisplay(): this is DisplayBodyCell<Item> {
    return this.marks.display === true;
  }

  override decorateAttrs(attrs: Attributes): Attributes {
    return { ...attrs, role: 'cell' };
  }
}

export interface DataBodyCellInit<Item, Value> {
  row: BodyRow<Item>;
  column: DataColumn<Item>;
  label?: CellLabel<Item>;
  value: Value;
}

export class DataBodyCell<Item = any, Value = any> extends BodyCell<Item> {
  readonly column: DataColumn<Item>;
  readonly label?: CellLabel<Item>;
  readonly value: Value;

  constructor({ row, column, label, value }: DataBodyCellInit<Item, Value>) {
    super({ id: column.id, row });
    this.column = column;
    this.label = label;
    this.value = value;
  }

  get marks() {
    return DATA;
  }

  render(): RenderConfig {
    // A label wins over the value and needs the cell to be bound, since it is handed `boundState`.
    // Without one, null and undefined give an empty string, but 0 and false show as "0" and
    // "false".
    if (this.label) return this.label(this, this.boundState);
    return this.value === undefined || this.value === null ? '' : String(this.value);
  }

  clone(): DataBodyCell<Item, Value> {
    // The cell serves as its own init object, so the copy still points at the same row until the
    // caller sets another.
    return new DataBodyCell(this);
  }
}

export interface DisplayBodyCellInit<Item> {
  row: BodyRow<Item>;
  column: DisplayColumn<Item>;
  label: CellLabel<Item>;
}

export class DisplayBodyCell<Item = any> extends BodyCell<Item> {
  readonly column: DisplayColumn<Item>;
  readonly label: CellLabel<Item>;

  constructor({ row, column, label }: DisplayBodyCellInit<Item>) {
    super({ id: column.id, row });
    this.column = column;
    this.label = label;
  }

  get marks() {
    return DISPLAY;
  }

  render(): RenderConfig {
    return this.label(this, this.boundState);
  }

  clone(): DisplayBodyCell<Item> {
    return new DisplayBodyCell(this);
  }
}

export function createBodyCell<Item>(
  row: BodyRow<Item>,
  column: FlatColumn<Item>,
  item: Item
): BodyCell<Item> {
  if (column.isData()) {
    return new DataBodyCell({ row, column, label: column.cell, value: column.getValue(item) });
  }
  if (column.isDisplay()) return new DisplayBodyCell({ row, column, label: column.cell });
  throw new Error('Unrecognized `FlatColumn` implementation');
}
