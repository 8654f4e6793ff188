import type { TextStreamPart, ToolSet } from 'ai';
import type { Turn } from '../turn.ts';
import type { ModelCall } from '../usage.ts';
import { BrokenOff } from './troubles.ts';

type Part = TextStreamPart<ToolSet>;
type End = Extract<Part, { type: 'finish-step' }>;

/**
 * Ends a step in which nothing comes for so long. The package has such a limit too, but begins to count with the first
 * word, and a server that is taken up with something else may never say one.
 */
export function createSilence(longestMs: number) {
  const ending = new AbortController();
  const timer = setTimeout(() => ending.abort(), longestMs).unref();
  return {
    signal: ending.signal,
    async *watch<T>(stream: AsyncIterable<T>): AsyncGenerator<T> {
      try {
        for await (const part of stream) {
          timer.refresh();
          yield part;
        }
      } finally {
        clearTimeout(timer);
      }
    }
  };
}

/** Writes into the turn what a model says in one step. Throws what it failed with, after what it had said. */
export async function relay(turn: Turn, stream: AsyncIterable<Part>): Promise<End> {
  const opened = new Map<string, (delta: string) => Promise<void>>();
  let end: End | undefined;
  for await (const part of stream) {
    if (part.type === 'error') throw part.error;
    if (part.type === 'abort') throw new Error('timed out');
    if (part.type === 'finish-step') end = part;
    if (part.type !== 'text-delta' && part.type !== 'reasoning-delta') continue;
    const key = `${part.type} ${part.id}`;
    let add = opened.get(key);
    // Some begin with empty lines, or think without telling.
    if (!add && !part.text.trim()) continue;
    if (!add) opened.set(key, (add = await turn.open(part.type === 'text-delta' ? 'text' : 'thinking')));
    await add(part.text);
  }
  // A stream that merely stops is taken for a whole one by the package.
  if (!end || (end.finishReason === 'other' && !end.rawFinishReason)) throw new BrokenOff();
  return end;
}

/** Throws why a step ended before all was said; what it took is known by then. */
export function checkEnd({ finishReason }: End): void {
  if (finishReason === 'content-filter') throw new Error('content-filter');
  // Google ends so when a call came out garbled.
  if (finishReason === 'error') throw new Error('no output');
  // A figure that was cut looks like another one.
  if (finishReason === 'length') throw new Error('finished by length');
}

/** What a step took, as far as its provider tells. */
export function measure({
  usage,
  providerMetadata,
  response
}: Pick<End, 'usage' | 'providerMetadata' | 'response'>) {
  const { inputTokens = null, outputTokens = null, inputTokenDetails: input } = usage;
  const { noCacheTokens = null, cacheReadTokens = null, cacheWriteTokens = null } = input;
  const isReported = inputTokens !== null;
  const cacheFigures = [cacheReadTokens, cacheWriteTokens].filter((tokens) => tokens !== null).length;
  const { cost } = (providerMetadata?.openrouter?.usage ?? {}) as { cost?: number };
  return {
    reportedModel: response.modelId,
    status: 'completed',
    usageReported: isReported,
    usageAvailable: isReported,
    cacheReadAvailable: cacheReadTokens !== null,
    cacheWriteAvailable: cacheWriteTokens !== null,
    inputTokens,
    outputTokens,
    freshInputTokens: noCacheTokens,
    cacheReadTokens,
    cacheWriteTokens,
    cacheDetail: (['unreported', 'partial', 'complete'] as const)[cacheFigures],
    costUsd: cost ?? null,
    costSource: cost === undefined ? null : 'provider-reported'
  } satisfies Partial<ModelCall>;
}
