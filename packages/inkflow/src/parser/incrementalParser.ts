import { Lexer, type TokenizerThis } from 'marked';
import type { ProvenanceCollector } from '../provenance';
import { isSameStableNode, type Token } from '../tokens';
import { countHeldTokens, isHtmlPiece, isOpenDefinition } from './blockBoundaries';
import { hasHtmlSpanMismatch } from './htmlSpans';
import { DEFAULT_INLINE_STATE, stepBlockState, type InlineState } from './inlineState';
import { lexWithLinks } from './lexAndClean';
import {
  collectDefinitions,
  createLabelUseMatcher,
  createLinkMap,
  DEFINITION_SIGIL,
  getChangedLabels,
  hasAnyLabel,
  NO_LINKS,
  normalizeReferenceText,
  withoutLabels,
  type LinkMap
} from './linkMap';
import type { ParseOptions } from './options';
import { hasPotentialReferenceUse } from './referenceUses';
import { isTailWindowSafe } from './tailWindowSafe';

/**
 * How the caller may go on using its previous tokens. "prefix": those before `divergeAt` are unchanged. "tree":
 * a definition changed, so any root may differ and each has to be compared. "none": the text was replaced.
 */
export type ReuseMode = 'prefix' | 'tree' | 'none';

export interface IncrementalParseResult {
  /** A new list on every update. The caller may put equal tokens of its own into it. */
  tokens: Token[];
  /** How many leading roots equal those of the previous update. */
  divergeAt: number;
  /** Where root `divergeAt` begins in the source, if that is known. */
  divergeOffset?: number;
  canReuse: boolean;
  reuseMode: ReuseMode;
  usedTailWindow: boolean;
  /** How many leading roots are the very objects of the previous update. */
  reusedPrefixCount: number;
}

/** The cut before which an appended text changes nothing; at 0 there is none. */
export interface TailWindowBoundary {
  prefixCount: number;
  reparseOffset: number;
}

interface SourceParseResult {
  tokens: Token[];
  /** What was lexed in one piece: the whole source, or its end from `textStart` on. */
  text: string;
  textStart: number;
  /** The roots from here on were lexed by this update; those before are the previous objects. */
  lexedFrom: TailWindowBoundary;
  usedTailWindow: boolean;
  /**
   * Whether the lexed roots show every character and every definition of their text. The lexer takes a repeated
   * definition without giving a token, and now and then keeps a definition whose token it has dropped.
   */
  isAccountedFor: boolean;
  links: LinkMap;
  /** A definition changed that earlier text may cite: a root can differ although its source doesn't. */
  referenceSensitive: boolean;
}

type LexedText = ReturnType<typeof lexWithLinks>;

interface CitingRoot {
  index: number;
  start: number;
  source: string;
}

const NO_BOUNDARY: TailWindowBoundary = { prefixCount: 0, reparseOffset: 0 };

/** Root types that no reference can change. */
const REFERENCE_INERT_ROOT_TYPES = new Set(['space', 'def', 'code', 'hr']);

/**
 * Parses a text that grows. Where it is certain that only the end can have changed, it lexes only the end, and
 * in every doubt the whole text: the tokens are always those of one lex of the whole.
 */
export class IncrementalParser {
  private prevTokens: Token[] = [];
  private prevSource = '';
  private prevHasCarriageReturn = false;
  private prevHasPotentialReferenceUse = false;
  private prevTailWindowBoundary = NO_BOUNDARY;
  /** The previous source from the boundary on. */
  private prevTail = '';
  /** Texts before the boundary in which a block of an extension will have begun, should its end yet come. */
  private readonly openTexts = new Set<string>();
  private knownLinks = createLinkMap();
  private readonly tailWindowDisabled: boolean;
  private readonly normalizedRootText = new WeakMap<Token, string>();
  /** The flags after each root. They go by place: the caller may put objects of its own into the list. */
  private readonly inlineStates: InlineState[] = [];

  constructor(
    private readonly options: ParseOptions,
    private readonly provenance?: ProvenanceCollector
  ) {
    const { walkTokens, tokenizer, extensions } = options;
    const extensionTokenizers = [...(extensions?.block ?? []), ...(extensions?.inline ?? [])];
    this.tailWindowDisabled =
      typeof walkTokens === 'function' || !!tokenizer || !extensionTokenizers.every(isTailWindowSafe);
  }

  /**
   * Parses the whole text so far. A caller that knows `source` to begin with some text, usually the one it
   * passed before, says so with `appendsTo` and saves a comparison. One that also has at hand what it `appended`
   * saves the engine from copying a long text to read its end.
   */
  update(source: string, appendsTo?: string, appended?: string): IncrementalParseResult {
    const { prevSource } = this;
    const isKnownAppend = prevSource !== '' && appendsTo === prevSource;
    const isAppendOnly = isKnownAppend || (prevSource !== '' && source.startsWith(prevSource));
    const isAppendedKnown = isKnownAppend && appended?.length === source.length - prevSource.length;
    const newText = isAppendedKnown ? appended! : source.slice(isAppendOnly ? prevSource.length : 0);
    const parsed = this.parseSource(source, newText, isAppendOnly);
    const { tokens, lexedFrom, usedTailWindow, referenceSensitive } = parsed;
    if (typeof this.options.walkTokens === 'function')
      for (const root of tokens) this.options.walkTokens(root);

    const canReuse = isAppendOnly && !referenceSensitive;
    const reuseMode = canReuse ? 'prefix' : isAppendOnly ? 'tree' : 'none';
    const divergence = referenceSensitive
      ? { divergeAt: 0, divergeOffset: isAppendOnly ? undefined : 0 }
      : this.findDivergence(tokens, lexedFrom);
    this.updateCachedState(source, newText, parsed, isAppendOnly);
    return {
      tokens,
      ...divergence,
      canReuse,
      reuseMode,
      usedTailWindow,
      reusedPrefixCount: lexedFrom.prefixCount
    };
  }

  getTailWindowBoundary(): TailWindowBoundary {
    return this.prevTailWindowBoundary;
  }

  private parseSource(source: string, newText: string, isAppendOnly: boolean): SourceParseResult {
    const tailSource = this.prevTail + newText;
    const canUseTailWindow =
      isAppendOnly &&
      this.prevTailWindowBoundary.reparseOffset > 0 &&
      !newText.includes('\r') &&
      !this.endsOpenBlock(tailSource);
    const parsed = canUseTailWindow ? this.parseTailWindow(source, tailSource) : undefined;
    return parsed?.isAccountedFor ? parsed : this.parseFullSource(source, isAppendOnly);
  }

  private parseFullSource(source: string, isAppendOnly: boolean): SourceParseResult {
    const { tokens, links } = this.lex(source);
    return {
      tokens,
      text: source,
      textStart: 0,
      lexedFrom: NO_BOUNDARY,
      usedTailWindow: false,
      isAccountedFor:
        sumSourceLength(tokens) === source.length && holdsEveryLabel(collectLinks(tokens), links),
      links,
      referenceSensitive: this.definitionsAffectUses(source, links, isAppendOnly)
    };
  }

  private definitionsAffectUses(source: string, links: LinkMap, isAppendOnly: boolean): boolean {
    if (isAppendOnly) {
      return (
        this.prevHasPotentialReferenceUse && getChangedLabels(this.knownLinks, links, NO_LINKS).length > 0
      );
    }
    const isAnyDefined = hasAnyLabel(this.knownLinks) || hasAnyLabel(links);
    return isAnyDefined && (this.prevHasPotentialReferenceUse || hasPotentialReferenceUse(source));
  }

  /** Lexes the text after the cut and keeps the roots before it. Gives nothing where that isn't possible. */
  private parseTailWindow(source: string, tailSource: string): SourceParseResult | undefined {
    const { prefixCount, reparseOffset } = this.prevTailWindowBoundary;
    if (!tailSource.includes(DEFINITION_SIGIL)) {
      const { tokens } = this.lexTail(tailSource, this.knownLinks, reparseOffset);
      return this.joinTail(tailSource, tokens, this.knownLinks);
    }
    const previousTailLinks = collectLinks(this.prevTokens.slice(prefixCount));
    const prefixLinks = withoutLabels(this.knownLinks, previousTailLinks);
    const tail = this.lexTail(tailSource, prefixLinks, reparseOffset);
    const tailLinks = collectLinks(tail.tokens);
    const links = Object.assign(createLinkMap(), tailLinks, prefixLinks);
    if (!holdsEveryLabel(links, tail.links)) return undefined;
    const changedLabels = getChangedLabels(previousTailLinks, tailLinks, prefixLinks);
    if (changedLabels.length === 0 || !this.prevHasPotentialReferenceUse) {
      return this.joinTail(tailSource, tail.tokens, links);
    }
    const prefixRoots = this.relexCitingRoots(source, changedLabels, links);
    return prefixRoots && this.joinTail(tailSource, tail.tokens, links, prefixRoots);
  }

  private joinTail(
    tailSource: string,
    tailTokens: Token[],
    links: LinkMap,
    relexedPrefix?: Token[]
  ): SourceParseResult {
    const boundary = this.prevTailWindowBoundary;
    return {
      text: tailSource,
      textStart: boundary.reparseOffset,
      tokens: (relexedPrefix ?? this.prevTokens.slice(0, boundary.prefixCount)).concat(tailTokens),
      lexedFrom: relexedPrefix ? NO_BOUNDARY : boundary,
      usedTailWindow: true,
      isAccountedFor: sumSourceLength(tailTokens) === tailSource.length,
      links,
      referenceSensitive: relexedPrefix !== undefined
    };
  }

  private lexTail(tailSource: string, links: LinkMap, offset: number): LexedText {
    return this.lex(tailSource, hasAnyLabel(links) && tailSource.includes('[') ? links : undefined, offset);
  }

  private lex(source: string, links?: LinkMap, baseOffset = 0): LexedText {
    return lexWithLinks(source, this.options, false, { links, provenance: this.provenance, baseOffset });
  }

  /** The roots before the cut, with those lexed anew that cite a changed label. */
  private relexCitingRoots(
    source: string,
    changedLabels: readonly string[],
    links: LinkMap
  ): Token[] | undefined {
    const { prefixCount, reparseOffset } = this.prevTailWindowBoundary;
    const prefixRoots = this.prevTokens.slice(0, prefixCount);
    if (sumSourceLength(prefixRoots) !== reparseOffset) return undefined;
    for (const candidate of this.findCitingRoots(source, prefixRoots, changedLabels)) {
      const { index, start } = candidate;
      const previous = prefixRoots[index];
      // By itself the root would be lexed with clear flags, and html as the start of a block.
      const neighbours = [prefixRoots[index - 1], prefixRoots[index + 1]];
      const isPartOfHtmlBlock =
        previous.type === 'html' && neighbours.some((root) => root && isHtmlPiece(root));
      if (this.getInlineStateBefore(index) !== DEFAULT_INLINE_STATE || isPartOfHtmlBlock) return undefined;
      // Known labels would hide the root's own definitions from the lexer.
      const seed = candidate.source.includes(DEFINITION_SIGIL)
        ? withoutLabels(links, collectLinks([previous]))
        : links;
      const [root, ...others] = this.lex(candidate.source, seed, start).tokens;
      const isSameBlock =
        others.length === 0 &&
        root?.type === previous.type &&
        root.raw === previous.raw &&
        root.text === previous.text &&
        root.rows?.length === previous.rows?.length &&
        getTokenSourceLength(root) === candidate.source.length;
      // A label that becomes a link can take in a tag, or give one free, that the roots after it depend on.
      if (!isSameBlock || stepBlockState([root], DEFAULT_INLINE_STATE) !== this.inlineStates[index]) {
        return undefined;
      }
      prefixRoots[index] = root;
    }
    return prefixRoots;
  }

  private findCitingRoots(source: string, roots: readonly Token[], labels: readonly string[]): CitingRoot[] {
    const matchers = labels.map(createLabelUseMatcher);
    const citing: CitingRoot[] = [];
    let start = 0;
    roots.forEach((root, index) => {
      const end = start + getTokenSourceLength(root);
      if (!REFERENCE_INERT_ROOT_TYPES.has(root.type)) {
        const text = this.getNormalizedRootText(root, source, start, end);
        if (matchers.some((matches) => matches(text))) {
          citing.push({ index, start, source: source.slice(start, end) });
        }
      }
      start = end;
    });
    return citing;
  }

  private getNormalizedRootText(root: Token, source: string, start: number, end: number): string {
    let text = this.normalizedRootText.get(root);
    if (text === undefined) {
      text = normalizeReferenceText(source.slice(start, end));
      this.normalizedRootText.set(root, text);
    }
    return text;
  }

  private findDivergence(
    tokens: readonly Token[],
    lexedFrom: TailWindowBoundary
  ): Pick<IncrementalParseResult, 'divergeAt' | 'divergeOffset'> {
    let divergeAt = lexedFrom.prefixCount;
    let divergeOffset: number | undefined = lexedFrom.reparseOffset;
    const shared = Math.min(tokens.length, this.prevTokens.length);
    while (divergeAt < shared && isSameStableNode(this.prevTokens[divergeAt], tokens[divergeAt])) {
      const root = tokens[divergeAt++];
      if (divergeOffset === undefined) continue;
      divergeOffset = hasHtmlSpanMismatch(root) ? undefined : divergeOffset + getTokenSourceLength(root);
    }
    return { divergeAt, divergeOffset };
  }

  private updateCachedState(
    source: string,
    newText: string,
    parsed: SourceParseResult,
    isAppendOnly: boolean
  ): void {
    const { tokens, text, textStart, lexedFrom, links, isAccountedFor } = parsed;
    const hasCarriageReturn = (isAppendOnly && this.prevHasCarriageReturn) || newText.includes('\r');
    const hasReferenceUse =
      (isAppendOnly && this.prevHasPotentialReferenceUse) || hasPotentialReferenceUse(text);
    const hasOpenHtml = tokens.slice(lexedFrom.prefixCount).some(hasHtmlSpanMismatch);

    this.prevSource = source;
    this.prevTokens = tokens;
    this.knownLinks = links;
    this.prevHasCarriageReturn = hasCarriageReturn;
    this.prevHasPotentialReferenceUse = hasReferenceUse;
    this.recordInlineStates(tokens, lexedFrom.prefixCount);
    this.prevTailWindowBoundary =
      this.tailWindowDisabled || !isAccountedFor || hasCarriageReturn || hasOpenHtml
        ? NO_BOUNDARY
        : this.getNextTailWindowBoundary(tokens, lexedFrom, source.length);
    const { prefixCount, reparseOffset } = this.prevTailWindowBoundary;
    if (lexedFrom.prefixCount === 0) this.openTexts.clear();
    for (const root of tokens.slice(lexedFrom.prefixCount, prefixCount)) this.recordOpenTexts(root);
    this.prevTail =
      reparseOffset < textStart ? source.slice(reparseOffset) : text.slice(reparseOffset - textStart);
  }

  private recordInlineStates(tokens: readonly Token[], from: number): void {
    let state = this.getInlineStateBefore(from);
    this.inlineStates.length = from;
    for (const root of tokens.slice(from)) {
      if (root.raw.includes('<')) state = stepBlockState([root], state);
      this.inlineStates.push(state);
    }
  }

  private getInlineStateBefore(index: number): InlineState {
    return index > 0 ? this.inlineStates[index - 1] : DEFAULT_INLINE_STATE;
  }

  /**
   * Cuts before the first root that later text may still change. Only the roots just lexed and a few before them
   * are looked at, so that the work doesn't grow with the text.
   */
  private getNextTailWindowBoundary(
    tokens: readonly Token[],
    lexedFrom: TailWindowBoundary,
    sourceLength: number
  ): TailWindowBoundary {
    let last = lexedFrom.prefixCount;
    while (last < tokens.length - 1 && !isOpenDefinition(tokens, last)) last++;
    const held = tokens.length > 0 ? countHeldTokens(tokens, last) : undefined;
    if (held === undefined) return NO_BOUNDARY;
    const prefixCount = last - held;
    if (this.getInlineStateBefore(prefixCount) !== DEFAULT_INLINE_STATE) return NO_BOUNDARY;
    return { prefixCount, reparseOffset: sourceLength - sumSourceLength(tokens.slice(prefixCount)) };
  }

  /**
   * Notes where a block of an extension may have begun, however many paragraphs its end is away. The lexer looks
   * for one from every paragraph on to the next blank line, so that only code is safe from it. An extension that
   * is asked without a lexer tells where a block may begin, not only where one does.
   */
  private recordOpenTexts({ type, raw, tokens = [] }: Token): void {
    const place = type === 'code' ? undefined : this.findExtensionBlock(raw);
    if (place !== undefined) this.openTexts.add(raw.slice(place));
    if (type === 'html') for (const child of tokens) this.recordOpenTexts(child);
  }

  /** Whether a block that began before the tail ends in it; the roots between the two are then its content. */
  private endsOpenBlock(tailSource: string): boolean {
    if (this.openTexts.size === 0) return false;
    const lexer = new Lexer({});
    return [...this.openTexts].some(
      (text) => this.findExtensionBlock(`${text}\n\n${tailSource}`, lexer) !== undefined
    );
  }

  private findExtensionBlock(text: string, lexer?: Lexer): number | undefined {
    const starts = this.options.extensions?.startBlock ?? [];
    const places = starts.map((start) => start.call({ lexer } as TokenizerThis, text) ?? -1);
    const found = places.filter((place) => place >= 0);
    return found.length > 0 ? Math.min(...found) : undefined;
  }
}

const collectLinks = (tokens: readonly Token[]): LinkMap => collectDefinitions(tokens, createLinkMap());

const holdsEveryLabel = (links: LinkMap, labels: LinkMap): boolean =>
  Object.keys(labels).every((label) => label in links);

const getTokenSourceLength = (root: Token): number => root.sourceLength ?? root.raw.length;

const sumSourceLength = (roots: readonly Token[]): number =>
  roots.reduce((sum, root) => sum + getTokenSourceLength(root), 0);
