import { RULES_MODEL } from '@halcyr/shared/messages';
import type { ModelsPayload, ModelsStatus, ModelSummary } from '$bridge/types';
import {
  canonicalModelId,
  DEFAULT_MODEL_ID,
  isModelRetired,
  onNextRetirement,
  pickAvailableModel,
  RETIRED_MODEL_DISPLAY_NAMES
} from '$lib/stores/models';
import { m } from '$messages';

/** The window's copy of the host's model list, and the model for new turns. */
export class ModelCatalogue {
  selectedModel = $state(DEFAULT_MODEL_ID);
  /** Retired models included. */
  models = $state.raw<ModelSummary[]>([]);
  modelsStatus = $state<ModelsStatus>('loading');
  /** Changes with every push and reset, which make an answer that was asked for earlier worthless. */
  modelsEpoch = 0;
  /** Has those read anew who were told which models are offered. */
  #retirements = $state(0);
  #forgetRetirement = () => {};

  setModel(modelId: string): void {
    this.selectedModel = canonicalModelId(modelId);
  }

  resetModels(status: ModelsStatus = 'loading'): void {
    this.models = [];
    this.#forgetRetirement();
    this.modelsStatus = status;
    this.modelsEpoch++;
  }

  applyModelsPayload({ models = [], status = 'ready' }: ModelsPayload): void {
    if (status === 'loading' && this.modelsStatus === 'ready') return;
    const accessOf = (id: string) => this.models.find((model) => model.id === id)?.accessible;
    this.models = models.map((model) => {
      const accessible = model.accessible === undefined ? accessOf(model.id) : model.accessible;
      return accessible === undefined ? model : { ...model, accessible };
    });
    this.modelsStatus = status;
    this.#awaitRetirement();
  }

  #awaitRetirement(): void {
    this.#forgetRetirement();
    this.#forgetRetirement = onNextRetirement(this.models, () => {
      this.#retirements++;
      this.#awaitRetirement();
    });
  }

  get offeredModels(): ModelSummary[] {
    void this.#retirements;
    return this.models.filter((model) => !isModelRetired(model));
  }

  get isSelectedOffered(): boolean {
    return this.offeredModels.some(({ id }) => id === this.selectedModel);
  }

  get availableModel(): string | null {
    void this.#retirements;
    return this.modelsStatus === 'ready' ? pickAvailableModel(this.models, this.selectedModel) : null;
  }

  /** Why nothing can be asked now, or null. */
  get modelAccessReason(): string | null {
    if (this.modelsStatus === 'loading') return m.models_loading();
    if (this.modelsStatus === 'error') return m.models_load_failed();
    if (this.offeredModels.length === 0) return m.models_none_available();
    return this.isSelectedOffered ? null : m.models_unavailable();
  }

  getModelDisplayName(modelId: string): string {
    if (modelId === RULES_MODEL) return m.rules_name();
    const known = this.models.find(({ id }) => id === modelId);
    return known?.displayName ?? RETIRED_MODEL_DISPLAY_NAMES.get(modelId) ?? modelId;
  }
}
