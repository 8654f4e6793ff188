import type { HeaderLabel } from '../columns/columns';
import type { RenderConfig } from '../render/config';
import { TableComponent, type Marks } from '../tableComponent';
import type { Attributes } from '../utils/attributes';

/** A label that is missing still takes its place. */
const NO_LABEL = ' ';

export interface HeaderCellInit {
  id: string;
  label: HeaderLabel;
  colspan: number;
  colstart: number;
}

export abstract class HeaderCell extends TableComponent {
  readonly label: HeaderLabel;
  /** How many visible columns it covers, and the first of them. */
  colspan: number;
  colstart: number;
  abstract readonly marks: Marks;

  constructor({ id, label, colspan, colstart }: HeaderCellInit) {
    super({ id });
    this.label = label;
    this.colspan = colspan;
    this.colstart = colstart;
  }

  abstract clone(): HeaderCell;

  render(): RenderConfig {
    return typeof this.label === 'function' ? this.label(this, this.boundState) : this.label;
  }

  isFlat(): this is FlatHeaderCell {
    return this.marks.flat === true;
  }
  isData(): this is DataHeaderCell {
    return this.marks.data === true;
  }
  isFlatDisplay(): this is FlatDisplayHeaderCell {
    return this.marks.flat === true && this.marks.display === true;
  }
  isGroup(): this is GroupHeaderCell {
    return this.marks.group === true;
  }
  isGroupDisplay(): this is GroupDisplayHeaderCell {
    return this.marks.group === true && this.marks.display === true;
  }

  override decorateAttrs(attrs: Attributes): Attributes {
    return { ...attrs, role: 'columnheader', colspan: this.colspan };
  }
}

export interface FlatHeaderCellInit {
  id: string;
  label?: HeaderLabel;
  colstart: number;
}

export class FlatHeaderCell extends HeaderCell {
  readonly marks: Marks = { flat: true };

  constructor({ id, label, colstart }: FlatHeaderCellInit) {
    super({ id, label, colspan: 1, colstart });
  }

  clone(): FlatHeaderCell {
    return new FlatHeaderCell(this);
  }
}

export interface DataHeaderCellInit extends FlatHeaderCellInit {
  accessorKey?: PropertyKey;
  accessorFn?: (item: any) => unknown;
}

export class DataHeaderCell extends FlatHeaderCell {
  override readonly marks: Marks = { flat: true, data: true };
  readonly accessorKey?: PropertyKey;
  readonly accessorFn?: (item: any) => unknown;

  constructor({ accessorKey, accessorFn, ...init }: DataHeaderCellInit) {
    super(init);
    this.accessorKey = accessorKey;
    this.accessorFn = accessorFn;
  }

  override clone(): DataHeaderCell {
    return new DataHeaderCell(this);
  }
}

/** The header of a display column, or a filler in the bottom row. */
export class FlatDisplayHeaderCell extends FlatHeaderCell {
  override readonly marks: Marks = { flat: true, display: true };

  constructor({ id, label = NO_LABEL, colstart }: FlatHeaderCellInit) {
    super({ id, label, colstart });
  }

  override clone(): FlatDisplayHeaderCell {
    return new FlatDisplayHeaderCell(this);
  }
}

export interface GroupHeaderCellInit {
  label?: HeaderLabel;
  ids: string[];
  allIds: string[];
  colspan?: number;
  colstart: number;
}

const listId = (ids: readonly string[]) => `[${ids.join(',')}]`;

export class GroupHeaderCell extends HeaderCell {
  readonly marks: Marks = { group: true };
  /** The visible columns that it covers. */
  ids: string[];
  /** Every column of the group; two cells with the same ones belong together. */
  readonly allIds: string[];
  readonly allId: string;

  constructor({ label, ids, allIds, colspan = 1, colstart }: GroupHeaderCellInit) {
    super({ id: listId(ids), label, colspan, colstart });
    this.ids = ids;
    this.allIds = allIds;
    this.allId = listId(allIds);
  }

  setIds(ids: string[]): void {
    this.ids = ids;
    this.id = listId(ids);
  }
  pushId(id: string): void {
    this.setIds([...this.ids, id]);
  }

  clone(): GroupHeaderCell {
    return new GroupHeaderCell(this);
  }
}

/** A filler above a column that no group covers. */
export class GroupDisplayHeaderCell extends GroupHeaderCell {
  override readonly marks: Marks = { group: true, display: true };

  constructor({ label = NO_LABEL, ...init }: GroupHeaderCellInit) {
    super({ label, ...init });
  }

  override clone(): GroupDisplayHeaderCell {
    return new GroupDisplayHeaderCell(this);
  }
}
