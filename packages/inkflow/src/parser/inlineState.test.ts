import { expect, test } from 'vitest';
import { DEFAULT_INLINE_STATE, IN_LINK, IN_RAW_BLOCK, stepBlockState } from './inlineState';
import { lexAndClean } from './lexAndClean';

// The lexer stamps its flags on every lone tag, so a stray closing tag at the end shows the true ones.
test.each([
  ['a <code>\n\nb', IN_RAW_BLOCK],
  ['a <code>x</code>\n\nb', DEFAULT_INLINE_STATE],
  ['<a href="/x">\n\nb', DEFAULT_INLINE_STATE],
  ['c <a href="/x">\n\nb', IN_LINK],
  ['c <a href="/x"> [d](/d)\n\n<https://example.com>', IN_LINK],
  ['- *c <kbd>*\n- d <a href="/x">', IN_LINK | IN_RAW_BLOCK],
  ['| a <pre> |\n|---|\n| </pre> b <a > |', IN_LINK],
  ['<details>\n\nc <code>\n\n</details>', IN_RAW_BLOCK]
])('the flags after a text are those of the lexer: %j', (source, expected) => {
  const tokens = lexAndClean(source, { gfm: true }, false);
  expect(stepBlockState(tokens, DEFAULT_INLINE_STATE)).toBe(expected);

  const stray = lexAndClean(`${source}\n\nend </x>`, { gfm: true }, false).at(-1)!.tokens!.at(-1)!;
  const flags = (stray.inLink ? IN_LINK : 0) | (stray.inRawBlock ? IN_RAW_BLOCK : 0);
  expect(flags).toBe(expected);
});
