import type { Token } from '../tokens';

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
