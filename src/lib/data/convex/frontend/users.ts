import type { UserPreferences } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import type { ThinkingEffort } from '$lib/types/chat';
import { api } from '../api';
import { liveQuery } from './liveQuery.svelte';

export const getPreferencesQuery = () => liveQuery(api.users.getPreferences, () => ({}));

export const getCurrentQuery = () => liveQuery(api.users.getCurrent, () => ({}));

export const updatePreferences = (client: ConvexClient, patch: UserPreferences): Promise<unknown> =>
  client.mutation(api.users.updatePreferences, { ...patch });

/** The backend refuses more favorites than it keeps for a user. */
export const toggleFavoriteModel = (client: ConvexClient, modelId: string): Promise<unknown> =>
  client.mutation(api.users.toggleFavoriteModel, { modelId });

/** Null returns the model to its own default. */
export const setModelReasoning = (
  client: ConvexClient,
  modelId: string,
  effort: ThinkingEffort | null
): Promise<unknown> => client.mutation(api.users.setModelReasoning, { modelId, effort });
