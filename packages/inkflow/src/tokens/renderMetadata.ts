import { HeadingIds, type HeadingIdOptions } from './headingIds';
import { childLists, getNodeSourceLength, type TokenNode } from './nodeWalk';
import { RootSegments, type RootSegment } from './rootSegments';
import type { Token } from './token';

/** Where a component publishes its `RenderMetadata` to the renderers below it. */
export const RENDER_METADATA_CONTEXT = Symbol('inkflow.renderMetadata');

export type RenderKey = string | number | object;

export interface RenderPreparation {
  /** The text that the tokens were parsed from; absent when the caller brought tokens of its own. */
  source?: string;
  /** How many leading roots are those of the previous pass over a source, at the same offsets. */
  startIndex?: number;
  /** Where root `startIndex` begins in the source. */
  startOffset?: number;
}

/** A root of the last pass without source, by which a rebuilt root finds its predecessor's key. */
interface SourceLessRoot {
  key: RenderKey;
  identities: Set<object>;
  type: string;
}

/**
 * What rendering needs beside the tokens: a key for every entry of a keyed list, the groups of roots, and the
 * heading ids. It is kept beside the tokens, which stay as they are.
 */
export class RenderMetadata {
  private readonly keys = new WeakMap<object, RenderKey>();
  private readonly keyedSubtreeOffsets = new WeakMap<object, number>();
  private readonly headings = new HeadingIds();
  private readonly segments = new RootSegments();
  private sourceLessRoots: SourceLessRoot[] = [];

  /** Prepares a list that is about to be rendered and gives it back. */
  prepareTokensForRender<T extends Token[] | undefined>(
    tokens: T,
    options: HeadingIdOptions,
    { source, startIndex = 0, startOffset = 0 }: RenderPreparation
  ): T {
    if (!tokens) return tokens;
    const isSourceBacked = source !== undefined;
    if (isSourceBacked) {
      this.sourceLessRoots = [];
      this.assignSequentialSourceKeys(tokens, 0, startIndex, startOffset);
      this.segments.prepare(tokens, startIndex, startOffset);
    } else {
      this.segments.clear();
      this.assignSourceLessRootKeys(tokens);
    }
    const keptEarlierRoots = this.headings.prepare(tokens, options, { startIndex, isSourceBacked });
    if (isSourceBacked && startIndex > 0 && !keptEarlierRoots) this.assignSequentialSourceKeys(tokens, 0);
    return tokens;
  }

  getStableNodeKey(node: unknown, index: number): RenderKey {
    if (typeof node !== 'object' || node === null) return `${index}:${String(node)}`;
    return this.keys.get(node) ?? node;
  }

  getStableRowKey(row: readonly object[] | undefined, index: number): RenderKey {
    if (!row) return index;
    return this.keys.get(row) ?? (row.length > 0 ? this.getStableNodeKey(row[0], 0) : row);
  }

  getPreparedHeadingId(heading: object): string | undefined {
    return this.headings.get(heading);
  }

  /** The groups of the very list that was prepared last from a source. */
  getRootSegments(tokens: readonly Token[]): RootSegment[] | undefined {
    return this.segments.get(tokens);
  }

  private assignSequentialSourceKeys(
    nodes: readonly TokenNode[],
    baseOffset: number,
    firstIndex = 0,
    firstOffset = 0
  ): void {
    let offset = baseOffset + firstOffset;
    for (let index = firstIndex; index < nodes.length; index++) {
      const node = nodes[index];
      const span = getNodeSourceLength(node);
      const key = span === 0 ? `src:${offset}:zero:${index}` : `src:${offset}`;
      // Parsed tokens never change, so a subtree keyed at this offset before still has the right keys.
      const isKeyed = this.keyedSubtreeOffsets.get(node) === offset && this.keys.get(node) === key;
      if (!isKeyed) {
        this.keys.set(node, key);
        this.assignSourceKeysToChildren(node, offset);
        this.keyedSubtreeOffsets.set(node, offset);
      }
      offset += span;
    }
  }

  private assignSourceKeysToChildren(node: TokenNode, offset: number): void {
    for (const list of childLists(node)) this.assignSequentialSourceKeys(list, offset);
    node.rows?.forEach((row, rowIndex) => this.keys.set(row, `src:${offset}:row:${rowIndex}`));
  }

  /**
   * A root that was rebuilt around its old parts takes over the key of the root it came from, so that its
   * elements are updated and not made anew. No key is given out twice: a keyed list must not hold two alike.
   */
  private assignSourceLessRootKeys(roots: readonly Token[]): void {
    const taken = new Set<RenderKey>();
    const claim = (root: Token, key: RenderKey): void => {
      const ownKey = taken.has(key) ? {} : key;
      taken.add(ownKey);
      this.keys.set(root, ownKey);
    };
    const newRoots = new Set<Token>();
    for (const root of roots) {
      const key = this.keys.get(root);
      if (key === undefined) newRoots.add(root);
      else claim(root, key);
    }
    const identities = roots.map(collectSourceLessIdentities);
    roots.forEach((root, index) => {
      if (!newRoots.has(root)) return;
      const predecessor = findPreviousSourceLessRoot(
        this.sourceLessRoots,
        root.type,
        identities[index],
        taken
      );
      claim(root, predecessor?.key ?? root);
    });
    this.sourceLessRoots = roots.map((root, index) => ({
      key: this.keys.get(root)!,
      identities: identities[index],
      type: root.type
    }));
  }
}

export function createRenderMetadata(): RenderMetadata {
  return new RenderMetadata();
}

/** The root and every list and token that can be reached from it. */
function collectSourceLessIdentities(root: Token): Set<object> {
  const identities = new Set<object>();
  const collect = (value: unknown): void => {
    if (typeof value !== 'object' || value === null || identities.has(value)) return;
    identities.add(value);
    if (Array.isArray(value)) {
      value.forEach(collect);
      return;
    }
    const { tokens, items, header, rows } = value as TokenNode;
    [tokens, items, header, rows].forEach(collect);
  };
  collect(root);
  return identities;
}

function findPreviousSourceLessRoot(
  records: readonly SourceLessRoot[],
  type: string,
  identities: ReadonlySet<object>,
  taken: ReadonlySet<RenderKey>
): SourceLessRoot | undefined {
  let best: SourceLessRoot | undefined;
  let bestOverlap = 0;
  for (const record of records) {
    if (record.type !== type || taken.has(record.key)) continue;
    const overlap = countIdentityOverlap(record.identities, identities);
    if (overlap > bestOverlap) {
      best = record;
      bestOverlap = overlap;
    }
  }
  return best;
}

function countIdentityOverlap(a: ReadonlySet<object>, b: ReadonlySet<object>): number {
  const [smaller, larger] = a.size <= b.size ? [a, b] : [b, a];
  let count = 0;
  for (const identity of smaller) if (larger.has(identity)) count++;
  return count;
}
