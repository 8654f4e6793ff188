import type { RowRange } from '../../utils/HeightManager';
import { toGetter, type Getter, type ReadonlyBox } from '../../utils/reactivity.svelte';

export type NumberOption = number | Getter<number> | ReadonlyBox<number>;

export interface VirtualScrollOptions<Item = any> {
  /** Called when the reader nears the end while `hasMore` holds. */
  onLoadMore?: () => void | Promise<unknown>;
  hasMore?: boolean | ReadonlyBox<boolean>;
  /** How near, in px. */
  loadMoreThreshold?: number;
  /** Height of a row until one is measured. */
  estimatedRowHeight?: number;
  /** Rows mounted beyond the visible ones on each side. */
  bufferSize?: number;
  /** Replaces what is measured. */
  getRowHeight?: (item: Item) => number;
  /** Size of the dataset, of which the table then holds only a window. */
  totalRows?: NumberOption;
  /** Where that window starts. */
  dataOffset?: NumberOption;
  /** Told every new range of rows to show; the signal ends with the next one. */
  onRangeChange?: (range: RowRange, request: { signal: AbortSignal }) => void;
  /** Browsers cap the height of an element, at about 16.7 million px. */
  maxScrollHeight?: number;
}

export const DEFAULTS = {
  estimatedRowHeight: 40,
  bufferSize: 10,
  loadMoreThreshold: 200,
  maxScrollHeight: 16_000_000
};

export const EMPTY_RANGE: RowRange = { start: 0, end: 0 };

export const storeConfigError = (name: string): string =>
  `addVirtualScroll: ${name} must be a number, a getter or a box; Svelte stores are not accepted in version 7, see the migration guide.`;

const isNumber = (value: unknown): value is number => typeof value === 'number';

export const numberGetter = (
  name: string,
  value: NumberOption | undefined,
  fallback: number
): Getter<number> =>
  value === undefined ? () => fallback : toGetter(value, isNumber, storeConfigError(name));
