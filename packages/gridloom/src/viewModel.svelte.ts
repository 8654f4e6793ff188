import { getFlatColumns, type Column, type FlatColumn } from './columns/columns';
import { getHeaderRows, type HeaderRow } from './headers/headerRows';
import {
  bindRows,
  getBodyRows,
  getColumnedBodyRows,
  type BodyRow,
  type BodyRowOptions,
  type DataBodyRow
} from './rows/bodyRows';
import type { Table } from './table';
import { bindComponent, type Binding, type HookEntry } from './tableComponent';
import type { HookKey, PluginInstance, Plugins, PluginStates, PluginTableState, TableState } from './types';
import { finalizeAttributes, type Attributes } from './utils/attributes';
import { createDerivationLog } from './utils/derivationLog';
import type { Getter } from './utils/reactivity.svelte';

type PluginEntry<Item> = [name: string, plugin: PluginInstance<Item>];
/** What each plugin was given by those before it, under its name. */
type Stages<T> = Record<string, Getter<T>>;
type DeriveName = Exclude<keyof PluginInstance<any>, 'pluginState' | 'hooks'>;

export interface TableViewModel<Item, P extends Plugins = Plugins> {
  readonly current: {
    readonly tableAttrs: Attributes;
    readonly tableHeadAttrs: Attributes;
    readonly tableBodyAttrs: Attributes;
    readonly visibleColumns: readonly FlatColumn<Item>[];
    readonly headerRows: HeaderRow[];
    /** Every item with every column, before any plugin. */
    readonly originalRows: DataBodyRow<Item>[];
    readonly rows: BodyRow<Item>[];
    /** The rows to mount. */
    readonly pageRows: BodyRow<Item>[];
  };
  readonly flatColumns: FlatColumn<Item>[];
  readonly pluginStates: PluginStates<P>;
  readonly _debug: ReturnType<typeof describe> & Omit<ReturnType<typeof createDerivationLog>, 'measure'>;
}

/** The pairs of plugin name and hook factory for one kind of component. */
export const hookEntriesFor = (plugins: readonly PluginEntry<any>[], key: HookKey): HookEntry[] =>
  plugins.flatMap(([name, { hooks }]): HookEntry[] => (hooks?.[key] ? [[name, hooks[key]]] : []));

/** Lets each plugin in turn replace a getter, and keeps what each of them was given. */
function chain<T>(
  plugins: readonly PluginEntry<any>[],
  derive: DeriveName,
  first: Getter<T>
): { last: Getter<T>; before: Stages<T> } {
  const before: Stages<T> = {};
  let last = first;
  for (const [name, plugin] of plugins) {
    before[name] = last;
    const next = plugin[derive] as ((previous: Getter<T>) => Getter<T>) | undefined;
    if (next) last = next(last);
  }
  return { last, before };
}

function columnOptionsOf(flatColumns: readonly FlatColumn[], pluginName: string): Record<string, any> {
  const options: Record<string, any> = Object.create(null);
  for (const { id, plugins } of flatColumns) {
    if (plugins?.[pluginName] !== undefined) options[id] = plugins[pluginName];
  }
  return options;
}

function describe(plugins: readonly PluginEntry<any>[]) {
  const deriving = (name: DeriveName) => plugins.filter(([, plugin]) => plugin[name]).length;
  return {
    pluginCount: plugins.length,
    pluginNames: plugins.map(([name]) => name),
    derivedCount: {
      tableAttrs: deriving('deriveTableAttrs') + 1,
      tableHeadAttrs: deriving('deriveTableHeadAttrs') + 1,
      tableBodyAttrs: deriving('deriveTableBodyAttrs') + 1,
      visibleColumns: deriving('deriveFlatColumns') + 1,
      rows: deriving('deriveRows') + 2,
      pageRows: deriving('derivePageRows') + 1
    }
  };
}

/**
 * Chains the plugins over the table's structures. The chain only ever derives, so it may be built
 * wherever derived values may live: in a component, a module or a page's load function.
 */
export function buildViewModel<Item, P extends Plugins>(
  table: Table<Item, P>,
  columns: Column<Item>[],
  { rowDataId }: BodyRowOptions<Item>
): TableViewModel<Item, P> {
  const { measure, ...log } = createDerivationLog();
  const flatColumns = getFlatColumns(columns);
  const originalRows = $derived(getBodyRows(table.data(), flatColumns, { rowDataId }));

  const tableState: PluginTableState<Item> = {
    data: table.data,
    columns,
    flatColumns,
    tableAttrs: () => tableAttrs,
    tableHeadAttrs: () => tableHeadAttrs,
    tableBodyAttrs: () => tableBodyAttrs,
    visibleColumns: () => visibleColumns,
    headerRows: () => headerRows,
    originalRows: () => originalRows,
    rows: () => rows,
    pageRows: () => pageRows
  };

  // Empty until the chains below stand: a plugin may ask for its upstream while it is being made.
  const upstream = {
    rows: {} as Stages<BodyRow<Item>[]>,
    pageRows: {} as Stages<BodyRow<Item>[]>,
    flatColumns: {} as Stages<readonly FlatColumn<Item>[]>
  };
  const plugins = Object.entries(table.plugins).map(([pluginName, create]): PluginEntry<Item> => {
    const plugin = create({
      pluginName,
      tableState,
      columnOptions: columnOptionsOf(flatColumns, pluginName),
      upstream: {
        rows: () => upstream.rows[pluginName]?.() ?? [],
        pageRows: () => upstream.pageRows[pluginName]?.() ?? [],
        flatColumns: () => upstream.flatColumns[pluginName]?.() ?? flatColumns
      }
    });
    return [pluginName, plugin];
  });
  const pluginStates = Object.fromEntries(
    plugins.map(([name, { pluginState }]) => [name, pluginState])
  ) as PluginStates<P>;
  const state: TableState<Item> = { ...tableState, pluginStates };
  const bindingFor = (key: HookKey): Binding => ({ state, hooks: hookEntriesFor(plugins, key) });
  const bodyRow = bindingFor('tbody.tr');
  const bodyCell = bindingFor('tbody.tr.td');
  const headerRow = bindingFor('thead.tr');
  const headerCell = bindingFor('thead.tr.th');

  const attributeChain = (derive: DeriveName, base: Attributes) => chain(plugins, derive, () => base).last;
  const tableChain = attributeChain('deriveTableAttrs', { role: 'table' });
  const tableHeadChain = attributeChain('deriveTableHeadAttrs', {});
  const tableBodyChain = attributeChain('deriveTableBodyAttrs', { role: 'rowgroup' });
  const tableAttrs = $derived(measure('tableAttrs', () => finalizeAttributes(tableChain())));
  const tableHeadAttrs = $derived(measure('tableHeadAttrs', () => finalizeAttributes(tableHeadChain())));
  const tableBodyAttrs = $derived(measure('tableBodyAttrs', () => finalizeAttributes(tableBodyChain())));

  const columnChain = chain<readonly FlatColumn<Item>[]>(plugins, 'deriveFlatColumns', () => flatColumns);
  upstream.flatColumns = columnChain.before;
  const visibleColumns = $derived(measure('visibleColumns', columnChain.last));
  const visibleIds = $derived(visibleColumns.map((column) => column.id));

  const columnedRows = $derived(measure('columnedRows', () => getColumnedBodyRows(originalRows, visibleIds)));
  const rowChain = chain<BodyRow<Item>[]>(plugins, 'deriveRows', () => columnedRows);
  upstream.rows = rowChain.before;
  const bound = (read: Getter<BodyRow<Item>[]>) => {
    const bodyRows = read();
    bindRows(bodyRows, bodyRow, bodyCell);
    return bodyRows;
  };
  const rows = $derived(measure('injectedRows', () => bound(rowChain.last)));

  const pageChain = chain<BodyRow<Item>[]>(plugins, 'derivePageRows', () => rows);
  upstream.pageRows = pageChain.before;
  const pageRows = $derived(measure('injectedPageRows', () => bound(pageChain.last)));

  const headerRows = $derived(
    measure('headerRows', () => {
      const built = getHeaderRows(columns, visibleIds);
      for (const row of built) {
        bindComponent(row, headerRow);
        for (const cell of row.cells) bindComponent(cell, headerCell);
      }
      return built;
    })
  );

  return {
    current: {
      get tableAttrs() {
        return tableAttrs;
      },
      get tableHeadAttrs() {
        return tableHeadAttrs;
      },
      get tableBodyAttrs() {
        return tableBodyAttrs;
      },
      get visibleColumns() {
        return visibleColumns;
      },
      get headerRows() {
        return headerRows;
      },
      get originalRows() {
        return originalRows;
      },
      get rows() {
        return rows;
      },
      get pageRows() {
        return pageRows;
      }
    },
    flatColumns,
    pluginStates,
    _debug: { ...describe(plugins), ...log }
  };
}
