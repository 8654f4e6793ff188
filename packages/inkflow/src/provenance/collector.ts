import { childLists, type TokenNode } from '../tokens/nodeWalk';
import { sourcesOf, type MappedString, type SourceSpan } from './mappedString';

/** Where a token comes from. Once stored nobody changes it. */
export interface ProvenanceRecord {
  /** Whether raw and visible text were traced through the lexer's own rules. */
  exact: boolean;
  /** Made by an extension: only its raw text is traced. */
  opaque?: true;
  sourceSpans: readonly SourceSpan[];
  raw?: MappedString;
  text?: MappedString;
  /** Of a captured record: those of the children, as they stood then. */
  tokens?: ProvenanceRecord[];
  items?: ProvenanceRecord[];
  header?: ProvenanceRecord[];
  rows?: ProvenanceRecord[][];
}

/** Of a token that says just what was written. */
export const exactRecord = (view: MappedString): ProvenanceRecord => ({
  exact: true,
  sourceSpans: sourcesOf(view),
  raw: view,
  text: view
});

const UNKNOWN: ProvenanceRecord = { exact: false, sourceSpans: [] };

const CHILD_LISTS = ['tokens', 'items', 'header'] as const;

/** Whether an equal token was read at the same place, so that all that is known of the one holds for the other. */
const standsStill = (one: ProvenanceRecord | undefined, other: ProvenanceRecord): boolean =>
  one?.exact === other.exact &&
  one.sourceSpans.length === other.sourceSpans.length &&
  one.sourceSpans.every(({ start, end }, index) => {
    const span = other.sourceSpans[index];
    return start === span.start && end === span.end;
  });

/**
 * Keeps beside each token where it comes from, and owns none. A record that holds those of all children is
 * complete; it stays so until something below changes.
 */
export class ProvenanceCollector {
  readonly counters = {
    mappedInputUnits: 0,
    projectedLeaves: 0,
    boundNodes: 0,
    capturedNodes: 0,
    captureCacheHits: 0
  };

  private readonly sidecars = new WeakMap<object, ProvenanceRecord>();
  private readonly complete = new WeakSet<object>();
  /** Nearly every token has one; a set only where there are more. */
  private readonly parents = new WeakMap<object, WeakRef<object> | Set<WeakRef<object>>>();
  private readonly references = new WeakMap<object, WeakRef<object>>();

  get(token: object): ProvenanceRecord | undefined {
    return this.sidecars.get(token);
  }

  set(token: object, record: ProvenanceRecord): void {
    this.invalidate(token);
    this.sidecars.set(token, record);
  }

  transfer(from: object, to: object): void {
    const record = this.get(from);
    if (record) this.set(to, record);
  }

  /** Says that a token or something below it is about to change. */
  invalidate(token: object): void {
    if (!this.complete.delete(token)) return;
    const parents = this.parents.get(token);
    for (const reference of parents instanceof Set ? parents : parents ? [parents] : []) {
      const parent = reference.deref();
      if (parent) this.invalidate(parent);
      else if (parents instanceof Set) parents.delete(reference);
    }
  }

  attach(parent: object, children: readonly object[]): void {
    let reference = this.references.get(parent);
    if (!reference) this.references.set(parent, (reference = new WeakRef(parent)));
    for (const child of children) {
      const parents = this.parents.get(child);
      if (parents instanceof Set) parents.add(reference);
      else if (parents !== reference)
        this.parents.set(child, parents ? new Set([parents, reference]) : reference);
    }
  }

  /** The record of each token, its children's among them. */
  capture(tokens: readonly TokenNode[]): ProvenanceRecord[] {
    return tokens.map((token) => this.captureNode(token));
  }

  captureNode(token: TokenNode): ProvenanceRecord {
    if (this.complete.has(token)) {
      this.counters.captureCacheHits++;
      return this.sidecars.get(token)!;
    }
    this.counters.capturedNodes++;
    for (const list of childLists(token)) this.attach(token, list);
    const { exact, opaque, sourceSpans, raw, text } = this.get(token) ?? UNKNOWN;
    if (text && !token.tokens) this.counters.projectedLeaves++;
    const record: ProvenanceRecord = { exact, sourceSpans };
    if (opaque) record.opaque = opaque;
    if (raw) record.raw = raw;
    if (text) record.text = text;
    for (const name of CHILD_LISTS) {
      const list = token[name];
      if (Array.isArray(list)) record[name] = this.capture(list);
    }
    if (token.rows) record.rows = token.rows.map((row) => this.capture(row));
    this.sidecars.set(token, record);
    this.complete.add(token);
    return record;
  }

  /** Gives tokens that took the place of equal ones the records of those. */
  bind(tokens: readonly TokenNode[], occurrences: readonly ProvenanceRecord[], start = 0): void {
    for (let index = start; index < tokens.length; index++) this.bindNode(tokens[index], occurrences[index]);
  }

  private bindNode(token: TokenNode, occurrence: ProvenanceRecord): void {
    if (this.complete.has(token) && standsStill(this.sidecars.get(token), occurrence)) return;
    this.counters.boundNodes++;
    this.set(token, occurrence);
    for (const name of CHILD_LISTS) {
      const [list, records] = [token[name], occurrence[name]];
      if (Array.isArray(list) && records) this.bind(list, records);
    }
    token.rows?.forEach((row, index) => {
      if (occurrence.rows) this.bind(row, occurrence.rows[index]);
    });
    for (const list of childLists(token)) this.attach(token, list);
    this.complete.add(token);
  }
}
