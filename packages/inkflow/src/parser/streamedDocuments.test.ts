import { Marked } from 'marked';
import { isDeepStrictEqual } from 'node:util';
import { expect, test } from 'vitest';
import { markedKatex } from '../katex/markedKatex';
import { isSameStableNode, reuseStableTokenArrayInPlace, reuseStableTokenTree, type Token } from '../tokens';
import { IncrementalParser, type IncrementalParseResult } from './incrementalParser';
import { lexAndClean } from './lexAndClean';
import type { ParseOptions } from './options';
import { seededRandom, type Random } from './testing/random';
import { randomMarkdown } from './testing/randomMarkdown';

// INKFLOW_DOCUMENTS=10000 compares more documents, INKFLOW_SEED=7 others, INKFLOW_SEED=new ones never seen.
const { INKFLOW_DOCUMENTS = '300', INKFLOW_SEED = '1' } = process.env;
const SEED = INKFLOW_SEED === 'new' ? Date.now() % 1_000_000 : Number(INKFLOW_SEED);

const OPTIONS: ParseOptions[] = [
  { gfm: true },
  { gfm: true, breaks: true },
  new Marked().use(markedKatex({ singleDollarInline: true })).defaults as ParseOptions
];

/** Takes the parser's tokens over as a renderer does: what is on screen stays the same object. */
class Screen {
  tokens: Token[] = [];
  /** The list that the parser returned last, with what was put into it. */
  lastParsed: Token[] = [];

  adopt({ tokens, divergeAt, reuseMode, reusedPrefixCount }: IncrementalParseResult): void {
    const identical = this.tokens === this.lastParsed ? reusedPrefixCount : 0;
    if (reuseMode === 'prefix') {
      this.tokens = reuseStableTokenArrayInPlace(this.tokens, tokens, divergeAt, identical);
    } else {
      this.tokens = reuseMode === 'tree' ? reuseStableTokenTree(this.tokens, tokens) : tokens;
    }
    this.lastParsed = tokens;
  }
}

const lengthOf = (roots: readonly Token[]): number =>
  roots.reduce((sum, root) => sum + (root.sourceLength ?? root.raw.length), 0);

/** The texts that a stream passes through: mostly it grows, now and then it is overwritten or starts anew. */
function* streamedTexts(random: Random): Generator<string> {
  let target = randomMarkdown(random);
  let text = '';
  while (text.length < target.length) {
    if (random.chance(0.02)) {
      const at = random.below(text.length + 1);
      const patch = random.pick(['x', '\n\n', '#', '[a]: /y\n', '`']);
      text = text.slice(0, at) + patch + text.slice(at + patch.length);
    } else if (random.chance(0.01)) {
      target = randomMarkdown(random);
      text = '';
    } else {
      text += target.slice(text.length, text.length + 1 + random.below(random.pick([4, 30, 90])));
    }
    yield text;
  }
}

/** The first thing in which an update differs from one lex of the whole text, if there is any. */
function findFault(
  text: string,
  options: ParseOptions,
  result: IncrementalParseResult,
  screen: Screen
): string | undefined {
  const before = screen.lastParsed;
  const { tokens, divergeAt, divergeOffset, reusedPrefixCount } = result;
  const expected = lexAndClean(text, options, false);
  if (!isDeepStrictEqual(tokens, expected)) return 'the tokens differ';
  if (!before.slice(0, reusedPrefixCount).every((root, index) => root === tokens[index]))
    return 'not the same objects';
  if (!before.slice(0, divergeAt).every((root, index) => isSameStableNode(root, tokens[index]))) {
    return 'a root before the divergence changed';
  }
  if (divergeOffset !== undefined && divergeOffset !== lengthOf(expected.slice(0, divergeAt))) {
    return 'the offset of the divergence is wrong';
  }
  screen.adopt(result);
  return isDeepStrictEqual(screen.tokens, expected) ? undefined : 'the tokens on screen differ';
}

test(`a streamed text always has the tokens of one lex of the whole (seed ${SEED})`, { timeout: 0 }, () => {
  let tailWindows = 0;
  for (let number = 0; number < Number(INKFLOW_DOCUMENTS); number++) {
    const random = seededRandom(SEED * 1_000_000 + number);
    const options = random.pick(OPTIONS);
    const parser = new IncrementalParser(options);
    const screen = new Screen();
    let previous = '';
    for (const text of streamedTexts(random)) {
      const appendsTo = text.startsWith(previous) && random.chance(0.5) ? previous : undefined;
      const appended = random.chance(0.5) ? text.slice(previous.length) : undefined;
      const result = parser.update(text, appendsTo, appended);
      const fault = findFault(text, options, result, screen);
      if (fault) expect.fail(`document ${number}: ${fault} after ${JSON.stringify([previous, text])}`);
      if (result.usedTailWindow) tailWindows++;
      previous = text;
    }
  }
  // Without the shortcut the comparison would prove nothing.
  expect(tailWindows).toBeGreaterThan(Number(INKFLOW_DOCUMENTS));
});
