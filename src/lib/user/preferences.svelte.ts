import type { Language } from '@halcyr/shared/languages';
import type { UserPreferences } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { userPrefersMode } from 'mode-watcher';
import { untrack } from 'svelte';
import { auth } from '$lib/auth/auth';
import { canonicalModelId, canonicalModelPreferences } from '$lib/stores/models';
import { setLanguage } from '$lib/stores/chatStore';
import type { UserContext } from '$lib/contexts/user';
import * as users from '$lib/data/convex/frontend/users';
import { Sentry } from '$lib/errorReporting';
import { getLocale } from '$messages';
import { applyLocale } from './applyLocale';
import { applyTheme, themeConfig } from './themes';

const SAVE_LIMIT_MS = 2000;

/**
 * The user's saved preferences, which the window follows, and the ways to change them. What nobody has saved
 * leaves the window as it is: its language and theme may have been chosen before signing in.
 */
export function createPreferences(
  client: ConvexClient,
  usageDiagnostics: { readonly current: boolean }
): UserContext {
  const query = users.getPreferencesQuery();
  const saved = $derived<UserPreferences>(query.data ?? {});
  const savedFavorites = $derived(saved.favoriteModelIds ?? []);
  const savedReasoning = $derived(saved.modelReasoningPreferences ?? {});
  const favoriteModelIds = $derived(
    savedFavorites.map(canonicalModelId).filter((id, index, ids) => ids.indexOf(id) === index)
  );
  const modelReasoningPreferences = $derived(canonicalModelPreferences(savedReasoning));
  const { language, theme } = $derived(saved);

  $effect(() => {
    if (!language) return;
    setLanguage(language);
    applyLocale(language);
  });

  $effect(() => {
    // The mode's own state is read where it is set, and must not bring this about again.
    if (theme) untrack(() => applyTheme(theme));
  });

  function report(op: string, save: Promise<unknown>): void {
    save.catch((error) => Sentry.captureException(error, { tags: { op } }));
  }

  return {
    get clerkUserId() {
      return auth.user?.id ?? '';
    },
    get language() {
      return language ?? getLocale();
    },
    get theme() {
      // A later version on another computer may know more of them.
      return theme && theme in themeConfig ? theme : userPrefersMode.current;
    },
    get favoriteModelIds() {
      return favoriteModelIds;
    },
    get modelReasoningPreferences() {
      return modelReasoningPreferences;
    },
    get usageDiagnosticsStaff() {
      return usageDiagnostics.current;
    },

    toggleFavoriteModel(modelId) {
      const savedId = savedFavorites.find((id) => canonicalModelId(id) === modelId) ?? modelId;
      report('toggleFavoriteModel', users.toggleFavoriteModel(client, savedId));
    },

    setModelReasoning(modelId, effort) {
      const savedIds = Object.keys(savedReasoning);
      const savedId = savedIds.includes(modelId)
        ? modelId
        : (savedIds.find((id) => canonicalModelId(id) === modelId) ?? modelId);
      report('setModelReasoning', users.setModelReasoning(client, savedId, effort));
    },

    async updateLanguage(next) {
      setLanguage(next);
      const save = users.updatePreferences(client, { language: next as Language }).catch(() => {});
      // The new locale reloads the window, and a save that died with it would bring the old language back.
      await Promise.race([save, new Promise((resolve) => setTimeout(resolve, SAVE_LIMIT_MS))]);
      applyLocale(next);
    },

    updateTheme(next) {
      applyTheme(next);
      users.updatePreferences(client, { theme: next as UserPreferences['theme'] }).catch(() => {});
    }
  };
}
