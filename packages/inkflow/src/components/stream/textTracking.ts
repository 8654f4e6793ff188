import type { Token } from '../../tokens';
import type { StreamingOffsetChunk } from './chunks';

/** Which characters of a text came with which flush, for effects on new text. */
export interface StreamingTextLedger {
  /** The number of the flush that is on screen; 0 for the text that was there at the start. */
  readonly batchId: number;
  update(source: string, patch?: StreamingOffsetChunk): void;
  /** Tells the arrival of the text below the roots from `startIndex` on. */
  prepare(tokens: Token[], collector: ProvenanceCollector, startIndex: number): void;
  get(token: object): unknown;
}

/** Where in the source the characters of each token come from; the parser records it while lexing. */
export interface ProvenanceCollector {
  /** One record for each root; taken before older, equal tokens take the new ones' place. */
  capture(tokens: Token[]): unknown[];
  bind(tokens: Token[], occurrences: unknown[], startIndex: number): void;
}

export interface TextTracking {
  collector: ProvenanceCollector;
  ledger: StreamingTextLedger;
}

/** Starts to follow a text that stands already. Each epoch's characters are told apart from the former's. */
export type StartTextTracking = (epoch: number, baseline: string) => TextTracking;

/** Where a component publishes its `StreamingTextContext` to the renderers below it. */
export const STREAMING_TEXT_CONTEXT = Symbol('inkflow-streaming-text');

export interface StreamingTextContext {
  getBatch(): number | undefined;
  getMetadata(token: object): unknown;
}
