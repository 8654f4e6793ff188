import { Lexer, type MarkedOptions } from 'marked';
import type { Token } from '../tokens';
import { shrinkHtmlTokens } from './htmlCleanup';
import { createLinkMap, type LinkMap } from './linkMap';
import { plainParagraph, textToken } from './nesting';
import type { ParseOptions } from './options';
import { TextTokenizer } from './textTokenizer';

/** Learns from every lex what became of each token; a caller that wants to know brings one. */
export interface ProvenanceCollector {
  capture(tokens: readonly Token[], baseOffset: number): unknown;
}

export interface LexContext {
  /** Definitions that stand elsewhere in the document; the text can't define their labels again. */
  links?: LinkMap;
  provenance?: ProvenanceCollector;
  /** Where the text begins in the whole document. */
  baseOffset?: number;
}

/** Lexes a text once, as a document or as inline text, and nests its html. */
export function lexAndClean(
  source: string,
  options: ParseOptions,
  isInline: boolean,
  context: LexContext = {}
): Token[] {
  return lexWithLinks(source, options, isInline, context).tokens;
}

/** As `lexAndClean`, and tells which definitions the lexer knew at the end, the given ones among them. */
export function lexWithLinks(
  source: string,
  options: ParseOptions,
  isInline: boolean,
  { links, provenance, baseOffset = 0 }: LexContext
): { tokens: Token[]; links: LinkMap } {
  // The lexer writes its tokenizer into the options it is given.
  const tokenizer = options.tokenizer ?? new TextTokenizer();
  const lexer = new Lexer({ ...options, tokenizer } as MarkedOptions);
  if (links) lexer.tokens.links = Object.assign(createLinkMap(), links);
  const tokens = shrinkHtmlTokens(lexOrKeepText(lexer, source, isInline));
  provenance?.capture(tokens, baseOffset);
  return { tokens, links: lexer.tokens.links as LinkMap };
}

/** A text nested too deep for the lexer, which calls itself for each level, is shown as it stands. */
function lexOrKeepText(lexer: Lexer, source: string, isInline: boolean): Token[] {
  try {
    return (isInline ? lexer.inlineTokens(source) : lexer.lex(source)) as Token[];
  } catch (error) {
    if (!(error instanceof RangeError)) throw error;
    return [isInline ? textToken(source) : plainParagraph(source)];
  }
}
