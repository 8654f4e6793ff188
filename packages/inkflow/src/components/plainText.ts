import type { Token } from '../tokens';

/** The source as one paragraph of plain text, for a document that the lexer can't read (nested too deep, say). */
export function plainTokens(source: string): Token[] {
  const text: Token = { type: 'text', raw: source, text: source };
  return [{ type: 'paragraph', raw: source, text: source, tokens: [text] }];
}

/** What the tokens say where only text can stand: elements are left out, the rest is given as it was written. */
export function plainText(tokens: readonly Token[] = []): string {
  let text = '';
  const waiting = [...tokens].reverse();
  for (let token = waiting.pop(); token; token = waiting.pop()) {
    if (token.type === 'html') waiting.push(...(token.tokens ?? []).toReversed());
    else text += token.type === 'text' ? (token.text ?? token.raw) : token.raw;
  }
  return text;
}
