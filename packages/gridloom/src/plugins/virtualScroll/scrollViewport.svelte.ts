import type { Getter } from '../../utils/reactivity.svelte';
import type { RowBand } from './geometry.svelte';

export interface ViewportSource {
  container: Getter<HTMLElement | undefined>;
  /** The first row that the page shows now, and the empty space above it. */
  firstRow: Getter<{ element: Element; spacer: number } | undefined>;
}

/**
 * Browsers give places in single precision, which is coarser than a pixel millions of pixels down. The
 * rows' place depends on the offset measured from it, so taking such an error for news would have the
 * two chase each other for ever.
 */
const tolerance = (place: number) => Math.max(0.5, place / 2 ** 22);

/**
 * What the scroll container shows of the rows. Two things come between its scroll position and them:
 * the content above the first row (an in-flow table head), which shifts all rows, and a sticky head,
 * which paints over the top of the viewport. A sticky head counts in both.
 */
export function createScrollViewport({ container, firstRow }: ViewportSource) {
  let scrollTop = $state(0);
  let viewportHeight = $state(0);
  let contentOffset = $state(0);
  let headerOverlap = $state(0);
  let header: Element | undefined;
  /** From then on the rows themselves tell where they begin, not the head's reach. */
  let rowsLocated = false;

  const band = $derived.by((): RowBand => {
    const top = scrollTop + headerOverlap - contentOffset;
    const bottom = scrollTop + viewportHeight - contentOffset;
    return { top, height: Math.max(0, bottom - Math.max(0, top)) };
  });

  /** How much higher the container is drawn than it is laid out: what stands around it may grow in an animation. */
  function scale(): number {
    const element = container();
    if (!element) return 1;
    const { height } = element.getBoundingClientRect();
    // Layout tells whole pixels only.
    return Math.abs(height - element.offsetHeight) < 1 ? 1 : height / element.offsetHeight || 1;
  }
  const heightOf = (element: Element) => element.getBoundingClientRect().height / scale();

  /** How far a place on screen lies below the scroll position 0: scrolling counts from inside the border. */
  const depthOf = (place: number, element: Element) =>
    (place - element.getBoundingClientRect().top) / scale() - element.clientTop;

  return {
    band: () => band,
    get scrollTop() {
      return scrollTop;
    },
    set scrollTop(position) {
      scrollTop = position;
    },
    get viewportHeight() {
      return viewportHeight;
    },
    set viewportHeight(height) {
      viewportHeight = height;
    },
    get contentOffset() {
      return contentOffset;
    },
    get headerOverlap() {
      return headerOverlap;
    },
    get hasHeader() {
      return header !== undefined;
    },

    /** As laid out. */
    heightOf,

    /** Learns from where the first row has landed how far down the rows begin. */
    measureContentOffset() {
      const element = container();
      const row = firstRow();
      if (!element || !row || heightOf(row.element) === 0) return;
      const rowTop = depthOf(row.element.getBoundingClientRect().top, element) + element.scrollTop;
      const measured = Math.max(0, rowTop - row.spacer);
      const isNews = Math.abs(measured - contentOffset) > tolerance(row.spacer);
      if (isNews || !rowsLocated) contentOffset = measured;
      rowsLocated = true;
    },

    measureHeaderOverlap(resized = false) {
      const element = container();
      if (!header || !element) return;
      headerOverlap = Math.max(0, depthOf(header.getBoundingClientRect().bottom, element));
      if (rowsLocated) return;
      contentOffset = resized ? headerOverlap : Math.max(contentOffset, headerOverlap);
    },

    declareHeader(element: Element) {
      header = element;
    },
    forgetHeader(element: Element) {
      if (header !== element) return;
      header = undefined;
      headerOverlap = 0;
      if (!rowsLocated) contentOffset = 0;
    }
  };
}
