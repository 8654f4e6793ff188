import { pageRangeFor, type RowRecord } from '$lib/utils/table';

/** One page of a dataset of which only the pages near the reader are held. */
export type PageState =
  | { status: 'loading' }
  | { status: 'loaded'; rows: RowRecord[] }
  /** `gone`: the dataset no longer exists. */
  | { status: 'failed'; gone: boolean; message: string; attempts: number };

export interface PageError {
  gone: boolean;
  message: string;
}

interface PageCacheOptions {
  pageSize: number;
  /** Pages kept on either side of those in view. */
  cacheRadius?: number;
  /** Failed requests after which a page is no longer fetched by itself. */
  maxAttempts?: number;
}

/** Plain data: whoever owns it reads it anew after each change. */
export function createPageCache({ pageSize, cacheRadius = 4, maxAttempts = 3 }: PageCacheOptions) {
  const pages = new Map<number, PageState>();
  /** Failed requests of the pages that are being fetched again. */
  const carried = new Map<number, number>();

  const attemptsFor = (page: number): number => {
    const state = pages.get(page);
    return state?.status === 'failed' ? state.attempts : (carried.get(page) ?? 0);
  };

  return {
    /** The owner may delete entries. */
    pages,
    attemptsFor,

    setLoading(page: number): void {
      carried.set(page, attemptsFor(page));
      pages.set(page, { status: 'loading' });
    },
    setLoaded(page: number, rows: RowRecord[]): void {
      carried.delete(page);
      pages.set(page, { status: 'loaded', rows });
    },
    setFailed(page: number, gone: boolean, message: string): void {
      const attempts = gone ? maxAttempts : attemptsFor(page) + 1;
      carried.delete(page);
      pages.set(page, { status: 'failed', gone, message, attempts });
    },

    rowAt(index: number): RowRecord | null {
      const page = pages.get(Math.floor(index / pageSize));
      return (page?.status === 'loaded' && page.rows[index % pageSize]) || null;
    },
    shouldFetch(page: number): boolean {
      const state = pages.get(page);
      return !state || (state.status === 'failed' && state.attempts < maxAttempts);
    },
    /** Pages that are being fetched stay, wherever they lie. */
    evictDistantPages(start: number, end: number): void {
      const { first, last } = pageRangeFor(start, end, pageSize);
      for (const [page, { status }] of pages) {
        const isNear = page >= first - cacheRadius && page <= last + cacheRadius;
        if (!isNear && status !== 'loading') pages.delete(page);
      }
    },
    /** What to tell of the rows in view: that the dataset is gone before any other failure. */
    errorFor(start: number, end: number): PageError | null {
      const { first, last } = pageRangeFor(start, end, pageSize);
      let error: PageError | null = null;
      for (let page = first; page <= last; page++) {
        const state = pages.get(page);
        if (state?.status !== 'failed') continue;
        const { gone, message } = state;
        if (gone) return { gone, message };
        error ??= { gone, message };
      }
      return error;
    },
    clear(): void {
      pages.clear();
      carried.clear();
    }
  };
}

export type PageCache = ReturnType<typeof createPageCache>;
