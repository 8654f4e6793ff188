import type { PriceRow, StoredMetadata } from '@halcyr/shared/messages';
import type { LlmMessageCall } from '../documents.ts';

/** One call of a language model, as the usage diagnostics show it. */
export type ModelCall = Omit<LlmMessageCall, '_id' | '_creationTime' | 'messageId'>;

/** US dollars for a million tokens. */
export const RATES = { input: 2.5, output: 15 };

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
