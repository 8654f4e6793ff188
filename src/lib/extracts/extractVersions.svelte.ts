import type { Extract, SharedExtractView } from '@halcyr/shared/dataService';
import type { ConversationPaneActivity } from '$lib/chat/paneActivity';
import { choicesWithDefaults, retainedWhilePaused } from '$lib/chat/retained.svelte';
import { getShared, listVersions } from '$lib/data/convex/frontend/extracts';

/** What the user chose on the panel of an extract; versions are known by their ids, since others may come. */
export interface ExtractChoices {
  /** Null for the newest. */
  selectedVersionId: string | null;
  comparing: boolean;
  /** Null while nobody has chosen: then the pair follows the version in view. */
  compareBaseId: string | null;
  compareTargetId: string | null;
  /** Columns that tell which rows belong together; without any the service finds them. */
  compareKeyColumns: string[];
}

export interface ExtractSource {
  /** The first version's, or that of the copy that came along with a shared answer. */
  extractId: () => string;
  isShared: () => boolean;
  activity: Pick<ConversationPaneActivity, 'active'>;
  /** Where the choices are kept. */
  slot?: object;
}

/** The versions of an extract as they come, and which of them is in view. Belongs into a component's set-up. */
export class ExtractVersions {
  readonly choices: ExtractChoices;
  readonly #source: ExtractSource;
  readonly #lineageQuery: ReturnType<typeof listVersions>;
  readonly #sharedQuery: ReturnType<typeof getShared>;
  readonly #lineage: { readonly current: Extract[] | null };
  readonly #sharedExtract: { readonly current: SharedExtractView | null };

  constructor(source: ExtractSource) {
    const { extractId, isShared, activity, slot } = source;
    this.#source = source;
    this.choices = choicesWithDefaults<ExtractChoices>(slot, {
      selectedVersionId: null,
      comparing: false,
      compareBaseId: null,
      compareTargetId: null,
      compareKeyColumns: []
    });
    this.#lineageQuery = listVersions(() => (activity.active && !isShared() ? extractId() : null));
    this.#sharedQuery = getShared(() => (activity.active && isShared() ? extractId() : null));
    const identity = () => `${isShared()}:${extractId()}`;
    this.#lineage = retainedWhilePaused(identity, () => this.#liveLineage());
    this.#sharedExtract = retainedWhilePaused(identity, () => this.#liveSharedExtract());

    $effect(() => {
      if (this.#lineageQuery.data === undefined) return;
      for (const choice of ['selectedVersionId', 'compareBaseId', 'compareTargetId'] as const) {
        const id = this.choices[choice];
        if (id !== null && this.indexOf(id) < 0) this.choices[choice] = null;
      }
    });
  }

  #liveLineage(): Extract[] | null | undefined {
    const { extractId, isShared, activity } = this.#source;
    if (isShared()) return null;
    if (!activity.active) return undefined;
    const { data, error } = this.#lineageQuery;
    if (error) return null;
    // The answer may still be that of another extract.
    return data && data.length > 0 && data[0]._id !== extractId() ? null : data;
  }

  #liveSharedExtract(): SharedExtractView | null | undefined {
    const { extractId, isShared, activity } = this.#source;
    if (!isShared()) return null;
    if (!activity.active) return undefined;
    const { data, error } = this.#sharedQuery;
    if (error) return null;
    return data && data.sharedExtractId !== extractId() ? undefined : data;
  }

  /** Those that can be read, the first one first. */
  readonly accessible = $derived.by(() =>
    (this.#lineage.current ?? []).filter(({ status }) => status === 'uploaded')
  );

  /** The place of a version among those; −1 for one that isn't there. */
  indexOf(id: string): number {
    return this.accessible.findIndex(({ _id }) => _id === id);
  }

  readonly viewingIndex = $derived.by(() => {
    const { selectedVersionId } = this.choices;
    const selected = selectedVersionId === null ? -1 : this.indexOf(selectedVersionId);
    return selected >= 0 ? selected : this.accessible.length - 1;
  });
  readonly #viewed = $derived<Extract | undefined>(this.accessible[this.viewingIndex]);
  readonly #first = $derived.by(() =>
    this.#source.isShared() ? this.#sharedExtract.current : (this.#lineage.current?.[0] ?? null)
  );

  /** What the panel tells of: the version in view, else the first one, whatever became of it. */
  readonly displayed = $derived(this.#viewed ?? this.#first);
  readonly displayedId = $derived.by(() => this.#viewed?._id ?? this.#source.extractId());
  readonly isReady = $derived.by(() =>
    this.#source.isShared() ? this.#sharedExtract.current !== null : this.#viewed !== undefined
  );
  /** A shared copy that is no longer there. */
  readonly isMissing = $derived.by(() => {
    const { isShared, activity } = this.#source;
    return activity.active && isShared() && !this.#sharedQuery.isLoading && !this.isReady;
  });
  /** Why there is nothing to show; the text may be empty. */
  readonly failure = $derived.by(() => (this.#first?.status === 'failed' ? (this.#first.error ?? '') : null));

  view(index: number): void {
    // Who goes to the newest stays with the newest.
    const isNewest = index >= this.accessible.length - 1;
    this.choices.selectedVersionId = isNewest ? null : (this.accessible[index]?._id ?? null);
  }

  viewNewest(): void {
    this.choices.selectedVersionId = null;
  }
}
