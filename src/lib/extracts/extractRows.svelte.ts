import { EMPTY_RANGE, type RowRange } from '@halcyr/gridloom';
import type { ExtractRowsPage, WorkerFailure } from '$bridge/types';
import { createPageCache, type PageCache, type PageError } from '$lib/components/table/pageCache';
import { errorMessage } from '$lib/utils/errorMessage';
import { createSupersede } from '$lib/utils/supersede';
import { pageRangeFor, pageSpanFor, type RowRecord } from '$lib/utils/table';

/** A row of the extract and its place, counted from 0; null while the row isn't here. */
export interface Slot {
  index: number;
  row: RowRecord | null;
}

/**
 * The table is given whole blocks of this many rows around those in view, and new ones only when the view crosses
 * into another. They are smaller than pages, since the table makes several objects of each row.
 */
const RESIDENT_ALIGN = 128;

/** Rows that one only passes while dragging aren't asked for: those where one stops would wait behind them. */
const PASSING_MS = 60;

export interface ExtractRowsOptions {
  pageSize: number;
  rowCount: () => number;
  /** False while the table's pane is hidden: nothing is asked then, and no answer counts. */
  isActive: () => boolean;
  fetchRows: (offset: number, limit: number) => Promise<ExtractRowsPage | WorkerFailure>;
}

/** The rows around the reader, of an extract that may have millions. */
export class ExtractRows {
  /** The rows that the table holds. */
  resident = $state.raw<{ start: number; slots: Slot[] }>({ start: 0, slots: [] });
  /** Why rows in view are missing. */
  error = $state.raw<PageError | null>(null);

  readonly #options: ExtractRowsOptions;
  readonly #cache: PageCache;
  readonly #supersede = createSupersede();
  #isCurrent = this.#supersede();
  /** In view, with a buffer. */
  #range = EMPTY_RANGE;
  #span = EMPTY_RANGE;
  #passing: ReturnType<typeof setTimeout> | undefined;

  constructor(options: ExtractRowsOptions) {
    this.#options = options;
    this.#cache = createPageCache({ pageSize: options.pageSize });
  }

  /** The reader has come to other rows. */
  show(range: RowRange): void {
    if (!this.#options.isActive()) return;
    const { start: top, end: bottom } = this.#range;
    const isElsewhere = bottom > 0 && (range.start >= bottom || range.end <= top);
    this.#range = range;
    clearTimeout(this.#passing);
    if (isElsewhere) this.#passing = setTimeout(() => this.#request(), PASSING_MS);
    else this.#request();
    this.#cache.evictDistantPages(range.start, range.end);
    // A failure keeps being told while its page is asked for once more.
    if (!this.#isRetrying()) this.#judge();
    const { start, end } = this.#span;
    this.#span = this.#spanOf(range);
    if (this.#span.start !== start || this.#span.end !== end) this.#mirror();
  }

  /** Asks anew for the pages in view that failed. */
  retry(): void {
    if (!this.#options.isActive()) return;
    for (const page of this.#pagesInView())
      if (this.#cache.pages.get(page)?.status === 'failed') this.#cache.pages.delete(page);
    this.#judge();
    this.#request();
  }

  /** Drops what is under way. */
  suspend(): void {
    clearTimeout(this.#passing);
    this.#isCurrent = this.#supersede();
    for (const [page, { status }] of this.#cache.pages)
      if (status === 'loading') this.#cache.pages.delete(page);
  }

  resume(): void {
    this.suspend();
    this.#request();
  }

  /** The rows are others now. */
  restart(): void {
    this.suspend();
    this.#cache.clear();
    this.error = null;
    this.#span = this.#spanOf(this.#range);
    this.#mirror();
    this.#request();
  }

  /** Whether every row in view has arrived or failed. */
  isSettled(): boolean {
    const pages = this.#pagesInView();
    return pages.length > 0 && pages.every((page) => (this.#stateOf(page) ?? 'loading') !== 'loading');
  }

  #stateOf(page: number) {
    return this.#cache.pages.get(page)?.status;
  }

  #spanOf({ start, end }: RowRange): RowRange {
    return pageSpanFor(start, end, RESIDENT_ALIGN, this.#options.rowCount());
  }

  #pagesInView(): number[] {
    const { first, last } = pageRangeFor(this.#range.start, this.#range.end, this.#options.pageSize);
    return Array.from({ length: last - first + 1 }, (_, index) => first + index);
  }

  #isRetrying(): boolean {
    return this.#pagesInView().some(
      (page) => this.#stateOf(page) === 'loading' && this.#cache.attemptsFor(page) > 0
    );
  }

  #judge(): void {
    this.error = this.#cache.errorFor(this.#range.start, this.#range.end);
  }

  /** A new list each time: the table notices nothing else. */
  #mirror(): void {
    const { start, end } = this.#span;
    const slots = Array.from({ length: end - start }, (_, position) => ({
      index: start + position,
      row: this.#cache.rowAt(start + position)
    }));
    this.resident = { start, slots };
  }

  #request(): void {
    if (!this.#options.isActive()) return;
    for (const page of this.#pagesInView()) if (this.#cache.shouldFetch(page)) void this.#fetch(page);
  }

  async #fetch(page: number): Promise<void> {
    const { pageSize, fetchRows, isActive } = this.#options;
    const isCurrent = this.#isCurrent;
    this.#cache.setLoading(page);
    let answer: ExtractRowsPage | WorkerFailure;
    let thrown: unknown;
    try {
      answer = await fetchRows(page * pageSize, pageSize);
    } catch (error) {
      thrown = error;
      answer = { ok: false, error: errorMessage(error) };
    }
    if (!isActive() || !isCurrent()) return;

    if (answer.ok) {
      this.#cache.setLoaded(page, answer.rows);
      this.#cache.evictDistantPages(this.#range.start, this.#range.end);
    } else {
      const { status, error = '' } = answer;
      if (thrown) console.error('[ExtractTable] getRows threw for page', page, thrown);
      else console.error('[ExtractTable] getRows failed for page', page, status, error);
      this.#cache.setFailed(page, status === 404 || status === 410, error);
    }
    this.#judge();
    const { start, end } = this.#span;
    if (answer.ok && page * pageSize < end && (page + 1) * pageSize > start) this.#mirror();
  }
}
