import { childLists, type TokenNode } from '../tokens/nodeWalk';
import type { ProvenanceCollector, ProvenanceRecord } from './collector';
import type { MappedRun, SourceSpan } from './mappedString';

/** Whether a text stood there from the start, came at the end or was written over another. */
export type TextChange = 'baseline' | 'append' | 'revision';

/** A stretch of the present source that came at once. */
interface LedgerPiece {
  start: number;
  end: number;
  piece: number;
  /** How far into the piece, as it came, `start` lies. */
  offset: number;
  change: TextChange;
}

/** One character of a shown text. */
export interface StreamingTextRange {
  readonly start: number;
  readonly end: number;
  /** Stays with the character for as long as it isn't written over, whichever token shows it. */
  readonly originId: string;
  readonly change: TextChange;
  /** When it was first shown. */
  readonly batchId: number;
  readonly revealedBeforeBatch: boolean;
}

/** How something that is shown as a whole came: a formula, say. */
export interface StreamingTextArrival {
  readonly change: TextChange;
  readonly batchId: number;
  readonly revealedBeforeBatch: boolean;
}

/** What is known of the text that one token shows. */
export interface StreamingTextMetadata {
  readonly epoch: number;
  readonly leafId: string;
  readonly renderBatchId: number;
  readonly provenance: 'exact' | 'unknown';
  readonly ranges: readonly StreamingTextRange[];
  readonly arrival?: StreamingTextArrival;
}

export interface TextPatch {
  value: string;
  offset: number;
}

/** One unit of the source that a character stands for. */
interface Contributor {
  id: string;
  change: TextChange;
}

const NO_RANGES: readonly StreamingTextRange[] = [];

const changeOf = (contributors: readonly Contributor[]): TextChange =>
  (['revision', 'baseline'] as const).find((change) => contributors.some((one) => one.change === change)) ??
  'append';

const isLeaf = ({ tokens, items, header }: TokenNode): boolean => !tokens && !items && !Array.isArray(header);

const textOf = ({ text, raw }: TokenNode): string | undefined => text ?? raw;

/**
 * Gives every character of a streamed source an identity and remembers with which update ("batch") each was first
 * shown, so that text that a later parse draws anew is known to have been there.
 */
export class StreamingTextLedger {
  /** The number of the latest update; 0 for the text that stood there. */
  batchId = 0;
  readonly counters = { projectedLeaves: 0, projectedUnits: 0, visitedNodes: 0, sourceUnits: 0 };

  private pieces: LedgerPiece[] = [];
  private nextPiece = 0;
  private readonly revealed = new Map<string, number>();
  private readonly revealedUnits = new Map<string, number>();
  private readonly metadata = new WeakMap<object, StreamingTextMetadata>();
  private readonly projected = new WeakMap<object, ProvenanceRecord>();
  /** What the walk at hand shows; it counts as shown only afterwards. */
  private readonly shownIds = new Set<string>();
  private readonly shownUnits = new Set<string>();

  constructor(
    readonly epoch: number,
    private source = ''
  ) {
    this.add(0, source.length, 'baseline');
  }

  get(token: object): StreamingTextMetadata | undefined {
    return this.metadata.get(token);
  }

  /** Takes a new source: the old one with more at its end, or with a patch written over it. */
  update(source: string, patch?: TextPatch): void {
    if (source === this.source) return;
    this.batchId++;
    const { length } = this.source;
    if (patch) this.overwrite(source, patch);
    else this.add(length, source.length, 'append');
    this.source = source;
  }

  private add(start: number, end: number, change: TextChange): void {
    if (end <= start) return;
    this.pieces.push({ start, end, piece: this.nextPiece++, offset: 0, change });
    this.counters.sourceUnits += end - start;
  }

  private overwrite(source: string, { value, offset: start }: TextPatch): void {
    const end = start + value.length;
    const { length: oldLength } = this.source;
    const written: LedgerPiece[] = [];
    let revision: LedgerPiece | undefined;
    for (let position = start; position < Math.min(end, oldLength); position++) {
      const old = this.locate(position)!;
      if (source[position] === this.source[position]) {
        const offset = old.offset + position - old.start;
        written.push({ ...old, start: position, end: position + 1, offset });
        revision = undefined;
        continue;
      }
      this.revealed.delete(originOf(old, position));
      if (revision) revision.end++;
      else
        written.push(
          (revision = {
            start: position,
            end: position + 1,
            piece: this.nextPiece++,
            offset: 0,
            change: 'revision'
          })
        );
    }
    const kept = this.pieces.flatMap((piece) => {
      if (piece.end <= start || piece.start >= end) return [piece];
      const before = piece.start < start ? [{ ...piece, end: start }] : [];
      const after =
        piece.end > end ? [{ ...piece, start: end, offset: piece.offset + end - piece.start }] : [];
      return [...before, ...after];
    });
    this.pieces = [...kept, ...written].sort((a, b) => a.start - b.start);
    this.add(oldLength, Math.max(oldLength, start), 'baseline');
    this.add(Math.max(oldLength, start), source.length, 'append');
    this.counters.sourceUnits += value.length;
  }

  private locate(position: number): LedgerPiece | undefined {
    let low = 0;
    let high = this.pieces.length - 1;
    while (low <= high) {
      const middle = (low + high) >> 1;
      const piece = this.pieces[middle];
      if (position < piece.start) high = middle - 1;
      else if (position >= piece.end) low = middle + 1;
      else return piece;
    }
    return undefined;
  }

  /** Works out what is known of every text below the tokens from `start` on that has changed. */
  prepare(tokens: readonly TokenNode[], collector: ProvenanceCollector, start = 0): void {
    for (let index = start; index < tokens.length; index++) this.visit(tokens[index], collector);
    for (const id of this.shownIds) if (!this.revealed.has(id)) this.revealed.set(id, this.batchId);
    for (const key of this.shownUnits)
      if (!this.revealedUnits.has(key)) this.revealedUnits.set(key, this.batchId);
    this.shownIds.clear();
    this.shownUnits.clear();
  }

  private visit(token: TokenNode, collector: ProvenanceCollector): void {
    const record = collector.get(token);
    if (record && this.projected.get(token) === record) return;
    this.counters.visitedNodes++;
    if (record) this.projected.set(token, record);
    const arrival = record?.opaque ? this.projectArrival(record.sourceSpans) : undefined;
    const text = isLeaf(token) ? textOf(token) : undefined;
    if (text !== undefined || arrival) this.metadata.set(token, this.project(record, text ?? '', arrival));
    for (const list of childLists(token)) for (const child of list) this.visit(child, collector);
  }

  private project(
    record: ProvenanceRecord | undefined,
    text: string,
    arrival: StreamingTextArrival | undefined
  ): StreamingTextMetadata {
    this.counters.projectedLeaves++;
    const mapping = [record?.text, record?.raw].find((view) => view?.value === text);
    const ranges = record?.exact && mapping ? mapping.runs.flatMap((run) => this.projectRun(run)) : NO_RANGES;
    const isExact = record?.exact === true && !!mapping && ranges.length === text.length;
    const metadata: StreamingTextMetadata = {
      epoch: this.epoch,
      leafId: ranges[0]?.originId ?? `unknown:${this.counters.projectedLeaves}`,
      renderBatchId: this.batchId,
      provenance: isExact ? 'exact' : 'unknown',
      ranges
    };
    return arrival ? { ...metadata, arrival } : metadata;
  }

  private projectRun({ mode, outputStart, outputEnd, sources }: MappedRun): StreamingTextRange[] {
    const ranges: StreamingTextRange[] = [];
    const shared = mode === 'copy' ? undefined : this.contributorsOf(sources);
    for (let position = outputStart; position < outputEnd; position++) {
      this.counters.projectedUnits++;
      const index = position - outputStart;
      const unit = sources[0]?.start + index;
      const contributors = shared ?? this.contributorsOf([{ start: unit, end: unit + 1 }]);
      if (contributors.length === 0) continue;
      for (const { id } of contributors) this.shownIds.add(id);
      const [{ id }] = contributors;
      const batches = contributors.map((one) => this.revealed.get(one.id) ?? this.batchId);
      const batchId = Math.min(...batches);
      ranges.push({
        start: position,
        end: position + 1,
        originId: shared ? `${id}:out:${index}` : id,
        change: changeOf(contributors),
        batchId,
        revealedBeforeBatch: batchId < this.batchId
      });
    }
    return ranges;
  }

  private contributorsOf(spans: readonly SourceSpan[]): Contributor[] {
    const contributors: Contributor[] = [];
    for (const { start, end } of spans) {
      for (let position = start; position < end; position++) {
        const piece = this.locate(position);
        if (piece) contributors.push({ id: originOf(piece, position), change: piece.change });
      }
    }
    return contributors;
  }

  /** The same stretch of source may be shown by another token later, which is no arrival. */
  private projectArrival(spans: readonly SourceSpan[]): StreamingTextArrival | undefined {
    const contributors = this.contributorsOf(spans);
    if (contributors.length === 0) return undefined;
    const key = contributors.map(({ id }) => id).join(',');
    const batchId = this.revealedUnits.get(key);
    this.shownUnits.add(key);
    return {
      change: changeOf(contributors),
      batchId: batchId ?? this.batchId,
      revealedBeforeBatch: batchId !== undefined
    };
  }
}

const originOf = ({ piece, offset, start }: LedgerPiece, position: number): string =>
  `${piece}:${offset + position - start}`;
