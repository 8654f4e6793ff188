import type { MessageBlock, PriceRow, StoredMetadata } from '@halcyr/shared/messages';
import type { LlmMessageCall } from '../documents.ts';

/** One call of a language model, as the usage diagnostics show it. */
export type ModelCall = Omit<LlmMessageCall, '_id' | '_creationTime' | 'messageId'>;

/** US dollars for a million tokens. */
const RATES = { input: 2.5, output: 15 };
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

export function sumUp(calls: ModelCall[], model: string, trace: string): StoredMetadata {
  const counts = { upCount: calls.length, downCount: calls.length };
  const sum = (field: 'inputTokens' | 'outputTokens' | 'costUsd') =>
    calls.reduce((total, call) => total + (call[field] ?? 0), 0);
  const [inputTokens, outputTokens] = [sum('inputTokens'), sum('outputTokens')];
  const tokens = calls.some((call) => call.usageAvailable) ? { inputTokens, outputTokens } : {};
  if (!calls.some((call) => call.costSource === 'computed')) {
    // A price that only some of the calls have would be too low.
    const isPriced = calls.length > 0 && calls.every((call) => call.costUsd !== null);
    return { ...counts, ...tokens, ...(isPriced && { pricing: { total: sum('costUsd'), model, trace } }) };
  }
  const price = (qty: number, rate: number): PriceRow => ({ qty, rate, subtotal: (qty * rate) / 1_000_000 });
  const [input, output] = [price(inputTokens, RATES.input), price(outputTokens, RATES.output)];
  return {
    ...counts,
    ...tokens,
    readChars: inputTokens * 4,
    writeChars: outputTokens * 4,
    llmKey: { source: 'halcyr', maskedKey: '' },
    pricing: { total: input.subtotal + output.subtotal, model, trace, breakdown: { input, output } }
  };
}
