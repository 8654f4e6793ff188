import { Lexer, type MarkedOptions } from 'marked';
import { traceLexer, type ProvenanceCollector } from '../provenance';
import type { Token } from '../tokens';
import { shrinkHtmlTokens } from './htmlCleanup';
import { createLinkMap, type LinkMap } from './linkMap';
import { plainParagraph, textToken } from './nesting';
import type { ParseOptions } from './options';
import { maskSigns, TextTokenizer } from './textTokenizer';

export interface LexContext {
  /** Definitions that stand elsewhere in the document; the text can't define their labels again. */
  links?: LinkMap;
  /** Learns where the characters of each token come from. */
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
  const hooks = options.hooks ?? { emStrongMask: maskSigns };
  const lexer = new Lexer({ ...options, tokenizer, hooks } as MarkedOptions);
  if (links) lexer.tokens.links = Object.assign(createLinkMap(), links);
  // Whoever brings a tokenizer may rewrite texts in ways that nobody can follow.
  const finishTrace =
    provenance && !options.tokenizer && !options.walkTokens
      ? traceLexer(lexer, source, isInline, provenance, baseOffset)
      : undefined;
  const lexed = lexOrKeepText(lexer, source, isInline);
  finishTrace?.();
  const tokens = shrinkHtmlTokens(lexed, provenance);
  provenance?.capture(tokens);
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
