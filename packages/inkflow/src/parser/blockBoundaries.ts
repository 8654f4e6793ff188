import type { Token } from '../tokens';

/** The most open blocks that are held back in a row; a longer chain makes the next update lex everything. */
export const MAX_ADJACENT_HOLDS = 8;

/** Blocks that no following line can extend or change. */
const LINE_CLOSED_TYPES = new Set(['heading', 'hr', 'space']);

// A closing run longer than the opening one, or right below it, counts as open: that only costs a little work.
const CLOSED_FENCE_RE = /^ {0,3}(`{3,}(?!`)|~{3,}(?!~)).*\n[\s\S]*\n {0,3}\1[ \t]*\n*$/;
const FENCE_OPEN_RE = /^ {0,3}(?:`{3,}|~{3,})/;
/** To the lexer the `>` may follow after any white space, blank lines included. */
const PARTIAL_CLOSING_TAG_RE = /^ {0,3}<\/[a-z][\w-]*\s*$/i;
const PARTIAL_ORDERED_MARKER_RE = /^ {0,3}\d{1,9}$/;
const OPEN_RULE_ITEM_RE = /^ {0,3}[-*][ \t][^\n]*$/;
const DEFINITION_TITLE_START_RE = /^[ \t]*["'(]/;
const OPEN_TITLE_RE = /^[ \t]*(?:"[^"]*|\([^()]*)$/;
const DEFINITION_START_RE = /^ {0,3}\[(?:\\[^]|[^[\]\\])*\]:/;
const OPEN_DEFINITION_RE = /^ {0,3}\[(?:\\[^]|[^[\]\\])*(?:\]:\s*(?:<.*?>|\S+)\s+(?:"[^"]*|\([^()]*))?$/;

/** Whether a root may be one of several that a block of html was divided into; only those have "text" at the root. */
export function isHtmlPiece(token: Token): boolean {
  return token.type === 'html' || token.type === 'text';
}

/** Whether the next line of the stream can extend or change a block that no blank line closes. */
export function canAbsorbNextLine(token: Token): boolean {
  if (LINE_CLOSED_TYPES.has(token.type)) return false;
  return token.type !== 'code' || !CLOSED_FENCE_RE.test(token.raw);
}

/**
 * Whether the unfinished last line may still belong to a list: digits, a rule led by a bullet, or a no-break space, with
 * which a paragraph of the list begins.
 */
export function isOpenItemStart(token: Token): boolean {
  if (!token.raw.trim()) return true;
  if (token.type === 'paragraph') return PARTIAL_ORDERED_MARKER_RE.test(token.raw);
  return token.type === 'hr' && OPEN_RULE_ITEM_RE.test(token.raw);
}

/** The lexer also gives "space" for blanks that merely end a line; those separate nothing. */
export function isBlankLineAt(tokens: readonly Token[], index: number): boolean {
  const { type, raw } = tokens[index];
  if (type !== 'space') return false;
  const lineEnd = raw.indexOf('\n');
  if (lineEnd === -1) return false;
  return (index > 0 && tokens[index - 1].raw.endsWith('\n')) || raw.includes('\n', lineEnd + 1);
}

/** Whether the next chunk can still move the boundary between a root and the one after it. */
export function isAdjacentOpenBlock(tokens: readonly Token[], index: number): boolean {
  const token = tokens[index];
  if (token.type === 'space') return !isBlankLineAt(tokens, index);
  // A definition takes in nothing but its title, so a list of references isn't one long open chain.
  if (token.type === 'def') return DEFINITION_TITLE_START_RE.test(tokens[index + 1].raw);
  return canAbsorbNextLine(token);
}

/**
 * Whether a definition begins here whose label or title hasn't ended yet. To the lexer both may run on over blank
 * lines, so that any later line can end them and take in all that stands between.
 */
export function isOpenDefinition(tokens: readonly Token[], index: number): boolean {
  const { type, raw, tokens: children = [] } = tokens[index];
  if (type === 'html') return children.some((_, child) => isOpenDefinition(children, child));
  if (type === 'def') return index + 1 < tokens.length && OPEN_TITLE_RE.test(tokens[index + 1].raw);
  if (OPEN_DEFINITION_RE.test(raw)) return true;
  // One that is read as text may stand above it.
  if (!DEFINITION_START_RE.test(raw)) return false;
  return [...raw.matchAll(/\n(?= {0,3}\[)/g)].some(({ index }) =>
    OPEN_DEFINITION_RE.test(raw.slice(index + 1))
  );
}

/**
 * How many roots before root `last` the text after it can still change. Nothing is said where that is more than
 * a few.
 */
export function countHeldTokens(tokens: readonly Token[], last = tokens.length - 1): number | undefined {
  let first = last - countBlankLineHolds(tokens, last);
  if (isBlankLineAt(tokens, first)) return last - first;
  for (let adjacent = 0; first > 0 && isAdjacentOpenBlock(tokens, first - 1); adjacent++) {
    if (adjacent === MAX_ADJACENT_HOLDS) return undefined;
    first--;
  }
  return last - first;
}

/** Roots that may still change although a blank line follows them. */
function countBlankLineHolds(tokens: readonly Token[], last: number): number {
  if (last < 1) return 0;
  const [beforeBlank, before, root] = [tokens[last - 2], tokens[last - 1], tokens[last]];
  if (root.type === 'space') {
    // Blanks on the last line may become the indentation of what follows.
    return !root.raw.endsWith('\n') || canContinueAcrossBlankLine(before) ? 1 : 0;
  }
  const mayJoinList =
    last > 1 && before.type === 'space' && isOpenItemStart(root) && canContinueAcrossBlankLine(beforeBlank);
  return mayJoinList ? 2 : 0;
}

function canContinueAcrossBlankLine({ type, raw }: Token): boolean {
  if (type === 'paragraph') return PARTIAL_CLOSING_TAG_RE.test(raw);
  return type === 'list' || (type === 'code' && !FENCE_OPEN_RE.test(raw));
}
