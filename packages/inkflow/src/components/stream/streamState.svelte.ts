import type { MarkedExtension } from 'marked';
import { IncrementalParser, plainParagraph, type IncrementalParseResult } from '../../parser';
import { ProvenanceCollector, StreamingTextLedger } from '../../provenance';
import { reuseStableTokenArrayInPlace, reuseStableTokenTree, type Token } from '../../tokens';
import { warn } from '../log';
import type { InkflowOptions } from '../options';
import {
  appendStreamingChunk,
  applyStreamingOffsetChunk,
  commitStreamingAppendBuffer,
  getStreamingChunkInstruction,
  shouldFlushStreamingAppendBuffer,
  type StreamingChunk,
  type StreamingInputMode,
  type StreamingOffsetChunk
} from './chunks';
import { profileStreamFlush, requestFlush } from './flushTiming';

/** What the component was given, read anew whenever it counts. */
export interface StreamInputs {
  source: string | Token[];
  streaming: boolean;
  streamingText: boolean;
  streamId: unknown;
  options: Partial<InkflowOptions>;
  extensions: readonly MarkedExtension[];
  /** `options` and `extensions` in one. */
  parserOptions: InkflowOptions;
  isAsync: boolean;
}

interface ApplyOptions {
  forceNewParser?: boolean;
  /** A text that the source is known to begin with. */
  appendsTo?: string;
  /** What stands behind it, where that is at hand. */
  appended?: string;
  patch?: StreamingOffsetChunk;
}

/** Where the text comes from and when it came; one for each text that the stream starts from. */
interface TextTracking {
  collector: ProvenanceCollector;
  ledger: StreamingTextLedger;
}

/**
 * A text that is still arriving. Chunks are gathered and parsed at most once a frame; what the parse left as it
 * was keeps its token objects, and with them its elements on the page.
 */
export class StreamState {
  streamTokens = $state.raw<Token[]>([]);
  streamSourceBuffer = '';

  /** From which root on the render metadata must be redone, and whether a rendering has done so. */
  streamRenderMetadataStartIndex = 0;
  streamRenderMetadataStartOffset = 0;
  streamRenderMetadataConsumed = true;

  textTracking: TextTracking | null = null;

  private pendingStreamAppendBuffer = '';
  private pendingStreamFullSource: string | null = null;
  private pendingStreamAppendBase: string | null = null;
  private cancelFlush: (() => void) | null = null;
  private streamInputMode: StreamingInputMode | null = null;

  private incrementalParser: IncrementalParser | null = null;
  private lastParserTokens: Token[] | null = null;
  private lastOptionsSrc: unknown = null;
  private lastExtensionsSrc: unknown = null;

  private textEpoch = 0;
  private lastTracking = false;
  private lastSourceProp: unknown = undefined;
  private lastStreamId: unknown = undefined;

  constructor(
    private readonly inputs: () => StreamInputs,
    private readonly scheduleFlush = requestFlush
  ) {}

  /** Takes the source up at once, so that the first rendering shows it. */
  seed(): void {
    const { source, streamId } = this.inputs();
    if (typeof source !== 'string') return;
    this.resetStreamingState(source);
    this.lastSourceProp = source;
    this.lastStreamId = streamId;
  }

  writeChunk(chunk: StreamingChunk): void {
    if (!this.canUseImperativeStreaming('writeChunk')) return;
    const { streamId, streamingText } = this.inputs();
    if (streamId !== this.lastStreamId) {
      this.lastStreamId = streamId;
      this.resetStreamingSession();
    }
    if (this.lastTracking !== streamingText) {
      this.baselineText(this.streamSourceBuffer);
      this.clearStreamingParser();
    }
    if (this.pendingStreamFullSource !== null) this.flushPendingStreamChanges();

    const instruction = getStreamingChunkInstruction(chunk, this.streamInputMode, {
      currentBufferLength: this.streamSourceBuffer.length
    });
    if (instruction.kind === 'drop') return warn(instruction.message);
    this.streamInputMode = instruction.nextMode;
    if (instruction.kind === 'append') this.applyAppendChunk(instruction.value);
    else this.applyOffsetChunk(instruction.chunk);
  }

  resetStream(nextSource = ''): void {
    if (this.canUseImperativeStreaming('resetStream')) this.resetStreamingState(nextSource);
  }

  /** Follows the component's props; runs after each update that changed one of them. */
  syncProps(): void {
    const { source, streaming, streamingText, streamId, isAsync } = this.inputs();
    if (!streaming || isAsync) {
      this.teardownStreamingBuffers();
      this.clearStreamingParser();
      this.lastSourceProp = source;
      this.lastStreamId = streamId;
      if (streaming) {
        warn(
          'streaming prop is ignored when async extensions are used. Remove async extensions or set streaming={false} to silence this warning.'
        );
      }
      return;
    }
    if (streamId !== this.lastStreamId) {
      this.lastStreamId = streamId;
      return this.resetStreamingSession();
    }
    if (source !== this.lastSourceProp) return this.syncStreamingSourceFromProp(source);
    if (typeof source !== 'string') return;
    if (this.lastTracking !== streamingText) {
      this.baselineText(this.streamSourceBuffer);
      this.clearStreamingParser();
    }
    if (this.hasStreamingParserConfigChanged()) this.reparse();
  }

  /** Drops what still waits to be parsed. */
  destroy(): void {
    this.cancelScheduledStreamFlush();
  }

  private canUseImperativeStreaming(method: string): boolean {
    const { source, streaming, isAsync } = this.inputs();
    const refusal = !streaming
      ? '() is only available when streaming={true}; call dropped.'
      : isAsync
        ? '() is unavailable when async extensions are used; call dropped.'
        : typeof source !== 'string'
          ? '() requires a string-backed source; token array sources are not supported.'
          : null;
    if (refusal) warn(method + refusal);
    return refusal === null;
  }

  private applyAppendChunk(value: string): void {
    this.pendingStreamAppendBuffer = appendStreamingChunk(this.pendingStreamAppendBuffer, value);
    if (shouldFlushStreamingAppendBuffer(this.pendingStreamAppendBuffer)) this.flushPendingStreamChanges();
    else this.scheduleStreamFlush();
  }

  private applyOffsetChunk(chunk: StreamingOffsetChunk): void {
    this.streamSourceBuffer = applyStreamingOffsetChunk(this.streamSourceBuffer, chunk);
    this.applyStreamingSource(this.streamSourceBuffer, { patch: chunk });
  }

  private hasPendingChanges(): boolean {
    return this.pendingStreamFullSource !== null || this.pendingStreamAppendBuffer !== '';
  }

  private scheduleStreamFlush(): void {
    if (this.cancelFlush || !this.hasPendingChanges()) return;
    this.cancelFlush = this.scheduleFlush(() => {
      this.cancelFlush = null;
      this.flushPendingStreamChanges();
    });
  }

  private cancelScheduledStreamFlush(): void {
    this.cancelFlush?.();
    this.cancelFlush = null;
  }

  private flushPendingStreamChanges(forceNewParser = false): void {
    this.cancelScheduledStreamFlush();
    profileStreamFlush(() => this.runPendingStreamFlush(forceNewParser), {
      sourceLength: this.streamSourceBuffer.length
    });
  }

  private runPendingStreamFlush(forceNewParser: boolean): void {
    if (this.pendingStreamFullSource !== null) {
      const appendsTo = this.pendingStreamAppendBase ?? undefined;
      this.streamSourceBuffer = this.pendingStreamFullSource;
      this.clearPendingChanges();
      return this.applyStreamingSource(this.streamSourceBuffer, { forceNewParser, appendsTo });
    }
    const appendsTo = this.streamSourceBuffer;
    const appended = this.pendingStreamAppendBuffer;
    const commit = commitStreamingAppendBuffer(appendsTo, appended);
    if (!commit.committed) return;
    this.streamSourceBuffer = commit.sourceBuffer;
    this.pendingStreamAppendBuffer = commit.pendingBuffer;
    this.applyStreamingSource(this.streamSourceBuffer, { forceNewParser, appendsTo, appended });
  }

  private clearPendingChanges(): void {
    this.pendingStreamAppendBuffer = '';
    this.pendingStreamFullSource = null;
    this.pendingStreamAppendBase = null;
  }

  private applyStreamingSource(
    fullSource: string,
    { forceNewParser = false, appendsTo, appended, patch }: ApplyOptions = {}
  ): void {
    const { streamingText, options, extensions, parserOptions } = this.inputs();
    const lacksTracking = streamingText && !this.textTracking;
    const mustTrackAnew = this.lastTracking !== streamingText || lacksTracking;
    if (mustTrackAnew) this.baselineText(fullSource);
    this.textTracking?.ledger.update(fullSource, patch);

    if (
      forceNewParser ||
      mustTrackAnew ||
      !this.incrementalParser ||
      this.hasStreamingParserConfigChanged()
    ) {
      this.incrementalParser = new IncrementalParser(parserOptions, this.textTracking?.collector);
      this.lastOptionsSrc = options;
      this.lastExtensionsSrc = extensions;
    }
    const result = this.parse(this.incrementalParser, [fullSource, appendsTo, appended]);
    const occurrences = this.textTracking?.collector.capture(result.tokens);
    this.adoptStreamingTokens(result);
    if (this.textTracking && occurrences) {
      const { collector, ledger } = this.textTracking;
      const startIndex = result.reuseMode === 'prefix' ? result.divergeAt : 0;
      collector.bind(this.streamTokens, occurrences, startIndex);
      ledger.prepare(this.streamTokens, collector, startIndex);
    }
    this.lastParserTokens = result.tokens;
    this.updateStreamingRenderMetadataStart(result);
  }

  /** What the lexer can't read (nested too deep, say) stands as plain text until more text mends it. */
  private parse(
    parser: IncrementalParser,
    update: Parameters<IncrementalParser['update']>
  ): IncrementalParseResult {
    try {
      return parser.update(...update);
    } catch {
      this.clearStreamingParser();
      return {
        tokens: [plainParagraph(update[0])],
        divergeAt: 0,
        canReuse: false,
        reuseMode: 'none',
        usedTailWindow: false,
        reusedPrefixCount: 0
      };
    }
  }

  private adoptStreamingTokens({
    tokens,
    reuseMode,
    divergeAt,
    reusedPrefixCount
  }: IncrementalParseResult): void {
    if (reuseMode === 'prefix') {
      const isParsersOwnList = this.streamTokens === this.lastParserTokens;
      this.streamTokens = reuseStableTokenArrayInPlace(
        this.streamTokens,
        tokens,
        divergeAt,
        isParsersOwnList ? reusedPrefixCount : 0
      );
    } else {
      this.streamTokens = reuseMode === 'tree' ? reuseStableTokenTree(this.streamTokens, tokens) : tokens;
    }
  }

  /** Several flushes may pass before the next rendering, which then starts at the earliest change of them all. */
  private updateStreamingRenderMetadataStart({
    reuseMode,
    divergeAt,
    divergeOffset
  }: IncrementalParseResult): void {
    const canSkipPrefix = reuseMode === 'prefix' && divergeOffset !== undefined;
    const startIndex = canSkipPrefix ? divergeAt : 0;
    if (this.streamRenderMetadataConsumed || startIndex < this.streamRenderMetadataStartIndex) {
      this.streamRenderMetadataStartIndex = startIndex;
      this.streamRenderMetadataStartOffset = canSkipPrefix ? divergeOffset : 0;
    }
    this.streamRenderMetadataConsumed = false;
  }

  private baselineText(text: string): void {
    const { streamingText } = this.inputs();
    this.textTracking = streamingText
      ? { collector: new ProvenanceCollector(), ledger: new StreamingTextLedger(++this.textEpoch, text) }
      : null;
    this.lastTracking = streamingText;
  }

  private teardownStreamingBuffers(): void {
    this.cancelScheduledStreamFlush();
    this.clearPendingChanges();
    this.streamSourceBuffer = '';
    this.streamInputMode = null;
    this.textTracking = null;
    this.streamRenderMetadataStartIndex = 0;
    this.streamRenderMetadataStartOffset = 0;
    this.streamRenderMetadataConsumed = true;
  }

  private clearStreamingParser(): void {
    this.incrementalParser = null;
    this.lastOptionsSrc = null;
    this.lastExtensionsSrc = null;
  }

  private clearTokens(): void {
    this.clearStreamingParser();
    this.streamTokens = [];
  }

  private resetStreamingState(nextSource = ''): void {
    this.teardownStreamingBuffers();
    this.streamSourceBuffer = nextSource;
    this.baselineText(nextSource);
    if (nextSource === '') this.clearTokens();
    else this.applyStreamingSource(nextSource, { forceNewParser: true });
  }

  private resetStreamingSession(): void {
    const { source } = this.inputs();
    if (typeof source !== 'string') return this.syncStreamingSourceFromProp(source);
    this.lastSourceProp = source;
    this.resetStreamingState(source);
  }

  private syncStreamingSourceFromProp(source: string | Token[]): void {
    const previousSource = this.lastSourceProp;
    this.lastSourceProp = source;
    if (typeof source !== 'string') {
      this.teardownStreamingBuffers();
      this.clearStreamingParser();
      this.streamTokens = [...source];
      return;
    }
    const buffer = this.streamSourceBuffer;
    if (
      this.incrementalParser &&
      buffer !== '' &&
      source.length > buffer.length &&
      source.startsWith(buffer)
    ) {
      this.pendingStreamAppendBuffer = '';
      this.pendingStreamFullSource = source;
      this.pendingStreamAppendBase = buffer;
      return this.scheduleStreamFlush();
    }
    // The first text of a stream that began empty has just arrived; any other new text stands from the start.
    const isFirstArrival = previousSource === '' && buffer === '' && source !== '';
    const tracking = isFirstArrival ? this.textTracking : null;
    this.teardownStreamingBuffers();
    if (tracking) this.textTracking = tracking;
    else this.baselineText(source);
    if (source === '') return this.clearTokens();
    this.streamSourceBuffer = source;
    this.applyStreamingSource(source, { forceNewParser: true });
  }

  private hasStreamingParserConfigChanged(): boolean {
    const { options, extensions, streamingText } = this.inputs();
    return (
      !this.incrementalParser ||
      this.lastOptionsSrc !== options ||
      this.lastExtensionsSrc !== extensions ||
      this.lastTracking !== streamingText
    );
  }

  private reparse(): void {
    if (this.hasPendingChanges()) this.flushPendingStreamChanges(true);
    else if (this.streamSourceBuffer === '') this.clearTokens();
    else this.applyStreamingSource(this.streamSourceBuffer, { forceNewParser: true });
  }
}
