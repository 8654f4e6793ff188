import createBidi from 'bidi-js';

const bidi = createBidi();

/**
 * The pieces of a text from left to right, each with its characters in the order of writing. The PDF writer lays
 * out one script at a time and knows no reading directions.
 */
export function visualPieces(text: string): string[] {
  const embedding = bidi.getEmbeddingLevels(text);
  const pieces: { level: number; isSpace: boolean; indices: number[] }[] = [];
  for (const index of bidi.getReorderedIndices(text, embedding)) {
    const level = embedding.levels[index];
    // A blank between two words would join them the wrong way round.
    const isSpace = text[index] === ' ';
    const last = pieces.at(-1);
    if (last?.level === level && !isSpace && !last.isSpace) last.indices.push(index);
    else pieces.push({ level, isSpace, indices: [index] });
  }
  return pieces.map(({ level, indices }) =>
    indices
      .sort((a, b) => a - b)
      .map((index) => (level % 2 ? bidi.getMirroredCharacter(text[index]) : null) ?? text[index])
      .join('')
  );
}
