export { createTable, Table, type ViewModelOptions } from './table';
export { hookEntriesFor, type TableViewModel } from './viewModel.svelte';
export { default as Render } from './render/Render.svelte';
export { SnippetRenderConfig, type ComponentRenderConfig, type RenderConfig } from './render/config';
export {
  Column,
  DataColumn,
  defaultColumnId,
  DisplayColumn,
  FlatColumn,
  getFlatColumnIds,
  getFlatColumns,
  GroupColumn
} from './columns/columns';
export { BodyCell, createBodyCell, DataBodyCell, DisplayBodyCell } from './rows/bodyCells';
export { bindRows, BodyRow, DataBodyRow, getBodyRows, getColumnedBodyRows } from './rows/bodyRows';
export {
  DataHeaderCell,
  FlatDisplayHeaderCell,
  FlatHeaderCell,
  GroupDisplayHeaderCell,
  GroupHeaderCell,
  HeaderCell
} from './headers/headerCells';
export { getHeaderRows, HeaderRow, matrixRow } from './headers/headerRows';
export { TableComponent, type ComponentHook } from './tableComponent';
export {
  addVirtualScroll,
  type ScrollToOptions,
  type VirtualRowProps,
  type VirtualScrollState
} from './plugins/addVirtualScroll.svelte';
export {
  DEFAULTS,
  EMPTY_RANGE,
  numberGetter,
  type VirtualScrollOptions
} from './plugins/virtualScroll/options';
export { HeightManager, type RowRange } from './utils/HeightManager';
export { resolveAlignedOffset, type ScrollAlign } from './utils/scrollAlign';
export { finalizeAttributes, mergeAttributes, stringifyCss, type Attributes } from './utils/attributes';
export { arrayEquals, getCounter, getDuplicates, nonUndefined, sum } from './utils/lists';
export { getNullMatrix, getTransposed, type Matrix } from './utils/matrix';
export {
  box,
  isBox,
  isStore,
  readonlyBox,
  STORE_DATA_ERROR,
  toDataGetter,
  toGetter,
  type Box,
  type ReadonlyBox
} from './utils/reactivity.svelte';
export type { PluginInit, PluginInstance, Plugins, TablePlugin, TableState } from './types';
