import type { Token } from '../tokens';

/**
 * How deep tokens stand in one another at most. Whatever walks or draws a tree calls itself for each level, so
 * that a line of ten thousand `>` would otherwise take the whole message down.
 */
export const MAX_NESTING = 100;

export const textToken = (text: string): Token => ({ type: 'text', raw: text, text });

/** A source as one paragraph of plain text, for a document that the lexer can't read (nested too deep, say). */
export const plainParagraph = (source: string): Token => ({
  type: 'paragraph',
  raw: source,
  text: source,
  tokens: [textToken(source)]
});
