import { untrack } from 'svelte';
import type { BodyRow } from '../rows/bodyRows';
import type { PluginInit, PluginInstance } from '../types';
import { HeightManager, type RowRange } from '../utils/HeightManager';
import { observeSize } from '../utils/observeSize';
import { box, isBox, readonlyBox, type Getter, type ReadonlyBox } from '../utils/reactivity.svelte';
import { resolveAlignedOffset, type ScrollAlign } from '../utils/scrollAlign';
import { createDenseGeometry, createSparseGeometry, type Geometry } from './virtualScroll/geometry.svelte';
import { DEFAULTS, numberGetter, type VirtualScrollOptions } from './virtualScroll/options';
import { createRangeReports } from './virtualScroll/rangeReports';
import { indexRows, MountedRows } from './virtualScroll/rowIndex';
import { createScrollViewport } from './virtualScroll/scrollViewport.svelte';

export interface ScrollToOptions {
  align?: ScrollAlign;
  behavior?: ScrollBehavior;
}

/** For `use:` on an element. */
type ElementAction = (element: HTMLElement) => { destroy: () => void };

export interface VirtualScrollState {
  scrollTop: ReadonlyBox<number>;
  viewportHeight: ReadonlyBox<number>;
  /** The rows to mount, and those of them that the reader sees. */
  visibleRange: ReadonlyBox<RowRange>;
  viewportRange: ReadonlyBox<RowRange>;
  totalHeight: ReadonlyBox<number>;
  /** The empty space that stands for the rows that are not mounted. */
  topSpacerHeight: ReadonlyBox<number>;
  bottomSpacerHeight: ReadonlyBox<number>;
  isLoading: ReadonlyBox<boolean>;
  hasMore: ReadonlyBox<boolean>;
  totalRows: ReadonlyBox<number>;
  renderedRows: ReadonlyBox<number>;
  dataOffset: ReadonlyBox<number>;
  /** For the scroll container. */
  virtualScroll: ElementAction;
  /** For a head that sticks to the top of the container. */
  measureHeaderAction: ElementAction;
  /** For each mounted row, with its id. */
  measureRowAction: (
    element: HTMLElement,
    rowId: string
  ) => { update: (rowId: string) => void; destroy: () => void };
  measureRow: (rowId: string, height: number) => void;
  scrollToIndex: (index: number, options?: ScrollToOptions) => void;
}

/** A row's props under the plugin's name. */
export interface VirtualRowProps {
  virtualIndex: number;
  isVirtual: true;
}

export const FALLBACK_ROW_PROPS: VirtualRowProps = { virtualIndex: 0, isVirtual: true };

/** Either ends a drag. */
const RELEASES = ['pointerup', 'pointercancel'] as const;

/** In CSS pixels. Chromium counts in those of the screen, of which a dense one has more. */
const highestElement = () => 33_000_000 / (globalThis.devicePixelRatio || 1);

const SHARED_WARNING =
  'The same `addVirtualScroll()` result is driving more than one table. Scroll position and measured row heights are shared between them. Call `addVirtualScroll()` once per table.';

/**
 * Mounts only the rows near the viewport. With `totalRows` the table holds just a window of a dataset
 * of any size (sparse mode), otherwise every row (dense mode).
 */
export function addVirtualScroll<Item = any>(options: VirtualScrollOptions<Item> = {}) {
  const {
    estimatedRowHeight = DEFAULTS.estimatedRowHeight,
    bufferSize = DEFAULTS.bufferSize,
    loadMoreThreshold = DEFAULTS.loadMoreThreshold,
    maxScrollHeight = DEFAULTS.maxScrollHeight,
    onLoadMore,
    getRowHeight
  } = options;
  const isSparse = options.totalRows !== undefined;
  const totalRows = numberGetter('totalRows', options.totalRows, 0);
  const dataOffset = numberGetter('dataOffset', options.dataOffset, 0);
  const hasMore = isBox(options.hasMore) ? options.hasMore : box(options.hasMore ?? false);

  const heights = new HeightManager(estimatedRowHeight);
  let heightsVersion = $state(0);
  let isLoading = $state(false);
  let upstreamRows = $state.raw<Getter<BodyRow<Item>[]>>(() => []);

  const mountedRows = new MountedRows();
  const reports = createRangeReports(options.onRangeChange);
  let containers: HTMLElement[] = [];
  let container: HTMLElement | undefined;
  /** What the page shows now: rows that are being measured already change what it will show next. */
  let drawn: { firstId?: string; topSpacer: number } = { topSpacer: 0 };
  /** The container has yet to scroll for the rows in view to stay where they are. */
  let isDisplaced = false;
  /** While the scrollbar is held: browsers lose the pointer's way when the height changes. */
  let heldHeight = $state<number | null>(null);
  /** On the way to a row, which the browser gives up when one scrolls the container meanwhile. */
  let isGliding = false;
  let boundData: Getter<readonly Item[]> | undefined;

  let lastIds: string[] = [];
  const located = $derived.by(() => {
    const index = indexRows(upstreamRows(), lastIds);
    lastIds = index.ids;
    return index;
  });
  // New row objects with the same ids leave all geometry as it is.
  const rowIds = $derived(located.ids);
  const trackHeights = () => void heightsVersion;

  const viewport = createScrollViewport({
    container: () => container,
    firstRow() {
      const element = mountedRows.find(drawn.firstId);
      return element && { element, spacer: drawn.topSpacer };
    }
  });
  const source = { heights, band: viewport.band, bufferSize };
  const geometry: Geometry = isSparse
    ? createSparseGeometry({
        ...source,
        trackHeights,
        totalRows,
        dataOffset,
        residentRows: () => rowIds.length,
        maxScrollHeight: () => Math.min(maxScrollHeight, highestElement())
      })
    : createDenseGeometry({
        ...source,
        heldHeight: () => heldHeight,
        rowIds: () => {
          trackHeights();
          return rowIds;
        }
      });

  /** The rows to mount, as places in the table. */
  const pageRange = $derived.by((): RowRange => {
    const { start, end } = geometry.renderRange();
    const first = isSparse ? dataOffset() : 0;
    return { start: Math.max(0, start - first), end: Math.max(0, end - first) };
  });

  function checkLoadMore() {
    if (!onLoadMore || isLoading || !hasMore.current) return;
    const { top, height } = viewport.band();
    if (geometry.totalHeight() - (top + height) > loadMoreThreshold) return;
    isLoading = true;
    const done = () => (isLoading = false);
    const loading = onLoadMore();
    if (loading instanceof Promise) loading.then(done, done);
    else done();
  }

  function measureRow(rowId: string, height: number) {
    const row = getRowHeight && upstreamRows()[located.indexOf.get(rowId) ?? -1];
    const ownHeight = row?.isData() ? getRowHeight!(row.original) : height;
    const moved = geometry.follow();
    if (!heights.setHeight(rowId, ownHeight)) return;
    heightsVersion += 1;
    if (isGliding || heldHeight !== null) return;
    shift(moved());
  }

  function shift(distance: number): void {
    viewport.scrollTop += distance;
    isDisplaced ||= Math.abs(distance) > 0;
  }

  /** The pointer is on the scrollbar, the only part of the container that isn't its content. */
  function holdHeight(): void {
    if (isSparse) return;
    heldHeight = geometry.totalHeight();
    const release = () => {
      for (const type of RELEASES) removeEventListener(type, release, true);
      const distance = geometry.displacement();
      heldHeight = null;
      shift(distance);
    };
    for (const type of RELEASES) addEventListener(type, release, true);
  }

  /** More rows than browsers have height for: a turn of the wheel would pass over some that were never in view. */
  const isCrowded = $derived(
    isSparse && geometry.rowCount() * heights.getAverageHeight() > geometry.totalHeight()
  );

  function turnWheel(event: WheelEvent): void {
    const { deltaX, deltaY, ctrlKey } = event;
    if (!container || ctrlKey) return;
    const way = Math.ceil(geometry.toRowSpace(Math.abs(deltaY)));
    const before = container.scrollTop;
    container.scrollTop += Math.sign(deltaY) * way;
    if (container.scrollTop === before) return;
    // Fingers on a touchpad seldom go straight.
    container.scrollLeft += deltaX;
    event.preventDefault();
  }

  function attach(element: HTMLElement): () => void {
    containers.push(element);
    container = element;
    element.style.overflowAnchor = 'none';
    viewport.viewportHeight = element.clientHeight;
    isDisplaced = false;
    if (viewport.scrollTop > 0) {
      element.scrollTop = viewport.scrollTop;
      viewport.scrollTop = element.scrollTop;
    }
    const stopObserving = observeSize(element, (entries) => {
      viewport.measureContentOffset();
      for (const { contentRect } of entries) viewport.viewportHeight = contentRect.height;
    });
    const stopEffects = $effect.root(() => {
      $effect.pre(() => {
        drawn = { firstId: rowIds[pageRange.start], topSpacer: geometry.topSpacerHeight() };
      });
      $effect(() => reports.report(geometry.visibleRange()));
      $effect(() => {
        // Where somebody listens like this, the browser waits with each turn.
        if (!isCrowded) return;
        element.addEventListener('wheel', turnWheel, { passive: false });
        return () => element.removeEventListener('wheel', turnWheel);
      });
      // Now that the container is as high as its rows are known to be.
      $effect(() => {
        trackHeights();
        const isHeld = heldHeight !== null;
        if (element !== container || !isDisplaced || isHeld) return;
        isDisplaced = false;
        // Not by a distance: a container that has become shorter may have been scrolled by the browser already.
        element.scrollTop = viewport.scrollTop;
      });
    });
    viewport.measureContentOffset();
    viewport.measureHeaderOverlap();
    const onScroll = () => {
      if (viewport.hasHeader) {
        viewport.measureContentOffset();
        viewport.measureHeaderOverlap();
      }
      viewport.scrollTop = element.scrollTop;
      checkLoadMore();
    };
    const onScrollEnd = () => (isGliding = false);
    const onPointerDown = (event: PointerEvent) => event.target === element && holdHeight();
    element.addEventListener('pointerdown', onPointerDown);
    element.addEventListener('scroll', onScroll, { passive: true });
    element.addEventListener('scrollend', onScrollEnd);
    checkLoadMore();

    return () => {
      stopEffects();
      containers = containers.filter((other) => other !== element);
      element.removeEventListener('scroll', onScroll);
      element.removeEventListener('scrollend', onScrollEnd);
      element.removeEventListener('pointerdown', onPointerDown);
      stopObserving();
      if (container !== element) return;
      [container] = containers;
      if (!container) reports.abort();
    };
  }

  const pluginState: VirtualScrollState = {
    scrollTop: readonlyBox(() => viewport.scrollTop),
    viewportHeight: readonlyBox(() => viewport.viewportHeight),
    visibleRange: readonlyBox(geometry.visibleRange),
    viewportRange: readonlyBox(geometry.viewportRange),
    totalHeight: readonlyBox(geometry.totalHeight),
    topSpacerHeight: readonlyBox(geometry.topSpacerHeight),
    bottomSpacerHeight: readonlyBox(geometry.bottomSpacerHeight),
    isLoading: readonlyBox(() => isLoading),
    hasMore: readonlyBox(() => hasMore.current),
    totalRows: readonlyBox(geometry.rowCount),
    renderedRows: readonlyBox(() => geometry.renderRange().end - geometry.renderRange().start),
    dataOffset: readonlyBox(dataOffset),

    virtualScroll: (element) => ({ destroy: untrack(() => attach(element)) }),

    measureHeaderAction(element) {
      viewport.declareHeader(element);
      untrack(() => viewport.measureHeaderOverlap());
      const stopObserving = observeSize(element, () => {
        viewport.measureContentOffset();
        viewport.measureHeaderOverlap(true);
      });
      return {
        destroy() {
          stopObserving();
          viewport.forgetHeader(element);
        }
      };
    },

    measureRowAction(element, rowId) {
      const measure = () =>
        untrack(() => {
          if (rowId === drawn.firstId) viewport.measureContentOffset();
          const height = viewport.heightOf(element);
          if (height > 0) measureRow(rowId, height);
        });
      mountedRows.add(rowId, element);
      measure();
      const stopObserving = observeSize(element, measure);
      return {
        update(newRowId) {
          mountedRows.remove(rowId, element);
          rowId = newRowId;
          mountedRows.add(rowId, element);
          measure();
        },
        destroy() {
          stopObserving();
          mountedRows.remove(rowId, element);
        }
      };
    },

    measureRow: (rowId, height) => untrack(() => measureRow(rowId, height)),

    scrollToIndex(index, { align = 'start', behavior = 'auto' } = {}) {
      untrack(() => {
        if (!container || index < 0 || index >= geometry.rowCount()) return;
        const { start, height, currentTop } = geometry.locate(index);
        const target = resolveAlignedOffset(align, start, height, viewport.band().height, currentTop);
        if (target === null) return;
        const top = geometry.toRowSpace(target) + viewport.contentOffset - viewport.headerOverlap;
        isGliding = behavior === 'smooth';
        container.scrollTo({ top: Math.max(0, top), behavior });
      });
    }
  };

  function rowProps(row: BodyRow<Item>): VirtualRowProps {
    const index = located.indexOf.get(row.id);
    if (index === undefined) return FALLBACK_ROW_PROPS;
    return { virtualIndex: isSparse ? index + dataOffset() : index, isVirtual: true };
  }

  const instance: PluginInstance<Item, VirtualScrollState> = {
    pluginState,
    derivePageRows(rows) {
      const pageRows = $derived(rows().slice(pageRange.start, pageRange.end));
      return () => pageRows;
    },
    hooks: { 'tbody.tr': (row: BodyRow<Item>) => ({ props: () => rowProps(row) }) }
  };

  return ({ tableState, upstream }: PluginInit<Item>) => {
    if (boundData && boundData !== tableState.data) console.warn(SHARED_WARNING);
    boundData = tableState.data;
    upstreamRows = upstream.pageRows;
    return instance;
  };
}
