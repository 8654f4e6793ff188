import { RULES_MODEL, type ThinkingEffort } from '@halcyr/shared/messages';

export interface ModelSummary {
  id: string;
  displayName: string;
  provider: 'anthropic' | 'openai' | 'openrouter' | 'google' | 'halcyr';
  accessible?: boolean | null;
  releasedAt?: string;
  retiresAt?: string;
  reasoningLevels?: ThinkingEffort[];
  thinkingEffort?: ThinkingEffort;
}

/** The one entry where no key of a language model is there. */
export const RULES: ModelSummary = {
  id: RULES_MODEL,
  displayName: 'Built-in rules',
  provider: 'halcyr',
  accessible: true
};
