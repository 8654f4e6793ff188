/** By provider id, in the order in which an id's beginning is compared. */
export const PROVIDER_LABELS = {
  anthropic: 'Anthropic',
  openai: 'OpenAI',
  openrouter: 'OpenRouter',
  google: 'Google'
} as const;

export type ProviderId = keyof typeof PROVIDER_LABELS;

const ALIASES: Record<string, string> = { 'openai-gpt-5.6': 'openai-gpt-5.6-sol' };

/** The id under which the catalogue lists a model; older saved choices use an alias. */
export function canonicalModelId(modelId: string): string {
  return ALIASES[modelId] ?? modelId;
}

/** Settings by canonical id; what was saved under that id itself wins over its alias. */
export function canonicalModelPreferences<Value>(preferences: Record<string, Value>): Record<string, Value> {
  const canonical: Record<string, Value> = {};
  for (const [id, value] of Object.entries(preferences)) {
    const target = canonicalModelId(id);
    if (value != null && (target === id || preferences[target] == null)) canonical[target] = value;
  }
  return canonical;
}

/** A model's id begins with its provider's. */
export function providerFromModelId(modelId: string | null | undefined): ProviderId | null {
  const providers = Object.keys(PROVIDER_LABELS) as ProviderId[];
  return providers.find((provider) => modelId?.startsWith(`${provider}-`)) ?? null;
}
