import type { UserPreferences as Preferences } from '@halcyr/shared/dataService';
import { LANGUAGE_CODES } from '@halcyr/shared/languages';
import { z } from 'zod';
import type { UserPreferences } from '../../documents.ts';
import type { Patch } from '../../store.ts';
import { type Call, mutation, query, refuse, requireMember } from '../call.ts';

const DAY = 24 * 60 * 60 * 1000;
const FAVORITES_CAP = 20;

const effort = z.enum(['none', 'minimal', 'low', 'medium', 'high', 'xhigh', 'max']);

/** What isn't named here is never saved. */
const preferences = {
  language: z.enum(LANGUAGE_CODES).optional(),
  theme: z.enum(['light', 'dark', 'system']).optional(),
  favoriteModelIds: z.array(z.string()).max(FAVORITES_CAP).optional(),
  modelReasoningPreferences: z.record(z.string(), effort).optional()
} satisfies Record<keyof Preferences, z.ZodType>;

function preferencesOf({ store, user }: Call): UserPreferences | undefined {
  return store.list('userPreferences', (row) => row.userId === user._id)[0];
}

function savePreferences(call: Call, fields: Patch<UserPreferences>): void {
  const existing = preferencesOf(call);
  if (existing) call.store.patch('userPreferences', existing._id, fields);
  else call.store.insert('userPreferences', { userId: call.user._id, ...fields });
}

export const people = {
  'users:getCurrent': query({}, ({ user }) => ({ _id: user._id, clerkUserId: user.clerkUserId })),

  'users:getPreferences': query({}, (call) => preferencesOf(call) ?? {}),

  'users:getUsageDiagnosticsCapability': query({}, ({ user }) => user.isStaff === true),

  'users:updatePreferences': mutation(preferences, savePreferences),

  'users:toggleFavoriteModel': mutation({ modelId: z.string() }, (call, { modelId }) => {
    const favorites = preferencesOf(call)?.favoriteModelIds ?? [];
    const isFavorite = favorites.includes(modelId);
    if (!isFavorite && favorites.length >= FAVORITES_CAP)
      refuse(`No more than ${FAVORITES_CAP} favorite models are kept.`);
    savePreferences(call, {
      favoriteModelIds: isFavorite ? favorites.filter((id) => id !== modelId) : [...favorites, modelId]
    });
  }),

  'users:setModelReasoning': mutation(
    { modelId: z.string(), effort: effort.nullable() },
    (call, { modelId, effort }) => {
      const { [modelId]: _, ...others } = preferencesOf(call)?.modelReasoningPreferences ?? {};
      savePreferences(call, {
        modelReasoningPreferences: effort === null ? others : { ...others, [modelId]: effort }
      });
    }
  ),

  'organizations:listMine': query({}, ({ store, user }) =>
    store
      .list('memberships', (row) => row.userId === user._id)
      .map(({ organizationId, role }) => {
        const { clerkOrgId, name, slug, imageUrl } = store.get('organizations', organizationId)!;
        return { organizationId, id: clerkOrgId, name, slug: slug ?? undefined, imageUrl, role };
      })
  ),

  'organizations:listMembers': query({ organizationId: z.string() }, (call, { organizationId }) => {
    requireMember(call, organizationId);
    return call.store
      .list('memberships', (row) => row.organizationId === organizationId)
      .map(({ userId }) => {
        const { clerkUserId, firstName, lastName, email } = call.store.get('users', userId)!;
        return { userId, clerkUserId, name: [firstName, lastName].filter(Boolean).join(' '), email };
      });
  }),

  'organizations:getLlmAvailability': query({ organizationId: z.string() }, (call, { organizationId }) => {
    requireMember(call, organizationId);
    return { ownKeys: [] };
  }),

  'billing:getUsageTotals': query(
    { organizationId: z.string(), days: z.number().optional() },
    (call, { organizationId, days = 30 }) => {
      requireMember(call, organizationId);
      const window = Math.min(Math.max(Math.round(days), 1), 366);
      const answers = call.store.list(
        'conversationMessages',
        (row) =>
          row.role === 'assistant' &&
          row._creationTime >= call.now - window * DAY &&
          call.store.get('conversations', row.conversationId)?.organizationId === organizationId
      );
      const sum = (amount: (answer: (typeof answers)[number]) => number | undefined) =>
        answers.reduce((total, answer) => total + (amount(answer) ?? 0), 0);
      return {
        days: window,
        totalTokens: sum(({ metadata }) => (metadata?.inputTokens ?? 0) + (metadata?.outputTokens ?? 0)),
        totalCostUsd: sum(({ metadata }) => metadata?.pricing?.total)
      };
    }
  )
};
