import type { MessageBlock, PriceRow, StoredMetadata } from '@halcyr/shared/messages';
import type { LlmMessageCall } from '../documents.ts';

type Call = Omit<LlmMessageCall, '_id' | '_creationTime' | 'messageId'>;

/** US dollars for a million tokens. */
const RATES = { input: 2.5, output: 15 };
const PROMPT_TOKENS = 1800;

const tokensOf = (text: string) => Math.ceil(text.length / 4);

/** The model calls that would have written these blocks: each ends with a tool call or the answer. */
export function listCalls(blocks: MessageBlock[], model: string): Call[] {
  const calls: Call[] = [];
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
      provider: model.split('-')[0] as Call['provider'],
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

export function sumUp(calls: Call[], model: string, trace: string): StoredMetadata {
  const sum = (field: 'inputTokens' | 'outputTokens') =>
    calls.reduce((total, call) => total + (call[field] ?? 0), 0);
  const price = (qty: number, rate: number): PriceRow => ({ qty, rate, subtotal: (qty * rate) / 1_000_000 });
  const input = price(sum('inputTokens'), RATES.input);
  const output = price(sum('outputTokens'), RATES.output);
  return {
    upCount: calls.length,
    downCount: calls.length,
    inputTokens: input.qty,
    outputTokens: output.qty,
    readChars: input.qty * 4,
    writeChars: output.qty * 4,
    llmKey: { source: 'halcyr', maskedKey: '' },
    pricing: { total: input.subtotal + output.subtotal, model, trace, breakdown: { input, output } }
  };
}
