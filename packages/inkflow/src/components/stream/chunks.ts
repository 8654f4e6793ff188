/** Text to write over the stream's own from `offset` on, counted in UTF-16 units. */
export interface StreamingOffsetChunk {
  value: string;
  offset: number;
}

export type StreamingChunk = string | StreamingOffsetChunk;

/** How a stream is being fed; the first chunk decides. */
export type StreamingInputMode = 'append' | 'offset';

export type StreamingChunkInstruction =
  | { kind: 'append'; value: string; nextMode: 'append' }
  | { kind: 'offset'; chunk: StreamingOffsetChunk; nextMode: 'offset' }
  | { kind: 'drop'; message: string };

/** How far beyond the end of the text a chunk may be written. */
export const STREAM_MAX_OFFSET_GAP = 1_000_000;

const IMMEDIATE_FLUSH_LENGTH = 256;

const drop = (message: string): StreamingChunkInstruction => ({ kind: 'drop', message });

const switchHint = 'Call resetStream() before switching streaming input modes.';

export function isStreamingOffsetChunk(chunk: unknown): chunk is { offset: unknown; value?: unknown } {
  return typeof chunk === 'object' && chunk !== null && 'offset' in chunk;
}

/** Decides what becomes of a chunk, which may come from anywhere. */
export function getStreamingChunkInstruction(
  chunk: unknown,
  mode: StreamingInputMode | null,
  { currentBufferLength = 0, maxOffsetGap = STREAM_MAX_OFFSET_GAP } = {}
): StreamingChunkInstruction {
  if (typeof chunk === 'string') {
    if (mode === 'offset') return drop(`offset mode active, string chunk dropped. ${switchHint}`);
    return { kind: 'append', value: chunk, nextMode: 'append' };
  }
  if (!isStreamingOffsetChunk(chunk) || typeof chunk.value !== 'string') {
    return drop('Invalid chunk object passed to writeChunk(); expected { value: string, offset: number }.');
  }
  const { value, offset } = chunk;
  if (!Number.isSafeInteger(offset) || (offset as number) < 0) {
    return drop('Invalid offset chunk passed to writeChunk(); offset must be a non-negative safe integer.');
  }
  const start = offset as number;
  if (mode === 'append') return drop(`append mode active, offset chunk dropped. ${switchHint}`);
  if (start - currentBufferLength > maxOffsetGap) {
    return drop(
      `offset chunk skipped: offset ${start} is more than ${maxOffsetGap} chars beyond the current buffer length (${currentBufferLength}).`
    );
  }
  return { kind: 'offset', chunk: { value, offset: start }, nextMode: 'offset' };
}

/** Writes a chunk over the source; a gap before it is filled with spaces. */
export function applyStreamingOffsetChunk(
  source: string,
  { value, offset }: StreamingOffsetChunk,
  { maxOffsetGap = STREAM_MAX_OFFSET_GAP } = {}
): string {
  const gap = Math.min(Math.max(0, offset - source.length), Math.max(0, maxOffsetGap));
  const start = Math.min(offset, source.length + gap);
  return source.slice(0, start) + ' '.repeat(gap) + value + source.slice(start + value.length);
}

export function appendStreamingChunk(pendingBuffer: string, value: string): string {
  return pendingBuffer + value;
}

export function commitStreamingAppendBuffer(sourceBuffer: string, pendingBuffer: string) {
  return pendingBuffer === ''
    ? { committed: false, sourceBuffer, pendingBuffer }
    : { committed: true, sourceBuffer: sourceBuffer + pendingBuffer, pendingBuffer: '' };
}

/** Whether so much is waiting that it shouldn't wait for the next frame. */
export function shouldFlushStreamingAppendBuffer(
  pendingBuffer: string,
  maxChars = IMMEDIATE_FLUSH_LENGTH
): boolean {
  return pendingBuffer.length >= maxChars;
}
