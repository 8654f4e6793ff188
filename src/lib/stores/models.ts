import type { ModelSummary } from '$bridge/types';
import type { ChatMessage } from '$lib/types/chat';

/** Without any other preference. */
export const DEFAULT_MODEL_ID = 'openai-gpt-5.5';

/** By provider id, in the order in which an id's beginning is compared. */
export const PROVIDER_LABELS = {
  anthropic: 'Anthropic',
  openai: 'OpenAI',
  openrouter: 'OpenRouter',
  google: 'Google'
} as const;

export type ProviderId = keyof typeof PROVIDER_LABELS;

/** Names of models that have left the catalogue, by id. */
export const RETIRED_MODEL_DISPLAY_NAMES: ReadonlyMap<string, string> = new Map();

const ALIASES = new Map([['openai-gpt-5.6', 'openai-gpt-5.6-sol']]);

/** The id under which the catalogue lists a model; older saved choices use an alias. */
export function canonicalModelId(modelId: string): string {
  return ALIASES.get(modelId) ?? modelId;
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

/** From midnight UTC, as the day that `retiresAt` names begins. */
export function isModelRetired({ retiresAt }: Pick<ModelSummary, 'retiresAt'>, now = Date.now()): boolean {
  return retiresAt !== undefined && Date.parse(retiresAt) <= now;
}

/** What a timer can wait for. */
const MAX_DELAY_MS = 2 ** 31 - 1;

/** Calls the listener when the next of the models retires, unless the returned function is called before. */
export function onNextRetirement(models: ModelSummary[], listener: () => void): () => void {
  const times = models.map(({ retiresAt = '' }) => Date.parse(retiresAt)).filter((time) => time > Date.now());
  if (times.length === 0) return () => {};
  const timer = setTimeout(listener, Math.min(Math.min(...times) - Date.now(), MAX_DELAY_MS));
  return () => clearTimeout(timer);
}

/** The preferred model while it is offered, else the default one, else the first. */
export function pickAvailableModel(models: ModelSummary[], preferredId?: string | null): string | null {
  const offered = models.filter((model) => !isModelRetired(model)).map(({ id }) => id);
  const wanted = [canonicalModelId(preferredId ?? ''), DEFAULT_MODEL_ID];
  return wanted.find((id) => offered.includes(id)) ?? offered[0] ?? null;
}

/** The model of the newest answer that didn't fail. */
export function lastCompleteAssistantModel(
  messages: Pick<ChatMessage, 'role' | 'status' | 'model'>[]
): string | null {
  const answer = messages.findLast(
    ({ role, status = 'complete', model }) => role === 'assistant' && status === 'complete' && model
  );
  return answer ? canonicalModelId(answer.model!) : null;
}

export interface ModelSources {
  /** What the conversation was given; it counts even when it is no longer offered. */
  saved?: string | null;
  /** Oldest first. */
  history?: Pick<ChatMessage, 'role' | 'status' | 'model'>[];
  catalog?: ModelSummary[];
  /** Null when there is none to fall back to. */
  defaultModelId?: string | null;
  now?: number;
}

export function resolveModelSelection({
  saved,
  history = [],
  catalog = [],
  defaultModelId = DEFAULT_MODEL_ID,
  now
}: ModelSources): { modelId: string | null; source: 'saved' | 'history' | 'default' } {
  if (saved) return { modelId: canonicalModelId(saved), source: 'saved' };
  const recent = lastCompleteAssistantModel(history);
  if (catalog.some((model) => model.id === recent && !isModelRetired(model, now)))
    return { modelId: recent, source: 'history' };
  return { modelId: defaultModelId, source: 'default' };
}

/** Of a question in the composer, roughly. */
export const estimateTokens = (text: string): number => Math.ceil(text.length / 4);
