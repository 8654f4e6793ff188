import type { StreamingTextMetadata, StreamingTextRange, TextChange } from './ledger';

export interface TextSpan {
  text: string;
  start: number;
  end: number;
}

/** Cuts a text into spans that cover it exactly once, in order. */
export type TextSegmenter = (text: string) => TextSpan[];

/** A piece of a streamed text. What was decided when it first showed stays with it while it is there. */
export interface StreamingTextSegment extends Readonly<TextSpan> {
  /** Follows its first character, so that a word that grows stays the same. */
  readonly id: string;
  readonly index: number;
  readonly isWhitespace: boolean;
  readonly change: TextChange;
  /** Whether it came with the update in which it first showed. */
  readonly isNew: boolean;
  readonly batchId: number;
  /** Its place among those of its batch. */
  readonly batchIndex: number;
}

type Granularity = NonNullable<Intl.SegmenterOptions['granularity']>;

const segmenters = new Map<string, Intl.Segmenter>();

function getSegmenter(locale: string | undefined, granularity: Granularity): Intl.Segmenter {
  if (typeof Intl === 'undefined' || !Intl.Segmenter)
    throw new Error('StreamingText needs a Unicode segmenter (Intl.Segmenter) or a segmenter of its own');
  const key = `${granularity}:${locale ?? ''}`;
  let segmenter = segmenters.get(key);
  if (!segmenter) segmenters.set(key, (segmenter = new Intl.Segmenter(locale, { granularity })));
  return segmenter;
}

export function segmentText(
  text: string,
  granularity: Granularity = 'word',
  locale?: string,
  segmenter?: TextSegmenter
): TextSpan[] {
  if (!segmenter) {
    return Array.from(getSegmenter(locale, granularity).segment(text), ({ segment, index }) => ({
      text: segment,
      start: index,
      end: index + segment.length
    }));
  }
  const spans = segmenter(text);
  if (!Array.isArray(spans)) throw new Error('StreamingText segmenter must return an array of spans');
  let cursor = 0;
  for (const { text: part, start, end } of spans) {
    const isInOrder = start === cursor && Number.isInteger(end) && end > start && end <= text.length;
    if (!isInOrder || part !== text.slice(start, end))
      throw new Error(
        'StreamingText segmenter must return ordered UTF-16 spans covering the exact text once'
      );
    cursor = end;
  }
  if (cursor !== text.length) throw new Error('StreamingText segmenter must cover all text');
  return spans;
}

function changeOf(ranges: readonly StreamingTextRange[]): TextChange {
  const has = (change: TextChange) => ranges.some((range) => range.change === change);
  if (has('revision')) return 'revision';
  return has('baseline') ? 'baseline' : (ranges[0]?.change ?? 'baseline');
}

/** Follows one text through its updates and tells its segments, each under the same id as long as it is there. */
export class StreamingTextSegments {
  readonly counters = { segmentationInputUnits: 0 };
  private last?: { text: string; granularity: Granularity; locale?: string; segmenter?: TextSegmenter };
  private spans: TextSpan[] = [];
  private previous = new Map<string, StreamingTextSegment>();

  update(
    text: string,
    metadata?: StreamingTextMetadata,
    granularity: Granularity = 'word',
    locale?: string,
    segmenter?: TextSegmenter,
    currentBatch = metadata?.renderBatchId
  ): StreamingTextSegment[] {
    const { last } = this;
    const hasNewPolicy =
      !!last && (last.granularity !== granularity || last.locale !== locale || last.segmenter !== segmenter);
    if (!last || hasNewPolicy || last.text !== text) {
      this.spans = segmentText(text, granularity, locale, segmenter);
      this.counters.segmentationInputUnits += text.length;
      this.last = { text, granularity, locale, segmenter };
    }
    const ranges = metadata?.provenance === 'exact' ? metadata.ranges : [];
    const prefix = `${metadata?.epoch ?? 0}:${granularity}:${locale ?? ''}:`;
    const batches = new Map<number, number>();
    let cursor = 0;

    const segments = this.spans.map((span, index): StreamingTextSegment => {
      while (cursor < ranges.length && ranges[cursor].end <= span.start) cursor++;
      let end = cursor;
      while (end < ranges.length && ranges[end].start < span.end) end++;
      const own = ranges.slice(cursor, end);
      const id = prefix + (own[0]?.originId ?? `${metadata?.leafId ?? 'plain'}:${span.start}`);
      const old = hasNewPolicy ? undefined : this.previous.get(id);
      const batchId = old?.batchId ?? own[0]?.batchId ?? 0;
      const batchIndex = old?.batchIndex ?? batches.get(batchId) ?? 0;
      batches.set(batchId, batchIndex + 1);
      const change = changeOf(own);
      // The very same object, so that nobody draws it again.
      if (old?.text === span.text && old.start === span.start && old.index === index) return old;
      const isNew =
        !hasNewPolicy &&
        change === 'append' &&
        own.length > 0 &&
        own.every((range) => !range.revealedBeforeBatch && range.batchId === currentBatch);
      return {
        ...span,
        id,
        index,
        isWhitespace: span.text.trim() === '',
        change: old?.change ?? change,
        isNew: old?.isNew ?? isNew,
        batchId,
        batchIndex
      };
    });
    this.previous = new Map(segments.map((segment) => [segment.id, segment]));
    return segments;
  }
}
