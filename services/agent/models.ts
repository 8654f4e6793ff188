import type { ThinkingEffort } from '@halcyr/shared/messages';

export interface ModelSummary {
  id: string;
  displayName: string;
  provider: 'anthropic' | 'openai' | 'openrouter' | 'google';
  accessible?: boolean | null;
  releasedAt?: string;
  retiresAt?: string;
  reasoningLevels?: ThinkingEffort[];
  thinkingEffort?: ThinkingEffort;
}

export const DEFAULT_MODEL = 'openai-gpt-5.5';

const DAY = 86_400_000;

/** One model in each state that the picker shows: usual, retiring soon, new, out of reach and not verified. */
export function listModels(now: number): ModelSummary[] {
  const day = (fromNow: number) => new Date(now + fromNow * DAY).toISOString().slice(0, 10);
  return [
    {
      id: DEFAULT_MODEL,
      displayName: 'GPT 5.5',
      provider: 'openai',
      accessible: true,
      releasedAt: day(-200),
      reasoningLevels: ['low', 'medium', 'high'],
      thinkingEffort: 'medium'
    },
    {
      id: 'openai-gpt-5.4',
      displayName: 'GPT 5.4',
      provider: 'openai',
      accessible: true,
      releasedAt: day(-330),
      retiresAt: day(45)
    },
    {
      id: 'anthropic-opus-5.5',
      displayName: 'Opus 5.5',
      provider: 'anthropic',
      accessible: true,
      releasedAt: day(-5),
      reasoningLevels: ['low', 'medium', 'high', 'max'],
      thinkingEffort: 'high'
    },
    {
      id: 'google-gemini-4-argon',
      displayName: 'Gemini 4 Argon',
      provider: 'google',
      accessible: false,
      releasedAt: day(-90)
    },
    {
      id: 'openrouter-deepseek-v4-flash',
      displayName: 'DeepSeek V4 Flash',
      provider: 'openrouter',
      accessible: null,
      releasedAt: day(-120)
    }
  ];
}
