import GithubSlugger, { slug } from 'github-slugger';
import { childLists, type TokenNode } from './nodeWalk';

export interface HeadingIdOptions {
  /** Whether headings get an id; they do unless this is false. */
  headerIds?: boolean;
  headerPrefix?: string;
}

interface UndoEntry {
  rootIndex: number;
  base: string;
  result: string;
  previousCounter: number | undefined;
}

/**
 * The id of every heading, numbered where two headings read alike. The slugs given since any root can be
 * taken back, so that a stream numbers only the headings of its changed tail again.
 */
export class HeadingIds {
  private readonly ids = new WeakMap<object, string>();
  private readonly slugger = new GithubSlugger();
  private undoLog: UndoEntry[] = [];
  private signature: Required<HeadingIdOptions> | undefined;
  private isStateReusable = false;
  private readonly headingFreeSubtrees = new WeakSet<object>();

  get(heading: object): string | undefined {
    return this.ids.get(heading);
  }

  /**
   * Prepares the headings from root `startIndex` on, or all of them when the earlier ones can't be relied on.
   * Gives back whether the earlier ones were kept.
   */
  prepare(
    roots: readonly TokenNode[],
    options: HeadingIdOptions,
    pass: { startIndex: number; isSourceBacked: boolean }
  ): boolean {
    const signature = { headerIds: options.headerIds ?? true, headerPrefix: options.headerPrefix ?? '' };
    const canResume =
      pass.isSourceBacked &&
      pass.startIndex > 0 &&
      this.isStateReusable &&
      this.signature?.headerIds === signature.headerIds &&
      this.signature.headerPrefix === signature.headerPrefix;
    this.signature = signature;
    if (canResume) {
      this.rewind(pass.startIndex);
    } else {
      this.slugger.reset();
      this.undoLog = [];
      this.isStateReusable = pass.isSourceBacked;
    }
    for (let index = canResume ? pass.startIndex : 0; index < roots.length; index++) {
      this.assign(roots[index], index, pass.isSourceBacked);
    }
    return canResume;
  }

  /** Gives ids to a node and all below it; tells whether a heading was among them. */
  private assign(node: TokenNode, rootIndex: number, mayCache: boolean): boolean {
    const isHeading = node.type === 'heading';
    if (isHeading) this.assignId(node, rootIndex);
    if (mayCache && this.headingFreeSubtrees.has(node)) return isHeading;

    let hasHeadingBelow = false;
    for (const list of childLists(node)) {
      for (const child of list) {
        if (this.assign(child, rootIndex, mayCache)) hasHeadingBelow = true;
      }
    }
    if (mayCache && !hasHeadingBelow) this.headingFreeSubtrees.add(node);
    return isHeading || hasHeadingBelow;
  }

  private assignId(heading: TokenNode, rootIndex: number): void {
    const { headerIds, headerPrefix } = this.signature!;
    if (!headerIds || typeof heading.text !== 'string') {
      this.ids.delete(heading);
      return;
    }
    const base = slug(heading.text);
    const previousCounter: number | undefined = this.slugger.occurrences[base];
    const result = this.slugger.slug(heading.text);
    this.ids.set(heading, headerPrefix + result);
    this.undoLog.push({ rootIndex, base, result, previousCounter });
  }

  /**
   * Newest first, and with the saved counters: one heading's base may be the numbered slug of an earlier one,
   * and the slugger may skip numbers that are taken.
   */
  private rewind(rootIndex: number): void {
    while (this.undoLog.length > 0 && this.undoLog[this.undoLog.length - 1].rootIndex >= rootIndex) {
      const { base, result, previousCounter } = this.undoLog.pop()!;
      delete this.slugger.occurrences[result];
      if (previousCounter !== undefined) this.slugger.occurrences[base] = previousCounter;
    }
  }
}
