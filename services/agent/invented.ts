/** Models and calls that never were, for whoever works on the screens that show them. */

import type { MessageBlock } from '@halcyr/shared/messages';
import type { ModelSummary } from './models.ts';
import { RATES, type ModelCall } from './usage.ts';

const DAY = 86_400_000;

/** One model in each state that the picker shows: usual, retiring soon, new, out of reach and not verified. */
export function inventModels(now: number): ModelSummary[] {
  const day = (fromNow: number) => new Date(now + fromNow * DAY).toISOString().slice(0, 10);
  return [
    {
      id: 'openai-gpt-5.5',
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

const PROMPT_TOKENS = 1800;

const tokensOf = (text: string) => Math.ceil(text.length / 4);

/** The calls of a model that would have written these blocks: each ends with a tool call or the answer. */
export function inventCalls(blocks: MessageBlock[], model: string): ModelCall[] {
  const calls: ModelCall[] = [];
  let inputTokens = PROMPT_TOKENS;
  let blockStart = 0;
  blocks.forEach((block, index) => {
    if (block.type === 'tool_result') blockStart = index + 1;
    if (block.type !== 'tool_use' && index < blocks.length - 1) return;
    if (block.type === 'tool_result') return;
    const written = blocks.slice(blockStart, index + 1).map((each) => each.text);
    const outputTokens = tokensOf(written.join(''));
    calls.push({
      callNumber: calls.length + 1,
      segmentId: `segment-${calls.length + 1}`,
      requestedModel: model,
      reportedModel: model,
      provider: model.split('-')[0] as ModelCall['provider'],
      status: 'completed',
      blockStart,
      blockEndExclusive: index + 1,
      usageReported: true,
      usageAvailable: true,
      cacheReadAvailable: true,
      cacheWriteAvailable: true,
      inputTokens,
      outputTokens,
      freshInputTokens: inputTokens,
      cacheReadTokens: 0,
      cacheWriteTokens: 0,
      durationMs: 400 + outputTokens * 12,
      cacheDetail: 'complete',
      costUsd: (inputTokens * RATES.input + outputTokens * RATES.output) / 1_000_000,
      costSource: 'computed'
    });
    inputTokens += outputTokens + tokensOf(blocks[index + 1]?.text ?? '');
  });
  return calls;
}
