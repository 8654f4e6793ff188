import type { ModelSummary } from '$bridge/types';
import { isModelRetired, type ProviderId } from '$lib/stores/models';
import type { ThinkingEffort } from '$lib/types/chat';
import { descriptionFor } from './modelDescriptions';

/** In the picker's rail. */
export const PROVIDER_ORDER: ProviderId[] = ['openai', 'anthropic', 'google', 'openrouter'];

const NEW_FOR_MS = 30 * 24 * 60 * 60 * 1000;

/** A provider's id, or one of the two lists across all providers. */
export type ModelTab = 'favorites' | 'all' | (string & {});

export type EffortPreferences = Record<string, ThinkingEffort>;

export const providersOf = (models: ModelSummary[]): ProviderId[] =>
  PROVIDER_ORDER.filter((provider) => models.some((model) => model.provider === provider));

/** Models without a date come last. */
export function sortByRelease(models: ModelSummary[]): ModelSummary[] {
  const releaseOf = ({ releasedAt = '' }: ModelSummary) => Date.parse(releasedAt) || -Infinity;
  return models.toSorted((a, b) => releaseOf(b) - releaseOf(a));
}

export interface ModelFilter {
  tab: ModelTab;
  search: string;
  favorites: ReadonlySet<string>;
  now: number;
}

export function filterModels(models: ModelSummary[], { tab, search, favorites, now }: ModelFilter) {
  const needle = search.trim().toLowerCase();
  const isOnTab = ({ id, provider }: ModelSummary) =>
    tab === 'all' || (tab === 'favorites' ? favorites.has(id) : provider === tab);
  const matches = ({ id, displayName, provider }: ModelSummary) =>
    [displayName, descriptionFor(id), provider].some((text) => text.toLowerCase().includes(needle));
  return models.filter((model) => !isModelRetired(model, now) && isOnTab(model) && matches(model));
}

/** However far away the day is. */
export const isRetiringSoon = ({ retiresAt = '' }: ModelSummary, now: number): boolean =>
  Date.parse(retiresAt) > now;

export const isNew = ({ releasedAt = '' }: ModelSummary, now: number): boolean =>
  now - Date.parse(releasedAt) < NEW_FOR_MS;

/** The user's level for the model, else the model's own, as far as the model still offers them. */
export function reasoningFor(
  { id, reasoningLevels: levels = [], thinkingEffort }: ModelSummary,
  preferences: EffortPreferences
): ThinkingEffort | undefined {
  return [preferences[id], thinkingEffort].find((level) => level && levels.includes(level)) ?? levels[0];
}
