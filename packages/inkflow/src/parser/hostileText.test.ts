import { expect, test } from 'vitest';
import type { Token } from '../tokens';
import { IncrementalParser } from './incrementalParser';
import { lexAndClean } from './lexAndClean';

const depthOf = (tokens: readonly Token[]): number =>
  tokens.reduce((depth, { tokens: below = [], items = [] }) => {
    return Math.max(depth, 1 + depthOf([...below, ...items]));
  }, 0);

// Each of these takes the lexer minutes, or more stack than there is, unless something holds it back.
test.each([
  ['opening brackets', '['.repeat(100_000)],
  ['opening images', '!['.repeat(50_000)],
  ['emphasis without end', '*a _b ~c '.repeat(12_000)],
  ['a word of many parts', 'a_'.repeat(100_000)],
  ['quotes in quotes', '>'.repeat(20_000)],
  ['a few hundred quotes', `${'>'.repeat(500)} a`],
  ['lists in lists', `${'- '.repeat(300)}a`],
  ['tags in a line', `a ${'<b>'.repeat(20_000)}x${'</b>'.repeat(20_000)}`],
  ['tags in a block', `${'<div>'.repeat(20_000)}x${'</div>'.repeat(20_000)}`],
  ['a tag without end', `<div${' '.repeat(300_000)}x`],
  ['a long name in a tag', `a <br ${'x'.repeat(300_000)}>`],
  ['blanks in a tag', `a <br${' '.repeat(300_000)}>`],
  ['a long line', 'lorem *ipsum* [x](/y) '.repeat(14_000)],
  ['an item of many short lines', `- a\n${'b\n'.repeat(60_000)}`],
  ['short rows below a wide head', `|${'a|'.repeat(400)}\n|${'-|'.repeat(400)}\n${'|1\n'.repeat(50_000)}`],
  ['brackets that close first', `]${'['.repeat(100_000)}\n\na\n\nb`]
])('a hostile text ends in a tree that can be drawn: %s', (_name, source) => {
  const tokens = lexAndClean(source, { gfm: true }, false);
  expect(tokens.length).toBeGreaterThan(0);
  expect(depthOf(tokens)).toBeLessThan(250);

  const parser = new IncrementalParser({ gfm: true });
  parser.update(source);
  expect(parser.update(`${source}\n\nend`).tokens.at(-1)).toMatchObject({
    raw: expect.stringContaining('end')
  });
});
