import type { RowRange } from '../../utils/HeightManager';
import { EMPTY_RANGE, type VirtualScrollOptions } from './options';

/** Tells of each new range once, after the work that changed it, and only of the latest. */
export function createRangeReports(onRangeChange: VirtualScrollOptions['onRangeChange']) {
  let last = EMPTY_RANGE;
  let request: AbortController | undefined;

  return {
    report(range: RowRange) {
      if (range.start === last.start && range.end === last.end) return;
      last = range;
      if (!onRangeChange) return;
      request?.abort();
      const { signal } = (request = new AbortController());
      queueMicrotask(() => {
        if (!signal.aborted) onRangeChange(range, { signal });
      });
    },
    abort() {
      request?.abort();
      request = undefined;
    }
  };
}
