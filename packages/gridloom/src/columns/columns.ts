import type { BodyCell } from '../rows/bodyCells';
import type { HeaderCell } from '../headers/headerCells';
import type { RenderConfig } from '../render/config';
import type { Marks } from '../tableComponent';
import type { TableState } from '../types';

export type HeaderLabel =
  Exclude<RenderConfig, () => unknown> | ((cell: HeaderCell, state: TableState<any>) => RenderConfig);
export type CellLabel<Item> = (cell: BodyCell<Item>, state: TableState<Item>) => RenderConfig;
/** A column's options for each plugin, under the plugin's name. */
export type ColumnPlugins = Record<string, any>;

export interface ColumnInit {
  header?: HeaderLabel;
  footer?: HeaderLabel;
  plugins?: ColumnPlugins;
}

/** The id of a column that states none: its header as text. */
export const defaultColumnId = (header: HeaderLabel): string => String(header);

export abstract class Column<Item = any> {
  readonly header?: HeaderLabel;
  readonly footer?: HeaderLabel;
  readonly plugins?: ColumnPlugins;
  /** How many header rows it takes. */
  abstract readonly height: number;
  abstract readonly marks: Marks;

  constructor({ header, footer, plugins }: ColumnInit) {
    this.header = header;
    this.footer = footer;
    this.plugins = plugins;
  }

  isFlat(): this is FlatColumn<Item> {
    return this.marks.flat === true;
  }
  isData(): this is DataColumn<Item> {
    return this.marks.data === true;
  }
  isDisplay(): this is DisplayColumn<Item> {
    return this.marks.display === true;
  }
  isGroup(): this is GroupColumn<Item> {
    return this.marks.group === true;
  }
}

export abstract class FlatColumn<Item = any> extends Column<Item> {
  readonly id: string;
  readonly height = 1;

  constructor({ id, ...init }: ColumnInit & { id?: string }) {
    super(init);
    this.id = id ?? defaultColumnId(init.header);
  }
}

export interface DataColumnInit<Item, Value = any> extends ColumnInit {
  accessor?: keyof Item | ((item: Item) => Value);
  id?: string;
  cell?: CellLabel<Item>;
}

export class DataColumn<Item = any, Value = any> extends FlatColumn<Item> {
  readonly marks: Marks = { flat: true, data: true };
  readonly cell?: CellLabel<Item>;
  readonly accessorKey?: keyof Item;
  readonly accessorFn?: (item: Item) => Value;

  constructor({ accessor, cell, id, ...init }: DataColumnInit<Item, Value>) {
    const ownId = id ?? (typeof accessor === 'string' ? accessor : undefined);
    if (ownId === undefined && init.header === undefined) {
      throw new Error('A column id, string accessor, or header is required');
    }
    super({ ...init, id: ownId });
    this.cell = cell;
    if (typeof accessor === 'function') this.accessorFn = accessor;
    else this.accessorKey = accessor;
  }

  getValue(item: Item): Value | undefined {
    if (this.accessorFn) return this.accessorFn(item);
    return this.accessorKey === undefined ? undefined : (item[this.accessorKey] as Value);
  }
}

export interface DisplayColumnInit<Item> extends ColumnInit {
  id?: string;
  cell: CellLabel<Item>;
  /** Data of the caller's own for each cell. */
  data?: (...args: any[]) => unknown;
}

/** A column that shows something other than a value of the item. */
export class DisplayColumn<Item = any> extends FlatColumn<Item> {
  readonly marks: Marks = { flat: true, display: true };
  readonly cell: CellLabel<Item>;
  readonly data?: (...args: any[]) => unknown;

  constructor({ cell, data, ...init }: DisplayColumnInit<Item>) {
    super(init);
    this.cell = cell;
    this.data = data;
  }
}

export interface GroupColumnInit<Item> extends ColumnInit {
  columns: Column<Item>[];
}

export class GroupColumn<Item = any> extends Column<Item> {
  readonly marks: Marks = { group: true };
  readonly columns: Column<Item>[];
  readonly height: number;
  /** The ids of all flat columns below it. */
  readonly ids: string[];

  constructor({ columns, ...init }: GroupColumnInit<Item>) {
    super(init);
    this.columns = columns;
    this.height = Math.max(...columns.map((column) => column.height)) + 1;
    this.ids = getFlatColumnIds(columns);
  }
}

export const getFlatColumnIds = (columns: readonly Column[]): string[] =>
  columns.flatMap((column) => (column.isFlat() ? column.id : column.isGroup() ? column.ids : []));

export const getFlatColumns = <Item>(columns: readonly Column<Item>[]): FlatColumn<Item>[] =>
  columns.flatMap((column) =>
    column.isFlat() ? [column] : column.isGroup() ? getFlatColumns(column.columns) : []
  );
