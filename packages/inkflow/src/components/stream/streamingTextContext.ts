import type { StreamingTextMetadata } from '../../provenance';

/** Where a component publishes its `StreamingTextContext` to the renderers below it. */
export const STREAMING_TEXT_CONTEXT = Symbol('inkflow-streaming-text');

/** What is known of the text while it streams; nothing when nobody wants to know. */
export interface StreamingTextContext {
  getBatch(): number | undefined;
  getMetadata(token: object): StreamingTextMetadata | undefined;
}
