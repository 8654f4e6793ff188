import { contentKey } from './contentKey';
import { parseJsonOrNull } from '$lib/utils/json';
import { stringBytes, type PresentationCaches } from './presentationCache';

/** A tool's result, parsed. */
export interface ResultPresentation<View = unknown> {
  parsed: unknown;
  parsedQuery: unknown;
  /** Null without a view of its own, or when the result isn't of its kind. */
  view: View | null;
}

interface PresentationSource<View> {
  text: string;
  /** The tool's input. */
  queryText?: string;
  toolName?: string;
  toolView?: { parse(result: unknown, query: unknown): View | null };
  caches?: PresentationCaches;
}

/** The agent's tool that runs Python over stored tables; only its results are kept. */
export const RUN_CODE_TOOL_NAME = 'run_code';
const CREDENTIAL_KEY = /token|secret|password|credential|authorization|signedurl/i;
const CREDENTIAL_TEXT = /^https?:\/\/|[?&](?:sig|signature|token|x-amz-)|authorization\s*:\s*bearer/i;

/** Such texts aren't kept beyond the card that shows them. */
export const containsCredentialLike = (text: string): boolean => CREDENTIAL_TEXT.test(text);

/** Parses a result once; that of an analysis run is the same object each time its card is mounted. */
export function resultPresentation<View>({
  text,
  queryText,
  toolName,
  toolView,
  caches
}: PresentationSource<View>): ResultPresentation<View> {
  const cache = toolName === RUN_CODE_TOOL_NAME && toolView ? caches?.parsed : undefined;
  const key = cache
    ? `${RUN_CODE_TOOL_NAME}:v1:${caches!.parserId(toolView!.parse)}:${contentKey(text)}:${queryText === undefined ? '-' : contentKey(queryText)}`
    : '';
  const kept = cache?.get<ResultPresentation<View>>(key);
  if (kept) return kept;

  const parsed = parseJsonOrNull(text);
  const parsedQuery = parseJsonOrNull(queryText);
  const presentation = { parsed, parsedQuery, view: toolView?.parse(parsed, parsedQuery) ?? null };
  if (!cache || presentation.view === null) return presentation;

  const objects: object[] = [];
  const bytes = retainableBytes(presentation, objects);
  if (bytes === undefined) return presentation;
  for (const object of objects) Object.freeze(object);
  cache.put(key, presentation, bytes);
  return presentation;
}

/** The value's accounted size; nothing when some part of it looks like a credential. Collects every container. */
export function retainableBytes(value: unknown, objects: object[]): number | undefined {
  const seen = new Set<object>();
  // A list of what is still to be looked at: values may be nested deeper than calls can be.
  const waiting = [value];
  let bytes = 0;
  while (waiting.length > 0) {
    const next = waiting.pop();
    if (typeof next === 'string') {
      if (containsCredentialLike(next)) return undefined;
      bytes += stringBytes(next);
    } else if (typeof next !== 'object' || next === null) bytes += 16;
    else if (!seen.has(next)) {
      seen.add(next);
      objects.push(next);
      bytes += 32;
      const isList = Array.isArray(next);
      for (const [key, member] of Object.entries(next)) {
        if (!isList && CREDENTIAL_KEY.test(key)) return undefined;
        bytes += 8 + (isList ? 0 : stringBytes(key));
        waiting.push(member);
      }
    }
  }
  return bytes;
}
