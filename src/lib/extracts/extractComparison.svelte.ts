import { diffExtractSchemas, sharedColumnKeys, unionColumnKeys } from '@halcyr/shared/extracts';
import { untrack } from 'svelte';
import type { ExtractDiffResult, WorkerFailure } from '$bridge/types';
import type { ConversationPaneActivity } from '$lib/chat/paneActivity';
import { desktopBridge } from '$lib/desktopBridge';
import { errorMessage } from '$lib/utils/errorMessage';
import { createSupersede } from '$lib/utils/supersede';
import { compareRequestId, isOverCompareRowCap, resolveComparePair } from './compare';
import type { ExtractVersions } from './extractVersions.svelte';

/** Two versions of an extract side by side. Belongs into a component's set-up. */
export class ExtractComparison {
  readonly #versions: ExtractVersions;
  #retryEpoch = $state(0);
  /** The newest answer and what it answers. */
  #answer = $state.raw<{ id: string; result: ExtractDiffResult | WorkerFailure } | null>(null);

  constructor(versions: ExtractVersions, activity: Pick<ConversationPaneActivity, 'active'>) {
    this.#versions = versions;
    const supersede = createSupersede();

    $effect(() => {
      const id = this.#requestId;
      if (!activity.active) return;
      if (id === null) this.#answer = null;
      else if (untrack(() => this.#answer?.id) !== id) void this.#ask(id, supersede());
      // What is under way for another pair, or for a pane that was left, is dropped.
      return supersede;
    });

    $effect(() => {
      const { choices, accessible } = versions;
      const kept = choices.compareKeyColumns.filter((key) => this.keyOptions.includes(key));
      if (accessible.length > 0 && kept.length < choices.compareKeyColumns.length)
        choices.compareKeyColumns = kept;
    });
  }

  readonly isOn = $derived.by(() => this.#versions.choices.comparing);
  readonly pair = $derived.by(() => {
    const { choices, accessible, viewingIndex } = this.#versions;
    const placeOf = (id: string | null) => (id === null ? null : this.#versions.indexOf(id));
    return resolveComparePair({
      versionCount: accessible.length,
      viewingIndex,
      baseIndex: placeOf(choices.compareBaseId),
      targetIndex: placeOf(choices.compareTargetId)
    });
  });
  readonly #sides = $derived.by(() => {
    const { accessible } = this.#versions;
    return [accessible[this.pair.base], accessible[this.pair.target]] as const;
  });

  readonly isOverRowCap = $derived(isOverCompareRowCap(...this.#sides));
  /** Columns by which rows can be matched, and those that a change may show. */
  readonly keyOptions = $derived(sharedColumnKeys(this.#sides[0]?.columns, this.#sides[1]?.columns));
  readonly columns = $derived(unionColumnKeys(this.#sides[0]?.columns, this.#sides[1]?.columns));
  /** Known without asking, whatever the number of rows. */
  readonly schemaDiff = $derived.by(() => {
    const [base, target] = this.#sides;
    return this.isOn && this.#versions.accessible.length > 1 && base && target
      ? diffExtractSchemas(base, target)
      : null;
  });

  /** Names what has to be asked; null where there is nothing to compare. */
  readonly #requestId = $derived.by(() => {
    const [base, target] = this.#sides;
    if (!this.isOn || this.isOverRowCap || !base || !target || base === target) return null;
    return compareRequestId(base._id, target._id, this.keyColumns, {
      aStorageKey: base.storageKey,
      bStorageKey: target.storageKey,
      retryEpoch: this.#retryEpoch
    });
  });
  readonly rows = $derived(this.#answer?.id === this.#requestId ? (this.#answer?.result ?? null) : null);
  readonly isLoading = $derived(this.#requestId !== null && this.rows === null);

  async #ask(id: string, isLatest: () => boolean): Promise<void> {
    const [aId, bId, keyColumns] = JSON.parse(id);
    let result: ExtractDiffResult | WorkerFailure;
    try {
      result = await desktopBridge.extracts.diff({ aId, bId, keyColumns });
    } catch (error) {
      if (isLatest()) console.error('[ToolResultBlock] extract diff failed:', error);
      result = { ok: false, error: errorMessage(error) };
    }
    if (isLatest()) this.#answer = { id, result };
  }

  /** Columns that tell which rows belong together; without any the service finds them. */
  get keyColumns(): readonly string[] {
    return this.#versions.choices.compareKeyColumns;
  }
  matchBy(keys: string[]): void {
    this.#versions.choices.compareKeyColumns = keys;
  }

  retry(): void {
    this.#retryEpoch++;
  }

  toggle(): void {
    const { choices } = this.#versions;
    choices.comparing = !choices.comparing;
    if (choices.comparing) return;
    choices.compareBaseId = choices.compareTargetId = null;
    choices.compareKeyColumns = [];
  }

  choosePair(base: number, target: number): void {
    const { choices, accessible } = this.#versions;
    choices.compareBaseId = accessible[base]?._id ?? null;
    choices.compareTargetId = accessible[target]?._id ?? null;
  }
}
