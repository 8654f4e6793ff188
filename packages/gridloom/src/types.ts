import type { Column, FlatColumn } from './columns/columns';
import type { HeaderRow } from './headers/headerRows';
import type { BodyRow, DataBodyRow } from './rows/bodyRows';
import type { HookFactory } from './tableComponent';
import type { Attributes } from './utils/attributes';
import type { Getter } from './utils/reactivity.svelte';

/** What a plugin sees of the table it takes part in. */
export interface PluginTableState<Item> {
  data: Getter<readonly Item[]>;
  columns: readonly Column<Item>[];
  flatColumns: readonly FlatColumn<Item>[];
  tableAttrs: Getter<Attributes>;
  tableHeadAttrs: Getter<Attributes>;
  tableBodyAttrs: Getter<Attributes>;
  visibleColumns: Getter<readonly FlatColumn<Item>[]>;
  headerRows: Getter<HeaderRow[]>;
  originalRows: Getter<DataBodyRow<Item>[]>;
  rows: Getter<BodyRow<Item>[]>;
  pageRows: Getter<BodyRow<Item>[]>;
}

/** What labels are called with. */
export interface TableState<Item> extends PluginTableState<Item> {
  pluginStates: Record<string, any>;
}

export interface PluginInit<Item> {
  pluginName: string;
  tableState: PluginTableState<Item>;
  /** What each flat column asks of this plugin, by the column's id. */
  columnOptions: Record<string, any>;
  /** The stages just before this plugin's own. */
  upstream: {
    rows: Getter<BodyRow<Item>[]>;
    pageRows: Getter<BodyRow<Item>[]>;
    flatColumns: Getter<readonly FlatColumn<Item>[]>;
  };
}

export type HookKey = 'thead.tr' | 'thead.tr.th' | 'tbody.tr' | 'tbody.tr.td';
type Derive<T> = (previous: Getter<T>) => Getter<T>;

export interface PluginInstance<Item, State = any> {
  pluginState?: State;
  deriveTableAttrs?: Derive<Attributes>;
  deriveTableHeadAttrs?: Derive<Attributes>;
  deriveTableBodyAttrs?: Derive<Attributes>;
  deriveFlatColumns?: Derive<readonly FlatColumn<Item>[]>;
  deriveRows?: Derive<BodyRow<Item>[]>;
  derivePageRows?: Derive<BodyRow<Item>[]>;
  hooks?: Partial<Record<HookKey, HookFactory>>;
}

/** Called once for every view model that the table builds. */
export type TablePlugin<Item, State = any> = (init: PluginInit<Item>) => PluginInstance<Item, State>;
/** Plugins act in the order of this record. */
export type Plugins = Record<string, TablePlugin<any>>;
export type PluginStates<P extends Plugins> = {
  [Name in keyof P]: P[Name] extends TablePlugin<any, infer State> ? State : never;
};
