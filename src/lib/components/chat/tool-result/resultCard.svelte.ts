import { columnsOf } from '@halcyr/shared/rowColumns';
import { contentKey } from '$lib/chat/contentKey';
import type { PresentationCaches } from '$lib/chat/presentationCache';
import { resultPresentation } from '$lib/chat/resultPresentation';
import { choicesWithDefaults } from '$lib/chat/retained.svelte';
import { toJson } from '$lib/utils/json';
import { formatCell } from '$lib/utils/table';
import { rowsToTsv } from '$lib/utils/tsv';
import { createSqlPrettifier, describeQuery, queryPreview } from './nativeQuery';
import { resultRows } from './resultRows';
import { databaseOf, durationOf, errorMessageOf, extractIdOf, hasMoreRows, summarizeResult } from './summary';
import { toolTitle, toolViewOf } from './toolViews';

export interface ResultSource {
  /** As stored in the message; mostly JSON. */
  text: string;
  /** The tool's input; none for a result whose call isn't in the message. */
  queryText?: string;
  toolName?: string;
  status?: 'success' | 'error';
}

/** What the user chose on a card. */
export interface ToolCardChoices {
  expanded: boolean;
  /** Settled when the card is first opened, since a call may become known after its result. */
  tab?: 'result' | 'query';
}

/** What a card says about one tool call. */
export class ResultCard {
  readonly choices: ToolCardChoices;
  readonly #source: () => ResultSource;
  readonly #caches: PresentationCaches | undefined;
  readonly #prettifySql = createSqlPrettifier();

  constructor(source: () => ResultSource, caches?: PresentationCaches, slot?: object) {
    this.#source = source;
    this.#caches = caches;
    this.choices = choicesWithDefaults<ToolCardChoices>(slot, { expanded: false });
  }

  toggle(): void {
    const failedCommandFirst = this.isError && this.hasQuery && this.view === null;
    this.choices.tab ??= failedCommandFirst ? 'query' : 'result';
    this.choices.expanded = !this.choices.expanded;
  }

  get tab(): 'result' | 'query' {
    return (this.hasQuery && this.choices.tab) || 'result';
  }
  set tab(next) {
    this.choices.tab = next;
  }

  readonly text = $derived.by(() => this.#source().text);
  readonly #queryText = $derived.by(() => this.#source().queryText);
  readonly toolName = $derived.by(() => this.#source().toolName);
  readonly toolView = $derived(toolViewOf(this.toolName));
  readonly #presentation = $derived.by(() =>
    resultPresentation({
      text: this.text,
      queryText: this.#queryText,
      toolName: this.toolName,
      toolView: this.toolView,
      caches: this.#caches
    })
  );
  readonly parsed = $derived(this.#presentation.parsed);
  readonly view = $derived(this.#presentation.view);
  /** What the tool was asked with; null for what is no JSON. */
  readonly input = $derived(this.#presentation.parsedQuery);
  readonly hasQuery = $derived(this.input !== null);

  readonly title = $derived(toolTitle(this.toolName));
  readonly isError = $derived.by(
    () =>
      this.#source().status === 'error' ||
      errorMessageOf(this.parsed) !== null ||
      (this.view !== null && this.toolView?.isError?.(this.view) === true)
  );
  readonly summary = $derived.by(() => {
    const summary =
      this.view !== null && this.toolView
        ? this.toolView.summary(this.view)
        : summarizeResult(this.text, this.parsed, this.isError);
    return [summary, durationOf(this.parsed)].filter(Boolean).join(' · ');
  });

  /** The databases that were asked. */
  readonly database = $derived(this.view === null ? databaseOf(this.parsed) : '');
  readonly queryPreview = $derived(
    this.view === null ? queryPreview(this.#presentation.parsedQuery, this.toolName) : ''
  );

  readonly extractId = $derived(extractIdOf(this.parsed));
  /** The tables that the call has stored besides. */
  readonly outputs = $derived(this.view === null ? [] : (this.toolView?.outputs?.(this.view) ?? []));
  readonly rows = $derived(resultRows(this.parsed));
  readonly columns = $derived(columnsOf(this.rows ?? []));
  readonly hasMore = $derived(hasMoreRows(this.parsed));
  /** Names the rows' reading position. */
  readonly datasetKey = $derived(contentKey(this.text));
  readonly isTreeable = $derived(typeof this.parsed === 'object' && this.parsed !== null);

  readonly query = $derived.by(() =>
    describeQuery(this.#presentation.parsedQuery, this.#queryText ?? '', this.toolName, this.#prettifySql)
  );

  /** What is on screen; a table as it goes into a spreadsheet. */
  copyText(): string {
    if (this.showsQuery) return this.query.text;
    if (this.rows) return rowsToTsv(this.columns, this.rows, formatCell);
    return this.isTreeable ? toJson(this.parsed, 2) : this.text;
  }

  get showsQuery(): boolean {
    return this.tab === 'query';
  }
}
