import { isVoidElement, type Token } from '../tokens';
import { isHtmlOpenTag, isUnterminatedHtmlBlock } from './htmlTags';

/**
 * How much source an element stands for that is still open at the root of its block. It isn't written on the
 * token: an html token with a `sourceLength` counts as complete.
 */
const unresolvedSourceSpans = new WeakMap<Token, number>();

/** The roots of html blocks that run on until their terminator comes. */
const unterminatedHtmlRoots = new WeakSet<Token>();

/** Gives each root of an expanded block the source from its start to the start of the next one. */
export function assignRootSourceSpans(
  roots: readonly Token[],
  starts: readonly number[],
  total: number
): void {
  roots.forEach((root, index) => {
    const start = index === 0 ? 0 : starts[index];
    const span = (starts[index + 1] ?? total) - start;
    if (root.tag && !root.tokens) unresolvedSourceSpans.set(root, span);
    else root.sourceLength = span;
  });
}

export function getSourceSpan(token: Token): number {
  return token.sourceLength ?? unresolvedSourceSpans.get(token) ?? token.raw.length;
}

export function markUnterminated(roots: readonly Token[]): void {
  for (const root of roots) unterminatedHtmlRoots.add(root);
}

export function isFromUnterminatedHtmlBlock(token: Token): boolean {
  return unterminatedHtmlRoots.has(token);
}

/** Whether a root is html whose end hasn't come yet, or whose length in the source can't be told. */
export function hasHtmlSpanMismatch(root: Token): boolean {
  if (isFromUnterminatedHtmlBlock(root)) return true;
  if (root.type !== 'html' || root.sourceLength !== undefined) return false;
  const { raw } = root;
  if (isUnterminatedHtmlBlock(raw) || !raw.includes('>')) return true;
  if (raw.startsWith('</')) return false;
  if (root.tag) return !raw.endsWith('/>');
  const found = isHtmlOpenTag(raw);
  return found !== undefined && found.isOpening && !isVoidElement(found.tag);
}
