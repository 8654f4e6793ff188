import {
  DataColumn,
  DisplayColumn,
  GroupColumn,
  getFlatColumnIds,
  type Column,
  type DataColumnInit,
  type DisplayColumnInit,
  type GroupColumnInit
} from './columns/columns';
import type { BodyRowOptions } from './rows/bodyRows';
import type { Plugins } from './types';
import { arrayEquals, getDuplicates } from './utils/lists';
import { toDataGetter, type Getter, type TableData } from './utils/reactivity.svelte';
import { buildViewModel, type TableViewModel } from './viewModel.svelte';

export interface ViewModelOptions<Item> extends BodyRowOptions<Item> {
  /** The same key gives the same view model again, with all that its plugins remember. */
  reuseKey?: string;
}

interface CachedViewModel<Item, P extends Plugins> extends BodyRowOptions<Item> {
  key: string;
  columnIds: string[];
  viewModel: TableViewModel<Item, P>;
}

const REUSE_WARNING =
  'The `reuseKey` passed to `createViewModel` matched the previous call but the columns changed. Rebuilding, so plugin state was not preserved. A `reuseKey` should change whenever the columns do.';

export class Table<Item, P extends Plugins = Record<never, never>> {
  readonly data: Getter<readonly Item[]>;
  readonly plugins: P;
  /** Only the latest: every further one would keep its plugins alive as long as the table. */
  cachedViewModel?: CachedViewModel<Item, P>;

  constructor(data: TableData<Item>, plugins: P) {
    this.data = toDataGetter(data);
    this.plugins = plugins;
  }

  createColumns(columns: Column<Item>[]): Column<Item>[] {
    const duplicates = getDuplicates(getFlatColumnIds(columns));
    if (duplicates.length > 0) {
      const names = duplicates.map((id) => `"${id}"`).join(', ');
      throw new Error(`Duplicate column ids not allowed: ${names}`);
    }
    return columns;
  }

  column<Value>(init: DataColumnInit<Item, Value>): DataColumn<Item, Value> {
    return new DataColumn(init);
  }
  group(init: GroupColumnInit<Item>): GroupColumn<Item> {
    return new GroupColumn(init);
  }
  display(init: DisplayColumnInit<Item>): DisplayColumn<Item> {
    return new DisplayColumn(init);
  }

  createViewModel(
    columns: Column<Item>[],
    { reuseKey, rowDataId }: ViewModelOptions<Item> = {}
  ): TableViewModel<Item, P> {
    if (reuseKey === undefined) return buildViewModel(this, columns, { rowDataId });
    const columnIds = getFlatColumnIds(columns);
    const cached = this.cachedViewModel;
    if (cached && cached.key === reuseKey && cached.rowDataId === rowDataId) {
      if (arrayEquals(cached.columnIds, columnIds)) return cached.viewModel;
      console.warn(REUSE_WARNING);
    }
    const viewModel = buildViewModel(this, columns, { rowDataId });
    this.cachedViewModel = { key: reuseKey, columnIds, rowDataId, viewModel };
    return viewModel;
  }
}

export const createTable = <Item, P extends Plugins = Record<never, never>>(
  data: TableData<Item>,
  plugins: P = {} as P
): Table<Item, P> => new Table(data, plugins);
