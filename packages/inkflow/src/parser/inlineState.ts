import type { Token } from '../tokens';

/**
 * The two flags that the lexer carries through the inline content of a whole document, from one block to the
 * next. A text may be lexed by itself only from a place where both are clear.
 */
export type InlineState = number;

export const DEFAULT_INLINE_STATE: InlineState = 0;
/** Inside link text: bare addresses stay text. */
export const IN_LINK: InlineState = 1;
/** After an opening `pre`, `code`, `kbd` or `script` tag: text is taken as it stands. */
export const IN_RAW_BLOCK: InlineState = 2;

const INLINE_CONTAINER_TYPES = new Set(['paragraph', 'heading', 'text']);
const RAW_TAGS = new Set(['pre', 'code', 'kbd', 'script']);
const START_A_TAG_RE = /^<a /i;
const START_RAW_TAG_RE = /^<(?:pre|code|kbd|script)(?:\s|>)/i;

/** The flags after an inline token, given those before it. */
export function stepInlineState(token: Token, state: InlineState): InlineState {
  if (token.type === 'html' && typeof token.inRawBlock === 'boolean') {
    return (token.inLink ? IN_LINK : 0) | (token.inRawBlock ? IN_RAW_BLOCK : 0);
  }
  if (!token.tokens) return state;
  if (isBracketLink(token)) {
    const after = stepInlineTokens(token.tokens, state | IN_LINK);
    return (after & ~IN_LINK) | (state & IN_LINK);
  }
  if (token.type !== 'html' || !token.tag) return stepInlineTokens(token.tokens, state);

  let inside = state;
  if (START_A_TAG_RE.test(token.raw)) inside |= IN_LINK;
  if (START_RAW_TAG_RE.test(token.raw)) inside |= IN_RAW_BLOCK;
  const after = stepInlineTokens(token.tokens, inside);
  if (token.tag === 'a') return after & ~IN_LINK;
  return RAW_TAGS.has(token.tag) ? after & ~IN_RAW_BLOCK : after;
}

/** Bare and bracketed addresses are links too, but the lexer keeps no flag for them. */
export function isBracketLink(token: Token): boolean {
  return (token.type === 'link' || token.type === 'image') && /^[[!]/.test(token.raw);
}

export function stepInlineTokens(tokens: readonly Token[], state: InlineState): InlineState {
  return tokens.reduce((before, token) => stepInlineState(token, before), state);
}

/** The flags after some blocks, given those before them. */
export function stepBlockState(tokens: readonly Token[], state: InlineState): InlineState {
  return tokens.reduce((before, token) => {
    if (INLINE_CONTAINER_TYPES.has(token.type)) return stepInlineTokens(token.tokens ?? [], before);
    if (token.type === 'list') {
      return (token.items ?? []).reduce((inner, item) => stepBlockState(item.tokens, inner), before);
    }
    if (token.type === 'table') {
      const cells = [...(token.header ?? []), ...(token.rows ?? []).flat()];
      return cells.reduce((inner, cell) => stepInlineTokens(cell.tokens, inner), before);
    }
    return token.tokens ? stepBlockState(token.tokens, before) : before;
  }, state);
}
